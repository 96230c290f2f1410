#pragma once
#include "Player.h"

namespace Server {

// Title and text are keys of the client's language table; what is none, such as a name, is shown as it is.
struct Letter {
    enum class From { Friend = 1, TheGame = 2 };
    std::string title, text;
    std::map<int64_t, int32_t> props = {};  // enclosed
    From from = From::TheGame;
    int32_t days = 30;  // until it is thrown away
};
void Send(const Letter& letter, Player& to);

}  // namespace Server
