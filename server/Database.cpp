#include "Database.h"

#include <sqlite3.h>

namespace Server {

namespace {

void Check(int result, sqlite3* handle) {
    if (result != SQLITE_OK && result != SQLITE_ROW && result != SQLITE_DONE)
        throw Database::Failure(std::string("players' file: ") + sqlite3_errmsg(handle));
}

}  // namespace

Database::Database(const std::string& path) {
    int result = sqlite3_open(path.c_str(), &m_handle);
    if (result != SQLITE_OK) {
        std::string reason = sqlite3_errmsg(m_handle);
        sqlite3_close(m_handle);
        throw std::runtime_error(path + ": " + reason);
    }
    sqlite3_busy_timeout(m_handle, 5000);  // a second server may use the file
}

Database::~Database() { sqlite3_close(m_handle); }

bool Database::IsInTransaction() const { return !sqlite3_get_autocommit(m_handle); }

void Database::Query::Prepare(Database& database, const char* sql) {
    Check(sqlite3_prepare_v2(database.m_handle, sql, -1, &m_statement, nullptr), database.m_handle);
}

Database::Query::~Query() { sqlite3_finalize(m_statement); }

void Database::Query::Bind(int place, int64_t value) { sqlite3_bind_int64(m_statement, place, value); }

void Database::Query::Bind(int place, std::string_view value) {
    sqlite3_bind_blob64(m_statement, place, value.data() ? value.data() : "", value.size(), SQLITE_TRANSIENT);
}

bool Database::Query::Next() {
    int result = sqlite3_step(m_statement);
    Check(result, sqlite3_db_handle(m_statement));
    return result == SQLITE_ROW;
}

int64_t Database::Query::Number(int column) const { return sqlite3_column_int64(m_statement, column); }

std::string Database::Query::Bytes(int column) const {
    auto* bytes = static_cast<const char*>(sqlite3_column_blob(m_statement, column));
    return std::string(bytes ? bytes : "", static_cast<size_t>(sqlite3_column_bytes(m_statement, column)));
}

}  // namespace Server
