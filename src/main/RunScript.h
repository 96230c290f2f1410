#pragma once
#include <iosfwd>

class GameServer;

namespace QuarinGame {

// Runs a script: one command on each line, which prints one line of output. Stops with exit code 1 after the
// first command that fails. The command "help" lists all commands.
int RunScript(std::istream& commands, std::ostream& answers, GameServer* server = nullptr);

}  // namespace QuarinGame
