#pragma once
#include <vector>

#include "game/guide/GuidTools.h"
#include "platform/Math.h"

namespace QuarinGame {

// Helpers that keep the guide's talk bubble from covering what the player needs to see. All rectangles are in
// the space of the guide's window.
namespace GuidCoverage {

using Rectangles = std::vector<Platform::Rectangle>;

// The visible lines of text in all windows behind the guide's window, whose space is passed.
Rectangles VisibleText(const Platform::Transform& guideSpace);
// The part of these areas that the cover would hide, in square canvas units.
float CoveredArea(const Rectangles& areas, const Platform::Rectangle& cover);

// The pointing hand. At 0 degrees the finger points up, at 90 to the left.
struct Hand {
    Platform::Vec2 fingertip;
    float rotation;

    Platform::Rectangle Bounds() const;
};

}  // namespace GuidCoverage
}  // namespace QuarinGame
