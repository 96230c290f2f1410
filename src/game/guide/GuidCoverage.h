#pragma once
#include <vector>

#include "game/guide/GuidTools.h"
#include "platform/Math.h"

namespace QuarinGame {

// Helpers that keep the guide's talk bubble from covering what the player needs to see. All rectangles are in
// the space of the guide's window.
namespace GuidCoverage {

using Rectangles = std::vector<Platform::Rectangle>;

Rectangles VisibleText(const Platform::Transform& space);  // all visible lines of text behind the guide
float CoveredArea(const Rectangles& parts, const Platform::Rectangle& by);  // the total overlapping area

// The pointing hand. At 0 degrees the finger points up, at 90 to the left.
struct Hand {
    Platform::Vec2 tip;
    float rotation;

    Platform::Rectangle Bounds() const;
};

}  // namespace GuidCoverage
}  // namespace QuarinGame
