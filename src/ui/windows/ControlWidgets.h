#pragma once
#include "platform/pointer/InputField.h"
#include "platform/pointer/ScrollRect.h"
#include "ui/windows/BasicWidgets.h"

namespace EngineCore {

class GameCheckBox : public GameTextComponent {
public:
    GameCheckBox() { Listener(); }  // adds a listener, through which ToGameUIComponent() finds this widget

    bool Checked() const { return tog->IsOn(); }
    void SetChecked(bool checked) { tog->SetOn(checked); }  // calls the change callbacks
    // SetEnabled(false) and SetActivated(false) both make the check box ignore taps. Only SetEnabled(false)
    // also shows it in its disabled colour.
    void SetEnabled(bool enabled) { tog->SetInteractable(enabled); }
    void SetActivated(bool active) { tog->SetEnabled(active); }
    // Adding a callback twice has no effect.
    void AddChangeCallBack(const SafeAction<bool>& callback) { tog->onChanged += callback; }
    void RemoveChangeCallBack(const SafeAction<bool>& callback) { tog->onChanged -= callback; }
    // Can be called for several handlers. They run before the state changes; use AddChangeCallBack() to get
    // the new state.
    void AddClickCallBack(const VoidDelegate& handler) override { Listener()->onClick += handler; }
    void RemoveClickCallBack(const VoidDelegate& handler) { Listener()->onClick -= handler; }

protected:
    bool CanPlayPressEffect() const override { return Checked(); }

private:
    Weak<Platform::Toggle> tog = GetComponent<Platform::Toggle>();
};

// A tab. It starts unchecked, whatever its prefab says.
class GameToggleButton : public GameCheckBox {
public:
    GameToggleButton() { SetChecked(false); }
};

// A switch with tweens that play forward when it leaves its initial state, and backward when it returns.
class GameSliderButton : public GameCheckBox {
public:
    GameSliderButton();

private:
    void Slide(bool on);
    bool m_isOnWhileInit = Checked();  // the initial state
};

class GameProgressBar : public GameUIComponent {
public:
    float Value() const { return pb->GetValue(); }
    void SetValue(float value);
    // Corners of the filled part: bottom left, top left, top right, bottom right.
    std::array<Vec3, 4> FillRectangleWorldConners() const { return pb->FillRect()->WorldCorners(); }

private:
    Weak<Platform::Slider> pb = GetComponent<Platform::Slider>();
};

class GameInputField : public GameTextComponent {
public:
    void SetText(const std::string& text) override { input->SetText(text); }
    std::string Text() const override { return input->GetText(); }
    // Called on every edit. Adding a callback twice has no effect.
    void AddChangeCallBack(const SafeAction<const std::string&>& callback) { input->onChanged += callback; }
    void RemoveChangeCallBack(const SafeAction<const std::string&>& callback) {
        input->onChanged -= callback;
    }
    Weak<Platform::InputField> Input() const { return input; }

private:
    Weak<Platform::InputField> input = GetComponent<Platform::InputField>();
};

class GameScrollView : public GameUIComponent {
public:
    void ScrollToTop() { ScrollTo({0, 1}); }
    void ScrollToBottom() { ScrollTo({1, 0}); }
    // From (0, 0) for the bottom left to (1, 1) for the top right.
    void ScrollTo(const Vec2& position) { scrollView->SetNormalizedPosition(position); }
    Weak<Platform::ScrollRect> View() const { return scrollView; }

private:
    Weak<Platform::ScrollRect> scrollView = GetComponent<Platform::ScrollRect>();
};

}  // namespace EngineCore
