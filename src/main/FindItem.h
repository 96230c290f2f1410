#pragma once
#include <optional>

#include "platform/Math.h"

namespace QuarinGame {

class AutoPlayer;
class SceneItemEntity;

// Returns a screen point where a tap would hit the item; empty if the item is out of view or covered.
std::optional<Platform::Vec2> FindTapPoint(const SceneItemEntity& item);

// Drags and zooms the view and goes through doors until a tap would hit the item. Returns that screen point,
// or empty if the item can't be found.
std::optional<Platform::Vec2> BringIntoView(AutoPlayer& player, const SceneItemEntity& item);

// Finds one item of the list in a running search, preferably a visible one. Also returns if an officer has
// found one meanwhile. Throws std::runtime_error if no item can be found.
void FindItem(AutoPlayer& player);

}  // namespace QuarinGame
