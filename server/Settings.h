#pragma once
#include <string>

namespace Server {

// Tutorial groups that new players have already finished, as a bit mask in decimal. Set once at start-up.
inline std::string initialTutorialMask = "0";
constexpr const char* fullTutorialMask = "131071";

}  // namespace Server
