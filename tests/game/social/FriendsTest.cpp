#include <gmock/gmock.h>

#include "client/services/LocalizeModule.h"
#include "client/session/GlobalInfo.h"
#include "events/UIEvent.h"
#include "events/game/NetWorkEvents.h"
#include "game/social/FriendDataManager.h"
#include "net/Replies.h"
#include "platform/pointer/Controls.h"
#include "platform/pointer/InputField.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"
#include "ui/toolkit/LazyLoad.h"
#include "ui/windows/FrameMgr.h"

using namespace QuarinGame;
using namespace GameEvents;
using testing::ElementsAre;

namespace {

const std::string book = "UI_friend_1", popUp = "UI_popup_0", firstRow = "Panel_friend:Content[0]:";

class FriendStage : public ClientStage {
public:
    // What the dialog says; it is closed then.
    std::string Told() {
        WaitFor(popUp);
        Run(0.5f);
        auto text = Text(popUp, "content");
        Tap(popUp, "one:btn0");
        WaitUntilGone(popUp);
        return text;
    }
    static std::string Text(const char* key, const std::string& value) {
        return LocalizeModule::GetString(key, {value});
    }
    using ClientStage::Text;
};

TEST(Friends, AreFoundByTheirNumberAndGiveWhatTheyGet) {
    FriendStage stage;
    stage.EnterCity();
    stage.Tap("UI_dailyattendance", "btn_buy");
    stage.WaitFor("UI_GiftResult");
    stage.Tap("UI_GiftResult", "btnSure");
    stage.WaitUntilGone("UI_GiftResult");
    stage.Tap("UI_mainpanel_1", "Panel_down:grid:Toggle_6");
    stage.WaitFor(book);
    stage.Run(1);
    EXPECT_TRUE(stage.Find(book, "Panel_friend:Text_nobody")->IsActive());

    stage.Tap(book, "Button_search");
    stage.Run(0.5f);
    auto write = [&](int64_t number) {
        stage.Find(book, "card:InputField")->Get<Platform::InputField>()->SetText("");
        stage.Tap(book, "card:InputField");
        stage.Type(std::to_string(number));
        stage.Run(0.2f);
        stage.Tap(book, "card:btn_1");
        return stage.Told();
    };
    EXPECT_EQ(write(GlobalInfo::MY_PLAYER_ID), stage.Text("friend_number_self_ID", ""));
    EXPECT_EQ(write(100001), stage.Text("friend_ask_for", ""));
    stage.Tap(book, "card:Button_close");
    ASSERT_TRUE(stage.Until([&] { return stage.Text(book, "Panel_friend:Text_1") == "1/50"; }));
    EXPECT_EQ(stage.Text(book, firstRow + "Text_name"), "Marlowe");

    stage.Tap(book, firstRow + "Icon_Root");
    stage.Run(1);
    EXPECT_EQ(stage.Text(book, "Image_id:Text (1)"), "100001");
    stage.Tap(book, "Panel_lift:Button_close");
    stage.Run(0.5f);

    stage.Tap(book, firstRow + "Buttongift");
    EXPECT_EQ(stage.Told(), stage.Text("friend_gift_send", "9"));
    EXPECT_FALSE(stage.Find(book, firstRow + "Buttongift")->Get<Platform::Button>()->IsEnabled());
    stage.Tap(book, "Button_gift");
    ASSERT_TRUE(stage.Until([&] { return stage.Text(book, "table:Text_detail") == "0/10"; }));
    stage.Tap(book, "table:Panel_friend:Content[0]:btn_1");
    stage.WaitFor("UI_GiftResult");
    stage.Run(0.5f);
    stage.Tap("UI_GiftResult", "btnSure");
    stage.WaitUntilGone("UI_GiftResult");
    EXPECT_EQ(stage.Text(book, "table:Text_detail"), "1/10");
    EXPECT_TRUE(stage.Find(book, "table:Text_nobody")->IsActive());
}

struct AddressBook : testing::Test {
    FriendStage stage;
    std::vector<std::string> asked;

    AddressBook() {
        stage.WaitFor("UI_login_1");
        stage.Run(1);
        EngineCore::FrameMgr::Instance().HideAllFrames();
        stage.Run(1);
        NetWorkEvents::SendMsg = Platform::Bind(nullptr, [this](const NetWorkEvents::Request& request) {
            asked.push_back(std::string(request->GetDescriptor()->name()) + " " +
                            request->ShortDebugString());
        });
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent("UI_friend_1.prefab");
        stage.WaitFor(book);
        stage.Run(1);
        asked.clear();
    }
    template <class Message>
    static void Receive(const Message& message) {
        EngineCore::MessageHandler::Call(Message::descriptor()->options().GetExtension(::messageId),
                                         std::make_shared<const Message>(message));
    }
    static SCFriendResponse Players(FriendReqType type, const std::vector<int64_t>& ids) {
        SCFriendResponse reply;
        reply.set_type(type);
        reply.set_limit(50);
        reply.set_giftcountleft(1);
        for (auto id : ids) {
            auto* data = reply.add_friends();
            data->set_playerid(id);
            data->set_name("<b>" + std::to_string(id));
            data->set_level(static_cast<int32_t>(id));
            data->set_statustime(-id);
            data->set_gift(true);
        }
        return reply;
    }
    std::string Name(const std::string& list, int row) {
        return stage.Text(book, list + ":Content[" + std::to_string(row) + "]:Text_name");
    }
};

TEST_F(AddressBook, ApplicationsAreAnsweredOneByOneOrAllAtOnce) {
    stage.Tap(book, "leftBtn:btn_2");
    Receive(Players(AGREEING, {12, 11, 13, 14}));
    stage.Told();  // how long they wait
    Receive(Players(AGREEING, {12, 11, 13, 14}));
    stage.Run(0.5f);
    EXPECT_EQ(Name("Panel_application", 0), "<b>11") << "the newest first";

    stage.Tap(book, "Panel_application:Content[0]:Buttongift");
    SCFriendAgreeResponse agreed;
    agreed.mutable_status()->set_code(304);  // done already
    ExpectErrorLine("added already");
    Receive(agreed);
    stage.Run(1);
    stage.Tap(popUp, "one:btn0");  // that they are friends now; below it, that they were already
    stage.Run(1);
    EXPECT_EQ(stage.Told(), stage.Text("msg.304", ""));
    EXPECT_EQ(Name("Panel_application", 0), "<b>12");
    stage.Tap(book, "Panel_application:Content[0]:Button");
    Receive(SCFriendDelApplyResponse());
    EXPECT_EQ(Name("Panel_application", 0), "<b>13");
    stage.Run(0.5f);
    stage.Tap(book, "Panel_application:btn_ignore");
    Receive(SCFriendDelApplyResponse());
    EXPECT_TRUE(stage.Find(book, "Panel_application:Text_nobody")->IsActive());
    EXPECT_THAT(asked, ElementsAre("CSFriendRequest type: AGREEING", "CSFriendAgreeRequest playerId: 11",
                                   "CSFriendDelApplyRequest friendId: 12", "CSFriendDelApplyRequest "));
}

TEST_F(AddressBook, TheLastGiftOfTheDayGreysAllButtonsAndAFriendGoesOnlyWhenAsked) {
    Receive(Players(ADDED, {12, 30}));
    stage.Run(0.5f);
    EXPECT_EQ(Name("Panel_friend", 0), "<b>30") << "the highest level first";
    stage.Tap(book, "Panel_friend:Content[0]:Buttongift");
    Receive(SCFriendGiftSendResponse());
    EXPECT_EQ(stage.Told(), stage.Text("friend_gift_send", "0"));
    auto canGive = [&](int row) {
        return stage.Find(book, "Panel_friend:Content[" + std::to_string(row) + "]:Buttongift")
            ->Get<Platform::Button>()
            ->IsEnabled();
    };
    EXPECT_FALSE(canGive(0) || canGive(1));

    for (auto* answer : {"two:btn0", "two:btn1"}) {
        stage.Tap(book, "Panel_friend:Content[0]:Button");
        stage.WaitFor(popUp);
        stage.Run(0.5f);
        stage.Tap(popUp, answer);
        stage.WaitUntilGone(popUp);
    }
    Receive(SCFriendDelResponse());
    EXPECT_EQ(Name("Panel_friend", 0), "<b>12");
    EXPECT_THAT(asked,
                ElementsAre("CSFriendGiftSendRequest friendId: 30", "CSFriendDelRequest playerId: 30"));
}

TEST_F(AddressBook, AFriendShowsTheHighestStageOfFourTrophies) {
    Receive(Players(ADDED, {12}));
    stage.Run(0.5f);
    stage.Tap(book, "Panel_friend:Content[0]:Icon_Root");
    SCFriendViewResponse view;
    view.mutable_playerfriendmsg()->set_playerid(12);
    for (auto [id, claimed] : {std::pair(1, 14), {2, 0}, {3, 6}, {4, 2}, {999, 2}, {5, 4}, {6, 14}}) {
        auto* trophy = view.add_achievementmsgs();
        trophy->set_id(id);
        trophy->set_submitstatus(claimed);
    }
    Receive(view);
    auto grid = stage.Find(book, "Image_achievement:Scroll View:Viewport");
    std::vector<std::string> shown;
    for (size_t i = 1; i < grid->ChildCount(); ++i)
        shown.push_back(
            grid->Child(static_cast<int>(i))->Find("Image")->Get<KXGUI::LazyLoadImage>()->SpriteName());
    EXPECT_THAT(shown,
                ElementsAre("badge_gold.png", "badge_silver.png", "badge_bronze.png", "badge_silver.png"));
}

TEST(FriendData, OfTooManyGiftsTheNewestAreTaken) {
    auto& store = FriendDataManager::Instance();
    SCFriendGiftResponse reply;
    for (int id = 1; id <= 5; ++id) {
        auto* gift = reply.add_friendgiftlists();
        gift->set_giftid(id);
        gift->mutable_playerfriends()->set_statustime(id);
    }
    store.SetGifts(reply.friendgiftlists());
    store.Receive_gift_left_num = 3;
    int32_t taken = store.ReceiveGiftLeftNumReduce(5);
    EXPECT_EQ(taken, 3);
    store.RemoveRecentGifts(taken);
    std::vector<int64_t> left;
    for (auto* gift : store.RecentGifts()) left.push_back(gift->giftid());
    EXPECT_THAT(left, ElementsAre(2, 1));
    EXPECT_EQ(store.ReceiveGiftLeftNumReduce(1), -1);
}

}  // namespace
