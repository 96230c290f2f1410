#pragma once
#include <string>

namespace Server {

// Tutorial groups that new players have already finished, as a bit mask in decimal. Set once at start-up.
inline std::string guideOfNewPlayers = "0";
constexpr const char* wholeTutorial = "131071";

}  // namespace Server
