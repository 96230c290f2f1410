#pragma once
#include <iosfwd>

class GameServer;

namespace QuarinGame {

// Runs a script with one command on each line, and prints the output of each command. Stops with exit code 1
// after the first command that fails. The command "help" lists all commands. The command "server" needs a
// server that this process has started.
int RunScript(std::istream& script, std::ostream& output, GameServer* server = nullptr);

}  // namespace QuarinGame
