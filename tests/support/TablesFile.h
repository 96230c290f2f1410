#pragma once
#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdio>

#include "config/tables/AllTables.h"

// A configuration database with all tables, but only with the rows that a test adds.
class TablesFile {
public:
    TablesFile() : m_path(testing::TempDir() + "tables" + std::to_string(getpid()) + ".db"), m_file(m_path) {
        std::remove(m_path.c_str());
        m_file.Open();
        m_file.ExecuteQuery("PRAGMA synchronous = OFF");
        m_file.ExecuteQuery("PRAGMA journal_mode = OFF");
        QuarinGame::ForEachTable([this]<class R>() {
            m_file.ExecuteScript(std::string("CREATE TABLE ") + R::fullName + " (" + Quoted(R::columnNames) +
                                 ")");
        });
    }
    // Opens the database of a running client, which has all its rows.
    explicit TablesFile(const std::string& path) : m_path(path), m_file(path) { m_file.Open(); }
    ~TablesFile() { std::remove(m_path.c_str()); }
    const std::string& Path() const { return m_path; }

    template <class R>
    void Add(R row) {
        std::string cells;
        std::apply([&](auto&... field) { ((cells += (cells.empty() ? "" : ", ") + Cell(field)), ...); },
                   row.Columns());
        m_file.ExecuteScript(std::string("INSERT INTO ") + R::fullName + " VALUES (" + cells + ")");
    }
    template <class R>
    void RemoveAll() {
        m_file.ExecuteScript(std::string("DELETE FROM ") + R::fullName);
    }
    void Set(QuarinGame::ServiceSetting setting, int32_t value) {
        auto row = static_cast<int64_t>(setting);
        m_file.ExecuteScript("DELETE FROM conf_ServiceConfig WHERE id = " + std::to_string(row));
        Add(QuarinGame::ConfServiceConfig{.id = row, .fieldValue = std::to_string(value)});
    }

private:
    // The names are quoted, since some columns are named like SQL keywords.
    static std::string Quoted(std::string names) {
        for (size_t comma = 0; (comma = names.find(", ", comma)) != names.npos; comma += 4)
            names.replace(comma, 2, "\", \"");
        return "\"" + names + "\"";
    }
    static std::string Cell(std::integral auto value) { return std::to_string(static_cast<int64_t>(value)); }
    static std::string Cell(float value) { return std::to_string(value); }
    static std::string Cell(const std::string& value) { return QuarinGame::SqlLiteral(value); }
    template <class T>
    static std::string Cell(const std::vector<T>& list) {
        std::string bytes;
        auto add = [&](const void* from, size_t size) { bytes.append(static_cast<const char*>(from), size); };
        auto count = static_cast<int32_t>(list.size());
        add(&count, sizeof count);
        for (auto& item : list)
            if constexpr (std::is_same_v<T, std::string>) {
                auto length = static_cast<uint8_t>(item.size());  // short texts only
                add(&length, 1), add(item.data(), length);
            } else {
                add(&item, sizeof item);
            }
        std::string hex = "x'";
        for (unsigned char byte : bytes)
            hex += "0123456789abcdef"[byte >> 4], hex += "0123456789abcdef"[byte & 15];
        return hex + "'";
    }

    std::string m_path;
    QuarinGame::SqliteDatabase m_file;
};
