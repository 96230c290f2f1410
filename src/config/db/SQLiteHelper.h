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

std::optional<DataTable> GetReadFullTable(const std::string& table);
// The condition is written by the game's own code.
std::optional<DataTable> GetSelectWhereConditionStr(const std::string& table, const std::string& condition);
template <class V>
std::optional<DataTable> GetSelectWhereCondition(const std::string& table, const std::string& column,
                                                 const V& value) {
    return GetSelectWhereConditionStr(table, column + "= " + SqlLiteral(value));
}
std::optional<DataTable> GetSpecificColumns(const std::string& table,
                                            const std::vector<std::string>& columns);
int32_t GetSelectCount(const std::string& table);  // of its rows; 0 when it can't be read

}  // namespace SQLiteHelper
}  // namespace QuarinGame
