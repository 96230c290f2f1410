#include "config/db/ConfigUtil.h"

namespace QuarinGame::ConfigUtil {

namespace {

Value None(SqliteUtil&) { return {}; }
template <class T>
Value One(SqliteUtil& reader) {
    return reader.Next<T>();
}
template <class T>
Value Many(SqliteUtil& reader) {
    return reader.GetArrayData<T>();
}

constexpr Value (*readers[])(SqliteUtil&) = {
    None,          One<int32_t>,  One<std::string>,  One<float>,  One<bool>,
    One<int16_t>,  One<uint8_t>,  One<int64_t>,      One<double>, None,
    None,          Many<int32_t>, Many<std::string>, Many<float>, Many<bool>,
    Many<int16_t>, Many<uint8_t>, Many<int64_t>,     Many<double>};

int TypeOf(const std::string& text) {
    constexpr const char* beginnings[] = {"int", "string", "float", "bool", "short", "byte", "long"};
    int type = 0;
    for (int i = 0; type == 0 && i < static_cast<int>(std::size(beginnings)); ++i)
        if (text.starts_with(beginnings[i])) type = i + 1;
    if (type == 0 && text.find("double") != text.npos) type = 8;
    return type != 0 && text.find('[') != text.npos ? type + 10 : type;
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

Value GetIntermData(SqliteUtil& reader, int type) {
    return type > 0 && type < static_cast<int>(std::size(readers)) ? readers[type](reader) : Value();
}

std::map<std::string, Value> GetRowIntermData(SqliteUtil& reader, const std::vector<Column>& columns) {
    std::map<std::string, Value> row;
    for (auto& column : columns) row[column.name] = GetIntermData(reader, column.type);
    return row;
}

}  // namespace QuarinGame::ConfigUtil
