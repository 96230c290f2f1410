#include "client/services/LocalizeModule.h"

#include <strings.h>

#include <unordered_map>

#include "client/Above.h"
#include "config/db/SQLiteHelper.h"
#include "platform/canvas/Typesetting.h"
#include "platform/system/Device.h"
#include "ui/toolkit/Helpers.h"

namespace QuarinGame {

// By key. Empty until there are tables.
static std::unordered_map<std::string, std::string> texts;

// Each language is a column that bears its name. What isn't translated yet is English.
static void ReadTexts() {
    auto table = SQLiteHelper::GetReadFullTable("conf_Language");
    if (!table) return;
    auto columnOf = [&](const std::string& language) {
        size_t column = 0;
        while (column < table->Columns.size() &&
               strcasecmp(table->Columns[column].c_str(), language.c_str()) != 0)
            ++column;
        return column;
    };
    size_t english = columnOf("English"), own = columnOf(LocalizeModule::CurrentLanguage());
    while (table->Read()) {
        auto text = own < table->Columns.size() ? table->Get<std::string>(own) : "";
        texts[table->Get<std::string>(0)] = text.empty() ? table->Get<std::string>(english) : text;
    }
    Platform::TypeSet::KeepWhole(texts["whole.words"]);
}

std::string LocalizeModule::CurrentLanguage() {
    auto language = Platform::DeviceInfo::Language();
    return language == "ChineseSimplified" ? "Chinese" : language;
}
void LocalizeModule::InitLocalizeLanguage() { texts.clear(); }

std::string LocalizeModule::GetString(const std::string& languageKey,
                                      const std::vector<Platform::FormatValue>& values) {
    if (texts.empty()) ReadTexts();
    auto text = texts.find(languageKey);
    return text == texts.end() ? languageKey : Platform::Format(text->second, values);
}

static const AtStart serve([] {
    KXGUI::TextOfKey =
        Platform::Bind(nullptr, [](const std::string& key) { return LocalizeModule::GetString(key); });
});

}  // namespace QuarinGame
