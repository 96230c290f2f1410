#include "Database.h"

#include <fcntl.h>
#include <sqlite3.h>
#include <sys/mman.h>
#include <unistd.h>

#include <chrono>
#include <thread>

namespace Server {

namespace {

void Check(int result, sqlite3* handle) {
    if (result != SQLITE_OK && result != SQLITE_ROW && result != SQLITE_DONE)
        throw Database::Failure(std::string("player database: ") + sqlite3_errmsg(handle));
}

// SQLite's write-ahead log needs shared memory mappings, which some network and FUSE file systems lack.
bool CanBeMappedShared(const char* file) {
    int handle = open(file, O_RDWR | O_CLOEXEC);
    void* page = mmap(nullptr, 1, PROT_READ | PROT_WRITE, MAP_SHARED, handle, 0);
    if (page != MAP_FAILED) munmap(page, 1);
    if (handle >= 0) close(handle);
    return page != MAP_FAILED;
}

}  // namespace

Database::Database(const std::string& path) {
    Open(path, defaultVfs);
    const char* file = sqlite3_db_filename(m_handle.get(), "main");  // empty for a database in memory
    if (!*file || CanBeMappedShared(file)) {
        EnableWriteAheadLog();
    } else {
        // The file may have been copied here together with a write-ahead log. Only an exclusive connection
        // can read that log without shared memory.
        Open(path, "unix-excl");
        Run("PRAGMA journal_mode = DELETE");  // merges the log into the database
        Open(path, defaultVfs);               // lets other servers use the file again
        // Truncate the journal after each transaction, as a deleted one could reappear after a power failure
        // and roll back committed data.
        Run("PRAGMA journal_mode = TRUNCATE");
    }
    Run("PRAGMA synchronous = FULL");
}

void Database::Open(const std::string& path, const char* vfs) {
    m_handle.reset();
    sqlite3* handle = nullptr;
    int result = sqlite3_open_v2(path.c_str(), &handle, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE, vfs);
    m_handle.reset(handle);
    if (result != SQLITE_OK) throw Failure(path + ": " + sqlite3_errmsg(handle));
    sqlite3_busy_timeout(handle, lockTimeoutMillis);
}

// Two servers may switch to WAL mode at the same time. SQLite's own busy time-out doesn't help then: one
// server fails at once, or holds a lock while it waits, which keeps the other from committing. So this turns
// the time-out off and retries.
void Database::EnableWriteAheadLog() {
    using namespace std::chrono;
    auto end = steady_clock::now() + milliseconds(lockTimeoutMillis);
    sqlite3_busy_timeout(m_handle.get(), 0);
    while (true) {
        try {
            Run("PRAGMA journal_mode = WAL");
            sqlite3_busy_timeout(m_handle.get(), lockTimeoutMillis);
            return;
        } catch (const Failure&) {
            if (sqlite3_errcode(m_handle.get()) != SQLITE_BUSY || steady_clock::now() > end) throw;
            std::this_thread::sleep_for(10ms);
        }
    }
}

void Database::Closer::operator()(sqlite3* handle) const { sqlite3_close(handle); }

bool Database::IsInTransaction() const { return !sqlite3_get_autocommit(m_handle.get()); }

void Database::Query::Prepare(Database& database, const char* sql) {
    auto* handle = database.m_handle.get();
    Check(sqlite3_prepare_v2(handle, sql, -1, &m_statement, nullptr), handle);
}

Database::Query::~Query() { sqlite3_finalize(m_statement); }

void Database::Query::Bind(int index, int64_t value) { sqlite3_bind_int64(m_statement, index, value); }

void Database::Query::Bind(int index, std::string_view value) {
    // Texts are stored as blobs, as they can contain any bytes. A null pointer would bind NULL.
    sqlite3_bind_blob64(m_statement, index, value.data() ? value.data() : "", value.size(), SQLITE_TRANSIENT);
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
