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

}  // namespace QuarinGame
