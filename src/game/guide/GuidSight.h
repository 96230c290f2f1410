#pragma once
#include <vector>

#include "game/guide/GuidTools.h"
#include "platform/Math.h"

namespace QuarinGame {

// What the player wants to see while the guide speaks and points: neither its words nor its hand shall cover
// that. All rectangles lie in the space of the guide's window.
namespace GuidSight {

using Rectangles = std::vector<Platform::Rectangle>;

Rectangles WordsInSight(const Platform::Transform& space);  // whatever can be read below the guide
float Covered(const Rectangles& parts, const Platform::Rectangle& by);

// A finger touches a point: from below at 0 degrees, from the right at 90.
struct Hand {
    Platform::Vec2 tip;
    float rotation;

    Platform::Rectangle Place() const;
};

}  // namespace GuidSight
}  // namespace QuarinGame
