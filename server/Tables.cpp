#include "Tables.h"

#include <unistd.h>

#include <ctime>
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

int64_t Moment(const std::string& text, int64_t otherwise) {
    std::tm parts{};
    parts.tm_isdst = -1;  // the machine knows whether it is summer time
    return strptime(text.c_str(), "%Y-%m-%d %H:%M:%S", &parts) ? mktime(&parts) * 1000ll : otherwise;
}

}  // namespace Server
