#pragma once
#include "client/session/States.h"
#include "config/local/PlayerSwitch.h"
#include "ui/windows/BasicWidgets.h"
#include "ui/windows/ControlWidgets.h"
#include "ui/windows/GameUIEffect.h"

namespace QuarinGame {

// The settings: sound, help, a word to the makers, and the account. The login window and the player's profile
// both have it.
class GameSettingUIComponent final : public EngineCore::GameUIComponent {
public:
    bool isPlayerInfo = false;  // in the profile
    void SetPlayerInfoStatus(bool isPlayerInfo);

protected:
    void OnInit() override;
    void OnShow(const EngineCore::Value& param) override;
    void OnHide() override;

private:
    class ChangeIDConfirm;
    class Help;
    class Suggestion;

    void OnNotice();
    void OnFacebook();
    void AskForGuest();
    void ShowNoticeEffect();
    void HideNoticeEffect() { m_noticUIEffect->SetVisible(false); }

    std::vector<std::pair<PlayerSwitch*, EngineCore::Weak<EngineCore::GameSliderButton>>> m_switches;
    EngineCore::Weak<GameUIEffect> m_noticUIEffect =
        Make<GameUIEffect>("Image_right:Button_notice:UI_gonggao_anniu");
    EngineCore::Weak<ChangeIDConfirm> m_confirm;
    EngineCore::Weak<Help> m_help;
    EngineCore::Weak<Suggestion> m_suggestion;
};

}  // namespace QuarinGame
