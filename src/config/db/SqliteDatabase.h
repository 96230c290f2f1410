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

// The whole result of a statement, read row by row.
class DataTable {
public:
    using Blob = std::vector<uint8_t>;
    using Cell = std::variant<std::monostate, int64_t, double, std::string, Blob>;

    std::vector<std::string> Columns;
    std::vector<std::vector<Cell>> Rows;

    // Makes the next row the current one; false after the last.
    bool Read();
    bool HasRows() const { return curIdx > 0 && curIdx <= Rows.size(); }  // whether one is current
    // A cell of the current row: a number, a truth value, a text (NULL reads as an empty one), or a list of
    // numbers or texts. A cell that holds anything else throws, and the message names its column.
    template <class T>
    T Get(size_t column) const;
    // Any cell, for messages.
    std::string Show(size_t column) const;

private:
    const Cell& At(size_t column) const;
    template <class Stored>
    const Stored& Holding(size_t column, const char* kind) const;
    template <class T>
    std::vector<T> List(size_t column) const;

    size_t curIdx = 0;
};

// A file of tables. Whatever goes wrong throws an SqliteException.
class SqliteDatabase {
public:
    explicit SqliteDatabase(std::string path) : pathDB(std::move(path)) {}
    SqliteDatabase(const SqliteDatabase&) = delete;
    SqliteDatabase& operator=(const SqliteDatabase&) = delete;
    ~SqliteDatabase() { Close(); }

    void Open();
    void Close();
    bool IsConnectionOpen() const { return m_connection; }
    DataTable ExecuteQuery(std::string_view statement) const;
    // Statements that change something, with a ";" after each. One that gives rows fails.
    void ExecuteScript(std::string_view statements) const;

private:
    using Statement = std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)>;
    Statement Prepare(std::string_view& text) const;  // takes the first statement off the text

    std::string pathDB;
    sqlite3* m_connection = nullptr;
};

// Values as a statement writes them.
std::string SqlLiteral(int64_t number);
std::string SqlLiteral(std::string_view text);

}  // namespace QuarinGame
