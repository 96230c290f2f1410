#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace EngineCore::JsonUtil {

// Keeps empty pieces between separators, but an empty text gives an empty list.
inline std::vector<std::string> StringToStringArray(std::string_view s, char splitchar) {
    std::vector<std::string> pieces;
    for (size_t at = 0, end = 0; !s.empty() && end != s.npos; at = end + 1) {
        end = s.find(splitchar, at);
        pieces.emplace_back(s.substr(at, end - at));
    }
    return pieces;
}

}  // namespace EngineCore::JsonUtil
