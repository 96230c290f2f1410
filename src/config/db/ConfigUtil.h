#pragma once
#include <map>
#include <string>
#include <variant>
#include <vector>

#include "config/db/SqliteUtil.h"

namespace QuarinGame {

// Reads tables that contain the names and types of their own columns.
namespace ConfigUtil {

using Value =
    std::variant<std::monostate, int32_t, std::string, float, bool, int16_t, uint8_t, int64_t, double,
                 std::vector<int32_t>, std::vector<std::string>, std::vector<float>, std::vector<bool>,
                 std::vector<int16_t>, std::vector<uint8_t>, std::vector<int64_t>, std::vector<double>>;

struct Column {
    std::string name;
    // 1 to 8: int, string, float, bool, short, byte, long, double; 11 to 18:
    // lists of these types; 0: unknown.
    int type;
};
std::vector<Column> ReadColumnData(SqliteUtil& reader, int count);

Value GetIntermData(SqliteUtil& reader, int type);  // reads nothing if the type is unknown
std::map<std::string, Value> GetRowIntermData(SqliteUtil& reader, const std::vector<Column>& columns);

}  // namespace ConfigUtil
}  // namespace QuarinGame
