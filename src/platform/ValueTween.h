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

enum class Ease { Linear, QuadOut, QuadIn };

// A value that code sends on its way, on scaled time. (What a prefab has moving is a KXGUI::UITweener.) It
// moves by itself once a frame, before the routines, and ends silently when its target is destroyed or
// retired. Forgetting the handle changes nothing.
//
//     ValueTween::MoveAnchored(icon, {100, 0}, 0.5f).Then(ValueTween::Scale(icon, Vec3(0), 0.2f));
class ValueTween {
public:
    // The step gets the value; an object it is bound to counts as the target.
    static ValueTween Number(float from, float to, float seconds, Callback<void(float)> step);
    // From where the target is when it begins.
    static ValueTween Value(Slider* slider, float to, float seconds);
    static ValueTween MoveLocalX(Transform* target, float to, float seconds);
    static ValueTween Move(Transform* target, const Vec3& to, float seconds);  // in the world
    static ValueTween MoveAnchored(RectTransform* target, const Vec2& to, float seconds);
    static ValueTween Scale(Transform* target, const Vec3& to, float seconds);
    static ValueTween Turn(Transform* target, const Vec3& toEuler,
                           float seconds);  // each angle by its shortest way
    static ValueTween Turn(Transform* target, const Quaternion& to, float seconds);
    // A parabola over the straight line.
    static ValueTween Jump(RectTransform* target, const Vec2& to, float height, float seconds);
    // Through points of the world, in a smooth curve, at even speed.
    static ValueTween Path(Transform* target, const std::vector<Vec3>& points, float seconds);

    ValueTween& SetEase(Ease ease);  // quadratic out, if none is named
    ValueTween& OnStep(Callback<void()> step);
    ValueTween& OnComplete(Callback<void()> done);
    // Lets the next one wait until this one has completed. Returns the next.
    ValueTween Then(ValueTween next);

    void Kill();  // stops where it is; whoever waits for its completion hears nothing
    bool IsRunning() const;

    static void StepAll();  // the frame does it

private:
    using Step = std::function<void(float share)>;
    struct State;
    // Begin runs when it starts to move, and gives what each step does.
    static ValueTween Start(Object* target, float seconds, std::function<Step()> begin);
    static std::vector<std::shared_ptr<State>>& Running();

    std::shared_ptr<State> m_state;
};

}  // namespace Platform
