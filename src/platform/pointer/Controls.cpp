#include "platform/pointer/Controls.h"

#include <algorithm>

namespace Platform {

void Control::Colours::VisitFields(FieldVisitor& fields) {
    fields("normal", normal);
    fields("highlighted", highlighted);
    fields("pressed", pressed);
    fields("disabled", disabled);
}

void Control::VisitFields(FieldVisitor& fields) {
    fields("interactable", m_interactable);
    fields("target", m_target);
    fields("colours", m_colours);
    fields("pressedSprite", pressedSprite);
}

void Control::SetInteractable(bool interactable) {
    m_interactable = interactable;
    ShowState();
}
void Control::SetColours(const Colours& colours) {
    m_colours = colours;
    ShowState();
}
void Control::SetTarget(Weak<Graphic> target) {
    m_target = target;
    ShowState();
}

// Shows the state on the target: a graphic that is tinted and can have another picture while pressed.
void Control::ShowState() {
    if (!m_target) m_target = Get<Graphic>();
    if (!m_target) return;
    const Colour noTint;
    m_target->SetTint(!IsActive()       ? noTint
                      : !m_interactable ? m_colours.disabled
                      : m_pressed       ? m_colours.pressed
                      : m_hovered       ? m_colours.highlighted
                                        : m_colours.normal);
    if (auto* image = dynamic_cast<Image*>(m_target.Get()); image && pressedSprite)
        image->SetOverrideSprite(m_pressed && m_interactable ? pressedSprite : Ref<Sprite>());
}

void Control::OnEnable() { ShowState(); }
void Control::OnDisable() {
    m_pressed = m_hovered = false;
    ShowState();
}
void Control::OnPointerDown(const PointerRecord&) {
    m_pressed = true;
    ShowState();
}
void Control::OnPointerUp(const PointerRecord&) {
    m_pressed = false;
    ShowState();
}
void Control::OnPointerEnter(const PointerRecord&) {
    m_hovered = true;
    ShowState();
}
void Control::OnPointerExit(const PointerRecord&) {
    m_hovered = false;
    ShowState();
}

void Button::OnPointerClick(const PointerRecord&) {
    if (IsInteractable()) onClick();
}
REGISTER_COMPONENT(Button)

void Toggle::VisitFields(FieldVisitor& fields) {
    Control::VisitFields(fields);
    fields("isOn", m_on);
    fields("group", m_group);
    fields("check", m_checkMark);
}
REGISTER_COMPONENT(Toggle)

void Toggle::OnEnable() {
    Control::OnEnable();
    SetGroup(m_group);  // a prefab sets m_group, but doesn't add the toggle to the group's list
    ShowCheckMark();
}
void Toggle::SetGroup(Weak<ToggleGroup> group) {
    // Remove the toggle from both lists, so that it is never listed twice, and also all destroyed toggles.
    for (auto& oldOrNew : {m_group, group})
        if (oldOrNew)
            std::erase_if(oldOrNew->m_toggles, [this](auto& other) { return !other || other == this; });
    m_group = group;
    if (!m_group) return;
    m_group->m_toggles.emplace_back(this);
    if (m_on) SwitchOthersOff();
}

void Toggle::ShowCheckMark() {
    if (m_checkMark) m_checkMark->SetEnabled(m_on);
}

void Toggle::SwitchOthersOff() {
    if (!m_group) return;
    for (auto& other : m_group->Toggles())
        if (other && other != this && other->IsOn()) other->SetOnIgnoringGroup(false);
}

void Toggle::SetOn(bool on) {
    if (on == m_on) return;
    if (on) SwitchOthersOff();  // before this one, so that their callbacks come first
    SetOnIgnoringGroup(on);
}

void Toggle::SetOnIgnoringGroup(bool on) {
    m_on = on;
    ShowCheckMark();
    onChanged(on);
}

void Toggle::OnPointerClick(const PointerRecord&) {
    if (!IsInteractable()) return;
    if (m_on && m_group && !m_group->allowSwitchOff)
        onChanged(true);  // the toggle stays on, but callers may react to the tap
    else
        SetOn(!m_on);
}

std::vector<Weak<Toggle>> ToggleGroup::Toggles() const { return m_toggles; }
Weak<Toggle> ToggleGroup::ToggleThatIsOn() const {
    for (auto& toggle : m_toggles)
        if (toggle && toggle->IsOn()) return toggle;
    return {};
}
void ToggleGroup::VisitFields(FieldVisitor& fields) { fields("allowSwitchOff", allowSwitchOff); }
REGISTER_COMPONENT(ToggleGroup)

void Slider::VisitFields(FieldVisitor& fields) {
    fields("fillRect", m_filledPart);
    fields("direction", m_direction);
    fields("min", m_min);
    fields("max", m_max);
    fields("value", m_value);
    m_value = std::clamp(m_value, m_min, std::max(m_min, m_max));
}
REGISTER_COMPONENT(Slider)

Weak<RectTransform> Slider::FilledPart() const {
    return m_filledPart ? m_filledPart->GetRect() : Weak<RectTransform>();
}

void Slider::OnEnable() { ResizeFilledPart(); }

void Slider::SetValue(float value) {
    value = std::clamp(value, m_min, std::max(m_min, m_max));
    if (value == m_value) return;
    m_value = value;
    ResizeFilledPart();
    onChanged(value);
}

void Slider::ResizeFilledPart() {
    auto part = FilledPart();
    if (!part) return;
    int axis = m_direction == Direction::LeftToRight || m_direction == Direction::RightToLeft ? 0 : 1;
    bool reversed = m_direction == Direction::RightToLeft || m_direction == Direction::TopToBottom;
    Vec2 from = part->AnchorMin(), to = part->AnchorMax();
    from[axis] = reversed ? 1 - FilledShare() : 0;
    to[axis] = reversed ? 1 : FilledShare();
    part->SetAnchorMin(from);
    part->SetAnchorMax(to);
}

}  // namespace Platform
