#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace Platform {

std::string Md5Hex(std::string_view bytes);  // lower case
std::string ToBase64(std::string_view bytes);
std::optional<std::string> FromBase64(std::string_view text);
std::string RandomToken(int bytes);                                  // hex, for secrets
std::string NewGuid();                                               // 36 characters
std::string KeyedHash(std::string_view key, std::string_view text);  // hex

}  // namespace Platform
