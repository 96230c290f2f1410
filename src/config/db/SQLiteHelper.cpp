#include "config/db/SQLiteHelper.h"

#include "engine/kernel/D.h"

namespace QuarinGame {

static std::optional<SqliteDatabase> sqlConnection;  // empty before Initialize and after CloseSql

void SQLiteHelper::Initialize(const std::string& path) {
    sqlConnection.emplace(path);
    try {
        sqlConnection->Open();
        D::log("数据库: {0} 连接成功!!!", {path});  // "connected to the database"
    } catch (const SqliteException& error) {
        D::error("数据库打开异常{0}", {error.what()});  // "can't open the database"
    }
}

void SQLiteHelper::CloseSql() {
    sqlConnection.reset();
    D::log("数据库关闭。");  // "database closed"
}

std::optional<DataTable> SQLiteHelper::ExecuteQuery(const std::string& statement) {
    if (!sqlConnection) return {};
    try {
        return sqlConnection->ExecuteQuery(statement);
    } catch (const SqliteException& error) {
        D::error("sqlQuery:{0}    sqlCommand.ExecuteReader -> Exception:{1}", {statement, error.what()});
        return {};
    }
}

// Runs a query. If it fails, ExecuteQuery logs the SQL error. This function then logs that nothing was read.
static std::optional<DataTable> Select(const std::string& statement) {
    auto table = SQLiteHelper::ExecuteQuery(statement);
    if (!table && sqlConnection) D::error("SqliteDataReader 数据库读取为空 !!!");  // "nothing was read"
    return table;
}

std::optional<DataTable> SQLiteHelper::GetReadFullTable(const std::string& table) {
    return Select("SELECT * FROM " + table);
}

std::optional<DataTable> SQLiteHelper::GetSelectWhereConditionStr(const std::string& table,
                                                                  const std::string& condition) {
    return Select("select * from " + table + " where " + condition);
}

std::optional<DataTable> SQLiteHelper::GetSpecificColumns(const std::string& table,
                                                          const std::vector<std::string>& columns) {
    std::string names;
    for (auto& column : columns) names += (names.empty() ? "" : ",") + column;
    return Select("select " + (names.empty() ? "*" : names) + " from " + table);
}

int32_t SQLiteHelper::GetSelectCount(const std::string& table) {
    auto count = Select("select count(*) from " + table);
    return count && count->Read() ? count->Get<int32_t>(0) : 0;
}

}  // namespace QuarinGame
