#pragma once
#include "config/db/SQLiteHelper.h"

// Returns a text in all languages in which it exists.
inline std::vector<std::string> InEachLanguage(const std::string& key) {
    std::vector<std::string> texts;
    auto row = QuarinGame::SQLiteHelper::GetSelectWhereCondition("conf_Language", "id", key);
    if (!row || !row->Read()) return texts;
    for (size_t column = 1; column < row->Columns.size(); ++column)
        if (auto text = row->Get<std::string>(column); !text.empty()) texts.push_back(text);
    return texts;
}
