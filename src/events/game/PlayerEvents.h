#pragma once
#include <cstdint>

#include "events/SafeAction.h"

namespace QuarinGame::GameEvents::PlayerEvents {

inline constinit SafeAction<> RequestLatestPlayerInfo;
// Raise this after the player has gained experience. If they have reached a new level, shows the level-up
// window, returns true, and calls the continuation when the window closes. Otherwise returns false.
inline constinit SafeFunc<SafeAction<> /*continuation*/, int32_t /*experience*/, bool> OnExpChanged;

}  // namespace QuarinGame::GameEvents::PlayerEvents
