#pragma once
#include <optional>
#include <string_view>

#include "pack/Shape.h"

namespace Pack {

// What makes the streets of the city lively, from a bench to a clock tower. None for an unknown kind. It
// looks to the front, stands on the ground, and wears the colour where people would paint it.
std::optional<Shape> CityThing(std::string_view kind, const Colour& colour);

}  // namespace Pack
