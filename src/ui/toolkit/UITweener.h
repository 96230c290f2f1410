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

// Somebody who waits for the end of a tween: a callback, or in files an object and the name of a method of
// one of its components.
struct EventDelegate {
    SafeAction<> callback;
    bool oneShot = false;
    Platform::Weak<Platform::SceneObject> mTarget;
    std::string mMethodName;

    void VisitFields(Platform::FieldVisitor& fields);
    void Execute() const;
    bool Equals(const EventDelegate& other) const;
};

// Moves one value of its object from here to there, as a prefab has it. Times are seconds. What code alone
// sends on its way is a Platform::ValueTween.
class UITweener : public Platform::Component {
public:
    // What happens at the end. Those of the last three styles run once too: windows and widgets play them
    // when they are shown, hidden and pressed.
    enum class Style { Once, Loop, PingPong, OnShow, OnHide, OnPress };

    EaseType easeType = EaseType::linear;
    Style style = Style::Once;
    Platform::Curve animationCurve;  // after the easing; one that ends at 1 cuts off what swings beyond
    bool ignoreTimeScale = true;
    float delay = 0, duration = 1;
    int tweenGroup = 0;  // others than 0 are never taken by Begin

    void Play(bool forward = true);
    void PlayForward() { Play(true); }
    void PlayReverse() { Play(false); }
    void ResetToBeginning();
    void ResetAndPlayForward();
    void Stop() { isSkip = true; }  // frozen until it is reset
    void SetEndAndStop();           // whoever waits for the end hears of it at once
    float RunTime() const { return delay + duration; }
    float TweenFactor() const { return mFactor; }  // how far it is, 0 to 1
    void SetTweenFactor(float factor) { mFactor = std::clamp(factor, 0.0f, 1.0f); }
    virtual void SetStartToCurrentValue() {}
    virtual void SetEndToCurrentValue() {}

    // Each callback is held once.
    void AddOnFinished(const SafeAction<>& callback, bool isRemoveAfterexecute = false);
    void SetOnFinished(const SafeAction<>& callback);
    void RemoveOnFinished(const SafeAction<>& callback);

    // Starts the given tween anew, or else the object's first free one of the class, or else a new one.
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
    virtual void OnUpdate(float factor, bool isFinished) = 0;
    void Sample(float factor, bool isFinished);

    void Awake() override {
        if (style >= Style::OnShow) SetEnabled(false);  // until it is played
    }
    void Update() override { Step(); }
    void OnDisable() override { mStarted = false; }
    void OnDestroy() override { onFinished.clear(); }

private:
    void Step();
    void Restart(float seconds);
    void TellFinished();
    void Remove(const EventDelegate& finish);

    std::vector<EventDelegate> onFinished;
    bool isSkip = false, mStarted = false, m_backwards = false, m_tells = false;
    double mStartTime = 0;
    float mFactor = 0;  // 0 to 1
};
constexpr std::array<const char*, 6> NamesOf(UITweener::Style) {
    return {"Once", "Loop", "PingPong", "OnShow", "OnHide", "OnPress"};
}

}  // namespace KXGUI
