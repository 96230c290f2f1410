#include "client/session/GameSettingUIComponent.h"

#include <map>

#include "client/services/Analytics.h"
#include "client/services/LocalizeModule.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/session/GlobalInfo.h"
#include "client/session/LoginUtil.h"
#include "config/local/LocalDataManager.h"
#include "config/local/PlayerPrefTool.h"
#include "engine/kernel/AudioModule.h"
#include "events/AudioEvents.h"
#include "events/UIEvent.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/ProfileEvents.h"
#include "net/Replies.h"
#include "platform/system/Device.h"
#include "platform/system/Services.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/SpecialWidgets.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using namespace Platform;
using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;
using namespace GameEvents::UIEvents;

// The texts that Make() gets in this file are paths of objects in panel_settings.prefab. In names, "third"
// (party) and "Facebook" both stand for the social network.

// Confirmation before the player changes to another account.
class GameSettingUIComponent::ChangeIDConfirmComponent final : public GameUIComponent {
public:
    void Ask(ENUM_ACCOUNT_TYPE newAccount, ENUM_ACCOUNT_TYPE currentAccount) {
        m_account_type = newAccount;
        // The player can't log in to a guest account again after leaving it.
        bool losesProgress = currentAccount == ENUM_ACCOUNT_TYPE::E_GUEST;
        m_desc->SetText(
            LocalizeModule::GetString(losesProgress ? "guest.newaccount" : "facebook.newaccount"));
        m_ok_btn->SetText(LocalizeModule::GetString(losesProgress ? "guest.forget" : "UI.OK"));
        SetVisible(true);
    }

private:
    void OnInit() override {
        SetCloseBtnID("Button");
        m_ok_btn->AddClickCallBack(Bind<&ChangeIDConfirmComponent::Confirm>(this));
    }
    void Confirm() {
        if (m_account_type == ENUM_ACCOUNT_TYPE::E_FACEBOOK)
            LoginUtil::OnAccountChangeToThird(m_account_type);
        else
            LoginUtil::StartOverAsGuest();
    }

    Weak<GameButton> m_ok_btn = Make<GameButton>("Button (1)");
    Weak<GameLabel> m_desc = Make<GameLabel>("Text_1");
    ENUM_ACCOUNT_TYPE m_account_type = ENUM_ACCOUNT_TYPE::E_INVALID;  // of the new account
};

namespace {

// Pages of the help panel.
class GameHelpIntroduceComponent final : public GameUIComponent {
    void OnInit() override {
        Make<GameLabel>("Scroll View:Viewport:Content:Text")->SetText(LocalizeModule::GetString("introduce"));
    }
};
class GameHelpAboutusCompoment final : public GameUIComponent {
    void OnInit() override {
        Make<GameLabel>("Scroll View:Viewport:Content")->SetText(LocalizeModule::GetString("about us_dec"));
    }
};
class GameHelpPrivacyComponent final : public GameUIComponent {
    void OnInit() override {
        for (auto* link : {"Button", "Button (1)", "Button (2)"})
            Make<GameHyperlinkButton>(std::string("Scroll View:Viewport:Content:") + link);
    }
};

}  // namespace

// Help panel with three tabs: introduction, credits and privacy links.
class GameSettingUIComponent::GameHelpComponent final : public GameUIComponent {
    void OnInit() override {
        SetCloseBtnID("Image_bg_2:Button");
        for (int i = 0; i < 3; ++i)
            m_tabs[i]->AddChangeCallBack(Bind(this, [page = m_pages[i]](bool on) { page->SetVisible(on); }));
    }
    void OnShow(const Value&) override {
        for (int i = 0; i < 3; ++i) {
            m_tabs[i]->SetChecked(i == 0);
            m_pages[i]->SetVisible(i == 0);
        }
        LogEvent(UBSEventKeyName::user_help);
    }

    Weak<GameCheckBox> m_tabs[3] = {Make<GameCheckBox>("leftBtn:0"), Make<GameCheckBox>("leftBtn:1"),
                                    Make<GameCheckBox>("leftBtn:2")};
    Weak<GameUIComponent> m_pages[3] = {Make<GameHelpIntroduceComponent>("Panel_0"),
                                        Make<GameHelpAboutusCompoment>("Panel_1"),
                                        Make<GameHelpPrivacyComponent>("Panel_2")};
};

// Feedback form.
class GameSettingUIComponent::SuggestionComponent final : public GameUIComponent {
public:
    Weak<GameUIComponent> m_suggestionReplyComponent;  // thanks the player when the feedback has arrived

private:
    void OnInit() override {
        SetCloseBtnID("Button_close");
        m_btnSendSuggestion->AddClickCallBack(Bind<&SuggestionComponent::Send>(this));
        m_inputSuggestion->AddChangeCallBack(Bind(this, [this](const std::string& text) {
            Draft() = text;
            m_btnSendSuggestion->SetVisible(!text.empty());
        }));
    }
    void OnShow(const Value&) override {
        m_inputSuggestion->SetText(Draft());
        m_btnSendSuggestion->SetVisible(!Draft().empty());
        Replies::ListenWhileShown<&SuggestionComponent::OnFeedbackResponse>(this);
        LogEvent(UBSEventKeyName::user_emil);  // In analytics events, "emil" is the feedback.
    }
    void Send() {
        auto request = std::make_shared<CSPlayerFeedbackRequest>();
        request->set_platform(DeviceInfo::PlatformName());
        request->set_release(GlobalInfo::GAME_VERSION);
        request->set_content(m_inputSuggestion->Text());
        GameEvents::NetWorkEvents::SendMsg(request);
        LogEvent(UBSEventKeyName::emil_send);
    }
    void OnFeedbackResponse(const std::shared_ptr<const SCPlayerFeedbackResponse>& reply) {
        if (MsgStatusCodeUtil::OnError(*reply)) return;
        m_inputSuggestion->SetText("");
        m_suggestionReplyComponent->SetVisible(true);
        SetVisible(false);
    }

    // The current player's unsent text. It is kept until the client quits.
    static std::string& Draft() {
        static std::map<int64_t, std::string> drafts;
        return drafts[GlobalInfo::MY_PLAYER_ID];
    }

    Weak<GameButton> m_btnSendSuggestion = Make<GameButton>("Button");
    Weak<GameInputField> m_inputSuggestion = Make<GameInputField>("InputField");
};

namespace {
// Answers the player's suggestion with thanks.
class SuggestionFeedbackComponent final : public GameUIComponent {
    void OnInit() override { SetCloseBtnID("Button"); }
};
}  // namespace

void GameSettingUIComponent::OnInit() {
    m_change_account_confirm_ui = Make<ChangeIDConfirmComponent>("Panel_creatID");
    m_gameHelpComponent = Make<GameHelpComponent>("Panel_help");
    m_panelSendSuggestion = Make<SuggestionComponent>("Panel_contactus");
    m_panelSendSuggestion->m_suggestionReplyComponent =
        Make<SuggestionFeedbackComponent>("Panel_contactus_receipt");
    SetCloseBtnID("Button");

    Make<GameButton>("Image_right:Button_help")
        ->AddClickCallBack(Bind<&GameSettingUIComponent::OnBtnShowHelpClick>(this));
    Make<GameButton>("Image_right:Button_contactus")
        ->AddClickCallBack(Bind<&GameSettingUIComponent::OnBtnGiveSuggestionClick>(this));
    Make<GameButton>("Image_right:Button_notice")
        ->AddClickCallBack(Bind<&GameSettingUIComponent::OnBtnNoticeClick>(this));
    auto facebook = Make<GameButton>("Image_right:Panel:Button_share_2");
    facebook->AddClickCallBack(Bind<&GameSettingUIComponent::OnBtnShareToFBClick>(this));
    facebook->SetVisible(Platform::SocialService::Get().IsAvailable());
    Make<GameButton>("Image_right:Panel:Button_share_4")
        ->AddClickCallBack(Bind<&GameSettingUIComponent::OnBtnClearAccountClick>(this));
    // The game doesn't use these buttons of the prefab. The first two are for other social networks.
    for (auto* hidden : {"Panel:Button_share_1", "Panel:Button_share_3", "Button_changeID"})
        Make<GameButton>(std::string("Image_right:") + hidden)->SetVisible(false);

    // The settings that the player can switch on or off, such as the music.
    for (auto* setting : PlayerSwitch::All()) {
        auto button = Make<GameSliderButton>("Image_right:" + setting->WidgetName());
        button->AddChangeCallBack(Bind(this, [setting](bool on) {
            AudioEvents::PlayEffectAudio(EngineCommonAudioKey::slider_btn, {});
            setting->Set(on);
        }));
        m_switches.emplace_back(setting, button);
    }
}

// The parameter is true if the settings are a part of the player's profile, and false on the login screen.
void GameSettingUIComponent::SetPlayerInfoStatus(bool isPlayerInfo) {
    m_isPlayerInfo = isPlayerInfo;
    if (!isPlayerInfo) return;
    m_noticUIEffect->SetEffectPrefabName("UI_gonggao_anniu.prefab");
    ShowNoticeEffect();
}
// The notice button glows while there are notices that the player hasn't seen. "Notic" stands for "notice".
void GameSettingUIComponent::ShowNoticeEffect() {
    m_noticUIEffect->SetVisible(LocalDataManager::Instance().HasNewNotic());
}

void GameSettingUIComponent::OnShow(const Value&) {
    // Hide the glow while another panel of the profile covers the settings.
    UI_PlayerTitle_Event::OnOpen += Bind<&GameSettingUIComponent::HideNoticeEffect>(this);
    UI_PlayerTitle_Event::OnClose += Bind<&GameSettingUIComponent::ShowNoticeEffect>(this);
    for (auto& [setting, button] : m_switches) button->SetChecked(setting->IsOn());
}
void GameSettingUIComponent::OnHide() {
    UI_PlayerTitle_Event::OnOpen -= Bind<&GameSettingUIComponent::HideNoticeEffect>(this);
    UI_PlayerTitle_Event::OnClose -= Bind<&GameSettingUIComponent::ShowNoticeEffect>(this);
    // Close the sub-panels, so that the settings open without them next time.
    for (auto& panel :
         {Weak<GameUIComponent>(m_change_account_confirm_ui), Weak<GameUIComponent>(m_gameHelpComponent),
          Weak<GameUIComponent>(m_panelSendSuggestion), m_panelSendSuggestion->m_suggestionReplyComponent})
        panel->SetVisible(false);
}

void GameSettingUIComponent::OnBtnNoticeClick() {
    if (m_isPlayerInfo) {
        LocalDataManager::Instance().ReflashNotic();  // marks the notices as seen
        HideNoticeEffect();
    }
    UIEvent::ShowUIEvent(UIDefine::UI_NOTICGAME);
}

void GameSettingUIComponent::OnBtnShowHelpClick() { m_gameHelpComponent->SetVisible(true); }
void GameSettingUIComponent::OnBtnGiveSuggestionClick() { m_panelSendSuggestion->SetVisible(true); }

static bool HasSocialAccount() { return PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_THIRD).has_value(); }
// Starts over with a new guest account.
void GameSettingUIComponent::OnBtnClearAccountClick() {
    auto currentAccount = HasSocialAccount() ? ENUM_ACCOUNT_TYPE::E_FACEBOOK : ENUM_ACCOUNT_TYPE::E_GUEST;
    m_change_account_confirm_ui->Ask(ENUM_ACCOUNT_TYPE::E_GUEST, currentAccount);
}
// Despite its name, shares nothing: logs in to a social account, or changes to another one.
void GameSettingUIComponent::OnBtnShareToFBClick() {
    if (!HasSocialAccount()) return LoginUtil::OnFaceBookStart();
    m_change_account_confirm_ui->Ask(ENUM_ACCOUNT_TYPE::E_FACEBOOK, ENUM_ACCOUNT_TYPE::E_FACEBOOK);
}

}  // namespace QuarinGame
