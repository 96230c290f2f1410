#pragma once
#include <string>

namespace Server {

// In tests alone: social logins, receipts and debug commands can't be checked here, and are refused
// otherwise.
inline bool trusting = false;

// How far new players have come in the tutorial: a bit for each group of guides.
inline std::string guideOfNewPlayers = "131071";

}  // namespace Server
