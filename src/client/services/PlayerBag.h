#pragma once
#include <cstdint>

namespace QuarinGame::PlayerBag {

int32_t Count(int64_t prop);  // how many of this prop the player has; 0 before the login

}  // namespace QuarinGame::PlayerBag
