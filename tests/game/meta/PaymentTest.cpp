// Wherever the player pays or gets something, client and server must agree afterwards, also after a double
// tap or a lost reply.
#include <gmock/gmock.h>

#include <algorithm>
#include <atomic>
#include <sstream>

#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/session/GlobalInfo.h"
#include "config/local/GameConst.h"
#include "events/game/NetWorkEvents.h"
#include "main/ReplyDelay.h"
#include "main/RunScript.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"
#include "support/Interceptor.h"

using namespace QuarinGame;

namespace {

struct Belongings {
    int32_t coins = 0, cash = 0, level = 0;
    std::map<int64_t, int32_t> props, ranks;
    bool operator==(const Belongings&) const = default;
    friend std::ostream& operator<<(std::ostream& out, const Belongings& has) {
        return out << has.coins << " coins, " << has.cash << " cash, level " << has.level << ", props "
                   << testing::PrintToString(has.props) << ", officers " << testing::PrintToString(has.ranks);
    }
};

struct Payment {
    const char *name, *request;
    std::map<int64_t, int32_t> props;  // given to the player first
    std::string script;                // script that starts on the main screen
    const char *window, *button;       // that sends the request
    int64_t doneTask = 0;              // finished by a command for developers
};

const std::map<int64_t, int32_t> parts{{201, 1}, {202, 1}, {203, 1}, {204, 1}, {205, 1}, {211, 9}, {212, 9}};
const std::string addAFriend = R"(
tap UI_mainpanel_1 Panel_down:grid:Toggle_6
wait UI_friend_1
tap UI_friend_1 Button_search
run 1
tap UI_friend_1 card:InputField
type 100001
tap UI_friend_1 card:btn_1
wait UI_popup_0
tap UI_popup_0 Panel_use:one:btn0
gone UI_popup_0
tap UI_friend_1 card:Button_close
run 1
)";
const std::string openBag = "tap UI_mainpanel_1 Panel_down:grid:Toggle_3\nwait UI_bag_1\nrun 1\n";
const std::string openShop = "tap UI_mainpanel_1 Panel_down:grid:Toggle_5\nwait UI_store_1\nrun 1\n";
const std::string openOfficers = "tap UI_mainpanel_1 Panel_down:grid:Toggle_2\nwait UI_Police\nrun 1\n";

const Payment payments[] = {
    {"Market", "player/market/buy", {}, openShop, "UI_store_1", "btn_buy"},
    {"BlackMarket",
     "player/market/black/fresh",
     {},
     openShop + "tap UI_store_1 btnBlackMarket\n",
     "UI_store_1",
     "btn_refresh"},
    {"FoodShop", "player/market/buy", {}, "open UI_store_energy\n", "UI_store_energy", "grid[1]:btnbuy"},
    {"Coins", "player/market/buy", {}, "open UI_store_coin\n", "UI_store_coin", "grid[0]:btnbuy"},
    {"Wheel", "player/lotto/buy", {}, "open UI_slots_1\n", "UI_slots_1", "btn_play"},
    {"Present", "checkin/checkin", {}, "", "UI_dailyattendance", "btn_buy"},
    {"Promotion", "officer/update", parts, openOfficers, "UI_Police", "Upgrade:btnUpgrade"},
    {"Employment", "officer/combine", parts,
     openOfficers + "tap UI_Police leftBtn:2\nrun 1\ntap UI_Police Panel:grid[1]\n", "UI_Police",
     "Upgrade:btnEmploy"},
    {"Meal",
     "skill/emit",
     {{11, 2}},
     openBag + "tap UI_bag_1 miaosu:btnMultiFunc\n",
     "UI_bag_useprop",
     "Button_continue"},
    {"MealInTheShop", "skill/emit", {{11, 2}}, "open UI_store_energy\n", "UI_store_energy", "grid[0]:btnUse"},
    {"Box",
     "player/prop/drop",
     {{301, 2}},
     openBag + "tap UI_bag_1 leftBtn:btnGiffBox\nrun 1\ntap UI_bag_1 miaosu:btnUse\n",
     "UI_bag_useprop",
     "Button_continue"},
    {"Sale",
     "player/prop/sell",
     {{201, 3}},
     openBag + "tap UI_bag_1 leftBtn:btnPieces\nrun 1\ntap UI_bag_1 miaosu:btnMultiFunc\n",
     "UI_bag_useprop",
     "Button_continue"},
    {"House", "building/unlock", {}, "house 2\n", "UI_unlockbuilding_animate", "btn_unlock"},
    {"Task",
     "task/commit",
     {},
     "run 5\ntap UI_mainpanel_1 ScrollView:Viewport:Content[0]:Button_gift\n",
     "UI_mainpanel_1",
     "Panel_TaskReward:page:Button",
     1001},
    {"Letter",
     "email/reward",
     {},
     "tap UI_mainpanel_toparea Panel_top:Button_back\nwait UI_mail_1\ntap UI_mail_1 Viewport:Content[0]\n",
     "UI_mail_1",
     "btnUse"},
    {"Friend",
     "player/friend/gift/draw",
     {},
     addAFriend + "tap UI_friend_1 leftBtn:btn_3\nrun 1\ntap UI_friend_1 leftBtn:btn_1\nrun 1\n" +
         "tap UI_friend_1 Panel_friend:Content[0]:Buttongift\nwait UI_popup_0\n" +
         "tap UI_popup_0 Panel_use:one:btn0\ngone UI_popup_0\ntap UI_friend_1 Button_gift\n",
     "UI_friend_1",
     "table:Panel_friend:Content[0]:btn_1"},
    {"Trophy",
     "/player/achievement/submit",
     {},
     addAFriend + "tap UI_mainpanel_1 Panel_down:grid:Toggle_4\nwait UI_achievement_1\nrun 5\n" +
         "tap UI_achievement_1 Panel:grid[0]:icon\n",
     "UI_achievement_2",
     "Image_1:btn_1"},
};
void PrintTo(const Payment& payment, std::ostream* out) { *out << payment.name; }

struct PaymentTest : testing::TestWithParam<Payment> {
    ClientStage stage;
    Interceptor between{stage.server.Address()};
    std::atomic<int> requests = 0;  // requests that pay, take or use something
    std::atomic<bool> losesReply = false;

    void Prepare() {
        auto& payment = GetParam();
        between.loses = [this, &payment](const std::string& path) {
            if (std::none_of(std::begin(payments), std::end(payments),
                             [&](auto& r) { return path == r.request; }))
                return false;
            ++requests;
            return path == payment.request && losesReply.exchange(false);
        };
        GameConst::SetServerIP(between.Address());
        GlobalInfo::SERVER_ADDRESS = between.Address();
        if (payment.script.empty())
            stage.EnterCity();
        else
            stage.ComeHome();
        for (auto& [prop, count] : payment.props) stage.GetProp(prop, count);
        if (payment.doneTask) {
            auto finish = std::make_shared<GmFinishTask>();
            finish->set_taskid(payment.doneTask);
            GameEvents::NetWorkEvents::SendAsyncMsg(finish);
        }
        stage.Run(1);
        std::istringstream script(payment.script);
        std::ostringstream answers;
        ASSERT_EQ(RunScript(script, answers), 0) << answers.str();
        stage.WaitFor(payment.window);
        stage.Run(1);
        requests = 0;
    }
    void Tap(int times) {
        auto at = stage.CentreOf(*stage.Find(GetParam().window, GetParam().button));
        while (times--) stage.TapAt(at);
    }
    void TapTwice() {
        Tap(2);
        stage.Run(8);
        EXPECT_EQ(requests, 1);
        EXPECT_THAT(DialogText(), testing::AnyOf("", "It is yours.")) << "the second tap causes no error";
        auto has = Count(), onServer = CountOnServer();
        // The wheel's prize isn't shown yet. It can be experience.
        if (GetParam().request == std::string("player/lotto/buy")) has.level = onServer.level;
        EXPECT_EQ(has, onServer);
    }
    std::string DialogText() {
        auto windows = stage.Windows();
        bool isOpen = std::find(windows.begin(), windows.end(), "UI_popup_0") != windows.end();
        return isOpen ? stage.Text("UI_popup_0", "Panel_use:content") : "";
    }
    static Belongings Count() {
        auto player = GlobalInfo::MY_PLAYER_INFO();
        Belongings has{player->Coin(), player->Cash(), player->Level(), {}, {}};
        for (auto& [id, prop] : player->Bag_infos())
            if (prop.count != 0) has.props[id] = prop.count;
        for (auto& officer : player->Officer_infos()) has.ranks[officer->officerid()] = officer->level();
        return has;
    }
    Belongings CountOnServer() {
        PlayerInfoManager::Instance().SyncLatestPlayerInfo();
        GlobalInfo::MY_PLAYER_INFO()->SyncPlayerBag();
        stage.Run(1);
        return Count();
    }
};

TEST_P(PaymentTest, PaysOnceForTwoTaps) {
    Prepare();
    TapTwice();
}
TEST_P(PaymentTest, PaysOnceForTwoTapsOnASlowConnection) {
    Prepare();
    QuarinGame::SetReplyDelay(0.3);
    TapTwice();
}

TEST_P(PaymentTest, AgreesWithTheServerAfterALostReply) {
    Prepare();
    losesReply = true;
    ExpectErrorLine("returned nothing");
    Tap(1);
    stage.WaitFor("UI_popup_0");
    stage.Run(1);
    stage.Tap("UI_popup_0", "Panel_use:two:btn0");
    stage.WaitUntilGone("UI_popup_0");
    stage.Run(3);
    EXPECT_EQ(requests, 1) << "payments aren't repeated automatically";
    for (auto* outdated : {"UI_bag_useprop", "UI_store_energy", "UI_store_coin", "UI_slots_1",
                           "UI_achievement_2", "UI_unlockbuilding_animate"})
        EXPECT_THAT(stage.Windows(), testing::Not(testing::Contains(outdated)));
    auto has = Count();
    EXPECT_EQ(has, CountOnServer());
}

INSTANTIATE_TEST_SUITE_P(Payment, PaymentTest, testing::ValuesIn(payments),
                         [](auto& info) { return std::string(info.param.name); });

}  // namespace
