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

// Base class of the rows of a table, with functions to find them. R is the derived class, K the type of its
// key, the first column. Get and Array cache the rows, which stay valid until the client ends. Rows that
// can't be read are logged and count as missing.
//
//     struct ConfSound : Record<ConfSound, std::string> {
//         std::string id, SoundPath;
//         TABLE(conf_Sound, id, SoundPath)
//     };
template <class R, class K = int64_t>
class Record {
public:
    using Key = K;

    // Returns null if there is no row with this key. If there can be several, use Array() instead.
    static const R* Get(const K& key) {
        if (auto cached = rowsByKey.find(key); cached != rowsByKey.end()) return cached->second;
        auto found = SQLiteHelper::GetSelectWhereCondition(R::tableName, KeyColumn(), key);
        if (!found) return nullptr;  // The query failed. Not cached: the next call tries again.
        if (!found->Read()) return rowsByKey[key] = nullptr;
        auto row = GetConfByDic(*found);
        return row ? Keep(key, std::move(*row)) : nullptr;
    }

    // Returns all rows, in the order of the table.
    static const std::vector<const R*>& Array() {
        if (cacheArray.empty()) GetArrrayList();
        return cacheArray;
    }
    // Makes the next Array() read the table again. Until then, Get() still returns the cached rows.
    static void Clear() { cacheArray.clear(); }
    inline static bool resLoaded = false;  // all rows were read at least once

    // The following functions read the table at each call.

    // Finds the first row that has this value in a column. Returns false if there is none.
    template <class V>
    static bool GetConfig(const std::string& column, const V& value, R& config) {
        auto found = SQLiteHelper::GetSelectWhereCondition(R::tableName, column, value);
        auto row = found && found->Read() ? GetConfByDic(*found) : std::nullopt;
        if (row) config = std::move(*row);
        return row.has_value();
    }
    // Finds all rows that have this value in a column, in the order of the table. Returns false if one of
    // them can't be read; the list then contains the others.
    template <class V>
    static bool GetConfig(const std::string& column, const V& value, std::vector<R>& list) {
        return ReadAll(SQLiteHelper::GetSelectWhereCondition(R::tableName, column, value), list);
    }
    // The same for an SQL condition, which must not contain outside input.
    static bool GetConfigByCondition(const std::string& condition, std::vector<R>& list) {
        return ReadAll(SQLiteHelper::GetSelectWhereConditionStr(R::tableName, condition), list);
    }

private:
    // Fills cacheArray.
    static void GetArrrayList() {
        auto table = SQLiteHelper::GetReadFullTable(R::tableName);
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
    // Converts the table's current row. If it is invalid, logs "no data found for the key (SN)" and why.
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
            DebugUtil::LogError(R::shortName, " 表找不到SN=", table.ToText(0), " 的数据: ", error.what());
            return {};
        }
    }
    // Caches a row, in place of an earlier one with the same key. Pointers to the earlier row stay valid.
    static const R* Keep(const K& key, R&& row) {
        return rowsByKey[key] = &s_rows.emplace_back(std::move(row));
    }

    inline static std::deque<R> s_rows;  // all cached rows; a deque, since it never moves them
    inline static std::unordered_map<K, const R*> rowsByKey;  // null: the table has no such row
    inline static std::vector<const R*> cacheArray;
};

// Defines the name of a record's table, and its fields in the order of the columns. The short name, without
// "conf_", is used in error messages.
#define TABLE(name, ...)                                     \
    static constexpr const char* tableName = #name;          \
    static constexpr const char* shortName = tableName + 5;  \
    static constexpr const char* columnNames = #__VA_ARGS__; \
    auto Columns() { return std::tie(__VA_ARGS__); }

}  // namespace QuarinGame
