#pragma once
#include <optional>

#include "platform/Math.h"

namespace QuarinGame {

class AutoPlayer;
class SceneItemEntity;

// Where a tap hits it now; nothing when it is out of sight, or covered by something else.
std::optional<Platform::Vec2> PlaceToTap(const SceneItemEntity& thing);

// Looks around as a player does, by drags, from further away and through doors, until a tap would hit it.
std::optional<Platform::Vec2> LookFor(AutoPlayer& player, const SceneItemEntity& thing);

// In a search: takes a thing of the list, one in sight if there is any, unless an officer is faster. Throws
// when it is nowhere to be seen.
void FindThing(AutoPlayer& player);

}  // namespace QuarinGame
