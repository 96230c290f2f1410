#pragma once
#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdio>

#include "config/tables/AllTables.h"

// A configuration database to which a test adds rows. The file is deleted together with this object.
class TablesFile {
public:
    // Creates a file with all tables, which are empty.
    TablesFile()
        : m_path(testing::TempDir() + "tables" + std::to_string(getpid()) + ".db"), m_database(m_path) {
        std::remove(m_path.c_str());
        m_database.Open();
        // Faster: the file needn't survive a crash.
        m_database.ExecuteQuery("PRAGMA synchronous = OFF");
        m_database.ExecuteQuery("PRAGMA journal_mode = OFF");
        QuarinGame::ForEachTable([this]<class R>() {
            m_database.ExecuteScript(std::string("CREATE TABLE ") + R::tableName + " (" +
                                     Quoted(R::columnNames) + ")");
        });
    }
    // Opens the game's own database, with all its rows: the copy that a running client has unpacked into the
    // test's folder.
    explicit TablesFile(const std::string& path) : m_path(path), m_database(path) { m_database.Open(); }
    ~TablesFile() { std::remove(m_path.c_str()); }
    const std::string& Path() const { return m_path; }

    // R is the record type of a table, such as ConfSound.
    template <class R>
    void Add(R row) {
        std::string cells;
        std::apply([&](auto&... field) { ((cells += (cells.empty() ? "" : ", ") + Cell(field)), ...); },
                   row.Columns());
        m_database.ExecuteScript(std::string("INSERT INTO ") + R::tableName + " VALUES (" + cells + ")");
    }
    template <class R>
    void RemoveAll() {
        m_database.ExecuteScript(std::string("DELETE FROM ") + R::tableName);
    }
    // Replaces a setting of the game server.
    void Set(QuarinGame::ServiceSetting setting, int32_t value) {
        auto id = static_cast<int64_t>(setting);
        m_database.ExecuteScript("DELETE FROM conf_ServiceConfig WHERE id = " + std::to_string(id));
        Add(QuarinGame::ConfServiceConfig{.id = id, .fieldValue = std::to_string(value)});
    }

private:
    // Puts each name of a list like "id, order" in quotes, since some columns are named like SQL keywords.
    static std::string Quoted(std::string names) {
        const std::string separator = ", ", quotedSeparator = "\", \"";
        for (size_t at = 0; (at = names.find(separator, at)) != names.npos; at += quotedSeparator.size())
            names.replace(at, separator.size(), quotedSeparator);
        return "\"" + names + "\"";
    }

    // The Cell functions return a value as an SQL literal.
    static std::string Cell(std::integral auto value) { return std::to_string(static_cast<int64_t>(value)); }
    static std::string Cell(float value) { return std::to_string(value); }
    static std::string Cell(const std::string& value) { return QuarinGame::SqlLiteral(value); }
    // A list is stored as a blob: the number of its items in 4 bytes, then the items. Each text in it starts
    // with its length.
    template <class T>
    static std::string Cell(const std::vector<T>& list) {
        std::string bytes;
        auto append = [&](const void* data, size_t size) {
            bytes.append(static_cast<const char*>(data), size);
        };
        auto count = static_cast<int32_t>(list.size());
        append(&count, sizeof count);
        for (auto& item : list)
            if constexpr (std::is_same_v<T, std::string>) {
                // Only for texts of up to 127 bytes, whose length fits into one byte of this format.
                auto length = static_cast<uint8_t>(item.size());
                append(&length, 1), append(item.data(), length);
            } else {
                append(&item, sizeof item);
            }
        std::string hex = "x'";
        for (unsigned char byte : bytes)
            hex += "0123456789abcdef"[byte >> 4], hex += "0123456789abcdef"[byte & 15];
        return hex + "'";
    }

    std::string m_path;
    QuarinGame::SqliteDatabase m_database;
};
