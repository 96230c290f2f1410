#include <algorithm>
#include <cstdlib>
#include <unordered_map>

#include "platform/system/Device.h"

namespace Platform::DeviceInfo {

// Those whose letters our fonts have, and which are written one after the other from left to right.
static const std::unordered_map<std::string, std::string> languages{{"zh", "ChineseSimplified"},
                                                                    {"zh_TW", "ChineseTraditional"},
                                                                    {"zh_HK", "ChineseTraditional"},
                                                                    {"cs", "Czech"},
                                                                    {"da", "Danish"},
                                                                    {"de", "German"},
                                                                    {"el", "Greek"},
                                                                    {"es", "Spanish"},
                                                                    {"fi", "Finnish"},
                                                                    {"fr", "French"},
                                                                    {"hu", "Hungarian"},
                                                                    {"id", "Indonesian"},
                                                                    {"it", "Italian"},
                                                                    {"ja", "Japanese"},
                                                                    {"ko", "Korean"},
                                                                    {"nb", "Norwegian"},
                                                                    {"nl", "Dutch"},
                                                                    {"pl", "Polish"},
                                                                    {"pt", "Portuguese"},
                                                                    {"ro", "Romanian"},
                                                                    {"ru", "Russian"},
                                                                    {"sv", "Swedish"},
                                                                    {"tr", "Turkish"},
                                                                    {"uk", "Ukrainian"},
                                                                    {"vi", "Vietnamese"}};

std::string Language() {
    std::string locale;
    for (auto* variable : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (auto* value = std::getenv(variable); value && *value) {
            locale = value;
            break;
        }
    locale = locale.substr(0, locale.find_first_of(".@"));
    auto name = languages.find(locale);
    if (name == languages.end()) name = languages.find(locale.substr(0, locale.find('_')));
    return name == languages.end() ? "English" : name->second;
}
bool IsLanguage(std::string_view name) {
    return std::any_of(languages.begin(), languages.end(), [&](auto& known) { return known.second == name; });
}

}  // namespace Platform::DeviceInfo
