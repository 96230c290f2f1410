#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace Platform {

using FormatValue = std::variant<int64_t, double, std::string>;

// Replaces placeholders such as "{0}", "{1:D2}", "{0:0.00}", "{0:0.}" and "{0:N1}". Placeholders without a
// value and single braces stay. Without any values, the whole text stays as it is.
std::string Format(std::string_view text, const std::vector<FormatValue>& values);

std::optional<int64_t> ParseInteger(std::string_view text);  // accepts only a sign and digits
int64_t ParseIntegerOrZero(std::string_view text);           // accepts whitespace around them too

// Texts are UTF-8. Where the game counts characters, it counts UTF-16 units.
std::u16string ToUtf16(std::string_view text);  // invalid bytes become U+FFFD
std::string ToUtf8(std::u16string_view text);
std::u32string ToCodePoints(std::string_view text);
std::string ToUtf8(std::u32string_view text);
std::string ToUpper(std::string_view text);

}  // namespace Platform
