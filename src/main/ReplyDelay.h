#pragma once

namespace QuarinGame {

// Simulates network latency: delays each reply by this time, in seconds of game time. A script's clock stands
// still during requests, so without this every reply would seem to arrive at once. If mixed, every second
// reply takes half as long, and may overtake the one before.
void SetReplyDelay(double seconds, bool mixed = false);

}  // namespace QuarinGame
