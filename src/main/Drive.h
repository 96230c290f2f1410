#pragma once
#include <iosfwd>

class GameServer;

namespace QuarinGame {

// Plays the client by commands, one a line, and answers each with a line. Gives the exit code: 1 after the
// first command that fails. For tests; "help" lists the commands.
int Drive(std::istream& commands, std::ostream& answers, GameServer* server = nullptr);

}  // namespace QuarinGame
