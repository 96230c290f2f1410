#include "client/services/Analytics.h"
#include "client/services/CommonTools.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/services/LocalizeModule.h"
#include "client/session/GlobalInfo.h"
#include "config/tables/PropTables.h"
#include "events/AudioEvents.h"
#include "events/game/GameEntryEvents.h"
#include "events/game/MailEvents.h"
#include "events/game/NetWorkEvents.h"
#include "game/social/FriendHead.h"
#include "game/social/MailSystem.h"
#include "net/Replies.h"
#include "net/ServerClock.h"
#include "platform/Log.h"
#include "ui/windows/ControlWidgets.h"
#include "ui/windows/GameUIContainer.h"
#include "ui/windows/UIDefine.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using EngineCoreEvents::AudioEvents::PlayEffectAudio;
using Platform::Bind;

namespace {

// Null if no player has logged in.
Weak<MailSystem> PlayerMails() {
    auto player = GlobalInfo::MY_PLAYER_INFO();
    return player ? dynamic_cast<MailSystem*>(player->PlayerMailSystem().Get()) : nullptr;
}

// The title of a friend's mail is the friend's name.
std::string TitleOf(const Mail& mail) {
    return mail.MailType == MailType::FRIEND ? DisplayedName(mail.MailTitle)
                                             : LocalizeModule::GetString(mail.MailTitle);
}

// A row of the mailbox. A tap opens the mail.
class MailItemComponent final : public GameUIComponent {
public:
    SafeAction<int /*index*/> OnBrowseDetailMail;

    void SetMailBasicInfo(int mailIndex, const Mail& mail) {
        m_mailIndex = mailIndex;
        m_lbMailTitle->SetText(TitleOf(mail));
        m_lbMailSendTime->SetText(CommonTools::MillisToDay(mail.MailSendTime / CommonTools::ticksPerMilli));
        m_readMarkComponent->SetVisible(!mail.IsRead());
        m_imgMailWithReward->SetSprite(mail.HasRewardItem() ? "db_mail_2.png" : "db_mail_1.png");
    }

private:
    void OnInit() override {
        AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) {
            PlayEffectAudio(GameCustomAudioKey::mail_openletter, {});
            OnBrowseDetailMail(m_mailIndex);
        }));
    }

    Weak<GameLabel> m_lbMailSendTime = Make<GameLabel>("Text_time"),
                    m_lbMailTitle = Make<GameLabel>("Text_title");
    Weak<GameUIComponent> m_readMarkComponent = Make<GameUIComponent>("Image_unread");  // marks unread mails
    Weak<GameImage> m_imgMailWithReward = Make<GameImage>("Image_bg");  // depends on whether it has rewards
    int m_mailIndex = 0;
};

// A reward in an open mail: icon, name and number.
class MailRewardItemComponent final : public GameUIComponent {
public:
    void SetRewardItemData(const ItemWrapper& reward) {
        auto* prop = ConfProp::Get(reward.ItemID);
        SetVisible(prop != nullptr);
        if (!prop) return DebugUtil::LogError("item ", reward.ItemID, " not found");
        m_itemIcon->SetSprite(prop->icon);
        m_itemName->SetText(LocalizeModule::GetString(prop->name));
        m_itemNum->SetText("x" + std::to_string(reward.ItemNum));
    }

private:
    Weak<GameImage> m_itemIcon = Make<GameImage>("icon");
    Weak<GameLabel> m_itemName = Make<GameLabel>("title"), m_itemNum = Make<GameLabel>("sum");
};

// Shows a mail, with arrows to the previous and the next one. Opening a mail changes the order of the
// mailbox, so the arrows follow a copy of the list from when this view opened.
class MailDetailComponent final : public GameUIComponent {
public:
    void SetMailData(const MailSystem::Mails& mails, size_t index) {
        m_mails = mails;
        ShowMail(index);
    }

private:
    void OnInit() override {
        SetCloseBtnID("Button_close");
        auto initArrow = [this](const Weak<GameButton>& button, int offset) {
            button->ClickSound = GameCustomAudioKey::mail_change;
            button->AddClickCallBack(Bind(
                this, [this, offset](const Weak<SceneObject>&) { ShowMail(m_currentMainIndex + offset); }));
        };
        initArrow(m_btnViewPreviousDetail, -1);
        initArrow(m_btnViewNextDetail, 1);
        m_btnCollectRewardItem->ClickSound = GameCustomAudioKey::mail_giftget;
        m_btnCollectRewardItem->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) {
            auto request = std::make_shared<CSEmailRewardRequest>();
            request->set_id(m_mailInfo->MailUUID);
            GameEvents::NetWorkEvents::SendMsg(request);
        }));
    }
    void OnShow(const Value&) override {
        Replies::ListenWhileShown<&MailDetailComponent::OnMailReward>(this);
    }
    // Closes this view after the rewards have been collected. MailSystem has already updated the status: it
    // has listened since the login, and so gets the reply first.
    void OnMailReward(const std::shared_ptr<const SCEmailRewardResponse>&) {
        if (m_mailInfo && m_mailInfo->MailStatus == MailStatus::Rewarded) SetVisible(false);
    }

    // Also marks the mail as opened.
    void ShowMail(size_t index) {
        if (index >= m_mails.size() || !m_mails[index]) return;
        m_currentMainIndex = index;
        m_mailInfo = m_mails[index];
        RefreshMailInfo(*m_mailInfo);
        // If this view is open already, SetVisible(true) would play its opening animation again.
        if (!CachedVisible()) SetVisible(true);
        if (auto mails = PlayerMails()) mails->OnReadMail(m_mailInfo->MailUUID);
    }
    void RefreshMailInfo(const Mail& mail) {
        using CommonTools::ticksPerMilli;
        constexpr int64_t ticksPerDay = 86'400'000 * ticksPerMilli;
        m_lbMailTitle->SetText(TitleOf(mail));
        m_lbMailContent->SetText(LocalizeModule::GetString(mail.MailDesc));
        // Both times count from 1970, but the expiry time is in ticks.
        int64_t ticksLeft = mail.MailExpireTime - ServerClock::UniversalMillis() * ticksPerMilli;
        // Rounded up: an incomplete day counts as a day. Unopened mails are listed even after their expiry.
        int64_t daysLeft = ticksLeft > 0 ? ticksLeft / ticksPerDay + 1 : 0;
        m_lbMailExpireTime->SetText(LocalizeModule::GetString("mail_days_left", {daysLeft}));
        m_scroll->ScrollToTop();

        auto& rewards = mail.MailRewardItemList;
        m_btnCollectRewardItem->SetVisible(!rewards.empty() && mail.MailStatus != MailStatus::Rewarded);
        constexpr int vertical = 1;  // axis
        constexpr float fullHeight = 390, heightAboveRewards = 184;
        m_paper->Widget()->SetSize(vertical, rewards.empty() ? fullHeight : heightAboveRewards);
        m_rewardItemContainer->EnsureSize<MailRewardItemComponent>(static_cast<int>(rewards.size()));
        for (size_t i = 0; i < rewards.size(); ++i)
            m_rewardItemContainer->GetChild<MailRewardItemComponent>(static_cast<int>(i))
                ->SetRewardItemData(rewards[i]);
        m_btnViewPreviousDetail->SetVisible(m_currentMainIndex > 0);
        m_btnViewNextDetail->SetVisible(m_currentMainIndex + 1 < m_mails.size());
    }

    MailSystem::Mails m_mails;
    size_t m_currentMainIndex = 0;  // (sic) index of the shown mail in m_mails
    Weak<Mail> m_mailInfo;          // the shown mail
    Weak<GameButton> m_btnCollectRewardItem = Make<GameButton>("btnUse");
    // The arrows to the left ("lift", sic) and to the right.
    Weak<GameButton> m_btnViewPreviousDetail = Make<GameButton>("Button_lift"),
                     m_btnViewNextDetail = Make<GameButton>("Button_right");
    Weak<GameUIContainer> m_rewardItemContainer = Make<GameUIContainer>("Panel:grid");
    Weak<GameLabel> m_lbMailTitle = Make<GameLabel>("Text_title"),
                    m_lbMailExpireTime = Make<GameLabel>("Text_title (1)"),
                    m_lbMailContent =
                        Make<GameLabel>("Image_bg_2:Scroll View:Viewport:Content:Text_title (2)");
    Weak<GameScrollView> m_scroll = Make<GameScrollView>("Image_bg_2:Scroll View");
    Weak<GameUIComponent> m_paper = Make<GameUIComponent>("Image_bg_2");
};

// The mailbox. It has two tabs, for mails from the game and from friends, but both list all mails.
class MailUILogic final : public UILogicBase {
    void OnInit() override {
        for (auto& tab : {m_btnSystemMail, m_btnFriendMail})
            tab->AddChangeCallBack(Bind(this, [this](bool isOn) {
                if (isOn) m_gameScrollView->ScrollToTop();
            }));
    }
    void OnShow(const Value&) override {
        WhileShown(GameEvents::MailEvents::OnMailListChanged, Bind(this, [this] { RefreshMailList(); }));
        m_mailSystem = PlayerMails();
        m_btnSystemMail->SetChecked(true);
        m_btnSystemMail->PlayTweenFowrard();  // animates the tab as if the player had selected it
        RefreshMailList();
        m_gameScrollView->ScrollToTop();
        auto unread = m_mailSystem ? m_mailSystem->FilterUnreadMailByType(MailType::SYSTEM).size() : 0;
        // For analytics: the number of unread mails from the game, and that the mailbox was opened.
        LogEvent(UBSEventKeyName::post_read, static_cast<float>(unread));
        LogEvent(UBSEventKeyName::post_in);
        // Replaces the mail button at the top of the screen by a button that closes this window.
        GameEvents::UIEvents::UI_RIGHT_UP_BTN_Event::OnToQuit(/*showQuit=*/true);
    }
    void OnHide() override {
        m_mailDetailComponent->SetVisible(false);
        GameEvents::UIEvents::UI_RIGHT_UP_BTN_Event::OnToQuit(/*showQuit=*/false);
    }
    void RefreshMailList() {
        m_currentMailDataList = m_mailSystem ? m_mailSystem->SortMailList() : MailSystem::Mails();
        int count = static_cast<int>(m_currentMailDataList.size());
        m_mailItemContainer->EnsureSize<MailItemComponent>(count);
        m_lbNomail->SetVisible(count == 0);
        for (int i = 0; i < count; ++i) {
            auto row = m_mailItemContainer->GetChild<MailItemComponent>(i);
            row->SetMailBasicInfo(i, *m_currentMailDataList[i]);
            row->OnBrowseDetailMail = Bind<&MailUILogic::OnBrowseDetailMailByIndex>(this);
        }
    }
    void OnBrowseDetailMailByIndex(int mailIndex) {
        m_mailDetailComponent->SetMailData(m_currentMailDataList, mailIndex);
    }

    Weak<GameCheckBox> m_btnSystemMail = Make<GameCheckBox>("Panel_down:leftBtn:btn_system"),
                       m_btnFriendMail = Make<GameCheckBox>("Panel_down:leftBtn:btn_friend");
    Weak<GameScrollView> m_gameScrollView = Make<GameScrollView>("Panel_down");
    Weak<GameUIContainer> m_mailItemContainer = Make<GameUIContainer>("Panel_down:Panel:Viewport:Content");
    Weak<GameUIComponent> m_lbNomail = Make<GameUIComponent>("Panel_down:Panel:Text_noMail");
    Weak<MailDetailComponent> m_mailDetailComponent = Make<MailDetailComponent>("Panel_MailDetail");
    Weak<MailSystem> m_mailSystem;
    MailSystem::Mails m_currentMailDataList;
};
REGISTER_WINDOW(MailUILogic, UIDefine::UI_MAIL)

}  // namespace
}  // namespace QuarinGame
