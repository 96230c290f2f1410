#include "config/db/SQLiteHelper.h"

#include "platform/Log.h"

using Platform::Log;

namespace QuarinGame {

static std::optional<SqliteDatabase> database;

void SQLiteHelper::Initialize(const std::string& path) {
    database.emplace(path);
    try {
        database->Open();
        Log::Info("数据库: ", path, " 连接成功!!!");
    } catch (const SqliteException& error) {
        Log::Error("数据库打开异常", error.what());
    }
}

void SQLiteHelper::CloseSql() {
    database.reset();
    Log::Info("数据库关闭。");
}

std::optional<DataTable> SQLiteHelper::ExecuteQuery(const std::string& statement) {
    if (!database) return {};
    try {
        return database->ExecuteQuery(statement);
    } catch (const SqliteException& error) {
        Log::Error("sqlQuery:", statement, "    sqlCommand.ExecuteReader -> Exception:", error.what());
        return {};
    }
}

std::optional<DataTable> SQLiteHelper::GetReadFullTable(const std::string& table) {
    return ExecuteQuery("SELECT * FROM " + table);
}

std::optional<DataTable> SQLiteHelper::GetSelectWhereConditionStr(const std::string& table,
                                                                  const std::string& condition) {
    return ExecuteQuery("select * from " + table + " where " + condition);
}

std::optional<DataTable> SQLiteHelper::GetSpecificColumns(const std::string& table,
                                                          const std::vector<std::string>& columns) {
    std::string names;
    for (auto& column : columns) names += (names.empty() ? "" : ",") + column;
    return ExecuteQuery("select " + (names.empty() ? "*" : names) + " from " + table);
}

int32_t SQLiteHelper::GetSelectCount(const std::string& table) {
    auto count = ExecuteQuery("select count(*) from " + table);
    return count && count->Read() ? count->Get<int32_t>(0) : 0;
}

}  // namespace QuarinGame
