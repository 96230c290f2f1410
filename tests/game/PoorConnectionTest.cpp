// Plays the scripts known.drive and evening.drive with lost replies and server outages. After each failure
// the player checks whether an action has had its effect before repeating it.
#include <gmock/gmock.h>

#include <atomic>
#include <sstream>

#include "client/player/PlayerInfo.h"
#include "client/services/LocalizeModule.h"
#include "client/session/GlobalInfo.h"
#include "config/local/GameConst.h"
#include "engine/kernel/TimeModule.h"
#include "events/SystemEvents.h"
#include "game/social/MailSystem.h"
#include "game/story/TaskSystem.h"
#include "main/RunScript.h"
#include "net/NetworkStatus.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"
#include "support/Interceptor.h"
#include "support/Scripts.h"

using namespace QuarinGame;
using Platform::Bind;

namespace {

using Errand = std::vector<std::string>;  // commands that begin and end on the main screen

// Splits the scripts at each return to the main screen. Each purchase in the market is an errand of its own.
std::vector<Errand> Errands() {
    auto script = Scripts({"known", "evening"});
    std::vector<Errand> errands(1);
    Errand pathToPage;  // commands that lead to the current page of the market
    for (std::string line; std::getline(script, line);) {
        if (line.empty() || line[0] == '#') continue;
        auto& errand = errands.back();
        bool isHome = line == "home", isShopping = !errand.empty() && errand[0].ends_with("Toggle_5");
        if (isShopping && line.find("UI_popup_0") != line.npos) continue;  // "home" closes the notice
        if (!isHome) errand.push_back(line);
        bool hasBought = isShopping && errand.size() > 1 && errand[errand.size() - 2].ends_with("btn_buy");
        if (isShopping && !hasBought && !line.starts_with("tap UI_store_1")) pathToPage = errand;
        if (hasBought) {
            errands.push_back(pathToPage);
        } else if (isHome) {
            if (isShopping) errands.pop_back();  // has no purchase
            errands.emplace_back();
            pathToPage.clear();
        }
    }
    return errands;
}

bool Contains(const Errand& errand, const std::string& part) {
    return std::any_of(errand.begin(), errand.end(),
                       [&](auto& line) { return line.find(part) != line.npos; });
}

// What the client shows that the player has.
struct Belongings {
    int32_t coins = 0, cash = 0, props = 0;
    int32_t ranks = 0;  // sum of all officers' levels
    std::map<int64_t, TaskStatus> tasks;

    Belongings() {
        auto player = GlobalInfo::MY_PLAYER_INFO();
        if (!player) return;
        coins = player->Coin();
        cash = player->Cash();
        for (auto& [id, prop] : player->Bag_infos()) props += prop.count;
        for (auto& officer : player->Officer_infos()) ranks += officer->level();
        if (auto system = TaskSystem::Mine())
            for (auto& task : system->CurrentTaskList()) tasks[task->TaskConfID()] = task->TaskCurrentStatus;
    }
};

class ScriptedPlay {
public:
    ClientStage stage;
    // Called after each command that succeeded at the first try.
    std::function<void(const std::string& command)> onSuccess = [](auto&) {};

    void Play() {
        EngineCore::EngineCoreEvents::SystemEvents::OnSendingSyncMsgCallback +=
            Bind(nullptr, [this](int, EngineCore::NetworkStatus status) {
                if (status == EngineCore::NetworkStatus::TIMEOUT) m_hadTimeOut = true;
            });
        for (auto& errand : Errands()) {
            // An earlier errand may have taken this reward already.
            bool isReward = Contains(errand, "TaskReward");
            if (isReward && !stage.CanTap("UI_mainpanel_1", errand[0].substr(errand[0].find("Scroll"))))
                continue;
            bool isDone = false;
            for (int tries = 0; tries < 5 && !isDone; ++tries) {
                if (!isReward) TakeOpenReward();
                Belongings before;
                m_hadTimeOut = false;
                isDone = RunAll(errand, tries == 0);
                ASSERT_TRUE(Try("home")) << testing::PrintToString(errand) << "\n"
                                         << m_error << testing::PrintToString(stage.Windows());
                // After a lost reply, only the belongings show whether the server has handled the request.
                // A jigsaw that the script loses on purpose.
                bool isWithoutEffect = Contains(errand, "join 8");
                isDone = (isDone && !m_hadTimeOut) || isWithoutEffect ||
                         (!IsStillInProgress(errand) && HadEffect(errand, before));
            }
            EXPECT_TRUE(isDone) << testing::PrintToString(errand) << m_error
                                << testing::PrintToString(Belongings().tasks);
        }
    }

private:
    // Takes the reward on the main screen. It appears again if the connection broke meanwhile.
    void TakeOpenReward() {
        const std::string gift = "ScrollView:Viewport:Content[0]:Button_gift";
        for (int tries = 0; tries < 5 && stage.CanTap("UI_mainpanel_1", gift); ++tries) {
            Try("tap UI_mainpanel_1 " + gift);
            Try("home");
        }
    }
    bool Try(const std::string& command) {
        std::istringstream line(command);
        std::ostringstream answer;
        bool isDone = RunScript(line, answer) == 0;
        if (!isDone) m_error = answer.str();
        return isDone;
    }
    bool RunAll(const Errand& errand, bool isFirst) {
        std::string lastTap;
        for (auto command = errand.begin(); command != errand.end(); ++command) {
            if (command->starts_with("tap")) lastTap = *command;
            // After a lost connection, press "try again" in the dialog. Then continue with the first command
            // that is possible, as the failed one may have had its effect.
            for (int tries = 0; !Try(*command); ++tries) {
                if (tries == 3) return false;
                if (stage.CanTap("UI_popup_0", "Panel_use:two:btn0"))
                    Try("tap UI_popup_0 Panel_use:two:btn0");
                stage.Run(6);
                auto next = std::find_if(command, errand.end(), [&](auto& later) { return CanTap(later); });
                if (stage.CanTap("UI_sence_pause", "Button_continue"))
                    Try("tap UI_sence_pause Button_continue");
                else if (next != errand.end() && next != command)
                    command = next;
                else if (!command->starts_with("tap"))
                    Try(lastTap);
                else if (stage.CanTap("UI_sence_1", "btn_quit"))
                    Try("tap UI_sence_1 btn_quit");  // closes an offer that the script doesn't expect
            }
            if (isFirst) onSuccess(*command);
        }
        return true;
    }
    bool CanTap(const std::string& command) const {
        std::istringstream words(command);
        std::string tap, window, id;
        words >> tap >> window >> std::ws;
        std::getline(words, id);
        return tap == "tap" && stage.CanTap(window, id);
    }
    // True if the errand began with a task that is still in progress.
    static bool IsStillInProgress(const Errand& errand) {
        auto system = TaskSystem::Mine();
        return system && std::any_of(system->CurrentTaskList().begin(), system->CurrentTaskList().end(),
                                     [&](auto& task) {
                                         auto name = LocalizeModule::GetString(task->TaskData().name);
                                         return task->TaskCurrentStatus == TaskStatus::PROGRESSING &&
                                                Contains(errand, "[" + name + "]:RawImage");
                                     });
    }
    static bool HadEffect(const Errand& errand, const Belongings& before) {
        Belongings now;
        if (now.tasks != before.tasks) return true;
        bool isPlay =
            Contains(errand, "find") || Contains(errand, "join") || Contains(errand, "Button_action");
        return !isPlay && (now.coins != before.coins || now.cash != before.cash ||
                           now.props != before.props || now.ranks != before.ranks);
    }

    bool m_hadTimeOut = false;
    std::string m_error;
};

// The result of the same scripts on a good connection. Coins vary with random rewards and prices.
void ExpectTheUsualResult() {
    GlobalInfo::MY_PLAYER_INFO()->SyncPlayerBag();
    Belongings now;
    EXPECT_NEAR(now.coins, 930, 90);
    EXPECT_TRUE(now.tasks.contains(1022)) << "the second case has begun";
    EXPECT_FALSE(now.tasks.contains(1102) || now.tasks.contains(1104));
    EXPECT_EQ(GlobalInfo::MY_PLAYER_INFO()->GetOfficerInfo(1)->level(), 2);
    EXPECT_GE(GlobalInfo::MY_PLAYER_INFO()->Level(), 4);
    auto& letters = dynamic_cast<MailSystem&>(*GlobalInfo::MY_PLAYER_INFO()->PlayerMailSystem());
    EXPECT_EQ(letters.SortMailList().size(), 2) << "one of them brings the title of the first case";
}

void AllowErrorsAfterLostReplies() {
    AllowConnectionErrors();
    AllowErrorLines("already");  // repeated requests
    AllowErrorLines("friend request");
}

TEST(PoorConnection, EveryTenthReplyIsLost) {
    ScriptedPlay player;
    std::atomic<int> requests = 0;
    Interceptor proxy(player.stage.server.Address());
    // Lost pings only cost time.
    proxy.losesResponse = [&](const std::string& path) {
        return path != "ping/ping" && ++requests % 10 == 0;
    };
    GameConst::SetServerIP(proxy.Address());
    GlobalInfo::SERVER_ADDRESS = proxy.Address();
    AllowErrorsAfterLostReplies();
    player.Play();
    ExpectTheUsualResult();
}

// The server stops after each purchase, each reward and the last find of each search.
struct Outage : testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(Seconds, Outage, testing::Values(3, 25, 120));
TEST_P(Outage, LosesNothing) {
    ScriptedPlay player;
    AllowErrorsAfterLostReplies();
    int outages = 0;
    auto& server = player.stage.server;
    player.onSuccess = [&](const std::string& command) {
        for (auto* moment :
             {"find 1", "btn_buy", "btn_unlock", "btnUpgrade", "btnUse", "page:Button", "btnSale"}) {
            if (command.find(moment) == command.npos) continue;
            ++outages;
            server.Stop();
            EngineCore::TimeModule::Instance().SetTimeout(Bind(nullptr, [&] { server.Start(); }),
                                                          static_cast<float>(GetParam()));
        }
    };
    player.Play();
    ExpectTheUsualResult();
    EXPECT_GE(outages, 20);
}

}  // namespace
