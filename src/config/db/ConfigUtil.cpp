#include "config/db/ConfigUtil.h"

// Reads tables in the game's own binary format: first the names and types of the columns, as texts, then the
// cells, row by row. Despite its name, SqliteUtil reads the values of this format, not a database.
namespace QuarinGame::ConfigUtil {

namespace {

Value ReadNothing(SqliteUtil&) { return {}; }
template <class T>
Value ReadOne(SqliteUtil& reader) {
    return reader.Next<T>();
}
template <class T>
Value ReadList(SqliteUtil& reader) {
    return reader.GetArrayData<T>();
}

// The index is Column::type: 1 to 8 for single values, 11 to 18 for lists of them.
constexpr int listOffset = 10;
constexpr Value (*readers[])(SqliteUtil&) = {
    ReadNothing,       ReadOne<int32_t>,  ReadOne<std::string>,  ReadOne<float>,  ReadOne<bool>,
    ReadOne<int16_t>,  ReadOne<uint8_t>,  ReadOne<int64_t>,      ReadOne<double>, ReadNothing,
    ReadNothing,       ReadList<int32_t>, ReadList<std::string>, ReadList<float>, ReadList<bool>,
    ReadList<int16_t>, ReadList<uint8_t>, ReadList<int64_t>,     ReadList<double>};

// Returns the Column::type of a name like "int" or "string[]", or 0. The name must start with the type; only
// "double" can also stand further back.
int TypeOf(const std::string& typeName) {
    constexpr const char* names[] = {"int", "string", "float", "bool", "short", "byte", "long"};  // 1 to 7
    int type = 0;
    for (int i = 0; type == 0 && i < static_cast<int>(std::size(names)); ++i)
        if (typeName.starts_with(names[i])) type = i + 1;
    if (type == 0 && typeName.find("double") != typeName.npos) type = 8;
    return type != 0 && typeName.find('[') != typeName.npos ? listOffset + type : type;
}

}  // namespace

std::vector<Column> ReadColumnData(SqliteUtil& reader, int count) {
    std::vector<Column> columns;
    while (count-- > 0) {
        auto name = reader.Next<std::string>();
        columns.push_back({name, TypeOf(reader.Next<std::string>())});
    }
    return columns;
}

Value GetIntermData(SqliteUtil& reader, int type) {  // reads one cell of this Column::type
    return type > 0 && type < static_cast<int>(std::size(readers)) ? readers[type](reader) : Value();
}

std::map<std::string, Value> GetRowIntermData(SqliteUtil& reader, const std::vector<Column>& columns) {
    std::map<std::string, Value> row;
    for (auto& column : columns) row[column.name] = GetIntermData(reader, column.type);
    return row;
}

}  // namespace QuarinGame::ConfigUtil
