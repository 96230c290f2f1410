#pragma once
#include <string>

namespace Server {

// How far new players have come in the tutorial: a bit for each group of guides. Set once, at the start.
inline std::string guideOfNewPlayers = "0";
constexpr const char* wholeTutorial = "131071";

}  // namespace Server
