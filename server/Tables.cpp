#include "Tables.h"

#include <ctime>
#include <filesystem>
#include <stdexcept>

#include "config/tables/PropTables.h"
#include "pack/Tables.h"
#include "platform/system/TemporaryFolder.h"

namespace Server {

using namespace QuarinGame;

namespace fs = std::filesystem;

// Builds a temporary database below `parent` from a folder of table sheets, and opens it.
static void OpenSheets(const std::string& sheets, const fs::path& parent) {
    Platform::TemporaryFolder folder("quarin-tables-", parent);
    auto file = folder.Path() / "tables.db";
    auto errors = Pack::MakeTables(sheets, file);
    if (!errors.empty()) throw std::runtime_error(errors.front());
    SQLiteHelper::Initialize(file);  // The open file stays readable after its folder is deleted.
}

void OpenTables(const std::string& source) {
    if (!fs::exists(source)) throw std::runtime_error("no configuration tables at \"" + source + "\"");
    if (!fs::is_directory(source)) return SQLiteHelper::Initialize(source);
    try {
        OpenSheets(source, "/dev/shm");  // in memory, as the disk may be full
    } catch (const std::exception&) {
        OpenSheets(source, Platform::TemporaryFolder::DefaultParent());  // Some machines lack /dev/shm.
    }
}

// The gift is the first food in the table that has an effect.
int64_t FriendGiftProp() {
    for (auto& row : ConfProp::Array())
        if (row->type == EnergyProp && row->skillId > 0) return row->id;
    return 0;
}

int64_t ParseTime(const std::string& text, int64_t defaultValue, int yearsLater) {
    std::tm parts{};
    parts.tm_isdst = -1;  // mktime finds out about daylight saving time.
    if (!strptime(text.c_str(), "%Y-%m-%d %H:%M:%S", &parts)) return defaultValue;
    parts.tm_year += yearsLater;     // for activities, which repeat every year
    return mktime(&parts) * 1000ll;  // in milliseconds
}

}  // namespace Server
