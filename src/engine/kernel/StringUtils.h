#pragma once
#include <string>
#include <string_view>

namespace EngineCore {

// Lengths count UTF-16 units.
namespace StringUtils {

// True when either text ends, or begins, with the other: an empty one always does.
bool EndsWithFast(std::string_view content, std::string_view match);
bool StartsWithFast(std::string_view content, std::string_view match);

std::string TrimFull(std::string_view source);  // white space, then the marks that have no width
bool IsNullEmptyOrWhiteSpace(std::string_view content);
int ChineseCountInString(std::string_view text);
// Finds the first http or https address in a text. False, and an empty one, when there is none.
bool IsUrlValid(std::string_view text, std::string& urlLink);

}  // namespace StringUtils

}  // namespace EngineCore
