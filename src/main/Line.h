#pragma once

namespace QuarinGame {

// Simulates network latency. A script's clock stands still during requests, so without this every reply would
// seem to arrive at once.
namespace Line {

// The delay of each reply in seconds of game time. If mixed, every second reply takes half as long, and may
// overtake the one before.
void SetLength(double seconds, bool isMixed = false);

}  // namespace Line
}  // namespace QuarinGame
