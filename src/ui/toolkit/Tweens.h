#pragma once
#include "platform/canvas/Image.h"
#include "platform/pointer/Controls.h"
#include "ui/toolkit/UITweener.h"

namespace KXGUI {

using Platform::Colour;
using Platform::Quaternion;
using Platform::SceneObject;
using Platform::Vec3;
using Platform::Weak;

// Returns `from` for a factor of 0, and `to` for 1. Doesn't clamp, since some easings leave this range.
template <class T>
T Interpolate(const T& from, const T& to, float factor) {
    return from * (1 - factor) + to * factor;
}
int Interpolate(int from, int to, float factor);
inline Colour Interpolate(const Colour& from, const Colour& to, float factor) {
    return Mix(from, to, factor);
}

// Base of the tweens below: components that change a value of their object gradually, from `from` to `to`.
// The derived class Self implements CurrentValue() and SetCurrentValue(), which read and change that value.
template <class Self, class T>
class ValueTween : public UITweener {
public:
    T from{}, to{};
    // Some easings, such as easeOutBack, go beyond the end before they return to it. If this is true, the
    // value stays between `from` and `to` even then.
    static constexpr bool isClamped = false;

    // Starts a tween from the current value. If `tween` is null, reuses one of the object or adds one: see
    // UITweener::Begin().
    static Weak<Self> Begin(const Weak<SceneObject>& object, float duration, const T& to,
                            Weak<Self> tween = {}) {
        tween = UITweener::Begin<Self>(object, duration, tween);
        return tween->SetRange(tween->CurrentValue(), to);
    }
    // Starts a tween from the value `from`.
    static Weak<Self> Begin(const Weak<SceneObject>& object, float duration, float delay, const T& from,
                            const T& to) {
        auto tween = UITweener::Begin<Self>(object, duration);
        tween->delay = delay;
        return tween->SetRange(from, to);
    }

    void SetStartToCurrentValue() override { from = static_cast<Self*>(this)->CurrentValue(); }
    void SetEndToCurrentValue() override { to = static_cast<Self*>(this)->CurrentValue(); }

    void VisitFields(Platform::FieldVisitor& fields) override {
        UITweener::VisitFields(fields);
        fields("from", from);
        fields("to", to);
    }

protected:
    void OnUpdate(float factor, bool /*isFinished*/) override {
        if (Self::isClamped) factor = std::clamp(factor, 0.0f, 1.0f);
        static_cast<Self*>(this)->SetCurrentValue(Interpolate(from, to, factor));
    }

    // Returns the component to change: the one on the tween's object or else the first one below it. Keeps to
    // the first one found: if TweenAlpha has found a graphic, later searches for a canvas group return null.
    template <class C>
    Weak<C> Find() {
        if (!m_found) m_found = Owner()->template GetBelow<C>();
        return dynamic_cast<C*>(m_found.Get());
    }

private:
    Weak<Self> SetRange(const T& start, const T& end) {
        from = start;
        to = end;
        if (duration <= 0) {  // reaches its end at once
            Sample(1, /*isFinished=*/true);
            SetEnabled(false);
        }
        return static_cast<Self*>(this);
    }

    Weak<Platform::Component> m_found;  // null until Find() has found a component
};

// The alpha of a canvas group, or else of a graphic.
class TweenAlpha final : public ValueTween<TweenAlpha, float> {
public:
    static constexpr bool isClamped = true;
    float CurrentValue();
    void SetCurrentValue(float alpha);
};

// The colour of a sprite, of particles or of another renderer's material, or else of a graphic.
class TweenColor final : public ValueTween<TweenColor, Colour> {
public:
    static constexpr bool isClamped = true;
    Colour CurrentValue();
    void SetCurrentValue(const Colour& colour);
};

// The anchored position of an object on the canvas, or the local position of any other object.
class TweenPosition final : public ValueTween<TweenPosition, Vec3> {
public:
    bool worldSpace = false;  // on the canvas: changes the world position instead

    Vec3 CurrentValue();
    void SetCurrentValue(const Vec3& position);
    void VisitFields(Platform::FieldVisitor& fields) override;
};

// The local rotation in degrees. Interpolates each Euler angle separately, so it can rotate by more than 360
// degrees.
class TweenRotation : public ValueTween<TweenRotation, Vec3> {
public:
    static constexpr bool isClamped = true;
    Vec3 CurrentValue() { return GetTransform()->LocalEuler(); }
    void SetCurrentValue(const Vec3& degrees) { GetTransform()->SetLocalEuler(degrees); }
};
// Like TweenRotation, but takes the shortest way, so it rotates by 180 degrees at most.
class CustomTweenRotation final : public ValueTween<CustomTweenRotation, Vec3> {
public:
    Vec3 CurrentValue() { return GetTransform()->LocalEuler(); }
    void SetCurrentValue(const Vec3& degrees) { GetTransform()->SetLocalEuler(degrees); }

protected:
    void OnUpdate(float factor, bool /*isFinished*/) override;
};

// The local scale.
class TweenScale final : public ValueTween<TweenScale, Vec3> {
public:
    TweenScale() { from = to = Vec3(1); }
    Vec3 CurrentValue() { return GetTransform()->LocalScale(); }
    void SetCurrentValue(const Vec3& scale) { GetTransform()->SetLocalScale(scale); }
};

// The value of a progress bar.
class TweenProgressBarValue final : public ValueTween<TweenProgressBarValue, float> {
public:
    static constexpr bool isClamped = true;
    TweenProgressBarValue() { from = to = 1; }
    static Weak<TweenProgressBarValue> Begin(const Weak<SceneObject>& object, float duration, float from,
                                             float to, float startDelay = 0) {
        return ValueTween::Begin(object, duration, startDelay, from, to);
    }
    float CurrentValue();
    void SetCurrentValue(float value);
};

// Like TweenProgressBarValue, but the bar can fill several times: a value of 2.3 is shown as 0.3.
class TweenSlider final : public ValueTween<TweenSlider, float> {
public:
    bool NeedCarry = false;  // true: a full bar starts again at once, so 1 is shown as 0

    float CurrentValue();
    void SetCurrentValue(float value);
    void VisitFields(Platform::FieldVisitor& fields) override;
};

// A number in a label.
class TweenText final : public ValueTween<TweenText, float> {
public:
    int digits = 0;  // the most decimals to show; trailing zeros are left out

    float CurrentValue();
    void SetCurrentValue(float value);
    void VisitFields(Platform::FieldVisitor& fields) override;
};

// The size of the object's rectangle.
class TweenWidth final : public ValueTween<TweenWidth, int> {
public:
    int CurrentValue();
    void SetCurrentValue(int width);
};
class TweenHeight final : public ValueTween<TweenHeight, int> {
public:
    int CurrentValue();
    void SetCurrentValue(int height);
};
// The preferred size of a layout element.
class TweenLayoutWidth final : public ValueTween<TweenLayoutWidth, int> {
public:
    int CurrentValue();
    void SetCurrentValue(int width);
};
class TweenLayoutHeight final : public ValueTween<TweenLayoutHeight, int> {
public:
    int CurrentValue();
    void SetCurrentValue(int height);
};

// The share of an image that is drawn, from 0 to 1.
class TweenFillAmount final : public ValueTween<TweenFillAmount, float> {
public:
    float CurrentValue();
    void SetCurrentValue(float amount);
};

// The volume of an audio source, from 0 to 1. Disables the source while it can't be heard.
class TweenVolume final : public ValueTween<TweenVolume, float> {
public:
    float CurrentValue();
    void SetCurrentValue(float volume);
};

// The position, rotation and scale: changes them from those of the transform `from` to those of `to`. If
// `from` is null, starts with the values that the object has when the tween first plays.
class TweenTransform final : public UITweener {
public:
    Weak<Platform::Transform> from, to;
    bool parentWhenFinished = false;  // makes the object a child of `to` at the end

    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void OnUpdate(float factor, bool isFinished) override;

private:
    // The object's own values when the tween first played.
    bool m_isStartStored = false;
    Vec3 m_startPosition{0}, m_startScale{1};
    Quaternion m_startRotation = Platform::noRotation;
};

}  // namespace KXGUI
