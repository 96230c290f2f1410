#pragma once
#include <vector>

#include "platform/Transform.h"

namespace QuarinGame::GuidTools {

// The world corners of a rectangle: bottom left, top left, top right, bottom right, each moved inwards by so
// many units. A negative number makes the hole larger than what it shows.
std::vector<Platform::Vec2> getCornPos(const Platform::RectTransform& rect, float inset);

}  // namespace QuarinGame::GuidTools
