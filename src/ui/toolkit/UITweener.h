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

// What is called at the end of a tween: either a callback or, in prefabs, an object and the name of a method
// of one of its components.
struct EventDelegate {
    SafeAction<> callback;
    bool oneShot = false;  // removed after its first call
    Platform::Weak<Platform::SceneObject> mTarget;
    std::string mMethodName;

    void VisitFields(Platform::FieldVisitor& fields);
    void Execute() const;
    bool Equals(const EventDelegate& other) const;
};

// Base of tween components, which animate one value of their object, such as its scale. Prefabs contain
// them, and Begin() starts one from code. Times are in seconds.
class UITweener : public Platform::Component {
public:
    // Once, Loop and PingPong tell what happens at the end. OnShow, OnHide and OnPress run once, too, but
    // wait until their window or widget is shown, hidden or pressed.
    enum class Style { Once, Loop, PingPong, OnShow, OnHide, OnPress };

    EaseType easeType = EaseType::linear;
    Style style = Style::Once;
    Platform::Curve animationCurve;  // applied after the easing; clamps values beyond its ends
    bool ignoreTimeScale = true;
    float delay = 0, duration = 1;
    int tweenGroup = 0;  // Begin() reuses only tweens of group 0

    // Plays from the present TweenFactor() on. Has no effect after Stop() until the tween is reset.
    void Play(bool forward = true);
    void PlayForward() { Play(true); }
    void PlayReverse() { Play(false); }
    void ResetToBeginning();
    void ResetAndPlayForward();
    void Stop() { isSkip = true; }  // until ResetToBeginning()
    void SetEndAndStop();           // jumps to the end and calls the finish callbacks
    float RunTime() const { return delay + duration; }
    float TweenFactor() const { return mFactor; }  // progress: 0 at the start value, 1 at the end value
    void SetTweenFactor(float factor) { mFactor = std::clamp(factor, 0.0f, 1.0f); }
    virtual void SetStartToCurrentValue() {}
    virtual void SetEndToCurrentValue() {}

    // Adding a callback twice has no effect.
    void AddOnFinished(const SafeAction<>& callback, bool isRemoveAfterexecute = false);
    void SetOnFinished(const SafeAction<>& callback);
    void RemoveOnFinished(const SafeAction<>& callback);

    // Restarts the given tween, or else the object's first tween of this class in group 0, or else a new one.
    // It runs once, without an animation curve.
    template <class T>
    static Platform::Weak<T> Begin(const Platform::Weak<Platform::SceneObject>& object, float duration,
                                   Platform::Weak<T> tween = {}) {
        for (auto& other : object->GetAll<T>())
            if (!tween && other->tweenGroup == 0) tween = other;
        if (!tween) tween = object->Add<T>();
        tween->Restart(duration);
        return tween;
    }

    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    // Applies the value at this factor (0: start value, 1: end value). Easing can exceed this range.
    virtual void OnUpdate(float factor, bool isFinished) = 0;
    void Sample(float factor, bool isFinished);  // calls OnUpdate() with the eased factor

    void Awake() override {
        if (style >= Style::OnShow) SetEnabled(false);  // until a window or widget plays it
    }
    void Update() override { Advance(); }
    void OnDisable() override { mStarted = false; }
    void OnDestroy() override { onFinished.clear(); }

private:
    void Advance();  // by the duration of a frame
    void Restart(float seconds);
    void CallOnFinished();
    void Remove(const EventDelegate& delegate);

    std::vector<EventDelegate> onFinished;
    bool isSkip = false;    // stopped, see Stop()
    bool mStarted = false;  // mStartTime is set
    bool m_backwards = false;
    bool m_isCallingFinished = false;
    double mStartTime = 0;  // when the delay ends
    float mFactor = 0;      // progress before easing, see TweenFactor()
};
constexpr std::array<const char*, 6> NamesOf(UITweener::Style) {
    return {"Once", "Loop", "PingPong", "OnShow", "OnHide", "OnPress"};
}

}  // namespace KXGUI
