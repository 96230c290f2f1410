#pragma once
#include <optional>
#include <string>

#include "config/db/SqliteDatabase.h"

namespace QuarinGame {

// The game's tables, open from the start of the client to its end. A statement that fails costs an error line
// and gives none. Main thread only.
namespace SQLiteHelper {

// One that can't be opened costs an error line; every look-up then fails too.
void Initialize(const std::string& path);
void CloseSql();

std::optional<DataTable> ExecuteQuery(const std::string& statement);

}  // namespace SQLiteHelper
}  // namespace QuarinGame
