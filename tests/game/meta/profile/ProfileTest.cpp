#include <gmock/gmock.h>

#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/services/LocalizeModule.h"
#include "client/session/GameRoot.h"
#include "client/session/GlobalInfo.h"
#include "config/tables/ServiceTables.h"
#include "events/SystemEvents.h"
#include "platform/Clock.h"
#include "platform/pointer/Controls.h"
#include "platform/pointer/InputField.h"
#include "platform/system/Device.h"
#include "protocol/MessageCatalogue.h"
#include "protocol/StatusCodes.h"
#include "support/ErrorLines.h"
#include "support/ManualServerStage.h"
#include "ui/toolkit/LazyLoad.h"

using namespace QuarinGame;
using testing::ElementsAre;
using testing::IsSupersetOf;

namespace {

// Windows. The banner is the top of the main screen, with the player's name and picture. A pop-up has one
// button, "one:btn0", or two, "two:btn0" and "two:btn1".
const std::string profile = "UI_playerdetail_1", banner = "UI_mainpanel_toparea", popUp = "UI_popup_0",
                  mainScreen = "UI_mainpanel_1", notices = "UI_activities_2",
                  loadingScreen = "UI_FB_Loading_1", achievements = "UI_achievement_1";

// The tests wait, for example with stage.WaitSeconds(0.5f), until windows and dialogs have faded in or out.

TEST(Profile, ItsButtonsWorkWithARealServer) {
    ClientStage stage;
    stage.EnterCityAndCollectReward();
    stage.WaitSeconds(1);
    auto player = GlobalInfo::MY_PLAYER_INFO();
    EXPECT_TRUE(stage.Find(banner, "person:redDot")->IsActive()) << "must show that there are unread notices";
    stage.Tap(banner, "person:icon");
    stage.WaitFor(profile);
    stage.WaitSeconds(1);

    // Rename the player.
    stage.Tap(profile, "Image_name:Button");
    stage.WaitSeconds(0.5f);
    stage.Tap(profile, "Panel_rename_1:Panel:InputField");
    stage.Type("Inspector Pepper");
    stage.WaitSeconds(0.2f);
    stage.Tap(profile, "Panel_rename_1:Panel:Button");
    stage.WaitFor(popUp);
    stage.WaitSeconds(0.5f);
    stage.Tap(popUp, "one:btn0");
    EXPECT_TRUE(stage.Until([&] { return stage.Text(banner, "person:name") == "Inspector Pepper"; }));
    EXPECT_EQ(stage.Text(profile, "Image_name:Text (1)"), "Inspector Pepper");
    EXPECT_TRUE(player->HasRenamed());

    // Choose another picture.
    std::vector<int> blockingRequests;  // types of the requests that block the game until their reply
    auto recordRequest = Platform::Bind([&](int type) { blockingRequests.push_back(type); });
    EngineCore::EngineCoreEvents::SystemEvents::OnSendingSyncMsg += recordRequest;
    stage.Tap(profile, "RawImage_head:Button");
    stage.WaitSeconds(0.5f);
    stage.Tap(profile, "Panel_exchangeimage:Panel:Scroll View:Viewport:Content[2]");  // the third picture
    stage.Tap(profile, "Panel_exchangeimage:Panel:Button");
    EXPECT_TRUE(stage.Until([&] { return player->PlayerIcon() == "image_player_size1_3.png"; }));
    EXPECT_THAT(blockingRequests, ElementsAre(EngineCore::MessageDefine::CSPlayerRenewIconReq))
        << "the player's data must be requested in the background";
    EngineCore::EngineCoreEvents::SystemEvents::OnSendingSyncMsg -= recordRequest;
    // Tap another picture, but close the dialog. Then open it again, and confirm what it has selected.
    for (std::string tappedLast : {"Scroll View:Viewport:Content[0]", "Button"}) {
        stage.Tap(profile, "RawImage_head:Button");
        stage.WaitSeconds(0.5f);
        stage.Tap(profile, "Panel_exchangeimage:Panel:" + tappedLast);
        if (tappedLast != "Button") stage.Tap(profile, "Panel_exchangeimage:Panel:Button_close");
        stage.WaitSeconds(0.5f);
    }
    EXPECT_EQ(player->PlayerIcon(), "image_player_size1_3.png")
        << "the dialog must open with the player's own picture selected";

    // Switch the music off, and copy the player's id.
    stage.Tap(profile, "Image_music");
    EXPECT_FALSE(GlobalInfo::Enable_Music());
    stage.Tap(profile, "Image_id:Button");
    stage.WaitSeconds(0.5f);
    EXPECT_EQ(Platform::ReadClipboard(), std::to_string(GlobalInfo::MY_PLAYER_ID));
    stage.Tap(profile, "Panel_copyID:Panel:Button");
    stage.WaitSeconds(0.5f);

    // Read the notices.
    stage.Tap(profile, "Button_notice");
    stage.WaitFor(notices);
    EXPECT_FALSE(stage.Find(banner, "person:redDot")->IsActive()) << "must vanish when the notices are read";
    stage.WaitSeconds(1);
    stage.Tap(notices, "Button_close");
    stage.WaitUntilGone(notices);

    // Send a message to the support.
    stage.Tap(profile, "Button_contactus");
    stage.WaitSeconds(0.5f);
    stage.Tap(profile, "Panel_contactus:Panel:InputField");
    stage.Type("More tea, please.");
    stage.WaitSeconds(0.3f);
    stage.Tap(profile, "Panel_contactus:Panel:Button");
    EXPECT_TRUE(stage.Until([&] { return stage.Find(profile, "Panel_contactus_receipt")->IsActive(); }, 5));
    stage.WaitSeconds(0.5f);
    stage.Tap(profile, "Panel_contactus_receipt:Panel:Button");
    stage.WaitSeconds(0.5f);

    // Open the achievements.
    stage.Tap(profile, "Image_achievement:Button");
    stage.WaitFor(achievements);
    stage.WaitUntilGone(profile);
}

TEST(Profile, AMessageToSupportSurvivesALostConnection) {
    ClientStage stage;
    stage.EnterCityAndCollectReward();
    auto openContactForm = [&] {
        stage.WaitSeconds(1);
        stage.Tap(banner, "person:icon");
        stage.WaitFor(profile);
        stage.WaitSeconds(1);
        stage.Tap(profile, "Button_contactus");
        stage.WaitSeconds(0.5f);
    };
    openContactForm();
    stage.Tap(profile, "Panel_contactus:Panel:InputField");
    stage.Type("More tea, please.");
    ExpectErrorLine("ping/ping");  // the request that fails first
    stage.server.Stop();
    stage.WaitFor(popUp);  // asks whether to reconnect
    stage.server.Start();
    stage.WaitSeconds(0.5f);
    stage.Tap(popUp, "two:btn0");  // reconnects, which closes the profile
    stage.WaitUntilGone(profile);
    openContactForm();
    stage.Tap(profile, "Panel_contactus:Panel:Button");  // sends the text from before
    EXPECT_TRUE(stage.Until([&] { return stage.Find(profile, "Panel_contactus_receipt")->IsActive(); }, 5));
}

// The client returns to the login in steps: after one second all windows but the loading screen close, after
// two seconds it reaches the login state and logs in.
TEST(Profile, StartsAgainWithANewGuestAccount) {
    ClientStage stage;
    stage.EnterCityAndCollectReward();
    auto oldPlayer = GlobalInfo::MY_PLAYER_ID;
    stage.WaitSeconds(1);
    stage.Tap(banner, "person:icon");
    stage.WaitFor(profile);
    stage.WaitSeconds(1);
    stage.Tap(profile, "Image_right:Panel:Button_share_4");  // offers a new account
    stage.WaitSeconds(0.5f);
    stage.Tap(profile, "Panel_creatID:Panel:Button (1)");
    stage.WaitSeconds(0.9f);
    EXPECT_THAT(stage.Windows(), IsSupersetOf({loadingScreen, mainScreen}));
    stage.WaitSeconds(0.6f);
    EXPECT_THAT(stage.Windows(), ElementsAre(loadingScreen));
    EXPECT_FALSE(GameRoot::Instance()->IsLoginState());
    EXPECT_TRUE(stage.Until([] { return GameRoot::Instance()->IsLoginState(); }, 0.7f));
    EXPECT_TRUE(stage.Until([&] { return GlobalInfo::MY_PLAYER_ID != oldPlayer; }));
    stage.WaitFor(mainScreen, 60);
    stage.WaitUntilGone(profile);
}

// The profile window. The tests take the place of the server.
struct ProfileWindow : testing::Test {
    ManualServerStage stage;

    ProfileWindow() {
        GlobalInfo::MY_PLAYER_ID = 7;
        PlayerInfoManager::Instance().AddPlayerInfo(Platform::Make<PlayerInfo>(7));
        stage.Open(profile);
    }
    void ReceivePlayer(const std::string& name, int32_t renames, int32_t cash) {
        SCPlayerInfoResponse reply;
        reply.set_playerid(7);
        reply.set_playername(name);
        reply.set_hasrenamed(renames + 1);  // despite its name, the number of renames plus 1
        reply.set_cash(cash);               // The player sees it as diamonds.
        reply.set_level(3);
        reply.set_millisrecoveronevit(300'000);  // a point of energy every 5 minutes
        stage.Receive(reply);
    }
    bool Shows(const std::string& id) { return stage.Find(profile, id)->IsActive(); }
};

// The dialog's confirm button is only visible while the name in the input field can be used.
TEST_F(ProfileWindow, OffersToChangeTheNameToAValidOne) {
    ReceivePlayer("Pepper", /*renames=*/1, /*cash=*/60);
    stage.Tap(profile, "Image_name:Button");
    stage.WaitSeconds(0.5f);
    const std::string letters19(19, 'a'), dialog = "Panel_rename_1:Panel:";
    auto field = stage.Find(profile, dialog + "InputField")->Get<Platform::InputField>();
    struct Case {
        std::string input, expectedText;
        bool hasButton;
    };
    // A name has room for 20 letters or 10 Chinese characters. If a longer one is entered, the field keeps
    // the text of the previous case. At first it is empty.
    for (auto& c : std::vector<Case>{{letters19 + "aa", "", false},
                                     {letters19, letters19, true},
                                     {letters19 + "探", letters19, true},
                                     {"十个字的名字刚好放得", "十个字的名字刚好放得", true},
                                     {"   ", "   ", false},
                                     {"Pepper", "Pepper", false}}) {  // the current name
        SCOPED_TRACE(c.input);
        field->SetText(c.input);
        EXPECT_EQ(field->GetText(), c.expectedText);
        stage.WaitSeconds(0.3f);
        EXPECT_EQ(Shows(dialog + "Button"), c.hasButton);
    }
}

TEST_F(ProfileWindow, TheFirstRenameIsFree) {
    const std::string dialog = "Panel_rename_1:Panel:";
    const auto price = std::to_string(ValueOf(ServiceSetting::RENAME_PRICE));
    ReceivePlayer("Pepper", /*renames=*/1, /*cash=*/60);
    stage.Tap(profile, "Image_name:Button");
    stage.WaitSeconds(0.5f);
    EXPECT_EQ(stage.Text(profile, dialog + "text_costnumber"), price);
    ReceivePlayer("Pepper", /*renames=*/0, /*cash=*/60);
    EXPECT_EQ(stage.Text(profile, dialog + "text_costnumber"), "0");
    EXPECT_EQ(stage.Text(profile, dialog + "notice"), LocalizeModule::GetString("rename.free", {price}));
}

TEST_F(ProfileWindow, ARenameNeedsEnoughCashAndIsNeverPaidTwice) {
    ReceivePlayer("Pepper", /*renames=*/1, /*cash=*/ValueOf(ServiceSetting::RENAME_PRICE) - 1);
    stage.Tap(profile, "Image_name:Button");
    stage.WaitSeconds(0.5f);
    const std::string dialog = "Panel_rename_1:Panel:", renameButton = dialog + "Button";
    stage.Find(profile, dialog + "InputField")->Get<Platform::InputField>()->SetText("Salt");
    stage.WaitSeconds(0.3f);
    stage.Tap(profile, renameButton);
    stage.WaitFor(popUp);  // says that the player doesn't have enough cash
    stage.WaitSeconds(0.5f);
    stage.Tap(popUp, "one:btn0");
    stage.WaitUntilGone(popUp);
    EXPECT_THAT(stage.requests, ElementsAre());

    ReceivePlayer("Pepper", /*renames=*/1, /*cash=*/60);
    stage.Tap(profile, renameButton);
    EXPECT_FALSE(Shows(renameButton)) << "must be hidden until the reply arrives";
    // The reply is lost, but the next player info has the new name. The player must not pay for it again.
    ReceivePlayer("Salt", /*renames=*/2, /*cash=*/10);
    stage.WaitSeconds(0.3f);
    EXPECT_FALSE(Shows(renameButton));
    EXPECT_THAT(stage.requests, ElementsAre("CSRenameRequest playerId: 7 newName: \"Salt\""));
}

TEST_F(ProfileWindow, ARefusedNameLeavesTheRenameDialogOpen) {
    ReceivePlayer("Pepper", /*renames=*/1, /*cash=*/60);
    stage.Tap(profile, "Image_name:Button");
    stage.WaitSeconds(0.5f);
    const std::string dialog = "Panel_rename_1:Panel:";
    stage.Find(profile, dialog + "InputField")->Get<Platform::InputField>()->SetText("Salt");
    stage.WaitSeconds(0.3f);
    stage.Tap(profile, dialog + "Button");

    SCRenameResponse refused;
    refused.set_result(MsgStatusCodeUtil::PLAER_NAME_TOO_LONG);
    ExpectErrorLine("too long");
    stage.Receive(refused);
    stage.WaitFor(popUp);
    EXPECT_TRUE(Shows("Panel_rename_1")) << "must stay open, so that the player can try another name";
}

TEST_F(ProfileWindow, ListsTitlesAndChangesTheCurrentOne) {
    auto now = Platform::Clock::UniversalMillis();
    SCTitleGetResponse current;
    current.mutable_title()->set_titleid(1);
    stage.Receive(current);
    EXPECT_EQ(stage.Text(profile, "Image_rank:Dropdown:Label"), LocalizeModule::GetString("title.newcomer"));
    stage.Tap(profile, "Image_rank:Dropdown");  // opens the list of titles
    stage.WaitSeconds(0.5f);
    SCTitleResponse titles;
    struct Owned {
        int64_t id, since, deadline;
    };
    constexpr int64_t second = 1000, hour = 3600 * second, day = 24 * hour;
    for (auto [id, since, deadline] : {Owned{1, 10, 0},  // never expires
                                       {3, 30, now - second},
                                       {2, 20, now + 5 * day + 2 * hour + second},
                                       {999, 40, 0}}) {  // unknown
        auto* title = titles.add_titles();
        title->set_titleid(id);
        title->set_gettime(since);
        title->set_deadline(deadline);
    }
    ExpectErrorLine("title id is none :999");
    stage.Receive(titles);
    stage.WaitSeconds(0.5f);

    auto row = [](int i) {
        return "Panel_exchangetitle:Panel:Scroll View:Viewport[" + std::to_string(i) + "]:";
    };
    std::vector<std::string> names;
    for (int i = 0; i < 5; ++i) names.push_back(stage.Text(profile, row(i) + "Text_name"));
    EXPECT_THAT(names, ElementsAre(LocalizeModule::GetString("title.collector"),
                                   LocalizeModule::GetString("title.lamplighter"),
                                   LocalizeModule::GetString("title.newcomer"),
                                   LocalizeModule::GetString("title.captain"),
                                   LocalizeModule::GetString("title.legend")))
        << "must list titles 3, 2 and 1, the newest first, then those that the player doesn't have";
    EXPECT_TRUE(Shows(row(0) + "Text_1")) << "must be marked as expired";
    EXPECT_EQ(stage.Text(profile, row(1) + "time"), "5day 2hour");
    EXPECT_EQ(stage.Text(profile, row(1) + "Text_2_2"), "+5% experience");
    EXPECT_TRUE(Shows(row(3) + "Text_3_acquisition") && !Shows(row(3) + "Text_2_1"))
        << "must show how to get a title that the player doesn't have, but not its benefits";
    EXPECT_FALSE(stage.Find(profile, row(0) + "Button")->Get<Platform::Button>()->IsEnabled())
        << "must be disabled, because the title has expired";

    stage.requests.clear();
    stage.Tap(profile, row(2) + "Button");  // the current title: sends no request
    auto isCurrent = [&](int i) { return Shows(row(i) + "Image_require"); };
    // The server refuses the first request, and accepts the second.
    SCTitleActiveResponse refused;
    refused.mutable_status()->set_code(MsgStatusCodeUtil::TITLE_NONE);
    for (auto& reply : {refused, /*accepted*/ SCTitleActiveResponse()}) {
        stage.Tap(profile, row(1) + "Button");
        EXPECT_TRUE(isCurrent(2) && !isCurrent(1));
        stage.Receive(reply);
        stage.WaitSeconds(0.3f);
    }
    EXPECT_TRUE(isCurrent(1) && !isCurrent(2));
    EXPECT_EQ(stage.Text(profile, "Image_rank:Dropdown:Label"),
              LocalizeModule::GetString("title.lamplighter"));
    EXPECT_THAT(stage.requests,
                ElementsAre("CSTitleActiveRequest titleId: 2", "CSTitleActiveRequest titleId: 2"));
}

TEST_F(ProfileWindow, ShowsTheLastFourAchievements) {
    SCAchievementResponse reply;
    struct Case {
        int64_t id;
        int32_t progress;
        int64_t time1, time2, time3;  // when the bronze, silver and gold stages were reached
    };
    for (auto [id, progress, time1, time2, time3] : {Case{1, 10, 500, 0, 0},
                                                     {2, 50, 100, 200, 900},
                                                     {3, 0, 0, 0, 0},
                                                     {4, 10, 100, 800, 0},
                                                     {5, 1, 700, 0, 0},
                                                     {6, 2, 100, 500, 0}}) {
        auto* achievement = reply.add_achievements();
        achievement->set_id(id);
        achievement->set_progress(progress);
        achievement->set_finishtime1(time1);
        achievement->set_finishtime2(time2);
        achievement->set_finishtime(time3);
    }
    stage.Receive(reply);
    stage.WaitSeconds(0.5f);
    auto list = stage.Find(profile, "Image_achievement:Scroll View:Viewport");
    std::vector<std::string> badges;
    for (size_t i = 1; i < list->ChildCount(); ++i)  // the first child is a template
        badges.push_back(
            list->Child(static_cast<int>(i))->Find("Image")->Get<KXGUI::LazyLoadImage>()->SpriteName());
    EXPECT_THAT(badges,
                ElementsAre("badge_gold.png", "badge_silver.png", "badge_bronze.png", "badge_silver.png"))
        << "must show achievements 2, 4, 5 and 6; 1 was reached at the same time as 6, but is listed earlier";
}

}  // namespace
