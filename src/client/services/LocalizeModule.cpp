#include "client/services/LocalizeModule.h"

#include <strings.h>

#include "config/db/SQLiteHelper.h"
#include "platform/canvas/Typesetting.h"
#include "platform/system/Device.h"
#include "ui/toolkit/Helpers.h"

namespace QuarinGame {

void LocalizeModule::Start() {
    KXGUI::TextOfKey = Platform::Bind(this, [](const std::string& key) { return GetString(key); });
    AbstractModule::Start();
}

// The table has a column for each language, named after it. Languages without a column use the English texts.
void LocalizeModule::ReadTexts() {
    auto table = SQLiteHelper::GetReadFullTable("conf_Language");
    if (!table) return;
    const size_t keyColumn = 0, notFound = table->Columns.size();
    auto columnOf = [&](const std::string& language) {
        size_t column = 0;
        while (column < notFound && strcasecmp(table->Columns[column].c_str(), language.c_str()) != 0)
            ++column;
        return column;
    };
    size_t column = columnOf(CurrentLanguage());
    if (column == notFound) column = columnOf("English");
    while (table->Read()) m_texts[table->Get<std::string>(keyColumn)] = table->Get<std::string>(column);
    Platform::TextLayout::SetUnbreakableWords(m_texts["whole.words"]);  // words that no line break may split
}

std::string LocalizeModule::CurrentLanguage() {
    auto language = Platform::DeviceInfo::Language();
    return language == "ChineseSimplified" ? "Chinese" : language;
}
void LocalizeModule::InitLocalizeLanguage() { Instance().m_texts.clear(); }

std::string LocalizeModule::GetString(const std::string& languageKey,
                                      const std::vector<Platform::FormatValue>& values) {
    if (!Exists()) return languageKey;
    auto& texts = Instance().m_texts;
    if (texts.empty()) Instance().ReadTexts();
    auto text = texts.find(languageKey);
    return text == texts.end() ? languageKey : Platform::Format(text->second, values);
}

}  // namespace QuarinGame
