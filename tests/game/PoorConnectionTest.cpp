// Plays the story's first case with lost replies and server outages. If only the reply to a request is lost,
// the server has carried it out, although it failed for the client. So the simulated player repeats a failed
// action only if it had no effect.
#include <gmock/gmock.h>

#include <atomic>
#include <sstream>

#include "client/player/PlayerInfo.h"
#include "client/session/GlobalInfo.h"
#include "config/local/GameConst.h"
#include "config/tables/CityTables.h"
#include "config/tables/StoryTables.h"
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

// Script commands that begin and end on the main screen, and are repeated together. The command "find 10"
// finds ten items in a search, and "join 8" joins the pieces of a jigsaw until eight groups are left.
using Errand = std::vector<std::string>;

// Splits a visit to the shop into an errand for each purchase, so that none is repeated because another
// failed.
std::vector<Errand> Purchases(const Errand& visit) {
    auto isTapInShop = [](auto& command) { return command.starts_with("tap UI_store_1"); };
    const Errand pathToShop(visit.begin(), std::find_if(visit.begin(), visit.end(), isTapInShop));
    std::vector<Errand> purchases;
    Errand purchase = pathToShop;
    for (size_t i = pathToShop.size(); i < visit.size(); ++i) {
        // Skip closing the notice after a purchase: the return to the main screen does that.
        if (visit[i].find("UI_popup_0") != std::string::npos) continue;
        purchase.push_back(visit[i]);
        // A purchase ends with the command after the tap on "btn_buy": that command waits for the reply.
        if (visit[i - 1].ends_with("btn_buy")) purchases.push_back(std::exchange(purchase, pathToShop));
    }
    return purchases;
}

// Splits two scripts at each command "home", which returns to the main screen. The script "known" does what
// the tutorial teaches, and "evening" solves the case.
std::vector<Errand> Errands() {
    auto script = ReadScripts({"known", "evening"});
    std::vector<Errand> errands;
    Errand errand;
    for (std::string line; std::getline(script, line);) {
        if (line.empty() || line[0] == '#') continue;
        if (line != "home") {
            errand.push_back(line);
            continue;
        }
        const std::string shopTab = "Toggle_5";
        if (!errand.empty() && errand[0].ends_with(shopTab))
            for (auto& purchase : Purchases(errand)) errands.push_back(purchase);
        else
            errands.push_back(errand);
        errand.clear();
    }
    errands.push_back(errand);
    return errands;
}

bool Contains(const Errand& errand, const std::string& part) {
    return std::any_of(errand.begin(), errand.end(),
                       [&](auto& line) { return line.find(part) != line.npos; });
}

// The player's possessions and progress, as the client knows them. Changes show that an errand had an effect.
struct PlayerState {
    int32_t coins = 0, cash = 0, props = 0;
    int32_t officerLevels = 0;  // sum of all officers' levels
    std::map<int64_t, TaskStatus> tasks;

    PlayerState() {
        auto player = GlobalInfo::MY_PLAYER_INFO();
        if (!player) return;
        coins = player->Coin();
        cash = player->Cash();
        for (auto& [id, prop] : player->Bag_infos()) props += prop.count;
        for (auto& officer : player->Officer_infos()) officerLevels += officer->level();
        if (auto system = TaskSystem::Mine())
            for (auto& task : system->CurrentTaskList()) tasks[task->TaskConfID()] = task->TaskCurrentStatus;
    }
};

// Plays the errands. Repeats each one until it has succeeded, at most five times.
class RetryingPlayer {
public:
    ClientStage stage;
    // Called after each successful command in the first attempt at its errand.
    std::function<void(const std::string& command)> onSuccess = [](auto&) {};

    void Play() {
        EngineCore::EngineCoreEvents::SystemEvents::OnSendingSyncMsgCallback +=
            Bind([this](int, EngineCore::NetworkStatus status) {
                if (status == EngineCore::NetworkStatus::TIMEOUT) m_hadTimeOut = true;
            });
        for (auto& errand : Errands()) {
            // Skip collecting a task's reward if that isn't possible now: either it was collected already, or
            // the client doesn't know yet that the task is completed. Then CollectTaskReward() does it later.
            bool isReward = Contains(errand, "TaskReward");
            if (isReward && !CanTap(errand[0])) continue;
            bool isDone = false;
            for (int tries = 0; tries < 5 && !isDone; ++tries) {
                if (!isReward) CollectTaskReward();
                PlayerState before;
                m_hadTimeOut = false;
                bool haveAllSucceeded = RunAll(errand, /*isFirstAttempt=*/tries == 0);
                ASSERT_TRUE(Try("home")) << testing::PrintToString(errand) << "\n"
                                         << m_error << testing::PrintToString(stage.Windows());
                // "join 8" loses a jigsaw on purpose. HadEffect() can't check that, so it is never repeated.
                isDone = (haveAllSucceeded && !m_hadTimeOut) || Contains(errand, "join 8") ||
                         (!IsStillInProgress(errand) && HadEffect(errand, before));
            }
            EXPECT_TRUE(isDone) << testing::PrintToString(errand) << m_error
                                << testing::PrintToString(PlayerState().tasks);
        }
    }

private:
    // Collects the reward of a completed task, if the main screen offers one. Its button stays if the
    // connection is lost meanwhile: then tries again.
    void CollectTaskReward() {
        const std::string gift = "ScrollView:Viewport:Content[0]:Button_gift";
        for (int tries = 0; tries < 5 && stage.CanTap("UI_mainpanel_1", gift); ++tries) {
            Try("tap UI_mainpanel_1 " + gift);
            Try("home");
        }
    }
    // Runs one command. If it fails, returns false and stores the error.
    bool Try(const std::string& command) {
        std::istringstream line(command);
        std::ostringstream answer;
        bool isDone = RunScript(line, answer) == 0;
        if (!isDone) m_error = answer.str();
        return isDone;
    }
    // Runs the commands of an errand. Returns false after four failures in a row.
    bool RunAll(const Errand& errand, bool isFirstAttempt) {
        std::string lastTap;
        for (auto command = errand.begin(); command != errand.end(); ++command) {
            if (command->starts_with("tap")) lastTap = *command;
            for (int tries = 0; !Try(*command); ++tries) {
                if (tries == 3) return false;
                command = Recover(command, errand.end(), lastTap);
            }
            if (isFirstAttempt) onSuccess(*command);
        }
        return true;
    }
    // Prepares another try. Returns the command for it: a later one if the failed one did have its effect.
    Errand::const_iterator Recover(Errand::const_iterator failed, Errand::const_iterator end,
                                   const std::string& lastTap) {
        const std::string tryAgain = "Panel_use:two:btn0";  // in the dialog after a lost connection
        if (stage.CanTap("UI_popup_0", tryAgain)) Try("tap UI_popup_0 " + tryAgain);
        stage.WaitSeconds(6);
        auto possibleTap = std::find_if(failed, end, [&](auto& command) { return CanTap(command); });
        // If the player has used up a prop in a search, the search pauses, and a panel offers more of it.
        if (stage.CanTap("UI_sence_pause", "Button_continue"))
            Try("tap UI_sence_pause Button_continue");  // The panel has closed, but the pause hasn't ended.
        else if (possibleTap != end && possibleTap != failed)
            return possibleTap;
        else if (!failed->starts_with("tap"))
            Try(lastTap);  // The failed command waits for a result of this tap.
        else if (stage.CanTap("UI_sence_1", "btn_quit"))
            Try("tap UI_sence_1 btn_quit");  // closes the panel, which the script doesn't expect
        return failed;
    }
    // False if the command isn't a tap, or if its button can't be tapped now.
    bool CanTap(const std::string& command) const {
        std::istringstream words(command);
        std::string tap, window, id;
        words >> tap >> window >> std::ws;
        std::getline(words, id);
        return tap == "tap" && stage.CanTap(window, id);
    }
    // True if the errand starts a task from the main screen's list, and this task is still in progress.
    static bool IsStillInProgress(const Errand& errand) {
        auto system = TaskSystem::Mine();
        return system && std::any_of(system->CurrentTaskList().begin(), system->CurrentTaskList().end(),
                                     [&](auto& task) {
                                         return task->TaskCurrentStatus == TaskStatus::PROGRESSING &&
                                                Contains(errand, "[" + task->TaskData().name + "]:RawImage");
                                     });
    }
    static bool HadEffect(const Errand& errand, const PlayerState& before) {
        PlayerState now;
        if (now.tasks != before.tasks) return true;
        // Searches and other games can change coins and props before they end. Only a changed task shows that
        // they were completed. "Button_action" is the button that starts them.
        bool isPlay =
            Contains(errand, "find") || Contains(errand, "join") || Contains(errand, "Button_action");
        return !isPlay && (now.coins != before.coins || now.cash != before.cash ||
                           now.props != before.props || now.officerLevels != before.officerLevels);
    }

    bool m_hadTimeOut = false;
    std::string m_error;
};

// Expects the same result as on a good connection.
void ExpectTheUsualResult() {
    GlobalInfo::MY_PLAYER_INFO()->SyncPlayerBag();
    PlayerState now;
    constexpr int64_t firstTaskOfSecondCase = 1022, sideTasks[] = {1102, 1104};
    int32_t coins = 300;  // of a new player
    for (int64_t task : ConfChapter::Get(1)->taskIds) coins += ConfTask::Get(task)->rewardCoin;
    for (int64_t task : sideTasks) coins += ConfTask::Get(task)->rewardCoin;
    for (int64_t building : {2, 3, 4, 6}) coins -= ConfBuilding::Get(building)->coin;
    // Searches bring more than the shop takes. Both vary with random rewards and prices.
    EXPECT_NEAR(now.coins, coins + 290, 90);
    EXPECT_TRUE(now.tasks.contains(firstTaskOfSecondCase)) << "the second case must have begun";
    for (int64_t task : sideTasks)
        EXPECT_FALSE(now.tasks.contains(task)) << "completed tasks must leave the list: " << task;
    EXPECT_EQ(GlobalInfo::MY_PLAYER_INFO()->GetOfficerInfo(1)->level(), 2) << "must be promoted only once";
    EXPECT_GE(GlobalInfo::MY_PLAYER_INFO()->Level(), 4);
    auto& mailbox = dynamic_cast<MailSystem&>(*GlobalInfo::MY_PLAYER_INFO()->PlayerMailSystem());
    EXPECT_EQ(mailbox.SortMailList().size(), 2)
        << "must be the welcome mail, and one about the title that the player has earned with the case";
}

void AllowErrorsAfterLostReplies() {
    AllowConnectionErrors();
    // The server's replies to repeated requests whose first reply was lost.
    AllowErrorLines("already");
    AllowErrorLines("friend request");
}

TEST(PoorConnection, EveryTenthReplyIsLost) {
    RetryingPlayer player;
    std::atomic<int> requests = 0;
    Interceptor proxy(player.stage.server.Address());
    // Pings don't count: losing their replies would only make this test slower.
    proxy.losesResponse = [&](const std::string& path) {
        return path != "ping/ping" && ++requests % 10 == 0;
    };
    GameConst::SetServerIP(proxy.Address());
    GlobalInfo::SERVER_ADDRESS = proxy.Address();  // The client may have copied the old address already.
    AllowErrorsAfterLostReplies();
    player.Play();
    ExpectTheUsualResult();
}

// The server stops after each command that gains or spends something, and starts again after some seconds.
struct Outage : testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(Seconds, Outage, testing::Values(3, 25, 120));
TEST_P(Outage, LosesNothing) {
    RetryingPlayer player;
    AllowErrorsAfterLostReplies();
    int outages = 0;
    auto& server = player.stage.server;
    player.onSuccess = [&](const std::string& command) {
        for (auto* part : {"find 1",                               // "find 10" or "find 12" ends a search
                           "btn_buy", "btn_unlock", "btnUpgrade",  // pay for a prop, a building, an officer
                           "btnUse", "page:Button",                // collect a gift by mail, a task's reward
                           "btnSale"}) {                           // "continue" in an incident, a side game
            if (command.find(part) == command.npos) continue;
            ++outages;
            server.Stop();
            EngineCore::TimeModule::Instance().SetTimeout(Bind([&] { server.Start(); }),
                                                          static_cast<float>(GetParam()));
        }
    };
    player.Play();
    ExpectTheUsualResult();
    EXPECT_GE(outages, 20);
}

}  // namespace
