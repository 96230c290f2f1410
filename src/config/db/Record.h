#pragma once
#include <deque>
#include <optional>
#include <string>
#include <tuple>
#include <unordered_map>
#include <vector>

#include "config/db/SQLiteHelper.h"
#include "platform/Log.h"

namespace QuarinGame {

// Base class of the rows of a table, with functions to find them. A row is read when it is first needed, and
// kept until the client ends. A row that can't be read is logged and counts as missing.
//
//     struct ConfSound : Record<ConfSound, std::string> {
//         std::string id, SoundPath;
//         TABLE(conf_Sound, id, SoundPath)
//     };
template <class R, class K = int64_t>
class Record {
public:
    using Key = K;

    static const R* Get(const K& key) {
        if (auto known = dic.find(key); known != dic.end()) return known->second;
        auto found = SQLiteHelper::GetSelectWhereCondition(R::fullName, KeyColumn(), key);
        if (!found) return nullptr;
        if (!found->Read()) return dic[key] = nullptr;
        auto row = GetConfByDic(*found);
        return row ? Keep(key, std::move(*row)) : nullptr;
    }

    // All rows, in the order of the table.
    static const std::vector<const R*>& Array() {
        if (cacheArray.empty()) GetArrrayList();
        return cacheArray;
    }
    // The next Array() reads the table again. Rows that were returned before stay valid.
    static void Clear() { cacheArray.clear(); }
    inline static bool resLoaded = false;  // all rows were read at least once

    // The following functions find rows by any column or by an SQL condition, which must not contain outside
    // input. They read the table each time.
    // This one finds the first row with the value. Returns false if there is none.
    template <class V>
    static bool GetConfig(const std::string& column, const V& value, R& config) {
        auto found = SQLiteHelper::GetSelectWhereCondition(R::fullName, column, value);
        auto row = found && found->Read() ? GetConfByDic(*found) : std::nullopt;
        if (row) config = std::move(*row);
        return row.has_value();
    }
    // Finds all rows with the value, in the order of the table. Returns false if one of them can't be read;
    // the list then contains the others.
    template <class V>
    static bool GetConfig(const std::string& column, const V& value, std::vector<R>& list) {
        return ReadAll(SQLiteHelper::GetSelectWhereCondition(R::fullName, column, value), list);
    }
    static bool GetConfigByCondition(const std::string& condition, std::vector<R>& list) {
        return ReadAll(SQLiteHelper::GetSelectWhereConditionStr(R::fullName, condition), list);
    }

private:
    static void GetArrrayList() {
        auto table = SQLiteHelper::GetReadFullTable(R::fullName);
        if (!table) return;
        while (table->Read())
            if (auto row = GetConfByDic(*table)) {
                K key = std::get<0>(row->Columns());
                cacheArray.push_back(Keep(key, std::move(*row)));
            }
        resLoaded = true;
    }
    static std::string KeyColumn() {
        std::string names = R::columnNames;
        return names.substr(0, names.find(','));
    }
    static bool ReadAll(std::optional<DataTable> found, std::vector<R>& list) {
        list.clear();
        bool isComplete = found.has_value();
        while (found && found->Read())
            if (auto row = GetConfByDic(*found))
                list.push_back(std::move(*row));
            else
                isComplete = false;
        return isComplete;
    }
    // Invalid rows are logged, with a text that means "no data found for SN=".
    static std::optional<R> GetConfByDic(const DataTable& table) {
        try {
            R row{};
            size_t column = 0;
            std::apply(
                [&](auto&... field) {
                    ((field = table.Get<std::remove_reference_t<decltype(field)>>(column++)), ...);
                },
                row.Columns());
            return row;
        } catch (const SqliteException& error) {
            DebugUtil::LogError(R::table, " 表找不到SN=", table.ToText(0), " 的数据: ", error.what());
            return {};
        }
    }
    static const R* Keep(const K& key, R&& row) { return dic[key] = &s_rows.emplace_back(std::move(row)); }

    inline static std::deque<R> s_rows;
    inline static std::unordered_map<K, const R*> dic;  // null: the table has no such row
    inline static std::vector<const R*> cacheArray;
};

// Defines the name of a record's table and its fields, in the order of the columns. The first one is the key.
// `table` is the name without "conf_", as in error messages.
#define TABLE(name, ...)                                     \
    static constexpr const char* fullName = #name;           \
    static constexpr const char* table = fullName + 5;       \
    static constexpr const char* columnNames = #__VA_ARGS__; \
    auto Columns() { return std::tie(__VA_ARGS__); }

}  // namespace QuarinGame
