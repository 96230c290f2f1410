#pragma once
#include <optional>

#include "platform/Math.h"

namespace QuarinGame {

class AutoPlayer;
class SceneItemEntity;

// Where a tap hits it now; nothing when it is out of sight, or covered by something else.
std::optional<Platform::Vec2> PlaceToTap(const SceneItemEntity& thing);

// In a search: taps the next thing of the list where it lies on the screen. Looks around for it as a player
// does, by drags and through doors. Throws when it is nowhere to be seen.
void FindThing(AutoPlayer& player);

}  // namespace QuarinGame
