#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "Player.h"
#include "config/tables/AllTables.h"

// The configuration tables that the client uses too, and what the server reads out of them.
namespace Server {

using namespace QuarinGame;

void OpenTables(const std::string& source);  // a database, or the folder of sheets it is made of

// The mark of the prop that stands for coins in the coin shop; its value is their number.
constexpr const char* coinPack = "coin";

int64_t FriendGiftProp();  // what friends send each other

int32_t ServiceSetting(int64_t row);
const Confetl* LevelRow(int32_t level);  // none at the highest level

// All the numbers of a text, whatever stands between them: "3,5,8", "1:700,2:300", "{type:1,value:2}".
std::vector<int64_t> Numbers(const std::string& text);

}  // namespace Server
