#pragma once
#include "platform/Math.h"

namespace Platform {

// The fingers that touch the scene, not a window: what gestures are made of.
namespace SceneTouch {
void Down(int finger, const Vec2& at);
void Move(int finger, const Vec2& at);
void Up(int finger, bool mayTap = true);
void Wheel(const Vec2& at, float notches);
void EndFrame();
}  // namespace SceneTouch

}  // namespace Platform
