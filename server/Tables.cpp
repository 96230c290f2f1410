#include "Tables.h"

#include <cstdlib>
#include <filesystem>
#include <stdexcept>

namespace Server {

void OpenTables(const std::string& file) {
    if (!std::filesystem::exists(file)) throw std::runtime_error("no tables: \"" + file + "\"");
    SQLiteHelper::Initialize(file);
}

int64_t FriendGiftProp() {
    constexpr int32_t energyProp = 0;
    for (auto& row : ConfProp::Array())
        if (row->type == energyProp && row->skillId > 0) return row->id;
    return 0;
}

int32_t ServiceSetting(int64_t row) {
    auto found = ConfServiceConfig::Get(row);
    return found ? std::atoi(found->fieldValue.c_str()) : 0;
}

const Confetl* LevelRow(int32_t level) {
    for (auto& row : Confetl::Array())
        if (row->level == level) return row;
    return nullptr;
}

std::vector<int64_t> Numbers(const std::string& text) {
    std::vector<int64_t> numbers;
    const char* digits = "0123456789";
    for (size_t at = text.find_first_of(digits); at != text.npos;
         at = text.find_first_of(digits, text.find_first_not_of(digits, at)))
        numbers.push_back(std::atoll(text.c_str() + at));
    return numbers;
}

}  // namespace Server
