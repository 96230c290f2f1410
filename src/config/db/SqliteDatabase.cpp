#include "config/db/SqliteDatabase.h"

#include <sqlite3.h>

#include <algorithm>
#include <cstring>
#include <memory>

#include "platform/Log.h"

using Platform::Join;

namespace QuarinGame {

namespace {

// A list lies in one cell: its length, then its items, all little-endian.
class ListReader {
public:
    explicit ListReader(const DataTable::Blob& cell)
        : m_at(cell.data()), m_end(m_at + std::min<size_t>(cell.size(), longestCell)) {}

    template <class T>
    T Next() {
        T value;
        std::memcpy(&value, Take(sizeof value), sizeof value);
        return value;
    }

private:
    static constexpr size_t longestCell = 8192;  // bytes; what lies beyond is not read

    const uint8_t* Take(size_t size) {
        if (size > static_cast<size_t>(m_end - m_at)) throw SqliteException("its list is cut short");
        m_at += size;
        return m_at - size;
    }

    const uint8_t *m_at, *m_end;
};

// Its length stands first, seven bits a byte, the lowest first; the top bit says that more follow.
template <>
std::string ListReader::Next<std::string>() {
    uint64_t length = 0;
    for (int shift = 0;; shift += 7) {
        if (shift == 35) throw SqliteException("a text in its list has no proper length");
        uint8_t part = *Take(1);
        length |= static_cast<uint64_t>(part & 0x7f) << shift;
        if (!(part & 0x80)) break;
    }
    return {reinterpret_cast<const char*>(Take(length)), length};
}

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

bool DataTable::Read() {
    if (m_next > Rows.size()) return false;
    return ++m_next <= Rows.size();
}

const DataTable::Cell& DataTable::At(size_t column) const {
    if (m_next == 0 || m_next > Rows.size()) throw SqliteException("no row is current");
    if (column >= Columns.size()) throw SqliteException(Join("column ", column, " is missing"));
    return Rows[m_next - 1][column];
}

template <class Stored>
const Stored& DataTable::Holding(size_t column, const char* kind) const {
    if (auto* value = std::get_if<Stored>(&At(column))) return *value;
    throw SqliteException(Join("column ", Columns[column], " holds no ", kind));
}

template <class T>
std::vector<T> DataTable::List(size_t column) const {
    ListReader reader(Holding<Blob>(column, "list"));
    try {
        std::vector<T> list;
        auto count = reader.Next<int32_t>();
        if (count < 0) throw SqliteException("its list has a length below 0");
        for (int32_t i = 0; i < count; ++i) list.push_back(reader.Next<T>());
        return list;
    } catch (const SqliteException& error) {
        throw SqliteException(Join("column ", Columns[column], ": ", error.what()));
    }
}

template <>
int64_t DataTable::Get(size_t column) const {
    return Holding<int64_t>(column, "whole number");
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
    return static_cast<float>(Holding<double>(column, "number with a fraction"));
}
template <>
std::string DataTable::Get(size_t column) const {
    return std::holds_alternative<std::monostate>(At(column)) ? "" : Holding<std::string>(column, "text");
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

std::string DataTable::Show(size_t column) const {
    const Cell& cell = At(column);
    if (auto* number = std::get_if<int64_t>(&cell)) return Join(*number);
    if (auto* number = std::get_if<double>(&cell)) return Join(*number);
    if (auto* text = std::get_if<std::string>(&cell)) return *text;
    return std::holds_alternative<Blob>(cell) ? "(list)" : "(none)";
}

void SqliteDatabase::Open() {
    if (m_connection) throw SqliteException("There is already an open connection");
    if (sqlite3_open(m_path.c_str(), &m_connection) == SQLITE_OK) return;
    Close();
    throw SqliteException("Could not open database file: " + m_path);
}

void SqliteDatabase::Close() {
    sqlite3_close(m_connection);
    m_connection = nullptr;
}

DataTable SqliteDatabase::ExecuteQuery(std::string_view text) const {
    if (!m_connection) throw SqliteException("SQLite database is not open.");

    sqlite3_stmt* prepared = nullptr;
    int size = static_cast<int>(text.size());
    if (sqlite3_prepare_v2(m_connection, text.data(), size, &prepared, nullptr) != SQLITE_OK)
        throw SqliteException(sqlite3_errmsg(m_connection));
    std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> statement(prepared, sqlite3_finalize);

    DataTable table;
    int columns = sqlite3_column_count(prepared);
    for (int i = 0; i < columns; ++i) table.Columns.push_back(sqlite3_column_name(prepared, i));
    int result;
    while ((result = sqlite3_step(prepared)) == SQLITE_ROW) {
        auto& row = table.Rows.emplace_back();
        for (int i = 0; i < columns; ++i) row.push_back(ReadCell(prepared, i));
    }
    // A part of the rows must not pass for all of them.
    if (result != SQLITE_DONE) throw SqliteException(sqlite3_errmsg(m_connection));
    return table;
}

std::string SqlLiteral(int64_t number) { return Join(number); }

std::string SqlLiteral(std::string_view text) {
    std::string literal = "'";
    for (char c : text) literal.append(c == '\'' ? 2 : 1, c);
    return literal += '\'';
}

}  // namespace QuarinGame
