#pragma once
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/kernel/AbstractModule.h"
#include "platform/system/Format.h"

namespace QuarinGame {

// The game's texts in the language of the player's system, or in English if the table lacks that language.
class LocalizeModule final : public EngineCore::SingletonModule<LocalizeModule> {
public:
    void Start() override;

    // Returns the key itself if it has no text, or if the module doesn't exist yet.
    static std::string GetString(const std::string& languageKey,
                                 const std::vector<Platform::FormatValue>& values = {});

    // Also the name of the language's column in the table.
    static std::string CurrentLanguage();
    // Call when the system's language or the table has changed.
    static void InitLocalizeLanguage();

private:
    void ReadTexts();

    std::unordered_map<std::string, std::string> m_texts;  // by key; read at the first look-up
};

}  // namespace QuarinGame
