#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace Platform {

using FormatValue = std::variant<int64_t, double, std::string>;

// Puts the values into "{0}", "{1:D2}", "{0:0.00}", "{0:0.}", "{0:N1}". Without values the text stays as it
// is; a place without a value, or a stray brace, stays too.
std::string Format(std::string_view text, const std::vector<FormatValue>& values);

std::optional<int64_t> ParseInteger(std::string_view text);  // a sign and digits, and nothing else
int64_t ParseIntegerOrZero(std::string_view text);           // blanks around it are allowed

// Texts are UTF-8; their lengths and indices count UTF-16 units where the game asks for that.
std::u16string ToUtf16(std::string_view text);  // a broken byte becomes U+FFFD
std::string ToUtf8(std::u16string_view text);
std::u32string ToCodePoints(std::string_view text);
std::string ToUtf8(std::u32string_view text);
std::string ToUpper(std::string_view text);

}  // namespace Platform
