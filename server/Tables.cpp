#include "Tables.h"

#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <stdexcept>

#include "pack/Tables.h"

namespace Server {

void OpenTables(const std::string& source) {
    namespace fs = std::filesystem;
    if (!fs::exists(source)) throw std::runtime_error("no tables: \"" + source + "\"");
    if (!fs::is_directory(source)) return SQLiteHelper::Initialize(source);

    auto file = fs::temp_directory_path() / ("server-tables-" + std::to_string(getpid()));
    auto complaints = Pack::MakeTables(source, file);
    if (!complaints.empty()) throw std::runtime_error(complaints.front());
    SQLiteHelper::Initialize(file);
    fs::remove(file);  // it stays readable until we end
}

int64_t FriendGiftProp() {
    for (auto& row : ConfProp::Array())
        if (row->type == EnergyProp && row->skillId > 0) return row->id;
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
