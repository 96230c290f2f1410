#pragma once
#include <cstdint>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>

struct sqlite3;
struct sqlite3_stmt;

namespace Server {

// An SQLite database file that several servers can share. Committed data survives a power failure. Errors
// throw Failure.
class Database {
public:
    struct Failure : std::runtime_error {
        using runtime_error::runtime_error;
    };

    explicit Database(const std::string& path);

    // A prepared statement with bound parameters. The first Next() runs it. Columns count from 0.
    class Query {
    public:
        template <class... Values>
        Query(Database& database, const char* sql, const Values&... values) {
            Prepare(database, sql);
            [[maybe_unused]] int index = 0;  // unused without values
            (Bind(++index, values), ...);
        }
        ~Query();
        Query(const Query&) = delete;
        Query& operator=(const Query&) = delete;

        bool Next();                       // Moves to the next row; false after the last one.
        int64_t Number(int column) const;  // of the current row
        std::string Bytes(int column) const;

    private:
        void Prepare(Database& database, const char* sql);
        void Bind(int index, int64_t value);
        void Bind(int index, std::string_view value);
        sqlite3_stmt* m_statement = nullptr;
    };
    // Runs a statement and ignores the rows that it returns.
    template <class... Values>
    void Run(const char* sql, const Values&... values) {
        Query query(*this, sql, values...);
        while (query.Next()) {
        }
    }

    bool IsInTransaction() const;

private:
    static constexpr int lockTimeoutMillis = 5000;  // how long to wait while another server holds the lock
    // vfs: the name of an SQLite VFS, which decides how files are locked and mapped. File systems without
    // shared memory need another one than the default.
    void Open(const std::string& path, const char* vfs);
    static constexpr const char* defaultVfs = nullptr;
    void EnableWriteAheadLog();
    struct Closer {
        void operator()(sqlite3* handle) const;
    };
    std::unique_ptr<sqlite3, Closer> m_handle;
};

}  // namespace Server
