#pragma once
#include "events/SafeAction.h"

namespace Platform {
struct Gesture;
}

// Touch gestures over the scene. Touches on windows don't raise these events.
namespace EngineCore::EngineCoreEvents::InputEvent {

using GestureAction = SafeAction<const Platform::Gesture&>;

inline constinit GestureAction OnTouchDown;         // only for the first finger
inline constinit GestureAction OnOneFingerTouchup;  // a simple tap
inline constinit GestureAction OnPinOut;
inline constinit GestureAction OnPinIn;
inline constinit GestureAction OnSwipe;
inline constinit GestureAction OnSwipeBegin;
inline constinit GestureAction OnSwipeEnd;
inline constinit GestureAction OnTouchup;

}  // namespace EngineCore::EngineCoreEvents::InputEvent
