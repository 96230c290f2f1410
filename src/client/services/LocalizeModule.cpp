#include "client/services/LocalizeModule.h"

#include <strings.h>

#include "config/db/SQLiteHelper.h"
#include "platform/canvas/Typesetting.h"
#include "platform/system/Device.h"
#include "ui/toolkit/Helpers.h"

namespace QuarinGame {

void LocalizeModule::Start() {
    // Lets widgets translate the keys in their prefabs.
    KXGUI::TextOfKey = Platform::Bind(this, [](const std::string& key) { return GetString(key); });
    AbstractModule::Start();
}

// The first column of the table has the keys. Each other column has the texts of one language and is named
// after it. Languages without a column use the English texts.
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
    // This text isn't shown: it lists words, separated by spaces, that no line break may split.
    Platform::TextLayout::SetUnbreakableWords(m_texts["whole.words"]);
}

std::string LocalizeModule::CurrentLanguage() {
    auto language = Platform::DeviceInfo::Language();
    return language == "ChineseSimplified" ? "Chinese" : language;
}
// The next GetString() reads the texts again.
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
