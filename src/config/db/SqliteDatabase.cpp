#include "config/db/SqliteDatabase.h"

#include <sqlite3.h>

#include <algorithm>

#include "config/db/SqliteUtil.h"
#include "platform/Log.h"

using Platform::Join;

namespace QuarinGame {

namespace {

// Cells can hold lists, as blobs that SqliteUtil decodes. A list above this size is an error.
constexpr size_t maxListSize = 8192;  // in bytes

DataTable::Cell ReadCell(sqlite3_stmt* statement, int column) {
    switch (sqlite3_column_type(statement, column)) {
        case SQLITE_INTEGER:
            return sqlite3_column_int64(statement, column);
        case SQLITE_FLOAT:
            return sqlite3_column_double(statement, column);
        case SQLITE_TEXT: {
            auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement, column));
            return std::string(text, sqlite3_column_bytes(statement, column));
        }
        case SQLITE_BLOB: {
            auto* bytes = static_cast<const uint8_t*>(sqlite3_column_blob(statement, column));
            return DataTable::Blob(bytes, bytes + sqlite3_column_bytes(statement, column));
        }
        default:
            return {};
    }
}

}  // namespace

// Moves to the next row. Returns false after the last one. curIdx is the number of the current row, from 1.
bool DataTable::Read() {
    if (curIdx > Rows.size()) return false;
    return ++curIdx <= Rows.size();
}

const DataTable::Cell& DataTable::At(size_t column) const {
    // Despite its name, HasRows() tells whether there is a current row: the last Read() has returned true.
    if (!HasRows()) throw SqliteException("there is no current row");
    if (column >= Columns.size()) throw SqliteException(Join("column ", column, " is missing"));
    return Rows[curIdx - 1][column];
}

template <class Stored>
const Stored& DataTable::GetAs(size_t column, const char* type) const {
    if (auto* value = std::get_if<Stored>(&At(column))) return *value;
    throw SqliteException(Join("column ", Columns[column], " is not ", type));
}

template <class T>
std::vector<T> DataTable::List(size_t column) const {
    auto& cell = GetAs<Blob>(column, "a list");
    try {
        // GetArrayData() throws if the list doesn't end within these bytes.
        return SqliteUtil(cell.data(), std::min(cell.size(), maxListSize)).GetArrayData<T>();
    } catch (const SqliteException& error) {
        throw SqliteException(Join("column ", Columns[column], ": ", error.what()));
    }
}

template <>
int64_t DataTable::Get(size_t column) const {
    return GetAs<int64_t>(column, "an integer");
}
template <>
int32_t DataTable::Get(size_t column) const {
    return static_cast<int32_t>(Get<int64_t>(column));
}
template <>
bool DataTable::Get(size_t column) const {
    return Get<int64_t>(column) == 1;
}
template <>
float DataTable::Get(size_t column) const {
    return static_cast<float>(GetAs<double>(column, "a floating-point number"));
}
template <>
std::string DataTable::Get(size_t column) const {
    return std::holds_alternative<std::monostate>(At(column)) ? "" : GetAs<std::string>(column, "a text");
}
template <>
std::vector<int32_t> DataTable::Get(size_t column) const {
    return List<int32_t>(column);
}
template <>
std::vector<int64_t> DataTable::Get(size_t column) const {
    return List<int64_t>(column);
}
template <>
std::vector<float> DataTable::Get(size_t column) const {
    return List<float>(column);
}
template <>
std::vector<std::string> DataTable::Get(size_t column) const {
    return List<std::string>(column);
}

std::string DataTable::ToText(size_t column) const {
    const Cell& cell = At(column);
    if (auto* number = std::get_if<int64_t>(&cell)) return Join(*number);
    if (auto* number = std::get_if<double>(&cell)) return Join(*number);
    if (auto* text = std::get_if<std::string>(&cell)) return *text;
    return std::holds_alternative<Blob>(cell) ? "(list)" : "(none)";
}

void SqliteDatabase::Open() {
    if (IsConnectionOpen()) throw SqliteException("There is already an open connection");
    if (sqlite3_open(pathDB.c_str(), &m_connection) == SQLITE_OK) return;
    Close();
    throw SqliteException("Could not open database file: " + pathDB);
}

void SqliteDatabase::Close() {
    sqlite3_close(m_connection);
    m_connection = nullptr;
}

// Compiles the first statement and removes it from the text.
SqliteDatabase::Statement SqliteDatabase::Prepare(std::string_view& text) const {
    if (!IsConnectionOpen()) throw SqliteException("SQLite database is not open.");
    sqlite3_stmt* prepared = nullptr;
    const char* nextStatement = nullptr;
    int size = static_cast<int>(text.size());
    if (sqlite3_prepare_v2(m_connection, text.data(), size, &prepared, &nextStatement) != SQLITE_OK)
        throw SqliteException(sqlite3_errmsg(m_connection));
    text.remove_prefix(nextStatement - text.data());
    return {prepared, sqlite3_finalize};
}

DataTable SqliteDatabase::ExecuteQuery(std::string_view text) const {
    auto statement = Prepare(text);
    DataTable table;
    int columns = sqlite3_column_count(statement.get());
    for (int i = 0; i < columns; ++i) table.Columns.push_back(sqlite3_column_name(statement.get(), i));
    int result;
    while ((result = sqlite3_step(statement.get())) == SQLITE_ROW) {
        auto& row = table.Rows.emplace_back();
        for (int i = 0; i < columns; ++i) row.push_back(ReadCell(statement.get(), i));
    }
    // An incomplete result must not look like a complete one.
    if (result != SQLITE_DONE) throw SqliteException(sqlite3_errmsg(m_connection));
    return table;
}

void SqliteDatabase::ExecuteScript(std::string_view text) const {
    while (!text.empty()) {
        auto statement = Prepare(text);  // null for white space or a comment
        if (statement && sqlite3_step(statement.get()) != SQLITE_DONE)
            throw SqliteException(Join("Could not execute SQL statement. ", sqlite3_errmsg(m_connection)));
    }
}

std::string SqlLiteral(int64_t number) { return Join(number); }

// Doubles each quotation mark within the text.
std::string SqlLiteral(std::string_view text) {
    std::string literal = "'";
    for (char c : text) literal.append(c == '\'' ? 2 : 1, c);
    return literal += '\'';
}

}  // namespace QuarinGame
