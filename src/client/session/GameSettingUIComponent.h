#pragma once
#include "client/session/States.h"
#include "config/local/PlayerSwitch.h"
#include "ui/windows/BasicWidgets.h"
#include "ui/windows/ControlWidgets.h"
#include "ui/windows/GameUIEffect.h"

namespace QuarinGame {

// Settings panel of the login window and of the player's profile: sound, help, feedback and account.
class GameSettingUIComponent final : public EngineCore::GameUIComponent {
public:
    bool m_isPlayerInfo = false;  // true in the profile, false in the login window
    // Sets m_isPlayerInfo. In the profile, the notice button also glows while there are new notices.
    void SetPlayerInfoStatus(bool isPlayerInfo);

protected:
    void OnInit() override;
    void OnShow(const EngineCore::Value& param) override;
    void OnHide() override;

private:
    class ChangeIDConfirmComponent;
    class GameHelpComponent;
    class SuggestionComponent;

    void OnBtnNoticeClick();
    void OnBtnShowHelpClick();
    void OnBtnGiveSuggestionClick();
    void OnBtnShareToFBClick();     // logs in to a social account, or changes to another one
    void OnBtnClearAccountClick();  // starts over with a new guest account
    void ShowNoticeEffect();
    void HideNoticeEffect() { m_noticUIEffect->SetVisible(false); }

    // The settings that can be on or off, each with its button.
    std::vector<std::pair<PlayerSwitch*, EngineCore::Weak<EngineCore::GameSliderButton>>> m_switches;
    EngineCore::Weak<GameUIEffect> m_noticUIEffect =  // glow of the notice button
        Make<GameUIEffect>("Image_right:Button_notice:UI_gonggao_anniu");
    EngineCore::Weak<ChangeIDConfirmComponent> m_change_account_confirm_ui;
    EngineCore::Weak<GameHelpComponent> m_gameHelpComponent;
    EngineCore::Weak<SuggestionComponent> m_panelSendSuggestion;
};

}  // namespace QuarinGame
