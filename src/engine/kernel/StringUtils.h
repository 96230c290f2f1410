#pragma once
#include <string>
#include <string_view>

namespace EngineCore {

namespace StringUtils {

// Also true the other way round, if the match ends (or starts) with the content. So an empty text matches
// all.
bool EndsWithFast(std::string_view content, std::string_view match);
bool StartsWithFast(std::string_view content, std::string_view match);

std::string TrimFull(std::string_view source);  // also removes zero-width characters
bool IsNullEmptyOrWhiteSpace(std::string_view content);
int ChineseCountInString(std::string_view text);
// Writes the first http or https address in the text to urlLink. False if there is none.
bool IsUrlValid(std::string_view text, std::string& urlLink);

}  // namespace StringUtils

}  // namespace EngineCore
