#pragma once
#include "events/game/ProfileEvents.h"
#include "platform/system/Device.h"
#include "ui/windows/ControlWidgets.h"
#include "ui/windows/GameUIContainer.h"

namespace QuarinGame {

using EngineCore::Weak;

// Base of the dialogs in the profile window. They raise OnOpen and OnClose, so that the window hides the glow
// of a button while a dialog covers it. Despite the events' namespace, this isn't only for the dialog in
// which players choose an honorary title.
class ProfileDialog : public EngineCore::GameUIComponent {
protected:
    void OnInit() override { SetCloseBtnID("Button_close"); }
    void OnShow(const Platform::Value&) override { GameEvents::UIEvents::UI_PlayerTitle_Event::OnOpen(); }
    void OnHide() override { GameEvents::UIEvents::UI_PlayerTitle_Event::OnClose(); }
};

// Changes the player's name. The first change is free.
class RenameComponent final : public ProfileDialog {
public:
    void Refresh();  // updates the price and the button

private:
    void OnInit() override;
    void OnShow(const Platform::Value&) override;
    void OnNameChanged(const std::string& name);
    void OnRenameTapped(const Weak<Platform::SceneObject>&);
    void OnRenameReply(const std::shared_ptr<const SCRenameResponse>& reply);

    Weak<EngineCore::GameLabel> m_lbRenameCost = Make<EngineCore::GameLabel>("text_costnumber"),
                                m_lbRenameTips = Make<EngineCore::GameLabel>("notice");  // explains the cost
    Weak<EngineCore::GameInputField> m_inputName = Make<EngineCore::GameInputField>("InputField");
    Weak<EngineCore::GameButton> m_btnRename = Make<EngineCore::GameButton>("Button");
    int32_t m_renameCostMoney = 0;  // in cash; 0: the change is free
    std::string m_lastInputText;    // the last text within the length limit
};

// Changes the player's picture.
class PlayerChangeIconComponent final : public ProfileDialog {
    class PlayerIconComponent;  // one of the pictures to choose from

    void OnInit() override;
    void OnShow(const Platform::Value&) override;
    void OnSelectIconByIndex(int index);
    void OnChangeTapped(const Weak<Platform::SceneObject>&);
    void OnChangedIconResponse(const std::shared_ptr<const SCPlayerRenewIconResp>& reply);

    Weak<EngineCore::GameUIContainer> m_playerIconContainer =
        Make<EngineCore::GameUIContainer>("Scroll View:Viewport:Content");
    Weak<EngineCore::GameButton> m_btnChangeIcon = Make<EngineCore::GameButton>("Button");
    int m_selectedIcon = 0;  // index in CommonData::DEFAULT_PLAYER_IMAGE_LIST
};

// Copies the player's id to the clipboard, and tells the player so.
class CopyIDComponent final : public ProfileDialog {
public:
    void CopyAndShow(const std::string& id) {
        Platform::WriteClipboard(id);
        SetVisible(true);
    }

private:
    void OnInit() override {  // two buttons close this dialog
        SetCloseBtnID("Button");
        SetCloseBtnID("Button_close (1)");
    }
};

}  // namespace QuarinGame
