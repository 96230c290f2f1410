#include "engine/kernel/StringUtils.h"

#include <algorithm>
#include <cctype>

#include "platform/system/Format.h"

namespace EngineCore {

namespace StringUtils {

bool EndsWithFast(std::string_view content, std::string_view match) {
    return content.ends_with(match) || match.ends_with(content);
}
bool StartsWithFast(std::string_view content, std::string_view match) {
    return content.starts_with(match) || match.starts_with(content);
}

static std::u32string_view Trim(std::u32string_view text, bool (*goes)(char32_t)) {
    while (!text.empty() && goes(text.front())) text.remove_prefix(1);
    while (!text.empty() && goes(text.back())) text.remove_suffix(1);
    return text;
}

std::string TrimFull(std::string_view source) {
    auto points = Platform::ToCodePoints(source);
    auto text = Trim(points, [](char32_t c) {
        return c == 0x20 || (c >= 9 && c <= 13) || c == 0x85 || c == 0xA0 || c == 0x1680 ||
               (c >= 0x2000 && c <= 0x200A) || c == 0x2028 || c == 0x2029 || c == 0x202F || c == 0x205F ||
               c == 0x3000;
    });
    return Platform::ToUtf8(Trim(text, [](char32_t c) { return c == 0xFEFF || c == 0x200B; }));
}

bool IsNullEmptyOrWhiteSpace(std::string_view content) { return TrimFull(content).empty(); }

int ChineseCountInString(std::string_view text) {
    auto units = Platform::ToUtf16(text);
    return static_cast<int>(
        std::count_if(units.begin(), units.end(), [](char16_t c) { return c >= 0x4E00 && c <= 0x9FA5; }));
}

bool IsUrlValid(std::string_view text, std::string& urlLink) {
    urlLink.clear();
    std::string lower(text);
    for (auto& c : lower) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
    auto blank = [](char c) { return std::isspace(static_cast<unsigned char>(c)) != 0; };
    for (size_t at = lower.find("http"); at != lower.npos; at = lower.find("http", at + 1)) {
        size_t host = at + (lower.compare(at, 5, "https") == 0 ? 5 : 4);
        if (lower.compare(host, 3, "://") != 0 || host + 3 >= text.size() || blank(text[host + 3])) continue;
        auto end = std::find_if(text.begin() + host + 3, text.end(), blank);
        urlLink.assign(text.begin() + at, end);
        return true;
    }
    return false;
}

}  // namespace StringUtils

}  // namespace EngineCore
