#pragma once
#include <functional>
#include <string>

namespace QuarinGame {

class AutoPlayer;

using PlayCommand = std::function<void(const std::string&)>;  // one line of a drive

// Plays without a plan: taps whatever can be tapped, mostly what he has tapped least, also twice and in no
// time; drags now and then, rests for long once in a while, and has to find home every minute. A newcomer
// does half of the time what the guide asks, and goes home as soon as it lets him. The same seed has the same
// ideas. Throws when there is no way home, when nothing can be tapped for long, and when nothing changes any
// more, and says how he came there; a picture shows where he is.
void Wander(AutoPlayer& player, int taps, unsigned seed, bool isNewcomer, const PlayCommand& play);

}  // namespace QuarinGame
