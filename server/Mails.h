#pragma once
#include "Player.h"

namespace Server {

// Title and content are keys of the client's language table. Only props can be enclosed.
void SendMail(Player& player, const std::string& title, const std::string& content, const Goods& goods);

}  // namespace Server
