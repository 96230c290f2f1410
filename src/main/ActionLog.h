#pragma once
#include <deque>
#include <string>

namespace QuarinGame {

class AutoPlayer;

// Remembers the last actions of an automatic player, for its error messages.
class ActionLog {
public:
    // The owner's name is used for the log and the file name of the picture.
    ActionLog(AutoPlayer& player, std::string owner) : m_player(player), m_owner(std::move(owner)) {}
    void Add(const std::string& action);
    // Lists the visible windows and the last actions. Saves a picture if the game is drawn.
    std::string Report();

private:
    AutoPlayer& m_player;
    const std::string m_owner;
    std::deque<std::string> m_actions;
};

}  // namespace QuarinGame
