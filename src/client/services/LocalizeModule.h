#pragma once
#include <string>
#include <vector>

#include "platform/system/Format.h"

namespace QuarinGame {

// The game's texts, by key, in the language of the player's system, or else in English.
class LocalizeModule {
public:
    // A key without a text is shown as it is.
    static std::string GetString(const std::string& languageKey,
                                 const std::vector<Platform::FormatValue>& values = {});

    static std::string CurrentLanguage();  // the system's, as its column of the table is called
    // Reads the system's language again.
    static void InitLocalizeLanguage();
};

}  // namespace QuarinGame
