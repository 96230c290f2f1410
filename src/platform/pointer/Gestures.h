#pragma once
#include "platform/SceneObject.h"
#include "platform/render/Camera.h"

namespace Platform {

// Data of a gesture. Positions and distances are in screen pixels, from the bottom left.
struct Gesture {
    Vec2 position{0};
    Vec2 deltaPosition{0};  // since the last callback
    Vec2 swipeVector{0};    // since the start of the swipe
    float deltaPinch = 0;   // change of the fingers' distance; always positive
    Weak<SceneObject> pickedObject;
};

// Reports taps, swipes and pinches that start outside all windows. Only one recogniser is active at a time.
class GestureRecogniser final : public Component {
public:
    using GestureCallback = Callback<void(const Gesture&)>;

    GestureCallback onTouchDown, onSimpleTap, onSwipeStart, onSwipe, onSwipeEnd, onPinchIn, onPinchOut,
        onTouchUp;
    bool picksObjects = true;  // false: Gesture::pickedObject stays empty

    static Weak<GestureRecogniser> Current();
    static inline bool enabledGlobally = true;

    std::vector<Weak<Camera>> cameras;  // for picking objects; the first that finds one wins

    // Makes up a tap at the last position of the pointer, for tutorial steps that pass taps on to the scene.
    static Gesture MakeTapAtPointer();

protected:
    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace Platform
