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

// A row of a table, and the table's look-ups. Rows are read when they are first asked for, and stay for the
// whole run. A row that can't be read costs an error line and counts as missing.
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

    // Every row, in the order of the table.
    static const std::vector<const R*>& Array() {
        if (cacheArray.empty()) GetArrrayList();
        return cacheArray;
    }
    // The next Array() reads the table again. Rows that were found stay.
    static void Clear() { cacheArray.clear(); }
    inline static bool resLoaded = false;  // every row was read at least once

    // Rows by any column, or by a condition that the game's own code writes. They are read anew each time.
    // The first one that holds the value; false without one.
    template <class V>
    static bool GetConfig(const std::string& column, const V& value, R& config) {
        auto found = SQLiteHelper::GetSelectWhereCondition(R::fullName, column, value);
        auto row = found && found->Read() ? GetConfByDic(*found) : std::nullopt;
        if (row) config = std::move(*row);
        return row.has_value();
    }
    // All of them, in the order of the table. False when one can't be read: the list holds the others.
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
        bool isWhole = found.has_value();
        while (found && found->Read())
            if (auto row = GetConfByDic(*found))
                list.push_back(std::move(*row));
            else
                isWhole = false;
        return isWhole;
    }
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
            DebugUtil::LogError(R::table, " 表找不到SN=", table.Show(0), " 的数据: ", error.what());
            return {};
        }
    }
    static const R* Keep(const K& key, R&& row) { return dic[key] = &s_rows.emplace_back(std::move(row)); }

    inline static std::deque<R> s_rows;
    inline static std::unordered_map<K, const R*> dic;  // none: the table has no such row
    inline static std::vector<const R*> cacheArray;
};

// The name of a record's table, and its fields in the order of the columns. The first is the key. Sheets and
// messages leave out "conf_".
#define TABLE(name, ...)                                     \
    static constexpr const char* fullName = #name;           \
    static constexpr const char* table = fullName + 5;       \
    static constexpr const char* columnNames = #__VA_ARGS__; \
    auto Columns() { return std::tie(__VA_ARGS__); }

}  // namespace QuarinGame
