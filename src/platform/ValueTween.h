#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "platform/Callback.h"
#include "platform/Math.h"

namespace Platform {

class RectTransform;
class Slider;
class Transform;

enum class Ease { Linear, QuadOut, QuadIn };  // constant speed, slowing down, speeding up

// Animates a value from code, in game time (Clock::Time). Animations that are stored in prefabs use
// KXGUI::UITweener instead. A tween advances once a frame, after the Update of components. If its target is
// destroyed, it ends without calling OnComplete. ValueTween is only a handle: the tween runs on without it.
//
//     ValueTween::MoveAnchored(icon, {100, 0}, 0.5f).Then(ValueTween::Scale(icon, Vec3(0), 0.2f));
class ValueTween {
public:
    // Calls step with each value. Ends early if the object that step is bound to is destroyed.
    static ValueTween Number(float from, float to, float seconds, Callback<void(float)> step);
    // These animate from the target's state when the tween first advances, not when it is created.
    static ValueTween Value(Slider* slider, float to, float seconds);
    static ValueTween MoveLocalX(Transform* target, float to, float seconds);
    static ValueTween Move(Transform* target, const Vec3& to, float seconds);  // in world space
    static ValueTween MoveAnchored(RectTransform* target, const Vec2& to, float seconds);
    static ValueTween Scale(Transform* target, const Vec3& to, float seconds);
    // Each angle (in degrees) turns in the shorter direction.
    static ValueTween Turn(Transform* target, const Vec3& toEuler, float seconds);
    static ValueTween Turn(Transform* target, const Quaternion& to, float seconds);
    // Moves along a parabola that rises above the straight line by height.
    static ValueTween Jump(RectTransform* target, const Vec2& to, float height, float seconds);
    // Moves at constant speed along a smooth curve, from the first to the last of these points in world
    // space.
    static ValueTween Path(Transform* target, const std::vector<Vec3>& points, float seconds);

    ValueTween& SetEase(Ease ease);  // default: QuadOut
    ValueTween& OnStep(Callback<void()> step);
    ValueTween& OnComplete(Callback<void()> done);
    // Starts the next tween when this one has completed. Returns the next one.
    ValueTween Then(ValueTween next);

    void Kill();  // stops at the current value; OnComplete isn't called, and tweens added by Then don't start
    bool IsRunning() const;  // also true while it waits for the tween before it

    static void StepAll();  // called once a frame

private:
    using SetProgress = std::function<void(float progress)>;  // sets the value; progress is 0 to 1
    struct State;
    // `begin` is called when the tween first advances, and returns the function that then runs in each frame.
    // Both may use the target's raw pointer: they aren't called after it was destroyed.
    static ValueTween Start(Object* target, float seconds, std::function<SetProgress()> begin);
    static std::vector<std::shared_ptr<State>>& Unfinished();  // including those that wait, see Then()

    std::shared_ptr<State> m_state;
};

}  // namespace Platform
