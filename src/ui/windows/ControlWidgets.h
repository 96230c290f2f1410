#pragma once
#include "platform/pointer/InputField.h"
#include "platform/pointer/ScrollRect.h"
#include "ui/windows/BasicWidgets.h"

namespace EngineCore {

class GameCheckBox : public GameTextComponent {
public:
    // Stores this widget in the listener component of its object, where ToGameUIComponent() looks for it.
    GameCheckBox() { Listener(); }

    bool Checked() const { return toggle->IsOn(); }
    void SetChecked(bool checked) { toggle->SetOn(checked); }  // calls the change callbacks
    // False: taps have no effect, and the check box has its disabled colour.
    void SetEnabled(bool enabled) { toggle->SetInteractable(enabled); }
    // False: taps call the click handlers, but don't change the state.
    void SetActivated(bool active) { toggle->SetEnabled(active); }
    // The callback gets the new state. Adding a callback twice has no effect.
    void AddChangeCallBack(const SafeAction<bool>& callback) { toggle->onChanged += callback; }
    void RemoveChangeCallBack(const SafeAction<bool>& callback) { toggle->onChanged -= callback; }
    // Unlike other widgets, a check box can have several click handlers. They run before the state changes.
    void AddClickCallBack(const VoidDelegate& handler) override { Listener()->onClick += handler; }
    void RemoveClickCallBack(const VoidDelegate& handler) { Listener()->onClick -= handler; }

protected:
    // Only a box that was checked before the press plays its press effect.
    bool CanPlayPressEffect() const override { return Checked(); }

private:
    Weak<Platform::Toggle> toggle = GetComponent<Platform::Toggle>();
};

// A tab. It starts unchecked, even if it is checked in the prefab.
class GameToggleButton : public GameCheckBox {
public:
    GameToggleButton() { SetChecked(false); }
};

// A switch with tweens that play forward when it leaves its initial state, and backward when it returns.
class GameSliderButton : public GameCheckBox {
public:
    GameSliderButton();

private:
    void Slide(bool on);               // plays the tweens
    bool m_isOnWhileInit = Checked();  // the initial state
};

class GameProgressBar : public GameUIComponent {
public:
    float Value() const { return bar->GetValue(); }
    void SetValue(float value);
    // Corners of the filled part in world space: bottom left, top left, top right, bottom right.
    std::array<Vec3, 4> FillRectangleWorldConners() const { return bar->FilledPart()->WorldCorners(); }

private:
    Weak<Platform::Slider> bar = GetComponent<Platform::Slider>();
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
    void ScrollToTop() { ScrollTo({0, 1}); }     // and to the left
    void ScrollToBottom() { ScrollTo({1, 0}); }  // and to the right
    // From (0, 0) for the bottom left to (1, 1) for the top right.
    void ScrollTo(const Vec2& position) { scrollView->SetNormalizedPosition(position); }
    Weak<Platform::ScrollRect> View() const { return scrollView; }

private:
    Weak<Platform::ScrollRect> scrollView = GetComponent<Platform::ScrollRect>();
};

}  // namespace EngineCore
