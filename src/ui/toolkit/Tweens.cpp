#include "ui/toolkit/Tweens.h"

#include <charconv>
#include <cmath>

#include "platform/Log.h"
#include "platform/canvas/Canvas.h"
#include "platform/canvas/Layout.h"
#include "platform/canvas/Text.h"
#include "platform/render/ParticleSystem.h"
#include "platform/sound/Audio.h"
#include "platform/system/Format.h"

namespace KXGUI {

using namespace Platform;

// Tweens change a value of their object gradually. CurrentValue() reads the value, SetCurrentValue() changes
// it. Find() returns a component of the object or else of one below it, Get() only one of the object itself.

// For sizes in whole units. Rounds halves to the even number.
int Interpolate(int from, int to, float factor) {
    return static_cast<int>(std::nearbyint(Interpolate<float>(from, to, factor)));
}

float TweenAlpha::CurrentValue() {
    if (auto group = Find<CanvasGroup>()) return group->Alpha();
    auto graphic = Find<Graphic>();
    return graphic ? graphic->GetColour().a : 1;
}
void TweenAlpha::SetCurrentValue(float alpha) {
    alpha = std::clamp(alpha, 0.0f, 1.0f);
    if (auto group = Find<CanvasGroup>()) return group->SetAlpha(alpha);
    auto graphic = Find<Graphic>();
    if (!graphic) return;
    Colour colour = graphic->GetColour();
    colour.a = alpha;
    graphic->SetColour(colour);
}
REGISTER_COMPONENT(TweenAlpha)

// The colour by which the shaders for scenes multiply the texture.
static const char* const tintProperty = "_TintColor";

// Sprites and particles have a colour of their own, which works with every material.
Colour TweenColor::CurrentValue() {
    if (auto sprite = Get<SpriteRenderer>()) return sprite->GetColour();
    if (auto particles = Get<ParticleSystem>()) return particles->startColour;
    auto renderer = Get<Renderer>();
    if (auto material = renderer ? renderer->OwnMaterial() : nullptr) {
        Vec4 colour = material->Vector(tintProperty);
        return {colour.x, colour.y, colour.z, colour.w};
    }
    auto graphic = Find<Graphic>();
    return graphic ? graphic->GetColour() : Colour{};
}
void TweenColor::SetCurrentValue(const Colour& colour) {
    if (auto sprite = Get<SpriteRenderer>()) return sprite->SetColour(colour);
    if (auto particles = Get<ParticleSystem>()) return void(particles->startColour = colour);
    auto renderer = Get<Renderer>();
    if (auto material = renderer ? renderer->OwnMaterial() : nullptr)
        return material->SetColour(tintProperty, colour);
    if (auto graphic = Find<Graphic>()) graphic->SetColour(colour);
}
REGISTER_COMPONENT(TweenColor)

Vec3 TweenPosition::CurrentValue() {
    auto rect = GetRect();
    if (!rect) return GetTransform()->LocalPosition();
    return worldSpace ? rect->Position() : rect->AnchoredPosition3D();
}
void TweenPosition::SetCurrentValue(const Vec3& position) {
    auto rect = GetRect();
    if (!rect)
        GetTransform()->SetLocalPosition(position);
    else if (worldSpace)
        rect->SetPosition(position);
    else
        rect->SetAnchoredPosition3D(position);
}
void TweenPosition::VisitFields(FieldVisitor& fields) {
    ValueTween::VisitFields(fields);
    fields("worldSpace", worldSpace);
}
REGISTER_COMPONENT(TweenPosition)

REGISTER_COMPONENT(TweenRotation)

// Takes the shortest way. TweenRotation interpolates each Euler angle separately instead.
void CustomTweenRotation::OnUpdate(float factor, bool /*isFinished*/) {
    GetTransform()->SetLocalRotation(glm::slerp(FromEuler(from), FromEuler(to), factor));
}
REGISTER_COMPONENT(CustomTweenRotation)

REGISTER_COMPONENT(TweenScale)

float TweenProgressBarValue::CurrentValue() {
    auto bar = Find<Slider>();
    return bar ? bar->GetValue() : 0;
}
void TweenProgressBarValue::SetCurrentValue(float value) {
    if (auto bar = Find<Slider>()) bar->SetValue(value);
}
REGISTER_COMPONENT(TweenProgressBarValue)

// Unlike TweenProgressBarValue, this tween can fill a bar several times: a value of 2.3 is shown as 0.3. With
// NeedCarry, a full bar starts again at once, so 1 is shown as 0.
float TweenSlider::CurrentValue() {
    auto bar = Find<Slider>();
    return bar ? bar->GetValue() : 0;
}
void TweenSlider::SetCurrentValue(float value) {
    if (NeedCarry ? value >= 1 : value > 1) value -= std::floor(value);
    if (auto bar = Find<Slider>()) bar->SetValue(value);
}
void TweenSlider::VisitFields(FieldVisitor& fields) {
    ValueTween::VisitFields(fields);
    fields("NeedCarry", NeedCarry);
}
REGISTER_COMPONENT(TweenSlider)

float TweenText::CurrentValue() {
    auto label = Get<Text>();
    return label ? static_cast<float>(ParseIntegerOrZero(label->GetText())) : 0;
}
void TweenText::SetCurrentValue(float value) {
    auto label = Get<Text>();
    if (!label) return DebugUtil::LogError(Owner()->Name(), ": Text null");
    double scale = std::pow(10.0, digits);  // `digits` is the number of decimals to show.
    double rounded = std::nearbyint(value * scale) / scale + 0.0;  // Adding 0 turns -0 into 0.
    char text[100];  // Without a precision, std::to_chars() omits trailing zeros.
    auto end = std::to_chars(text, text + sizeof text, rounded, std::chars_format::fixed).ptr;
    label->SetText({text, end});
}
void TweenText::VisitFields(FieldVisitor& fields) {
    ValueTween::VisitFields(fields);
    fields("digits", digits);
}
REGISTER_COMPONENT(TweenText)

constexpr int horizontal = 0, vertical = 1;  // indices of width and height

static int Size(const Component& tween, int axis) {
    return static_cast<int>(std::lround(tween.GetRect()->Size()[axis]));
}
int TweenWidth::CurrentValue() { return Size(*this, horizontal); }
void TweenWidth::SetCurrentValue(int width) { GetRect()->SetSize(horizontal, width); }
REGISTER_COMPONENT(TweenWidth)
int TweenHeight::CurrentValue() { return Size(*this, vertical); }
void TweenHeight::SetCurrentValue(int height) { GetRect()->SetSize(vertical, height); }
REGISTER_COMPONENT(TweenHeight)

static int Preferred(const Component& tween, int axis) {
    auto element = tween.Get<LayoutElement>();
    return element ? static_cast<int>(element->preferred[axis]) : 0;
}
static void SetPreferred(const Component& tween, int axis, int size) {
    if (auto element = tween.Get<LayoutElement>()) element->SetPreferred(axis, size);
}
int TweenLayoutWidth::CurrentValue() { return Preferred(*this, horizontal); }
void TweenLayoutWidth::SetCurrentValue(int width) { SetPreferred(*this, horizontal, width); }
REGISTER_COMPONENT(TweenLayoutWidth)
int TweenLayoutHeight::CurrentValue() { return Preferred(*this, vertical); }
void TweenLayoutHeight::SetCurrentValue(int height) { SetPreferred(*this, vertical, height); }
REGISTER_COMPONENT(TweenLayoutHeight)

float TweenFillAmount::CurrentValue() {
    auto image = Get<Image>();
    return image ? image->GetFillAmount() : 0;
}
void TweenFillAmount::SetCurrentValue(float amount) {
    if (auto image = Get<Image>()) image->SetFillAmount(amount);
}
REGISTER_COMPONENT(TweenFillAmount)

float TweenVolume::CurrentValue() {
    auto source = Get<AudioSource>();
    return source ? source->Volume() : 0;
}
void TweenVolume::SetCurrentValue(float volume) {
    auto source = Get<AudioSource>();
    if (!source) return;
    source->SetVolume(std::clamp(volume, 0.0f, 1.0f));
    source->SetEnabled(volume > 0.01f);  // A source that can't be heard needn't play.
}
REGISTER_COMPONENT(TweenVolume)

void TweenTransform::OnUpdate(float factor, bool isFinished) {
    if (!to) return;
    auto transform = GetTransform();
    if (!std::exchange(m_isStartStored, true)) {
        m_startPosition = transform->Position();
        m_startRotation = transform->Rotation();
        m_startScale = transform->LocalScale();
    }
    transform->SetPosition(Interpolate(from ? from->Position() : m_startPosition, to->Position(), factor));
    transform->SetRotation(glm::slerp(from ? from->Rotation() : m_startRotation, to->Rotation(), factor));
    transform->SetLocalScale(Interpolate(from ? from->LocalScale() : m_startScale, to->LocalScale(), factor));
    if (isFinished && parentWhenFinished) Owner()->SetParent(to->Owner().Get(), /*keepWorld=*/true);
}
void TweenTransform::VisitFields(FieldVisitor& fields) {
    UITweener::VisitFields(fields);
    fields("from", from);
    fields("to", to);
    fields("parentWhenFinished", parentWhenFinished);
}
REGISTER_COMPONENT(TweenTransform)

}  // namespace KXGUI
