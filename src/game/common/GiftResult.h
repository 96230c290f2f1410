#pragma once
#include <cstdint>
#include <map>

namespace QuarinGame {

// What the player was given goes into his bag, and he sees it.
void TakeGifts(const std::map<int64_t /*prop*/, int32_t>& gifts);

}  // namespace QuarinGame
