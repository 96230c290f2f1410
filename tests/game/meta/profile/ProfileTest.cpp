#include <gmock/gmock.h>

#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/session/GameRoot.h"
#include "client/session/GlobalInfo.h"
#include "platform/Clock.h"
#include "platform/pointer/Controls.h"
#include "platform/pointer/InputField.h"
#include "platform/system/Device.h"
#include "support/ErrorLines.h"
#include "support/ManualServerStage.h"
#include "ui/toolkit/LazyLoad.h"

using namespace QuarinGame;
using testing::ElementsAre;
using testing::IsSupersetOf;

namespace {

const std::string card = "UI_playerdetail_1", banner = "UI_mainpanel_toparea", popUp = "UI_popup_0";

TEST(Profile, ChangesNamePictureAndSettings) {
    ClientStage stage;
    stage.ComeHome();
    stage.Run(1);
    auto player = GlobalInfo::MY_PLAYER_INFO();
    auto dot = stage.Find(banner, "person:redDot");
    EXPECT_TRUE(dot->IsActive()) << "the board before the login doesn't mark notices as seen";
    stage.Tap(banner, "person:icon");
    stage.WaitFor(card);
    stage.Run(1);

    stage.Tap(card, "Image_name:Button");
    stage.Run(0.5f);
    stage.Tap(card, "Panel_rename_1:Panel:InputField");
    stage.Type("Inspector Pepper");
    stage.Run(0.2f);
    stage.Tap(card, "Panel_rename_1:Panel:Button");
    stage.WaitFor(popUp);
    stage.Run(0.5f);
    stage.Tap(popUp, "one:btn0");
    EXPECT_TRUE(stage.Until([&] { return stage.Text(banner, "person:name") == "Inspector Pepper"; }));
    EXPECT_EQ(stage.Text(card, "Image_name:Text (1)"), "Inspector Pepper");
    EXPECT_TRUE(player->HasRenamed());

    stage.Tap(card, "RawImage_head:Button");
    stage.Run(0.5f);
    stage.Tap(card, "Panel_exchangeimage:Panel:Scroll View:Viewport:Content[2]");
    stage.Tap(card, "Panel_exchangeimage:Panel:Button");
    EXPECT_TRUE(stage.Until([&] { return player->PlayerIcon() == "image_player_size1_3.png"; }));

    stage.Tap(card, "Image_music");
    EXPECT_FALSE(GlobalInfo::Enable_Music());
    stage.Tap(card, "Image_id:Button");
    stage.Run(0.5f);
    EXPECT_EQ(Platform::ReadClipboard(), std::to_string(GlobalInfo::MY_PLAYER_ID));
    stage.Tap(card, "Panel_copyID:Panel:Button");
    stage.Run(0.5f);

    stage.Tap(card, "Button_notice");
    stage.WaitFor("UI_activities_2");
    EXPECT_FALSE(stage.Find(banner, "person:redDot")->IsActive());
    stage.Run(1);
    stage.Tap("UI_activities_2", "Button_close");
    stage.WaitUntilGone("UI_activities_2");

    stage.Tap(card, "Button_contactus");
    stage.Run(0.5f);
    stage.Tap(card, "Panel_contactus:Panel:InputField");
    stage.Type("More tea, please.");
    stage.Run(0.3f);
    stage.Tap(card, "Panel_contactus:Panel:Button");
    EXPECT_TRUE(stage.Until([&] { return stage.Find(card, "Panel_contactus_receipt")->IsActive(); }, 5));
    stage.Run(0.5f);
    stage.Tap(card, "Panel_contactus_receipt:Panel:Button");
    stage.Run(0.5f);

    stage.Tap(card, "Image_achievement:Button");
    stage.WaitFor("UI_achievement_1");
    stage.WaitUntilGone(card);
}

TEST(Profile, AMessageToSupportSurvivesALostConnection) {
    ClientStage stage;
    stage.ComeHome();
    auto openLetter = [&] {
        stage.Run(1);
        stage.Tap(banner, "person:icon");
        stage.WaitFor(card);
        stage.Run(1);
        stage.Tap(card, "Button_contactus");
        stage.Run(0.5f);
    };
    openLetter();
    stage.Tap(card, "Panel_contactus:Panel:InputField");
    stage.Type("More tea, please.");
    ExpectErrorLine("ping/ping");
    stage.server.Stop();
    stage.WaitFor(popUp);
    stage.server.Start();
    stage.Run(0.5f);
    stage.Tap(popUp, "two:btn0");
    stage.WaitUntilGone(card);
    openLetter();
    stage.Tap(card, "Panel_contactus:Panel:Button");
    EXPECT_TRUE(stage.Until([&] { return stage.Find(card, "Panel_contactus_receipt")->IsActive(); }, 5));
}

TEST(Profile, StartsWithANewGuestAccount) {
    ClientStage stage;
    stage.ComeHome();
    auto before = GlobalInfo::MY_PLAYER_ID;
    stage.Run(1);
    stage.Tap(banner, "person:icon");
    stage.WaitFor(card);
    stage.Run(1);
    stage.Tap(card, "Image_right:Panel:Button_share_4");
    stage.Run(0.5f);
    stage.Tap(card, "Panel_creatID:Panel:Button (1)");
    stage.Run(0.9f);
    EXPECT_THAT(stage.Windows(), IsSupersetOf({"UI_FB_Loading_1", "UI_mainpanel_1"}));
    stage.Run(0.6f);
    EXPECT_THAT(stage.Windows(), ElementsAre("UI_FB_Loading_1")) << "after one second";
    EXPECT_FALSE(GameRoot::Instance()->IsLoginState());
    EXPECT_TRUE(stage.Until([] { return GameRoot::Instance()->IsLoginState(); }, 0.7f))
        << "after two seconds";
    EXPECT_TRUE(stage.Until([&] { return GlobalInfo::MY_PLAYER_ID != before; }));
    stage.WaitFor("UI_mainpanel_1", 60);
    stage.WaitUntilGone(card);
}

struct Card : testing::Test {
    ManualServerStage stage;

    Card() {
        GlobalInfo::MY_PLAYER_ID = 7;
        PlayerInfoManager::Instance().AddPlayerInfo(Platform::Make<PlayerInfo>(7));
        stage.Open(card);
    }
    void ReceivePlayer(const std::string& name, int32_t renames, int32_t cash) {
        SCPlayerInfoResponse reply;
        reply.set_playerid(7);
        reply.set_playername(name);
        reply.set_hasrenamed(renames + 1);
        reply.set_cash(cash);
        reply.set_level(3);
        reply.set_millisrecoveronevit(300'000);
        stage.Receive(reply);
    }
    bool Shows(const std::string& id) { return stage.Find(card, id)->IsActive(); }
};

TEST_F(Card, LimitsTheLengthOfNames) {
    ReceivePlayer("Pepper", 1, 60);
    stage.Tap(card, "Image_name:Button");
    stage.Run(0.5f);
    const std::string letters19(19, 'a'), dialog = "Panel_rename_1:Panel:";
    auto field = stage.Find(card, dialog + "InputField")->Get<Platform::InputField>();
    struct Case {
        std::string written, kept;
        bool isOffered;
    };
    for (auto& c : std::vector<Case>{{letters19 + "aa", "", false},  // too long
                                     {letters19, letters19, true},
                                     {letters19 + "探", letters19, true},
                                     {"十个字的名字刚好放得", "十个字的名字刚好放得", true},
                                     {"   ", "   ", false},
                                     {"Pepper", "Pepper", false}}) {  // the current name
        SCOPED_TRACE(c.written);
        field->SetText(c.written);
        EXPECT_EQ(field->GetText(), c.kept);
        stage.Run(0.3f);
        EXPECT_EQ(Shows(dialog + "Button"), c.isOffered);
    }
    EXPECT_EQ(stage.Text(card, dialog + "text_costnumber"), "50");

    ReceivePlayer("Pepper", 0, 60);
    EXPECT_EQ(stage.Text(card, dialog + "text_costnumber"), "0");
    EXPECT_EQ(stage.Text(card, dialog + "notice"), "This one is free. The next costs 50 diamonds.");
}

TEST_F(Card, ARenameIsPaidOnce) {
    ReceivePlayer("Pepper", 1, 40);
    stage.Tap(card, "Image_name:Button");
    stage.Run(0.5f);
    const std::string dialog = "Panel_rename_1:Panel:", engrave = dialog + "Button";
    stage.Find(card, dialog + "InputField")->Get<Platform::InputField>()->SetText("Salt");
    stage.Run(0.3f);
    stage.Tap(card, engrave);
    stage.WaitFor(popUp);  // the player can't pay
    stage.Run(0.5f);
    stage.Tap(popUp, "one:btn0");
    stage.WaitUntilGone(popUp);
    EXPECT_THAT(stage.asked, ElementsAre());

    ReceivePlayer("Pepper", 1, 60);
    stage.Tap(card, engrave);
    EXPECT_FALSE(Shows(engrave));
    // The reply is lost, but the next player info has the new name.
    ReceivePlayer("Salt", 2, 10);
    stage.Run(0.3f);
    EXPECT_FALSE(Shows(engrave));
    EXPECT_THAT(stage.asked, ElementsAre("CSRenameRequest playerId: 7 newName: \"Salt\""));

    SCRenameResponse refused;
    refused.set_result(30);
    ExpectErrorLine("too long");
    stage.Receive(refused);
    stage.WaitFor(popUp);
    EXPECT_TRUE(stage.Find(card, "Panel_rename_1")->IsActive()) << "the player can try another name";
}

TEST_F(Card, ChangesTheTitle) {
    auto now = Platform::Clock::UniversalMillis();
    SCTitleGetResponse worn;
    worn.mutable_title()->set_titleid(1);
    stage.Receive(worn);
    EXPECT_EQ(stage.Text(card, "Dropdown:Label"), "New in Town");
    stage.Tap(card, "Image_rank:Dropdown");
    stage.Run(0.5f);
    SCTitleResponse titles;
    struct Owned {
        int64_t id, since, deadline;
    };
    constexpr int64_t hour = 3'600'000;
    for (auto [id, since, deadline] :
         {Owned{1, 10, 0}, {3, 30, now - 1000}, {2, 20, now + 122 * hour + 1000}, {999, 40, 0}}) {
        auto* title = titles.add_titles();
        title->set_titleid(id);
        title->set_gettime(since);
        title->set_deadline(deadline);
    }
    ExpectErrorLine("title id is none :999");
    stage.Receive(titles);
    stage.Run(0.5f);

    auto row = [](int i) {
        return "Panel_exchangetitle:Panel:Scroll View:Viewport[" + std::to_string(i) + "]:";
    };
    std::vector<std::string> names;
    for (int i = 0; i < 5; ++i) names.push_back(stage.Text(card, row(i) + "Text_name"));
    EXPECT_THAT(names, ElementsAre("Finder of Lost Things", "Lamplighter", "New in Town",
                                   "Friend of the Whole Quay", "Legend of Lantern Row"));
    EXPECT_TRUE(Shows(row(0) + "Text_1")) << "expired";
    EXPECT_EQ(stage.Text(card, row(1) + "time"), "5day 2hour");
    EXPECT_EQ(stage.Text(card, row(1) + "Text_2_2"), "+5% experience");
    EXPECT_TRUE(Shows(row(3) + "Text_3_acquisition") && !Shows(row(3) + "Text_2_1"));
    EXPECT_FALSE(stage.Find(card, row(0) + "Button")->Get<Platform::Button>()->IsEnabled());

    stage.asked.clear();
    stage.Tap(card, row(2) + "Button");  // the current title
    SCTitleActiveResponse refused;
    refused.mutable_status()->set_code(204);
    for (auto& answer : {refused, SCTitleActiveResponse()}) {
        stage.Tap(card, row(1) + "Button");
        EXPECT_TRUE(Shows(row(2) + "Image_require") && !Shows(row(1) + "Image_require"));
        stage.Receive(answer);
        stage.Run(0.3f);
    }
    EXPECT_TRUE(Shows(row(1) + "Image_require") && !Shows(row(2) + "Image_require"));
    EXPECT_EQ(stage.Text(card, "Dropdown:Label"), "Lamplighter");
    EXPECT_THAT(stage.asked,
                ElementsAre("CSTitleActiveRequest titleId: 2", "CSTitleActiveRequest titleId: 2"));
}

TEST_F(Card, ShowsTheLastFourAchievements) {
    SCAchievementResponse reply;
    struct Won {
        int64_t id;
        int32_t progress;
        int64_t first, second, third;
    };
    for (auto [id, progress, first, second, third] :
         {Won{1, 10, 500, 0, 0},  // its stages are reached at 10, 30 and 100
          {2, 50, 100, 200, 900},
          {3, 0, 0, 0, 0},
          {4, 10, 100, 800, 0},
          {5, 1, 700, 0, 0},
          {6, 1, 100, 0, 0}}) {
        auto* one = reply.add_achievements();
        one->set_id(id);
        one->set_progress(progress);
        one->set_finishtime1(first);
        one->set_finishtime2(second);
        one->set_finishtime(third);
    }
    stage.Receive(reply);
    stage.Run(0.5f);
    auto strip = stage.Find(card, "Image_achievement:Scroll View:Viewport");
    std::vector<std::string> badges;
    for (size_t i = 1; i < strip->ChildCount(); ++i)
        badges.push_back(
            strip->Child(static_cast<int>(i))->Find("Image")->Get<KXGUI::LazyLoadImage>()->SpriteName());
    EXPECT_THAT(badges,
                ElementsAre("badge_gold.png", "badge_silver.png", "badge_bronze.png", "badge_bronze.png"));
}

}  // namespace
