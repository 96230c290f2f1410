#pragma once
#include "platform/SceneObject.h"
#include "platform/render/Camera.h"

namespace Platform {

// What the fingers do over the scene. Points are screen pixels from the bottom left.
struct Gesture {
    Vec2 position{0};
    Vec2 deltaPosition{0};  // since the last notice
    Vec2 swipeVector{0};    // since the swipe began
    float deltaPinch = 0;   // positive both ways
    Weak<SceneObject> pickedObject;
};

// Tells of taps, swipes and pinches that begin outside every window. One at a time is active.
class GestureRecogniser final : public Component {
public:
    using Notice = Callback<void(const Gesture&)>;

    Notice onTouchDown, onSimpleTap, onSwipeStart, onSwipe, onSwipeEnd, onPinchIn, onPinchOut, onTouchUp;
    bool picksByItself = true;

    static Weak<GestureRecogniser> Current();
    static inline bool enabledGlobally = true;

    std::vector<Weak<Camera>> cameras;  // through which objects are picked, in their order

    // As if the first finger tapped the scene where it is now, or where it was last.
    static Gesture TapOfFirstFinger();

protected:
    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace Platform
