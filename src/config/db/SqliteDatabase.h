#pragma once
#include <cstdint>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

namespace QuarinGame {

struct SqliteException : std::runtime_error {
    using runtime_error::runtime_error;
};

// The complete result of a query. Call Read() to get to the first row and to each further one.
class DataTable {
public:
    using Blob = std::vector<uint8_t>;
    using Cell = std::variant<std::monostate, int64_t, double, std::string, Blob>;  // monostate: NULL

    std::vector<std::string> Columns;
    std::vector<std::vector<Cell>> Rows;

    // Moves to the next row. Returns false after the last one.
    bool Read();
    bool HasRows() const { return curIdx > 0 && curIdx <= Rows.size(); }  // true if there is a current row
    // Returns a cell of the current row as a number, bool, text, or list of numbers or texts (stored as
    // a Blob). Throws if the cell has another type. NULL can only be read as a text, which is then empty.
    template <class T>
    T Get(size_t column) const;
    // Any cell as a text, for error messages.
    std::string ToText(size_t column) const;

private:
    const Cell& At(size_t column) const;
    template <class Stored>
    const Stored& GetAs(size_t column, const char* type) const;
    template <class T>
    std::vector<T> List(size_t column) const;

    size_t curIdx = 0;  // number of the current row, from 1; 0 before the first Read()
};

// An SQLite database file. All errors are thrown as SqliteException.
class SqliteDatabase {
public:
    explicit SqliteDatabase(std::string path) : pathDB(std::move(path)) {}
    SqliteDatabase(const SqliteDatabase&) = delete;
    SqliteDatabase& operator=(const SqliteDatabase&) = delete;
    ~SqliteDatabase() { Close(); }

    void Open();
    void Close();
    bool IsConnectionOpen() const { return m_connection; }
    DataTable ExecuteQuery(std::string_view statement) const;  // runs a single statement
    // Runs statements that change data, separated by ";". Throws if a statement returns rows.
    void ExecuteScript(std::string_view statements) const;

private:
    using Statement = std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)>;
    Statement Prepare(std::string_view& text) const;  // compiles the first statement and removes it from text

    std::string pathDB;
    sqlite3* m_connection = nullptr;
};

// Writes a value as an SQL literal.
std::string SqlLiteral(int64_t number);
std::string SqlLiteral(std::string_view text);

}  // namespace QuarinGame
