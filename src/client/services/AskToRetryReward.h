#pragma once
#include <cstdint>

#include "events/SafeAction.h"

namespace QuarinGame {

// Call with the status code of a request for a reward. If the server couldn't save the reward, for example
// because its disk is full, asks the player whether to retry or to give up, and returns true.
bool AskToRetryReward(int32_t code, const SafeAction<>& retry, const SafeAction<>& giveUp);

}  // namespace QuarinGame
