#include "engine/kernel/StringUtils.h"

#include <algorithm>

#include "platform/system/Format.h"

namespace EngineCore {

namespace StringUtils {

// Despite their names, these two functions are also true if the match ends or starts with the content.
bool EndsWithFast(std::string_view content, std::string_view match) {
    return content.ends_with(match) || match.ends_with(content);
}
bool StartsWithFast(std::string_view content, std::string_view match) {
    return content.starts_with(match) || match.starts_with(content);
}

static std::u32string_view Trim(std::u32string_view text, bool (*isTrimmed)(char32_t)) {
    while (!text.empty() && isTrimmed(text.front())) text.remove_prefix(1);
    while (!text.empty() && isTrimmed(text.back())) text.remove_suffix(1);
    return text;
}

// True for all white space of Unicode.
static bool IsSpace(char32_t c) {
    return c == 0x20 || (c >= 9 && c <= 13) || c == 0x85 || c == 0xA0 || c == 0x1680 ||
           (c >= 0x2000 && c <= 0x200A) || c == 0x2028 || c == 0x2029 || c == 0x202F || c == 0x205F ||
           c == 0x3000;
}

std::string TrimFull(std::string_view source) {
    auto codePoints = Platform::ToCodePoints(source);
    auto isZeroWidth = [](char32_t c) { return c == 0xFEFF || c == 0x200B; };
    return Platform::ToUtf8(Trim(Trim(codePoints, IsSpace), isZeroWidth));
}

bool IsNullEmptyOrWhiteSpace(std::string_view content) { return TrimFull(content).empty(); }

int ChineseCountInString(std::string_view text) {
    auto units = Platform::ToUtf16(text);
    // The basic block of Chinese characters in Unicode.
    auto isChinese = [](char16_t c) { return c >= 0x4E00 && c <= 0x9FA5; };
    return static_cast<int>(std::count_if(units.begin(), units.end(), isChinese));
}

// Despite its name, finds the first http or https address within the text. It ends at the next space, which
// can be the wide one of Chinese keyboards.
bool IsUrlValid(std::string_view text, std::string& urlLink) {
    constexpr std::u32string_view separator = U"://";
    urlLink.clear();
    auto characters = Platform::ToCodePoints(text), lower = characters;
    for (auto& c : lower)
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    for (size_t start = lower.find(U"http"); start != lower.npos; start = lower.find(U"http", start + 1)) {
        size_t schemeEnd = start + (lower.compare(start, 5, U"https") == 0 ? 5 : 4);
        size_t host = schemeEnd + separator.size();
        if (lower.compare(schemeEnd, separator.size(), separator) != 0 || host >= lower.size() ||
            IsSpace(lower[host]))
            continue;
        size_t end = std::find_if(lower.begin() + host, lower.end(), IsSpace) - lower.begin();
        urlLink = Platform::ToUtf8(std::u32string_view(characters).substr(start, end - start));
        return true;
    }
    return false;
}

}  // namespace StringUtils

}  // namespace EngineCore
