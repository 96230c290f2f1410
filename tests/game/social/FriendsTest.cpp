#include <gmock/gmock.h>

#include "client/services/LocalizeModule.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/session/GlobalInfo.h"
#include "game/social/FriendDataManager.h"
#include "platform/pointer/Controls.h"
#include "platform/pointer/InputField.h"
#include "support/ErrorLines.h"
#include "support/ManualServerStage.h"
#include "ui/toolkit/LazyLoad.h"

using namespace QuarinGame;
using namespace MsgStatusCodeUtil;
using testing::ElementsAre;

namespace {

const std::string friendsWindow = "UI_friend_1", popUp = "UI_popup_0";
// Tabs for friends, for received friend requests, and for the player's requests that were accepted.
const std::string friendsTab = "leftBtn:btn_1", receivedTab = "leftBtn:btn_2", acceptedTab = "leftBtn:btn_3";
// The first row ("Content[0]") in the list of friends, with its buttons.
const std::string firstFriend = "Panel_friend:Content[0]:", profileButton = firstFriend + "Icon_Root",
                  giftButton = firstFriend + "Buttongift", deleteButton = firstFriend + "Button";
// Buttons of the first row in the list of friend requests. The prefab names them like those of a friend.
const std::string acceptFirst = "Panel_application:Content[0]:Buttongift",
                  declineFirst = "Panel_application:Content[0]:Button";
// Views in front of the lists.
const std::string addFriendView = "card:", giftsView = "table:";

std::string Translated(const char* key, const std::string& value = "") {
    return LocalizeModule::GetString(key, {value});
}
// Waits for a message dialog, closes it and returns its text.
std::string CloseDialog(ClientStage& stage) {
    stage.WaitFor(popUp);
    stage.WaitSeconds(0.5f);
    auto text = stage.Text(popUp, "content");
    stage.Tap(popUp, "one:btn0");
    stage.WaitUntilGone(popUp);
    return text;
}

// With the real game server. Its built-in player Marlowe, whose id is 100001, accepts friend requests and
// sends gifts at once.
TEST(Friends, CanBeAddedByIdAndExchangeGifts) {
    ClientStage stage;
    stage.EnterCityAndCollectReward();
    const std::string friendsButton = "Panel_down:grid:Toggle_6";
    stage.Tap("UI_mainpanel_1", friendsButton);
    stage.WaitFor(friendsWindow);
    stage.WaitSeconds(1);
    EXPECT_TRUE(stage.Find(friendsWindow, "Panel_friend:Text_nobody")->IsActive()) << "no friends yet";

    auto openAddFriend = [&] {
        stage.Tap(friendsWindow, "Button_search");
        stage.WaitSeconds(0.5f);
    };
    // Sends a friend request and returns the message that the client shows.
    auto addFriend = [&](const std::string& playerId) {
        stage.Tap(friendsWindow, addFriendView + "InputField");
        stage.Type(playerId);
        stage.WaitSeconds(0.2f);
        stage.Tap(friendsWindow, addFriendView + "btn_1");
        return CloseDialog(stage);
    };
    openAddFriend();
    EXPECT_EQ(addFriend(std::to_string(GlobalInfo::MY_PLAYER_ID)), Translated("friend_number_self_ID"));
    stage.Tap(friendsWindow, addFriendView + "Button_close");
    stage.WaitSeconds(0.5f);
    openAddFriend();
    auto field = stage.Find(friendsWindow, addFriendView + "InputField")->Get<Platform::InputField>();
    EXPECT_EQ(field->GetText(), std::to_string(GlobalInfo::MY_PLAYER_ID))
        << "the view must keep the id when it closes";
    field->SetText("");
    EXPECT_EQ(addFriend("１００００１ "), Translated("friend_ask_for"))
        << "full-width digits must be accepted";
    EXPECT_EQ(field->GetText(), "") << "must be ready for the next id";
    stage.Tap(friendsWindow, addFriendView + "Button_close");
    stage.WaitSeconds(0.5f);
    ASSERT_TRUE(stage.Until([&] { return stage.Text(friendsWindow, "Panel_friend:Text_1") == "1/50"; }))
        << "the list must show the new friend without a tap on its tab";
    EXPECT_EQ(stage.Text(friendsWindow, firstFriend + "Text_name"), "Marlowe");
    auto badge = stage.Find(friendsWindow, acceptedTab + ":Canvas:ImgWarn");
    EXPECT_TRUE(badge->IsActive());
    stage.Tap(friendsWindow, acceptedTab);
    EXPECT_TRUE(stage.Until([&] { return !badge->IsActive(); })) << "the player has seen who accepted";
    stage.Tap(friendsWindow, friendsTab);
    stage.WaitSeconds(0.5f);

    stage.Tap(friendsWindow, profileButton);
    stage.WaitSeconds(1);
    EXPECT_EQ(stage.Text(friendsWindow, "Image_id:Text (1)"), "100001");
    stage.Tap(friendsWindow, "Panel_lift:Button_close");
    stage.WaitSeconds(0.5f);

    stage.Tap(friendsWindow, giftButton);
    EXPECT_EQ(CloseDialog(stage), Translated("friend_gift_send", "9")) << "nine gifts must be left for today";
    EXPECT_FALSE(stage.Find(friendsWindow, giftButton)->Get<Platform::Button>()->IsInteractable())
        << "the same friend must not get a second gift today";
    auto giftBadge = stage.Find(friendsWindow, "Button_gift:Canvas:ImgWarn");
    EXPECT_TRUE(stage.Until([&] { return giftBadge->IsActive(); }))
        << "must announce Marlowe's gift while the window is open";
    stage.Tap(friendsWindow, "Button_gift");
    ASSERT_TRUE(stage.Until([&] { return stage.Text(friendsWindow, giftsView + "Text_detail") == "0/10"; }))
        << "the text must show how many gifts were accepted today, and the daily limit";
    stage.Tap(friendsWindow, giftsView + "Panel_friend:Content[0]:btn_1");
    stage.WaitFor("UI_GiftResult");
    stage.WaitSeconds(0.5f);
    stage.Tap("UI_GiftResult", "btnSure");
    stage.WaitUntilGone("UI_GiftResult");
    EXPECT_EQ(stage.Text(friendsWindow, giftsView + "Text_detail"), "1/10");
    EXPECT_TRUE(stage.Find(friendsWindow, giftsView + "Text_nobody")->IsActive());
}

// The test takes the place of the game server: it sends replies with stage.Receive(), and finds the client's
// messages in stage.requests. ExpectErrorLine() expects an error in the client's log.
struct FriendsWindow : testing::Test {
    ManualServerStage stage;

    FriendsWindow() { stage.Open(friendsWindow); }
    // A reply with a list of players. Those with higher ids have higher levels, and were added earlier.
    static SCFriendResponse Players(FriendReqType type, const std::vector<int64_t>& ids) {
        SCFriendResponse reply;
        reply.set_type(type);
        reply.set_limit(50);
        reply.set_giftcountleft(1);  // The player can send one more gift today.
        for (auto id : ids) {
            auto* data = reply.add_friends();
            data->set_playerid(id);
            data->set_name("<b>" + std::to_string(id));  // looks like markup, but must be shown as it is
            data->set_level(static_cast<int32_t>(id));
            data->set_statustime(-id);
            data->set_gift(true);  // The player can send this friend a gift today.
        }
        return reply;
    }
    // Opens the list of friend requests, and closes the reminder that requests expire.
    void OpenFriendRequests(const std::vector<int64_t>& ids) {
        stage.Tap(friendsWindow, receivedTab);
        stage.Receive(Players(AGREEING, ids));
        CloseDialog(stage);
    }
    std::string NameInRow(const std::string& list, int row) {
        return stage.Text(friendsWindow, list + ":Content[" + std::to_string(row) + "]:Text_name");
    }
};

TEST_F(FriendsWindow, AcceptsAndDeclinesFriendRequests) {
    OpenFriendRequests({12, 11, 13, 14});
    // The next list must not open the reminder again, which would block the following taps.
    stage.Receive(Players(AGREEING, {12, 11, 13, 14}));
    stage.WaitSeconds(0.5f);
    EXPECT_EQ(NameInRow("Panel_application", 0), "<b>11") << "the newest request must come first";

    stage.Tap(friendsWindow, acceptFirst);
    SCFriendAgreeResponse reply;
    // The request was accepted before. The client reports that, but also treats it as a success. So two
    // dialogs open, and the success message is in front.
    reply.mutable_status()->set_code(FRIEND_ADDED);
    ExpectErrorLine("asked already");
    stage.Receive(reply);
    stage.WaitSeconds(1);
    stage.Tap(popUp, "one:btn0");
    stage.WaitSeconds(1);
    EXPECT_EQ(CloseDialog(stage), Translated("msg.304"));  // the text for FRIEND_ADDED
    EXPECT_EQ(NameInRow("Panel_application", 0), "<b>12");
    stage.Tap(friendsWindow, declineFirst);
    stage.Receive(SCFriendDelApplyResponse());
    EXPECT_EQ(NameInRow("Panel_application", 0), "<b>13");
    stage.WaitSeconds(0.5f);
    stage.Tap(friendsWindow, "Panel_application:btn_ignore");
    stage.Receive(SCFriendDelApplyResponse());
    EXPECT_TRUE(stage.Find(friendsWindow, "Panel_application:Text_nobody")->IsActive());
    EXPECT_THAT(stage.requests,
                ElementsAre("CSFriendRequest type: AGREEING", "CSFriendAgreeRequest playerId: 11",
                            "CSFriendDelApplyRequest friendId: 12", "CSFriendDelApplyRequest "))
        << "the last request must have no id, which declines all";
}

TEST_F(FriendsWindow, ReportsThatAFriendRequestWasAlreadySent) {
    SCFriendAddResponse reply;
    reply.mutable_status()->set_code(FRIEND_ADDED);
    ExpectErrorLine("asked already");
    stage.Receive(reply);
    EXPECT_EQ(CloseDialog(stage), Translated("msg.304"));
}

TEST_F(FriendsWindow, DisablesGiftsAtTheDailyLimit) {
    stage.Receive(Players(ADDED, {12, 30}));
    stage.WaitSeconds(0.5f);
    EXPECT_EQ(NameInRow("Panel_friend", 0), "<b>30") << "the friend with the highest level must come first";
    stage.Tap(friendsWindow, giftButton);
    stage.Receive(SCFriendGiftSendResponse());
    EXPECT_EQ(CloseDialog(stage), Translated("friend_gift_send", "0")) << "the daily limit must be reached";
    auto canGive = [&](int row) {
        return stage.Find(friendsWindow, "Panel_friend:Content[" + std::to_string(row) + "]:Buttongift")
            ->Get<Platform::Button>()
            ->IsInteractable();
    };
    EXPECT_FALSE(canGive(0) || canGive(1));
    EXPECT_THAT(stage.requests, ElementsAre("CSFriendGiftSendRequest friendId: 30"));
}

TEST_F(FriendsWindow, DeletesAFriendOnlyAfterConfirmation) {
    stage.Receive(Players(ADDED, {12, 30}));
    stage.WaitSeconds(0.5f);
    const std::string noButton = "two:btn0", yesButton = "two:btn1";
    for (auto& answer : {noButton, yesButton}) {
        stage.Tap(friendsWindow, deleteButton);
        stage.WaitFor(popUp);
        stage.WaitSeconds(0.5f);
        EXPECT_EQ(stage.Text(popUp, answer + ":Text"),
                  LocalizeModule::GetString(answer == yesButton ? "UI.OK" : "shop_no"));
        stage.Tap(popUp, answer);
        stage.WaitUntilGone(popUp);
    }
    stage.Receive(SCFriendDelResponse());
    EXPECT_EQ(NameInRow("Panel_friend", 0), "<b>12");
    EXPECT_THAT(stage.requests, ElementsAre("CSFriendDelRequest playerId: 30"));
}

// The list also changes while it is open, for example when another player accepts a friend request.
TEST_F(FriendsWindow, IgnoresTapsForTheFriendWhoWasInTheRowBefore) {
    stage.Receive(Players(ADDED, {12}));
    stage.WaitSeconds(0.5f);
    auto at = stage.CentreOf(*stage.Find(friendsWindow, giftButton));
    stage.Press(at);
    stage.Receive(Players(ADDED, {12, 30}));  // Friend 30 is now in the first row.
    stage.Release();
    stage.TapAt(at);
    EXPECT_THAT(stage.requests, testing::IsEmpty()) << "must not send a gift to friend 30";
}

TEST_F(FriendsWindow, ReloadsTheListAfterAnError) {
    stage.Receive(Players(ADDED, {12}));
    stage.WaitSeconds(0.5f);
    stage.Tap(friendsWindow, profileButton);
    SCFriendViewResponse viewReply;
    viewReply.mutable_status()->set_code(FRIEND_NO);  // The other player has ended the friendship.
    ExpectErrorLine("no friends");
    stage.Receive(viewReply);
    CloseDialog(stage);
    EXPECT_FALSE(stage.Find(friendsWindow, "Panel_detail")->IsActive()) << "the profile must close";

    stage.Tap(friendsWindow, giftButton);
    SCFriendGiftSendResponse giftReply;
    giftReply.mutable_status()->set_code(FRIEND_NO);
    ExpectErrorLine("no friends");
    stage.Receive(giftReply);
    CloseDialog(stage);
    EXPECT_EQ(stage.requests.back(), "CSFriendRequest type: ADDED");

    OpenFriendRequests({12});
    stage.Tap(friendsWindow, declineFirst);
    SCFriendDelApplyResponse declineReply;
    declineReply.mutable_status()->set_code(FRIEND_NO_APPLY);  // The friend request doesn't exist any more.
    ExpectErrorLine("no such application");
    stage.Receive(declineReply);
    CloseDialog(stage);
    EXPECT_EQ(stage.requests.back(), "CSFriendRequest type: AGREEING");
}

TEST_F(FriendsWindow, RestoresThePreviousStateIfTheServerRejectsAChange) {
    auto reject = [&](auto reply) {
        reply.mutable_status()->set_code(CANNOT_WRITE);
        ExpectErrorLine("nothing can be written");
        stage.Receive(reply);
        CloseDialog(stage);
    };
    stage.Receive(Players(ADDED, {12}));
    OpenFriendRequests({12});
    const std::string allowFriendRequestsToggle = "Panel_application:Toggle_1";
    auto allowsFriendRequests = [&] {
        return stage.Find(friendsWindow, allowFriendRequestsToggle)->Get<Platform::Toggle>()->IsOn();
    };
    stage.Tap(friendsWindow, allowFriendRequestsToggle);
    EXPECT_FALSE(allowsFriendRequests());
    reject(SCFriendSwitchResponse());
    EXPECT_TRUE(allowsFriendRequests());

    stage.Tap(friendsWindow, "Button_gift");
    SCFriendGiftResponse gifts;
    gifts.set_limit(10);
    gifts.add_friendgiftlists()->set_giftid(1);
    stage.Receive(gifts);
    stage.WaitSeconds(0.5f);
    stage.Tap(friendsWindow, giftsView + "btn_1");  // accepts all gifts
    reject(SCFriendGiftDrawResponse());
    EXPECT_EQ(stage.requests.back(), "CSFriendGiftRequest ")
        << "the client must request the gifts again, since it has removed them from its list";
}

TEST_F(FriendsWindow, ShowsEachAcceptedGift) {
    stage.Tap(friendsWindow, "Button_gift");
    SCFriendGiftResponse gifts;
    SCFriendGiftDrawResponse accepted;
    gifts.set_limit(10);
    for (int id : {1, 2}) {
        gifts.add_friendgiftlists()->set_giftid(id);
        auto* prop = accepted.add_playerpropmsg();
        prop->set_propid(302);  // both friends have sent the same
        prop->set_count(1);
    }
    stage.Receive(gifts);
    stage.WaitSeconds(0.5f);
    stage.Tap(friendsWindow, giftsView + "btn_1");  // accepts all gifts
    auto list = stage.Find(friendsWindow, giftsView + "Panel_friend:Content");
    EXPECT_EQ(list->ChildCount(), 1u) << "only the template of the rows must be left";
    stage.Receive(accepted);
    stage.WaitFor("UI_GiftResult");
    for (auto* row : {"BG:Scroll_View[0]:Text", "BG:Scroll_View[1]:Text"})
        EXPECT_EQ(stage.Text("UI_GiftResult", row), "x1");
}

TEST_F(FriendsWindow, DoesNotTranslateANameThatEqualsALanguageKey) {
    const std::string languageKey = "UI_PLAYERINFO_NICK_NULL";
    auto friends = Players(ADDED, {11});
    friends.mutable_friends(0)->set_name(languageKey);
    stage.Receive(friends);
    stage.WaitSeconds(0.5f);
    EXPECT_EQ(NameInRow("Panel_friend", 0), languageKey);
}

TEST_F(FriendsWindow, ShowsFourAchievementsWithTheirHighestClaimedBadge) {
    stage.Receive(Players(ADDED, {12}));
    stage.WaitSeconds(0.5f);
    stage.Tap(friendsWindow, profileButton);
    SCFriendViewResponse view;
    view.mutable_playerfriendmsg()->set_playerid(12);
    constexpr int bronze = 2, silver = 4, gold = 8, unknownId = 999;
    for (auto [id, claimedBadges] : {std::pair(1, bronze | silver | gold),
                                     {2, 0},  // not shown: no badge
                                     {3, bronze | silver},
                                     {4, bronze},
                                     {unknownId, bronze},  // not shown: no such achievement
                                     {5, silver},
                                     {6, bronze | silver | gold}}) {  // not shown: only four fit
        auto* achievement = view.add_achievementmsgs();
        achievement->set_id(id);
        achievement->set_submitstatus(claimedBadges);
    }
    stage.Receive(view);
    auto grid = stage.Find(friendsWindow, "Image_achievement:Scroll View:Viewport");
    std::vector<std::string> badges;
    for (size_t i = 1; i < grid->ChildCount(); ++i)  // Child 0 is the template.
        badges.push_back(
            grid->Child(static_cast<int>(i))->Find("Image")->Get<KXGUI::LazyLoadImage>()->SpriteName());
    EXPECT_THAT(badges,
                ElementsAre("badge_gold.png", "badge_silver.png", "badge_bronze.png", "badge_silver.png"));
}

TEST(FriendData, AcceptsTheNewestGiftsUpToTheDailyLimit) {
    auto& store = FriendDataManager::Instance();
    SCFriendGiftResponse reply;
    for (int id = 1; id <= 5; ++id) {
        auto* gift = reply.add_friendgiftlists();
        gift->set_giftid(id);
        gift->mutable_playerfriends()->set_statustime(id);  // Gifts with higher ids are newer.
    }
    store.SetGifts(reply.friendgiftlists());
    store.Receive_gift_left_num = 3;
    int32_t acceptedCount = store.ReceiveGiftLeftNumReduce(/*count=*/5);
    EXPECT_EQ(acceptedCount, 3);
    store.RemoveRecentGifts(acceptedCount);
    std::vector<int64_t> remaining;
    for (auto* gift : store.GiftsNewestFirst()) remaining.push_back(gift->giftid());
    EXPECT_THAT(remaining, ElementsAre(2, 1));
    EXPECT_EQ(store.ReceiveGiftLeftNumReduce(/*count=*/1), -1)
        << "the player must not accept more gifts today";
}

}  // namespace
