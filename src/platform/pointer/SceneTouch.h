#pragma once
#include "platform/Math.h"

namespace Platform {

// Input of the gesture recogniser: pointers that were pressed on the scene, outside all windows.
namespace SceneTouch {
void Down(int finger, const Vec2& at);
void Move(int finger, const Vec2& at);
void Up(int finger, bool mayTap = true);  // mayTap = false: the touch was interrupted and is no tap
void Wheel(const Vec2& at, float notches);
void EndFrame();
}  // namespace SceneTouch

}  // namespace Platform
