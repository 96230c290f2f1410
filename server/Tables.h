#pragma once
#include <cstdint>
#include <string>

// The configuration tables that the client uses too, and what the server reads out of them.
namespace Server {

void OpenTables(const std::string& source);  // a database, or the folder of sheets it is made of

// The mark of the prop that stands for coins in the coin shop; its value is their number.
constexpr const char* coinPack = "coin";

int64_t FriendGiftProp();  // what friends send each other

// "2026-12-24 18:00:00", local time, in milliseconds.
int64_t Moment(const std::string& text, int64_t otherwise = 0, int yearsLater = 0);

}  // namespace Server
