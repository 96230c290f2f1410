#include <gmock/gmock.h>

#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/services/LocalizeModule.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/session/GlobalInfo.h"
#include "events/UIEvent.h"
#include "events/game/NetWorkEvents.h"
#include "game/social/MailSystem.h"
#include "net/Replies.h"
#include "platform/Clock.h"
#include "platform/pointer/Controls.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"
#include "support/Receive.h"
#include "ui/windows/FrameMgr.h"

using namespace QuarinGame;
using namespace GameEvents;
using testing::ElementsAre;

namespace {

// The banner is at the top of the main screen.
const std::string mailbox = "UI_mail_1", banner = "UI_mainpanel_toparea";

// How many of a prop the player has.
int32_t CountInBag(int64_t prop) {
    auto* entry = GlobalInfo::MY_PLAYER_INFO()->GetBagInfosByID(prop);
    return entry ? entry->count : 0;
}

// With the real game server, which sends a mail to new players.
TEST(Mail, GivesItsRewardAndThenDisappears) {
    ClientStage stage;
    stage.EnterCityAndCollectReward();  // the daily reward, not that of the mail

    auto mailSystem = GlobalInfo::MY_PLAYER_INFO()->PlayerMailSystem();
    auto mails = dynamic_cast<MailSystem*>(mailSystem.Get())->FilterUnreadMail();
    ASSERT_EQ(mails.size(), 1u);
    auto reward = mails[0]->MailRewardItemList.at(0);
    GlobalInfo::MY_PLAYER_INFO()->SyncPlayerBag();
    stage.WaitSeconds(1);
    int32_t countBefore = CountInBag(reward.ItemID);

    stage.Tap(banner, "Panel_top:Button_back");  // the mail button, in spite of its name
    stage.WaitFor(mailbox);
    stage.Tap(mailbox, "Viewport:Content[0]");
    stage.WaitSeconds(0.5f);
    EXPECT_EQ(stage.Text(mailbox, "letter:Text_title"), LocalizeModule::GetString("mail_welcome_title"));
    EXPECT_EQ(stage.Text(mailbox, "days:Text_title (1)"), "30d");
    EXPECT_EQ(stage.Text(mailbox, "letter:Panel:grid[0]:sum"), "x" + std::to_string(reward.ItemNum));
    stage.Tap(mailbox, "btnUse");
    ASSERT_TRUE(stage.Until([&] { return !stage.Find(mailbox, "Panel_MailDetail")->IsActive(); }));
    EXPECT_TRUE(stage.Find(mailbox, "Text_noMail")->IsActive()) << "the mailbox must be empty";

    stage.WaitSeconds(1);
    EXPECT_EQ(CountInBag(reward.ItemID), countBefore + reward.ItemNum);
    stage.Tap(banner, "Panel_top:Button_quit");  // closes the mailbox
    stage.WaitUntilGone(mailbox);
}

// The test takes the place of the game server.
struct Mailbox : testing::Test {
    ClientStage stage;
    SCEmailListResponse list;  // filled by Add() and sent to the client by Deliver()

    Mailbox() {
        stage.WaitFor("UI_login_1");
        stage.WaitSeconds(1);
        EngineCore::FrameMgr::Instance().HideAllFrames();
        stage.WaitSeconds(1);
        NetWorkEvents::SendMsg = NetWorkEvents::SendAsyncMsg = {};  // The client's requests are dropped.
        GlobalInfo::MY_PLAYER_ID = 7;
        auto player = Platform::Make<PlayerInfo>(7);
        PlayerInfoManager::Instance().AddPlayerInfo(player);
        player->InitPlayerMailSystem();
    }
    enum Rewards { WithoutReward, WithReward };
    // Mails with odd ids are from friends, the others from the game.
    void Add(int64_t id, MailStatus status, int hoursAgo, int daysLeft, Rewards rewards) {
        auto* mail = list.add_emails();
        mail->set_id(id);
        mail->set_type(static_cast<int>(id % 2 ? MailType::FRIEND : MailType::SYSTEM));
        mail->set_status(static_cast<int32_t>(status));
        mail->set_title("letter " + std::to_string(id));
        // In full hours, so that two mails can have the same time.
        constexpr int64_t hour = 3'600'000, day = 24 * hour;
        mail->set_receivetime((Platform::Clock::UniversalMillis() / hour - hoursAgo) * hour);
        mail->set_deadline(Platform::Clock::UniversalMillis() + daysLeft * day);
        if (rewards == WithoutReward) return;
        auto* reward = mail->add_rewards();
        reward->set_propid(1);
        reward->set_count(1);
    }
    void Deliver() { Receive(list); }
    static MailSystem& PlayerMails() {
        return dynamic_cast<MailSystem&>(*GlobalInfo::MY_PLAYER_INFO()->PlayerMailSystem());
    }
    static std::vector<int64_t> Ids(const MailSystem::Mails& mails) {
        std::vector<int64_t> ids;
        for (auto& mail : mails) ids.push_back(mail->MailUUID);
        return ids;
    }
};

TEST_F(Mailbox, ListsUnopenedMailsFirstAndHidesReadOnesWithoutReward) {
    using enum MailStatus;
    // The numbers are: id, hours since it was sent, days until it expires.
    Add(1, Read, 9, 5, WithReward);
    Add(2, Read, 8, 2, WithReward);
    Add(3, Read, 7, 5, WithoutReward);
    Add(4, Rewarded, 6, 5, WithReward);
    Add(5, Unread, 5, -2, WithoutReward);  // expired, but still shown because it is unopened
    Add(7, Unread, 4, 5, WithoutReward);
    Add(6, Unread, 4, 5, WithReward);  // as new as mail 7, but comes first because of its lower id
    Deliver();
    EXPECT_THAT(Ids(PlayerMails().SortMailList()), ElementsAre(6, 7, 5, 2, 1))
        << "unopened mails must come first, beginning with the newest, and then the others by expiry date";
    EXPECT_THAT(Ids(PlayerMails().FilterUnreadMail()), ElementsAre(6, 7, 2, 1))
        << "opened mails must count as unread until their rewards are collected, but expired mails must not";
    EXPECT_THAT(Ids(PlayerMails().FilterUnreadMailByType(MailType::FRIEND)), ElementsAre(7, 1));

    PlayerMails().OnReadMail(7);
    Deliver();
    EXPECT_THAT(Ids(PlayerMails().SortMailList()), ElementsAre(6, 5, 2, 1))
        << "mail 7 must stay read, although the server still lists it as unread";

    SCEmailRewardResponse rewardReply;
    rewardReply.set_id(6);
    Receive(rewardReply);
    PlayerMails().OnReadMail(6);  // must not change the status back from Rewarded to Read
    EXPECT_THAT(Ids(PlayerMails().SortMailList()), ElementsAre(5, 2, 1))
        << "mail 6 must disappear, since its rewards have been collected";
}

TEST_F(Mailbox, GivesNoRewardIfTheServerRejectsTheRequest) {
    constexpr int64_t mail = 1, expiredMail = 2;
    Add(mail, MailStatus::Unread, /*hoursAgo=*/1, /*daysLeft=*/5, WithReward);
    Add(expiredMail, MailStatus::Read, /*hoursAgo=*/1, /*daysLeft=*/-1, WithReward);
    Deliver();
    constexpr int64_t rewardProp = 1;
    int32_t countBefore = CountInBag(rewardProp);
    struct {
        int64_t mail;
        int32_t errorCode;
        const char* errorLine;  // in the log; "": none
        const char* message;    // language key of the text that the player sees
    } cases[] = {{mail, MsgStatusCodeUtil::CANNOT_WRITE, "nothing can be written", "msg.98"},
                 {expiredMail, MsgStatusCodeUtil::PARAM_ERROR, "", "mail_expired"}};
    for (auto& c : cases) {
        if (*c.errorLine) ExpectErrorLine(c.errorLine);
        SCEmailRewardResponse rejection;
        rejection.set_id(c.mail);
        rejection.set_result(c.errorCode);
        Receive(rejection);
        stage.WaitFor("UI_popup_0");
        stage.WaitSeconds(0.5f);
        EXPECT_EQ(stage.Text("UI_popup_0", "Panel_use:content"), LocalizeModule::GetString(c.message));
        EXPECT_NE(PlayerMails().FindMailByID(c.mail)->MailStatus, MailStatus::Rewarded);
        stage.Tap("UI_popup_0", "Panel_use:one:btn0");
        stage.WaitUntilGone("UI_popup_0");
    }
    EXPECT_EQ(CountInBag(rewardProp), countBefore);
}

TEST_F(Mailbox, ArrowsLeadThroughAllMails) {
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent("UI_mail_1.prefab");
    stage.WaitFor(mailbox);
    EXPECT_TRUE(stage.Find(mailbox, "Text_noMail")->IsActive());
    for (int id : {2, 6}) Add(id, MailStatus::Unread, /*hoursAgo=*/id, /*daysLeft=*/5, WithReward);
    for (int id : {4, 8}) Add(id, MailStatus::Unread, /*hoursAgo=*/id, /*daysLeft=*/5, WithoutReward);
    Deliver();  // updates the open window

    stage.WaitSeconds(0.5f);
    stage.Tap(mailbox, "Viewport:Content[0]");
    std::vector<std::string> titles;
    for (;;) {
        stage.WaitSeconds(0.5f);
        titles.push_back(stage.Text(mailbox, "letter:Text_title"));
        if (!stage.Find(mailbox, "letter:Button_right")->IsActive()) break;
        stage.Tap(mailbox, "letter:Button_right");
    }
    EXPECT_THAT(titles, ElementsAre("letter 2", "letter 4", "letter 6", "letter 8"));
    EXPECT_THAT(Ids(PlayerMails().FilterUnreadMail()), ElementsAre(2, 6))
        << "only mails with rewards must stay unread";

    stage.Tap(mailbox, "letter:Button_close");
    stage.WaitSeconds(0.5f);
    stage.Tap(mailbox, "Viewport:Content[1]");
    EXPECT_EQ(stage.Text(mailbox, "letter:Text_title"), "letter 6")
        << "mails 2 and 6 must be the only rows, since read mails without rewards are hidden";
}

TEST_F(Mailbox, ShowsHowManyDaysAreLeft) {
    Add(1, MailStatus::Unread, /*hoursAgo=*/1, /*daysLeft=*/3, WithoutReward);
    Add(2, MailStatus::Unread, /*hoursAgo=*/2, /*daysLeft=*/-5, WithoutReward);  // expired, but unopened
    Deliver();
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent("UI_mail_1.prefab");
    stage.WaitFor(mailbox);
    stage.WaitSeconds(0.5f);
    stage.Tap(mailbox, "Viewport:Content[0]");
    stage.WaitSeconds(0.5f);
    EXPECT_EQ(stage.Text(mailbox, "letter:days:Text_title (1)"), "3d");
    stage.Tap(mailbox, "letter:Button_right");
    stage.WaitSeconds(0.5f);
    EXPECT_EQ(stage.Text(mailbox, "letter:days:Text_title (1)"), "0d") << "it must not be negative";
}

// The tabs are for mails from the game and from friends, but both are meant to list all mails.
TEST_F(Mailbox, ListsAllMailsOnBothTabs) {
    Add(1, MailStatus::Unread, /*hoursAgo=*/1, /*daysLeft=*/5, WithoutReward);
    // The title of a friend's mail is the friend's name. This name equals a language key.
    list.mutable_emails(0)->set_title("UI.OK");
    Add(2, MailStatus::Unread, /*hoursAgo=*/2, /*daysLeft=*/5, WithoutReward);
    Deliver();
    auto listedTitles = [&] {
        std::vector<std::string> titles;
        auto rows = stage.Find(mailbox, "Viewport:Content")->Children();
        auto count = std::count_if(rows.begin(), rows.end(), [](auto& row) { return row->IsActive(); });
        for (long i = 0; i < count; ++i)
            titles.push_back(stage.Text(mailbox, "Viewport:Content[" + std::to_string(i) + "]:Text_title"));
        return titles;
    };
    // Open the mailbox twice: it must start with the system tab even if the other tab was selected last.
    for (int visit = 0; visit < 2; ++visit) {
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent("UI_mail_1.prefab");
        stage.WaitFor(mailbox);
        stage.WaitSeconds(0.5f);
        EXPECT_TRUE(stage.Find(mailbox, "leftBtn:btn_system")->Get<Platform::Toggle>()->IsOn());
        EXPECT_THAT(listedTitles(), ElementsAre("UI.OK", "letter 2"))
            << "a friend's name must not be translated";
        stage.Tap(mailbox, "leftBtn:btn_friend");
        stage.WaitSeconds(0.5f);
        EXPECT_THAT(listedTitles(), ElementsAre("UI.OK", "letter 2"));
        EngineCore::EngineCoreEvents::UIEvent::HideUIEvent("UI_mail_1.prefab");
        stage.WaitUntilGone(mailbox);
    }
}

}  // namespace
