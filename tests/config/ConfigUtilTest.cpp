#include "config/db/ConfigUtil.h"

#include <gmock/gmock.h>

using namespace QuarinGame;
using namespace std::string_literals;

namespace {

// A short text as it is stored: one byte with its length, then its characters.
std::string Text(const std::string& text) { return static_cast<char>(text.size()) + text; }

// ConfigUtil reads tables in the game's own binary format, not SQLite's: first the names and types of the
// columns, then the rows. Numbers are little-endian. This table has a column for each case, and one row.
TEST(ConfigUtil, ReadsATableWithItsColumnTypes) {
    struct {
        const char* storedType;
        int columnType;     // the Column::type for it
        std::string bytes;  // the cell as it is stored
        ConfigUtil::Value value;
    } cases[] = {
        {"int", 1, "\xfe\xff\xff\xff", -2},
        {"string", 2, Text("abc"), "abc"s},
        {"float", 3, "\0\0\xc0\x3f"s, 1.5f},
        {"boolean", 4, "\x02", true},
        {"short", 5, "\x01\x02", int16_t{513}},
        {"byte", 6, "\xff", uint8_t{255}},
        {"long", 7, "\x01\0\0\0\x01\0\0\0"s, (int64_t{1} << 32) + 1},
        // A type is recognised by how its text starts. Only "double" may also stand further back.
        {"my double", 8, "\0\0\0\0\0\0\xf8\x3f"s, 1.5},
        {"colour", 0, "", {}},  // An unknown type has no data.
        // Lists start with the number of their items, in 4 bytes.
        {"int[]", 11, "\x01\0\0\0\x05\0\0\0"s, std::vector<int32_t>{5}},
        {"string[]", 12, "\x02\0\0\0"s + Text("a") + Text(""), std::vector<std::string>{"a", ""}},
        {"bool[]", 14, "\x02\0\0\0\x01\0"s, std::vector<bool>{true, false}},
        // In lists, small numbers take 4 bytes too.
        {"short[]", 15, "\x01\0\0\0\x01\x02\0\0"s, std::vector<int16_t>{513}},
        {"byte[]", 16, "\x01\0\0\0\x07\0\0\0"s, std::vector<uint8_t>{7}},
        {"double[]", 18, "\0\0\0\0"s, std::vector<double>()},
    };
    std::string columnData, row;
    for (auto& c : cases) {
        columnData += Text(c.storedType + " column"s) + Text(c.storedType);
        row += c.bytes;
    }
    auto file = columnData + row;
    SqliteUtil reader(reinterpret_cast<const uint8_t*>(file.data()), file.size());
    auto columns = ConfigUtil::ReadColumnData(reader, std::size(cases));
    for (size_t i = 0; i < columns.size(); ++i)
        EXPECT_EQ(columns[i].type, cases[i].columnType) << cases[i].storedType;
    auto values = ConfigUtil::GetRowIntermData(reader, columns);
    for (auto& c : cases) EXPECT_EQ(values.at(c.storedType + " column"s), c.value) << c.storedType;
    EXPECT_THROW(reader.Next<uint8_t>(), SqliteException) << "no data may be left";
}

TEST(ConfigUtil, RejectsATextWithAnInvalidLength) {
    // A length has at most 5 bytes of 7 bits; the top bit means that another byte follows.
    const uint8_t tooLongLength[] = {0x80, 0x80, 0x80, 0x80, 0x80, 0x01};
    const uint8_t truncatedText[] = {0xc8, 0x01, 'a'};  // one character instead of 200
    EXPECT_THROW(SqliteUtil(tooLongLength, sizeof tooLongLength).Next<std::string>(), SqliteException);
    EXPECT_THROW(SqliteUtil(truncatedText, sizeof truncatedText).Next<std::string>(), SqliteException);
}

}  // namespace
