// Tests each button with which the player pays for something, uses it up, or collects a reward. Afterwards
// client and server must agree on what the player has, also after a double tap or a lost response.
#include <gmock/gmock.h>

#include <algorithm>
#include <atomic>
#include <sstream>

#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/services/LocalizeModule.h"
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

// What the player has.
struct Belongings {
    int32_t coins = 0, cash = 0, level = 0;
    std::map<int64_t, int32_t> props, officerLevels;  // counts and levels by id
    bool operator==(const Belongings&) const = default;
    friend std::ostream& operator<<(std::ostream& out, const Belongings& has) {
        return out << has.coins << " coins, " << has.cash << " cash, level " << has.level << ", props "
                   << testing::PrintToString(has.props) << ", officers "
                   << testing::PrintToString(has.officerLevels);
    }
};

// A button to test. The script starts on the main screen. Its commands are "tap WINDOW WIDGET", "wait WINDOW"
// (until it opens), "gone WINDOW" (until it has closed), "open WINDOW", "run SECONDS", "type TEXT", and
// "house NUMBER", which taps a building of the city. "list[1]" is the second row of a list.
struct Payment {
    const char* name;                  // of the test
    const char* request;               // HTTP path of the request that pays, uses or collects something
    std::map<int64_t, int32_t> props;  // given to the player first: counts by id
    std::string script;                // commands that lead to the window; empty: it opens by itself
    const char *window, *button;       // the button sends the request
    int64_t completedTask = 0;         // id of a task to complete first; 0: none
};

constexpr int64_t pizza = 11, notebook = 201, parcel = 301;  // ids of props: items in the bag
// Props with which the player can employ an officer and promote another.
const std::map<int64_t, int32_t> ingredients{{201, 1}, {202, 1}, {203, 1}, {204, 1},
                                             {205, 1}, {211, 9}, {212, 9}};

// Opens the friends' tab (Toggle_6) and makes friends with player 100001, who is built in and accepts every
// friend request.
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
// Scripts that open other tabs of the main screen.
const std::string openBag = "tap UI_mainpanel_1 Panel_down:grid:Toggle_3\nwait UI_bag_1\nrun 1\n";
const std::string openMarket = "tap UI_mainpanel_1 Panel_down:grid:Toggle_5\nwait UI_store_1\nrun 1\n";
const std::string openOfficers = "tap UI_mainpanel_1 Panel_down:grid:Toggle_2\nwait UI_Police\nrun 1\n";

constexpr const char* lotteryRequest = "player/lotto/buy";
const Payment payments[] = {
    {"Market", "player/market/buy", {}, openMarket, "UI_store_1", "btn_buy"},
    {"BlackMarket",
     "player/market/black/fresh",
     {},
     openMarket + "tap UI_store_1 btnBlackMarket\n",
     "UI_store_1",
     "btn_refresh"},
    {"EnergyShop", "player/market/buy", {}, "open UI_store_energy\n", "UI_store_energy", "grid[1]:btnbuy"},
    {"CoinShop", "player/market/buy", {}, "open UI_store_coin\n", "UI_store_coin", "grid[0]:btnbuy"},
    {"Lottery", lotteryRequest, {}, "open UI_slots_1\n", "UI_slots_1", "btn_play"},
    {"DailyReward", "checkin/checkin", {}, "", "UI_dailyattendance", "btn_buy"},
    {"Promotion", "officer/update", ingredients, openOfficers, "UI_Police", "Upgrade:btnUpgrade"},
    {"Employment", "officer/combine", ingredients,
     openOfficers + "tap UI_Police leftBtn:2\nrun 1\ntap UI_Police Panel:grid[1]\n", "UI_Police",
     "Upgrade:btnEmploy"},
    {"Meal",
     "skill/emit",
     {{pizza, 2}},
     openBag + "tap UI_bag_1 miaosu:btnMultiFunc\n",
     "UI_bag_useprop",
     "Button_continue"},
    {"MealInTheShop",
     "skill/emit",
     {{pizza, 2}},
     "open UI_store_energy\n",
     "UI_store_energy",
     "grid[0]:btnUse"},
    {"GiftBox",
     "player/prop/drop",
     {{parcel, 2}},
     openBag + "tap UI_bag_1 leftBtn:btnGiffBox\nrun 1\ntap UI_bag_1 miaosu:btnUse\n",
     "UI_bag_useprop",
     "Button_continue"},
    {"Sale",
     "player/prop/sell",
     {{notebook, 3}},
     openBag + "tap UI_bag_1 leftBtn:btnPieces\nrun 1\ntap UI_bag_1 miaosu:btnMultiFunc\n",
     "UI_bag_useprop",
     "Button_continue"},
    {"Building", "building/unlock", {}, "house 2\n", "UI_unlockbuilding_animate", "btn_unlock"},
    {"Task",
     "task/commit",
     {},
     "run 5\ntap UI_mainpanel_1 ScrollView:Viewport:Content[0]:Button_gift\n",
     "UI_mainpanel_1",
     "Panel_TaskReward:page:Button",
     /*completedTask=*/1001},
    // Despite its name, Button_back opens the mail.
    {"Mail",
     "email/reward",
     {},
     "tap UI_mainpanel_toparea Panel_top:Button_back\nwait UI_mail_1\ntap UI_mail_1 Viewport:Content[0]\n",
     "UI_mail_1",
     "btnUse"},
    // Switching between two tabs reloads the list of friends. Then the script sends the new friend a gift.
    // They return one, which the tested button collects.
    {"FriendGift",
     "player/friend/gift/draw",
     {},
     addAFriend + "tap UI_friend_1 leftBtn:btn_3\nrun 1\ntap UI_friend_1 leftBtn:btn_1\nrun 1\n" +
         "tap UI_friend_1 Panel_friend:Content[0]:Buttongift\nwait UI_popup_0\n" +
         "tap UI_popup_0 Panel_use:one:btn0\ngone UI_popup_0\ntap UI_friend_1 Button_gift\n",
     "UI_friend_1",
     "table:Panel_friend:Content[0]:btn_1"},
    // With their first friend, the player reaches an achievement, whose reward the tested button collects.
    {"Achievement",
     "/player/achievement/submit",  // begins with a slash, unlike the others
     {},
     addAFriend + "tap UI_mainpanel_1 Panel_down:grid:Toggle_4\nwait UI_achievement_1\nrun 5\n" +
         "tap UI_achievement_1 Panel:grid[0]:icon\n",
     "UI_achievement_2",
     "Image_1:btn_1"},
};
void PrintTo(const Payment& payment, std::ostream* out) { *out << payment.name; }

struct PaymentTest : testing::TestWithParam<Payment> {
    ClientStage stage;
    Interceptor interceptor{stage.server.Address()};  // a proxy that can lose responses of the server
    std::atomic<int> requests = 0;                    // sent for any button in `payments`
    std::atomic<bool> losesNextResponse = false;      // to the request of the tested button

    // Logs in through the interceptor and runs the script, which leads to the tested button.
    void Prepare() {
        auto& payment = GetParam();
        // Called for each request. Returns whether its response gets lost.
        interceptor.losesResponse = [this, &payment](const std::string& path) {
            if (std::none_of(std::begin(payments), std::end(payments),
                             [&](auto& listed) { return path == listed.request; }))
                return false;
            ++requests;
            return path == payment.request && losesNextResponse.exchange(false);
        };
        GameConst::SetServerIP(interceptor.Address());
        GlobalInfo::SERVER_ADDRESS = interceptor.Address();
        // Only the daily reward has no script: its window opens by itself. EnterCityAndCollectReward() would
        // close it.
        if (payment.script.empty())
            stage.EnterCity();
        else
            stage.EnterCityAndCollectReward();
        for (auto& [prop, count] : payment.props) stage.AddProp(prop, count);
        if (payment.completedTask) {
            auto command = std::make_shared<GmFinishTask>();  // a request for tests
            command->set_taskid(payment.completedTask);
            GameEvents::NetWorkEvents::SendAsyncMsg(command);
        }
        stage.WaitSeconds(1);
        std::istringstream script(payment.script);
        std::ostringstream output;
        ASSERT_EQ(RunScript(script, output), 0) << output.str();
        stage.WaitFor(payment.window);
        stage.WaitSeconds(1);
        requests = 0;
    }
    void Tap(int times) {
        auto button = stage.CentreOf(*stage.Find(GetParam().window, GetParam().button));
        while (times--) stage.TapAt(button);
    }
    void TapTwiceAndExpectOnePayment() {
        Tap(2);
        stage.WaitSeconds(8);  // the client adds the lottery's prize only after its animation
        EXPECT_EQ(requests, 1);
        // Shops confirm a purchase with this text.
        EXPECT_THAT(DialogText(), testing::AnyOf("", LocalizeModule::GetString("shop_rmb_ok")))
            << "the second tap must cause no error";
        auto inClient = BelongingsInClient(), onServer = BelongingsOnServer();
        // If the lottery's prize is experience, the client learns of a new level later than the server.
        if (GetParam().request == std::string(lotteryRequest)) inClient.level = onServer.level;
        EXPECT_EQ(inClient, onServer);
    }
    std::string DialogText() {
        auto windows = stage.Windows();
        bool isOpen = std::find(windows.begin(), windows.end(), "UI_popup_0") != windows.end();
        return isOpen ? stage.Text("UI_popup_0", "Panel_use:content") : "";
    }
    static Belongings BelongingsInClient() {
        auto player = GlobalInfo::MY_PLAYER_INFO();
        Belongings has{player->Coin(), player->Cash(), player->Level(), {}, {}};
        for (auto& [id, prop] : player->Bag_infos())
            if (prop.count != 0) has.props[id] = prop.count;
        for (auto& officer : player->Officer_infos())
            has.officerLevels[officer->officerid()] = officer->level();
        return has;
    }
    // Makes the client load everything again from the server, and then reads it in the client.
    Belongings BelongingsOnServer() {
        PlayerInfoManager::Instance().SyncLatestPlayerInfo();
        GlobalInfo::MY_PLAYER_INFO()->SyncPlayerBag();
        PlayerInfoManager::Instance().SyncOfficers();
        stage.WaitSeconds(1);
        return BelongingsInClient();
    }
};

TEST_P(PaymentTest, PaysOnceForTwoTaps) {
    Prepare();
    TapTwiceAndExpectOnePayment();
}
TEST_P(PaymentTest, PaysOnceForTwoTapsOnASlowConnection) {
    Prepare();
    QuarinGame::SetReplyDelay(0.3);  // in seconds
    TapTwiceAndExpectOnePayment();
}

TEST_P(PaymentTest, AgreesWithTheServerAfterALostResponse) {
    Prepare();
    losesNextResponse = true;
    ExpectErrorLine("returned nothing");
    Tap(1);
    stage.WaitFor("UI_popup_0");  // asks whether to reconnect
    stage.WaitSeconds(1);
    stage.Tap("UI_popup_0", "Panel_use:two:btn0");  // reconnects
    stage.WaitUntilGone("UI_popup_0");
    stage.WaitSeconds(3);
    EXPECT_EQ(requests, 1) << "payments must not be repeated automatically";
    // These windows close after an outage, because their contents are outdated.
    for (auto* window : {"UI_bag_useprop", "UI_store_energy", "UI_store_coin", "UI_slots_1",
                         "UI_achievement_2", "UI_unlockbuilding_animate"})
        EXPECT_THAT(stage.Windows(), testing::Not(testing::Contains(window)));
    auto inClient = BelongingsInClient();
    EXPECT_EQ(inClient, BelongingsOnServer());
}

INSTANTIATE_TEST_SUITE_P(Payment, PaymentTest, testing::ValuesIn(payments),
                         [](auto& info) { return std::string(info.param.name); });

}  // namespace
