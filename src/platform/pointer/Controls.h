#pragma once
#include "platform/canvas/Image.h"
#include "platform/canvas/Text.h"
#include "platform/pointer/PointerEvent.h"

namespace Platform {

// Base of buttons, toggles and text fields: a colour for each state, and whether the player can use them.
class Control : public Component,
                public PointerDownHandler,
                public PointerUpHandler,
                public PointerEnterHandler,
                public PointerExitHandler,
                public PointerClickHandler {
public:
    struct Colours {
        Colour normal, highlighted, pressed{0.78f, 0.78f, 0.78f, 1}, disabled{0.78f, 0.78f, 0.78f, 0.5f};
        void VisitFields(FieldVisitor& fields);
    };

    bool IsInteractable() const { return m_interactable; }
    void SetInteractable(bool interactable);
    const Colours& GetColours() const { return m_colours; }
    void SetColours(const Colours& colours);
    // Sets the graphic that shows the state: by default, the one on the same object.
    void SetTarget(Weak<Graphic> target);

    void OnPointerDown(const PointerRecord&) override;
    void OnPointerUp(const PointerRecord&) override;
    void OnPointerEnter(const PointerRecord&) override;
    void OnPointerExit(const PointerRecord&) override;
    void VisitFields(FieldVisitor& fields) override;

    Ref<Sprite> pressedSprite;  // shown by the target while pressed; null: the target's own sprite

protected:
    void OnEnable() override;
    void OnDisable() override;
    void ShowState();

private:
    Weak<Graphic> m_target;
    Colours m_colours;
    bool m_interactable = true, m_pressed = false, m_hovered = false;
};

class Button final : public Control {
public:
    Callback<void()> onClick;
    void OnPointerClick(const PointerRecord&) override;
};

class ToggleGroup;

class Toggle final : public Control {
public:
    // Receives IsOn(). Also called if the player taps a toggle that its group keeps on.
    Callback<void(bool)> onChanged;

    bool IsOn() const { return m_on; }
    void SetOn(bool on);  // calls onChanged if the value changes
    void SetGroup(Weak<ToggleGroup> group);
    void OnPointerClick(const PointerRecord&) override;
    void VisitFields(FieldVisitor& fields) override;

protected:
    void OnEnable() override;

private:
    void SetOnIgnoringGroup(bool on);  // SetOn() also switches off the others of its group
    void SwitchOthersOff();
    void ShowCheckMark();

    Weak<ToggleGroup> m_group;
    Weak<Graphic> m_checkMark;
    bool m_on = false;
};

// Keeps at most one of its toggles on, hidden ones included.
class ToggleGroup final : public Component {
public:
    bool allowSwitchOff = false;  // whether players can switch off the toggle that is on by tapping it

    std::vector<Weak<Toggle>> Toggles() const;
    Weak<Toggle> ToggleThatIsOn() const;  // null if none is
    void VisitFields(FieldVisitor& fields) override;

private:
    friend class Toggle;
    std::vector<Weak<Toggle>> m_toggles;
};

// A progress bar. Players can't drag it.
class Slider final : public Component {
public:
    enum class Direction { LeftToRight, RightToLeft, BottomToTop, TopToBottom };
    Callback<void(float)> onChanged;  // receives GetValue(), after the filled part was resized

    float GetValue() const { return m_value; }
    void SetValue(float value);
    float Min() const { return m_min; }
    float Max() const { return m_max; }
    // Filled part of the bar, from 0 to 1.
    float FilledShare() const { return m_max > m_min ? (m_value - m_min) / (m_max - m_min) : 0; }
    Weak<RectTransform> FilledPart() const;
    void VisitFields(FieldVisitor& fields) override;

protected:
    void OnEnable() override;

private:
    void ResizeFilledPart();
    Weak<SceneObject> m_filledPart;  // of the bar
    Direction m_direction = Direction::LeftToRight;
    float m_value = 0, m_min = 0, m_max = 1;
};
// The names of the values in prefabs.
constexpr std::array<const char*, 4> NamesOf(Slider::Direction) {
    return {"leftToRight", "rightToLeft", "bottomToTop", "topToBottom"};
}

}  // namespace Platform
