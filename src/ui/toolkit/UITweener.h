#pragma once
#include <algorithm>
#include <string>
#include <vector>

#include "events/SafeAction.h"
#include "platform/Component.h"
#include "platform/Curve.h"
#include "platform/SceneObject.h"
#include "ui/toolkit/Easing.h"

namespace KXGUI {

// A handler for the end of a tween: a callback or, in prefabs, an object and the name of a method of one of
// its components.
struct EventDelegate {
    SafeAction<> callback;
    bool oneShot = false;  // removed when it is called
    Platform::Weak<Platform::SceneObject> mTarget;
    std::string mMethodName;

    void VisitFields(Platform::FieldVisitor& fields);
    void Execute() const;
    bool Equals(const EventDelegate& other) const;
};

// Base of tween components, which animate one value of their object, such as its scale. They play forwards,
// from a start value to an end value, or backwards. A tween is either part of a prefab or started by Begin().
// Times are in seconds.
class UITweener : public Platform::Component {
public:
    // Once, Loop and PingPong start by themselves: they run once, repeat, or run back and forth. OnShow,
    // OnHide and OnPress run once each time that their window or widget is shown, hidden or pressed.
    enum class Style { Once, Loop, PingPong, OnShow, OnHide, OnPress };

    EaseType easeType = EaseType::linear;
    Style style = Style::Once;
    Platform::Curve animationCurve;  // applied to the result of the easing; no effect without keys
    bool ignoreTimeScale = true;     // runs at normal speed even if the game is slowed down or paused
    float delay = 0, duration = 1;   // the duration doesn't include the delay
    int tweenGroup = 0;              // Begin() only uses tweens of group 0

    // Continues from the current TweenFactor().
    void Play(bool forward = true);
    void PlayForward() { Play(true); }
    void PlayReverse() { Play(false); }
    void ResetToBeginning();     // to the start value; after PlayReverse(), to the end value
    void ResetAndPlayForward();  // always from the start value
    // A stopped tween stays as it is until it is reset: Play() and Begin() alone can't start it.
    void Stop() { isSkip = true; }
    void SetEndAndStop();  // jumps to the end value, calls the finish callbacks, and stops the tween
    float TotalTime() const { return delay + duration; }
    float TweenFactor() const { return mFactor; }  // progress: 0 at the start value, 1 at the end value
    void SetTweenFactor(float factor) { mFactor = std::clamp(factor, 0.0f, 1.0f); }
    // Take the object's current value as the start or end value of the tween.
    virtual void SetStartToCurrentValue() {}
    virtual void SetEndToCurrentValue() {}

    // Adding a callback twice has no effect.
    void AddOnFinished(const SafeAction<>& callback, bool oneShot = false);
    void SetOnFinished(const SafeAction<>& callback);  // replaces all others
    void RemoveOnFinished(const SafeAction<>& callback);

    // Starts the given tween if it is in group 0, or else the object's first tween of this class in group 0,
    // or else a new one. It runs once, from its start value and without an animation curve. A stopped tween
    // stays stopped.
    template <class T>
    static Platform::Weak<T> Begin(const Platform::Weak<Platform::SceneObject>& object, float duration,
                                   Platform::Weak<T> tween = {}) {
        if (tween && tween->tweenGroup != 0) tween = {};
        for (auto& other : object->GetAll<T>())
            if (!tween && other->tweenGroup == 0) tween = other;
        if (!tween) tween = object->Add<T>();
        tween->PlayOnce(duration);
        return tween;
    }

    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    // Sets the object's value for this factor. 0: start value, 1: end value. Some easings exceed this range.
    virtual void OnUpdate(float factor, bool isFinished) = 0;
    void Sample(float factor, bool isFinished);  // calls OnUpdate() with the eased factor

    void Awake() override {
        if (style >= Style::OnShow) SetEnabled(false);  // until a window or widget plays it
    }
    void Update() override { Advance(); }
    void OnDisable() override { mStarted = false; }
    void OnDestroy() override { onFinished.clear(); }

private:
    void Advance();                    // by the duration of a frame
    void PlayOnce(float newDuration);  // see Begin()
    void CallOnFinished();
    void Remove(const EventDelegate& delegate);

    std::vector<EventDelegate> onFinished;
    bool isSkip = false;    // stopped, see Stop()
    bool mStarted = false;  // mStartTime is set
    bool m_backwards = false;
    bool m_isCallingFinished = false;  // the finish callbacks are running
    double mStartTime = 0;             // when the delay ends
    float mFactor = 0;                 // progress before easing, see TweenFactor()
};
constexpr std::array<const char*, 6> NamesOf(UITweener::Style) {
    return {"Once", "Loop", "PingPong", "OnShow", "OnHide", "OnPress"};
}

}  // namespace KXGUI
