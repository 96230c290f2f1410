#pragma once
#include <optional>
#include <string_view>

#include "pack/Shape.h"

namespace Pack {

// Builds a decoration of the city map, such as a "bench" or a "clocktower". Its front faces -z, the ground is
// at y = 0, and its painted parts have the given colour. Empty if the kind is unknown.
std::optional<Shape> CityDecoration(std::string_view kind, const Colour& colour);

}  // namespace Pack
