#pragma once
#include <cstdint>
#include <string>

// Access to the configuration tables, which client and server share.
namespace Server {

void OpenTables(const std::string& source);  // a database, or the folder of sheets to build it from

// Discriminator of the prop that stands for coins in the shop.
constexpr const char* coinProp = "coin";

int64_t FriendGiftProp();  // id of the prop that friends send each other

// Parses a local time like "2026-12-24 18:00:00". Returns milliseconds since 1970, or defaultValue if the
// text isn't a time.
int64_t ParseTime(const std::string& text, int64_t defaultValue = 0, int yearsLater = 0);

}  // namespace Server
