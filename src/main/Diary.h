#pragma once
#include <deque>
#include <string>

namespace QuarinGame {

class AutoPlayer;

// What a player by script did last, for whoever wants to know how he came to where he is.
class Diary {
public:
    // The picture gets the name of its owner.
    Diary(AutoPlayer& player, std::string owner) : m_player(player), m_owner(std::move(owner)) {}
    void Note(const std::string& deed);
    std::string Circumstances();  // the windows, a picture if there is one to take, and the last deeds

private:
    AutoPlayer& m_player;
    const std::string m_owner;
    std::deque<std::string> m_deeds;
};

}  // namespace QuarinGame
