#include <gmock/gmock.h>

#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/services/LocalizeModule.h"
#include "client/session/GlobalInfo.h"
#include "events/UIEvent.h"
#include "events/game/NetWorkEvents.h"
#include "game/social/MailSystem.h"
#include "main/ReplyDelay.h"
#include "net/Replies.h"
#include "platform/Clock.h"
#include "platform/pointer/Controls.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"
#include "ui/windows/FrameMgr.h"

using namespace QuarinGame;
using namespace GameEvents;
using testing::ElementsAre;

namespace {

const std::string mailbox = "UI_mail_1", banner = "UI_mainpanel_toparea";

int32_t Held(int64_t prop) {
    auto* held = GlobalInfo::MY_PLAYER_INFO()->GetBagInfosByID(prop);
    return held ? held->count : 0;
}

TEST(Mail, GivesTheRewardsOfAMailOnce) {
    ClientStage stage;
    stage.EnterCityAndCollectReward();

    auto mails = GlobalInfo::MY_PLAYER_INFO()->PlayerMailSystem();
    auto letters = dynamic_cast<MailSystem*>(mails.Get())->FilterUnreadMail();
    ASSERT_EQ(letters.size(), 1u);
    auto gift = letters[0]->MailRewardItemList.at(0);
    GlobalInfo::MY_PLAYER_INFO()->SyncPlayerBag();
    stage.Run(1);
    int32_t before = Held(gift.ItemID);

    stage.Tap(banner, "Panel_top:Button_back");
    stage.WaitFor(mailbox);
    stage.Tap(mailbox, "Viewport:Content[0]");
    stage.Run(0.5f);
    EXPECT_EQ(stage.Text(mailbox, "letter:Text_title"), LocalizeModule::GetString("mail_welcome_title"));
    EXPECT_EQ(stage.Text(mailbox, "days:Text_title (1)"), "30d");
    EXPECT_EQ(stage.Text(mailbox, "letter:Panel:grid[0]:sum"), "x" + std::to_string(gift.ItemNum));
    stage.Tap(mailbox, "btnUse");
    ASSERT_TRUE(stage.Until([&] { return !stage.Find(mailbox, "Panel_MailDetail")->IsActive(); }));
    EXPECT_TRUE(stage.Find(mailbox, "Text_noMail")->IsActive());

    stage.Run(1);
    EXPECT_EQ(Held(gift.ItemID), before + gift.ItemNum);
    stage.Tap(banner, "Panel_top:Button_quit");
    stage.WaitUntilGone(mailbox);
}

struct Mailbox : testing::Test {
    ClientStage stage;
    SCEmailListResponse list;

    Mailbox() {
        stage.WaitFor("UI_login_1");
        stage.Run(1);
        EngineCore::FrameMgr::Instance().HideAllFrames();
        stage.Run(1);
        NetWorkEvents::SendMsg = NetWorkEvents::SendAsyncMsg = {};
        GlobalInfo::MY_PLAYER_ID = 7;
        auto player = Platform::Make<PlayerInfo>(7);
        PlayerInfoManager::Instance().AddPlayerInfo(player);
        player->InitPlayerMailSystem();
    }
    void Add(int64_t id, MailStatus status, int hoursAgo, int daysLeft, bool gift) {
        auto* mail = list.add_emails();
        mail->set_id(id);
        mail->set_type(id % 2 ? 1 : 2);
        mail->set_status(static_cast<int32_t>(status));
        mail->set_title("letter " + std::to_string(id));
        mail->set_receivetime(Platform::Clock::UniversalMillis() / 3'600'000 * 3'600'000 -
                              hoursAgo * 3'600'000);
        mail->set_deadline(Platform::Clock::UniversalMillis() + daysLeft * 86'400'000ll);
        if (!gift) return;
        auto* reward = mail->add_rewards();
        reward->set_propid(1);
        reward->set_count(1);
    }
    void Deliver() { EngineCore::MessageHandler::Call(2202, std::make_shared<SCEmailListResponse>(list)); }
    static MailSystem& Mails() {
        return dynamic_cast<MailSystem&>(*GlobalInfo::MY_PLAYER_INFO()->PlayerMailSystem());
    }
    static std::vector<int64_t> Ids(const MailSystem::Mails& mails) {
        std::vector<int64_t> ids;
        for (auto& mail : mails) ids.push_back(mail->MailUUID);
        return ids;
    }
};

TEST_F(Mailbox, ListsUnopenedMailsFirst) {
    using enum MailStatus;
    Add(1, Read, 9, 5, true);
    Add(2, Read, 8, 2, true);
    Add(3, Read, 7, 5, false);  // read, without rewards: hidden
    Add(4, Rewarded, 6, 5, true);
    Add(5, Unread, 5, -2, false);  // expired, but unread
    Add(7, Unread, 4, 5, false);
    Add(6, Unread, 4, 5, true);
    Deliver();
    EXPECT_THAT(Ids(Mails().SortMailList()), ElementsAre(6, 7, 5, 2, 1));
    EXPECT_THAT(Ids(Mails().FilterUnreadMail()), ElementsAre(6, 7, 2, 1));
    EXPECT_THAT(Ids(Mails().FilterUnreadMailByType(MailType::FRIEND)), ElementsAre(7, 1));

    Mails().OnReadMail(7);
    Deliver();
    EXPECT_THAT(Ids(Mails().SortMailList()), ElementsAre(6, 5, 2, 1)) << "a mail that is already known";

    auto taken = std::make_shared<SCEmailRewardResponse>();
    taken->set_id(6);
    EngineCore::MessageHandler::Call(2204, taken);
    Mails().OnReadMail(6);
    EXPECT_THAT(Ids(Mails().SortMailList()), ElementsAre(5, 2, 1)) << "its rewards have been taken";
}

TEST_F(Mailbox, KeepsRewardsThatTheServerRefuses) {
    Add(1, MailStatus::Unread, 1, 5, true);
    Add(2, MailStatus::Read, 1, -1, true);
    Deliver();
    int32_t before = Held(1);
    struct {
        int64_t letter;
        int32_t code;
        const char *line, *message;
    } cases[] = {{1, 98, "nothing can be written", "msg.98"}, {2, 12, "", "mail_expired"}};
    for (auto& c : cases) {
        if (*c.line) ExpectErrorLine(c.line);
        auto refused = std::make_shared<SCEmailRewardResponse>();
        refused->set_id(c.letter);
        refused->set_result(c.code);
        EngineCore::MessageHandler::Call(2204, refused);
        stage.WaitFor("UI_popup_0");
        stage.Run(0.5f);
        EXPECT_EQ(stage.Text("UI_popup_0", "Panel_use:content"), LocalizeModule::GetString(c.message));
        EXPECT_NE(Mails().FindMailByID(c.letter)->MailStatus, MailStatus::Rewarded);
        stage.Tap("UI_popup_0", "Panel_use:one:btn0");
        stage.WaitUntilGone("UI_popup_0");
    }
    EXPECT_EQ(Held(1), before);
}

TEST_F(Mailbox, ArrowsLeadThroughAllMails) {
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent("UI_mail_1.prefab");
    stage.WaitFor(mailbox);
    EXPECT_TRUE(stage.Find(mailbox, "Text_noMail")->IsActive());
    for (int id : {2, 4, 6, 8}) Add(id, MailStatus::Unread, id, 5, id % 4);
    Deliver();          // while the window is open
    SetReplyDelay(60);  // no reply during the test

    stage.Run(0.5f);
    stage.Tap(mailbox, "Viewport:Content[0]");
    std::vector<std::string> titles;
    for (;;) {
        stage.Run(0.5f);
        titles.push_back(stage.Text(mailbox, "letter:Text_title"));
        if (!stage.Find(mailbox, "letter:Button_right")->IsActive()) break;
        stage.Tap(mailbox, "letter:Button_right");
    }
    EXPECT_THAT(titles, ElementsAre("letter 2", "letter 4", "letter 6", "letter 8"));
    EXPECT_THAT(Ids(Mails().FilterUnreadMail()), ElementsAre(2, 6)) << "mails with rewards";

    stage.Tap(mailbox, "letter:Button_close");
    stage.Run(0.5f);
    stage.Tap(mailbox, "Viewport:Content[1]");
    EXPECT_EQ(stage.Text(mailbox, "letter:Text_title"), "letter 6")
        << "mails without rewards are hidden after reading";
}

TEST_F(Mailbox, ListsAllMailsOnBothTabs) {
    Add(1, MailStatus::Unread, 1, 5, false);  // from a friend
    list.mutable_emails(0)->set_title("UI.OK");
    Add(2, MailStatus::Unread, 2, 5, false);
    Deliver();
    auto listed = [&] {
        std::vector<std::string> titles;
        auto rows = stage.Find(mailbox, "Viewport:Content")->Children();
        auto shown = std::count_if(rows.begin(), rows.end(), [](auto& row) { return row->IsActive(); });
        for (long i = 0; i < shown; ++i)
            titles.push_back(stage.Text(mailbox, "Viewport:Content[" + std::to_string(i) + "]:Text_title"));
        return titles;
    };
    for (int opened = 0; opened < 2; ++opened) {
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent("UI_mail_1.prefab");
        stage.WaitFor(mailbox);
        stage.Run(0.5f);
        EXPECT_TRUE(stage.Find(mailbox, "leftBtn:btn_system")->Get<Platform::Toggle>()->IsOn());
        EXPECT_THAT(listed(), ElementsAre("UI.OK", "letter 2")) << "a friend's name is no text key";
        stage.Tap(mailbox, "leftBtn:btn_friend");
        stage.Run(0.5f);
        EXPECT_THAT(listed(), ElementsAre("UI.OK", "letter 2"));
        EngineCore::EngineCoreEvents::UIEvent::HideUIEvent("UI_mail_1.prefab");
        stage.WaitUntilGone(mailbox);
    }
}

}  // namespace
