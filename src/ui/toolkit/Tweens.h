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

// Between two values; an easing that swings beyond them takes the value along.
template <class T>
T Between(const T& from, const T& to, float share) {
    return from * (1 - share) + to * share;
}
int Between(int from, int to, float share);
inline Colour Between(const Colour& from, const Colour& to, float share) { return Mix(from, to, share); }

// A tween of one value, which its class knows how to read and write. Begin starts from the present one.
template <class Self, class T>
class ValueTween : public UITweener {
public:
    T from{}, to{};

    static Weak<Self> Begin(const Weak<SceneObject>& object, float duration, const T& to,
                            Weak<Self> tween = {}) {
        tween = UITweener::Begin<Self>(object, duration, tween);
        return tween->Run(tween->Read(), to);
    }
    static Weak<Self> Begin(const Weak<SceneObject>& object, float duration, float delay, const T& from,
                            const T& to) {
        auto tween = UITweener::Begin<Self>(object, duration);
        tween->delay = delay;
        return tween->Run(from, to);
    }

    void SetStartToCurrentValue() override { from = static_cast<Self*>(this)->Read(); }
    void SetEndToCurrentValue() override { to = static_cast<Self*>(this)->Read(); }

    void VisitFields(Platform::FieldVisitor& fields) override {
        UITweener::VisitFields(fields);
        fields("from", from);
        fields("to", to);
    }

protected:
    void OnUpdate(float factor, bool) override { static_cast<Self*>(this)->Write(Between(from, to, factor)); }

    // What it works on: on its object, or else below.
    template <class C>
    Weak<C> Find() {
        if (!m_found) m_found = Owner()->GetBelow<C>();
        return dynamic_cast<C*>(m_found.Get());
    }

private:
    Weak<Self> Run(const T& start, const T& end) {
        from = start;
        to = end;
        if (duration <= 0) {
            Sample(1, true);
            SetEnabled(false);
        }
        return static_cast<Self*>(this);
    }

    Weak<Platform::Component> m_found;
};

// Of a canvas group, or else of a graphic.
class TweenAlpha final : public ValueTween<TweenAlpha, float> {
public:
    float Read();
    void Write(float alpha);
};

// Of a graphic, or of a renderer's material.
class TweenColor final : public ValueTween<TweenColor, Colour> {
public:
    Colour Read();
    void Write(const Colour& colour);
};

// The anchored position; outside the canvas the local one.
class TweenPosition final : public ValueTween<TweenPosition, Vec3> {
public:
    bool worldSpace = false;  // on the canvas

    Vec3 Read();
    void Write(const Vec3& position);
    void VisitFields(Platform::FieldVisitor& fields) override;
};

// Degrees, each by itself: it can turn more than once.
class TweenRotation : public ValueTween<TweenRotation, Vec3> {
public:
    Vec3 Read() { return GetTransform()->LocalEuler(); }
    void Write(const Vec3& degrees) { GetTransform()->SetLocalEuler(degrees); }
};
// The shortest way.
class CustomTweenRotation final : public ValueTween<CustomTweenRotation, Vec3> {
public:
    Vec3 Read() { return GetTransform()->LocalEuler(); }
    void Write(const Vec3& degrees) { GetTransform()->SetLocalEuler(degrees); }

protected:
    void OnUpdate(float factor, bool) override;
};

class TweenScale final : public ValueTween<TweenScale, Vec3> {
public:
    TweenScale() { from = to = Vec3(1); }
    Vec3 Read() { return GetTransform()->LocalScale(); }
    void Write(const Vec3& scale) { GetTransform()->SetLocalScale(scale); }
};

class TweenProgressBarValue final : public ValueTween<TweenProgressBarValue, float> {
public:
    TweenProgressBarValue() { from = to = 1; }
    static Weak<TweenProgressBarValue> Begin(const Weak<SceneObject>& object, float duration, float from,
                                             float to, float startDelay = 0) {
        return ValueTween::Begin(object, duration, startDelay, from, to);
    }
    float Read();
    void Write(float value);
};

// A bar that begins again past its end.
class TweenSlider final : public ValueTween<TweenSlider, float> {
public:
    bool NeedCarry = false;  // a full one shows as empty

    float Read();
    void Write(float value);
    void VisitFields(Platform::FieldVisitor& fields) override;
};

// A number that counts, without idle zeros behind the point.
class TweenText final : public ValueTween<TweenText, float> {
public:
    int digits = 0;  // after the point

    float Read();
    void Write(float value);
    void VisitFields(Platform::FieldVisitor& fields) override;
};

class TweenWidth final : public ValueTween<TweenWidth, int> {
public:
    int Read();
    void Write(int width);
};
class TweenHeight final : public ValueTween<TweenHeight, int> {
public:
    int Read();
    void Write(int height);
};
// What its object asks of the group above.
class TweenLayoutWidth final : public ValueTween<TweenLayoutWidth, int> {
public:
    int Read();
    void Write(int width);
};
class TweenLayoutHeight final : public ValueTween<TweenLayoutHeight, int> {
public:
    int Read();
    void Write(int height);
};

class TweenFillAmount final : public ValueTween<TweenFillAmount, float> {
public:
    float Read();
    void Write(float amount);
};

class TweenVolume final : public ValueTween<TweenVolume, float> {
public:
    float Read();
    void Write(float volume);
};

// From another object's place, or its own present one, to a third one's.
class TweenTransform final : public UITweener {
public:
    Weak<Platform::Transform> from, to;
    bool parentWhenFinished = false;

    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void OnUpdate(float factor, bool isFinished) override;

private:
    bool m_hasStart = false;
    Vec3 m_position{0}, m_scale{1};
    Quaternion m_rotation = Platform::noRotation;
};

}  // namespace KXGUI
