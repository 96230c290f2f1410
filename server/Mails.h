#pragma once
#include "Player.h"

namespace Server {

// Title and text are keys of the client's language table. Other texts, such as names, are shown unchanged.
struct Mail {
    enum class From { Friend = 1, TheGame = 2 };
    std::string title, text;
    std::map<int64_t, int32_t> props = {};  // rewards to claim
    From from = From::TheGame;
    int32_t days = 30;  // until it expires
};
void SendMail(const Mail& message, Player& to);

}  // namespace Server
