#pragma once
#include <optional>
#include <string>

#include "config/db/SqliteDatabase.h"

namespace QuarinGame {

// The game's tables. They are open while the client runs. If a statement fails, the error is logged and
// nothing is returned. Main thread only.
namespace SQLiteHelper {

// If the file can't be opened, this is logged and all queries fail.
void Initialize(const std::string& path);
void CloseSql();

std::optional<DataTable> ExecuteQuery(const std::string& statement);

std::optional<DataTable> GetReadFullTable(const std::string& table);
// The condition must not contain outside input.
std::optional<DataTable> GetSelectWhereConditionStr(const std::string& table, const std::string& condition);
template <class V>
std::optional<DataTable> GetSelectWhereCondition(const std::string& table, const std::string& column,
                                                 const V& value) {
    return GetSelectWhereConditionStr(table, column + "= " + SqlLiteral(value));
}
std::optional<DataTable> GetSpecificColumns(const std::string& table,
                                            const std::vector<std::string>& columns);
int32_t GetSelectCount(const std::string& table);  // the number of rows; 0 if the table can't be read

}  // namespace SQLiteHelper
}  // namespace QuarinGame
