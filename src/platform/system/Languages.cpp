#include <algorithm>
#include <cstdlib>
#include <sstream>
#include <unordered_map>

#include "platform/system/Device.h"

namespace Platform::DeviceInfo {

// The game's names for languages, by locale. Lists those that our fonts support and that are written from
// left to right, except English, the default.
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

static std::string EnvironmentVariable(const char* name) {
    auto* value = std::getenv(name);
    return value ? value : "";
}
// The game's name for the language of a locale such as "de_AT.UTF-8". Empty if the language isn't listed.
static std::string LanguageOf(std::string locale) {
    locale = locale.substr(0, locale.find_first_of(".@"));
    auto name = languages.find(locale);
    if (name == languages.end()) name = languages.find(locale.substr(0, locale.find('_')));
    return name == languages.end() ? "" : name->second;
}
static bool IsCLocale(const std::string& locale) {
    auto name = locale.substr(0, locale.find('.'));
    return name.empty() || name == "C" || name == "POSIX";
}
std::string Language() {
    auto locale = EnvironmentVariable("LC_ALL");
    bool isLcAllSet = !locale.empty();  // then the other variables have no effect
    if (locale.empty()) locale = EnvironmentVariable("LC_MESSAGES");
    if (locale.empty()) locale = EnvironmentVariable("LANG");
    // The variable LANGUAGE lists the user's languages, the preferred one first: "zh_CN:en_GB:en". It has no
    // effect in the C locale.
    if (!isLcAllSet && !IsCLocale(locale)) {
        std::istringstream preferred(EnvironmentVariable("LANGUAGE"));
        for (std::string entry; std::getline(preferred, entry, ':');) {
            if (entry.starts_with("en")) return "English";
            if (auto name = LanguageOf(entry); !name.empty()) return name;
        }
    }
    auto name = LanguageOf(locale);
    return name.empty() ? "English" : name;
}
// False for "English", which is the default and not a translation.
bool IsTranslationLanguage(std::string_view name) {
    return std::any_of(languages.begin(), languages.end(), [&](auto& entry) { return entry.second == name; });
}

}  // namespace Platform::DeviceInfo
