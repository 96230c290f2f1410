#pragma once
#include "platform/pointer/InputField.h"
#include "platform/pointer/ScrollRect.h"
#include "ui/windows/BasicWidgets.h"

namespace EngineCore {

class GameCheckBox : public GameTextComponent {
public:
    GameCheckBox() { Listener(); }  // its object leads back to it from the start

    bool Checked() const { return tog->IsOn(); }
    void SetChecked(bool checked) { tog->SetOn(checked); }  // tells of a change like a tap
    void SetEnabled(bool takesTaps) { tog->SetInteractable(takesTaps); }
    void SetActivated(bool active) { tog->SetEnabled(active); }  // off, it keeps its look and never flips
    // Each callback is held once.
    void AddChangeCallBack(const SafeAction<bool>& callback) { tog->onChanged += callback; }
    void RemoveChangeCallBack(const SafeAction<bool>& callback) { tog->onChanged -= callback; }
    // These add up. They run before the box flips: to learn its new state, listen for changes.
    void AddClickCallBack(const VoidDelegate& handler) override { Listener()->onClick += handler; }
    void RemoveClickCallBack(const VoidDelegate& handler) { Listener()->onClick -= handler; }

protected:
    bool PlaysPressEffect() const override { return Checked(); }

private:
    Weak<Platform::Toggle> tog = GetComponent<Platform::Toggle>();
};

// A tab: it starts off.
class GameToggleButton : public GameCheckBox {
public:
    GameToggleButton() { SetChecked(false); }
};

// A switch whose tweens run from the state that it was made in to the other one, and back.
class GameSliderButton : public GameCheckBox {
public:
    GameSliderButton();

private:
    void Slide(bool on);
    bool m_isOnWhileInit = Checked();
};

class GameProgressBar : public GameUIComponent {
public:
    float Value() const { return pb->GetValue(); }
    void SetValue(float value);
    // Bottom left, top left, top right, bottom right: for effects that follow the bar's end.
    std::array<Vec3, 4> FillRectangleWorldConners() const { return pb->FillRect()->WorldCorners(); }

private:
    Weak<Platform::Slider> pb = GetComponent<Platform::Slider>();
};

class GameInputField : public GameTextComponent {
public:
    void SetText(const std::string& text) override { input->SetText(text); }
    std::string Text() const override { return input->GetText(); }
    // At every edit. Each callback is held once.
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
    void ScrollTo(const Vec2& share) { scrollView->SetNormalizedPosition(share); }  // from the bottom left
    Weak<Platform::ScrollRect> View() const { return scrollView; }

private:
    Weak<Platform::ScrollRect> scrollView = GetComponent<Platform::ScrollRect>();
};

}  // namespace EngineCore
