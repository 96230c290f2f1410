#pragma once
#include <cstdint>

#include "events/SafeAction.h"

namespace QuarinGame::GameEvents::PlayerEvents {

inline constinit SafeAction<> RequestLatestPlayerInfo;
// Offers a level-up for the experience gained. True: it will be shown, and the continuation runs when it
// closes. False, or nobody there: the caller goes on by itself.
inline constinit SafeFunc<SafeAction<> /*continuation*/, int32_t /*experience*/, bool> OnExpChanged;

}  // namespace QuarinGame::GameEvents::PlayerEvents
