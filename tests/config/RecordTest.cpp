#include <gmock/gmock.h>

#include <fstream>

#include "config/tables/AllTables.h"
#include "config/tables/ConfFact.h"
#include "platform/system/TemporaryFolder.h"
#include "support/ErrorLines.h"
#include "support/TablesFile.h"

using namespace QuarinGame;
using testing::ElementsAre;

namespace {

// After a failed query, the log has a line with SQLite's error, and this one: "nothing was read".
constexpr const char* queryFailed = "SqliteDataReader 数据库读取为空 !!!";
// The start of the log line about an invalid row: "TABLE: no data found for id". The reason follows.
std::string InvalidRow(const std::string& table, int id) { return Platform::Join(table, " 表找不到SN=", id); }

// A record is a struct for the rows of a table, such as ConfSound for conf_Sound. The tests create and fill
// the tables in memory. Columns are read by position, so their names needn't be those of the struct's fields.
struct Records : testing::Test {
    Records() { SQLiteHelper::Initialize(":memory:"); }
    void Run(const std::string& statement) { ASSERT_TRUE(SQLiteHelper::ExecuteQuery(statement)); }
};

TEST_F(Records, AreCachedWhetherFoundOrMissing) {
    Run("create table conf_Sound (id, SoundPath)");
    Run("insert into conf_Sound values ('it''s', 'bell.ogg'), ('silence', null)");

    auto* bell = ConfSound::Get("it's");
    ASSERT_TRUE(bell);
    EXPECT_EQ(bell->SoundPath, "bell.ogg");
    EXPECT_EQ(ConfSound::Get("silence")->SoundPath, "");
    EXPECT_FALSE(ConfSound::Get("no such key"));

    Run("drop table conf_Sound");  // From now on only cached results are found.
    EXPECT_EQ(ConfSound::Get("it's"), bell);
    EXPECT_FALSE(ConfSound::Get("no such key"));

    // The result of a failed query isn't cached: the next look-up tries again.
    ExpectErrorLine("no such table: conf_Sound");
    ExpectErrorLine(queryFailed);
    EXPECT_FALSE(ConfSound::Get("later"));
    Run("create table conf_Sound (id, SoundPath)");
    Run("insert into conf_Sound values ('later', 'late.ogg')");
    EXPECT_TRUE(ConfSound::Get("later"));
}

TEST_F(Records, KeepTheOrderOfTheTable) {
    Run("create table conf_ChatItem (id, jumpcontens, jumpids, jumptype, propids, content, name,"
        " iconPosition, icon, description, chatId)");
    // Lists are blobs: the number of items in 4 bytes, then the items. Each text begins with its length.
    const char* twoTexts = "x'02000000036162630161'";       // "abc" and "a"
    const char* oneNumber = "x'01000000ffffffffffffffff'";  // -1
    const char* noNumbers = "x'00000000'";
    auto add = [&](int id, int chat, std::string content) {
        Run(Platform::Join("insert into conf_ChatItem values (", id, ", ", twoTexts, ", ", oneNumber, ", 0, ",
                           noNumbers, ", '", content, "', '', 0, '', '', ", chat, ")"));
    };
    add(30, 7, "first");
    add(10, 7, "second");
    add(20, 8, "other chat");
    add(10, 7, "third");

    std::vector<ConfChatItem> lines;
    EXPECT_TRUE(ConfChatItem::GetConfig("chatId", 7, lines));
    ASSERT_EQ(lines.size(), 3u);
    EXPECT_EQ(lines[0].content + lines[1].content + lines[2].content, "firstsecondthird");
    EXPECT_THAT(lines[0].jumpcontens, ElementsAre("abc", "a"));
    EXPECT_THAT(lines[0].jumpids, ElementsAre(-1));
    ConfChatItem line;
    EXPECT_TRUE(ConfChatItem::GetConfig("content", "second", line));
    EXPECT_EQ(line.id, 10);
    EXPECT_TRUE(ConfChatItem::GetConfigByCondition("chatId > 7 or id = 30", lines));
    ASSERT_EQ(lines.size(), 2u);
    EXPECT_EQ(lines[1].content, "other chat");

    ASSERT_EQ(ConfChatItem::Array().size(), 4u);
    EXPECT_EQ(ConfChatItem::Array()[0]->id, 30);
    EXPECT_EQ(ConfChatItem::Get(10)->content, "third");  // the last row with this id
}

TEST_F(Records, SkipAndLogInvalidRows) {
    // Errors name the column, here `Prizes`, and not the field, ConfChat::rewards.
    Run("create table conf_Chat (id, Prizes, scene, description)");
    struct {
        const char *cells, *error;
    } cases[] = {
        {"'two', x'00000000', 1, ''", "column id is not an integer"},
        {"5, null, 1, ''", "column Prizes is not a list"},
        {"5, x'', 1, ''", "column Prizes: the list is truncated"},
        {"5, x'020000000100000000000000', 1, ''", "column Prizes: the list is truncated"},
        {"5, x'ffffffff', 1, ''", "column Prizes: the list has a negative length"},
        {"5, x'00000000', 1, ''", "column scene is not a text"},
    };
    for (auto& c : cases) {
        Run("delete from conf_Chat");
        Run(std::string("insert into conf_Chat values (") + c.cells + ")");
        ExpectErrorLine(c.error);
        EXPECT_TRUE(ConfChat::Array().empty()) << c.cells;
    }
    ExpectErrorLine(InvalidRow("Chat", 5));  // the row of the last case, which is still in the table
    EXPECT_FALSE(ConfChat::Get(5));
    Run("insert into conf_Chat values (6, x'00000000', 'harbour', null)");
    ExpectErrorLine(InvalidRow("Chat", 5));
    ASSERT_EQ(ConfChat::Array().size(), 1u);
    EXPECT_EQ(ConfChat::Array()[0]->sceanid, "harbour");
}

TEST_F(Records, SearchForSeveralRowsSucceedsWithoutMatches) {
    Run("create table conf_KeyWords (id, word)");
    Run("insert into conf_KeyWords values (1, 'left')");
    ConfKeyWords word;
    std::vector<ConfKeyWords> words(1);
    EXPECT_FALSE(ConfKeyWords::GetConfig("word", "right", word));
    EXPECT_TRUE(ConfKeyWords::GetConfig("word", "right", words));
    EXPECT_TRUE(words.empty());
}

TEST_F(Records, SearchForSeveralRowsFailsIfOneIsInvalid) {
    Run("create table conf_KeyWords (id, word)");
    Run("insert into conf_KeyWords values (1, 'left'), (2, x'00'), (3, 'left')");  // The second isn't a text.
    std::vector<ConfKeyWords> words;
    ExpectErrorLine(InvalidRow("KeyWords", 2));
    EXPECT_FALSE(ConfKeyWords::GetConfigByCondition("id > 0", words));
    EXPECT_EQ(words.size(), 2u);
    ExpectErrorLine("no such column: colour");
    ExpectErrorLine(queryFailed);
    EXPECT_FALSE(ConfKeyWords::GetConfig("colour", 1, words));
    EXPECT_TRUE(words.empty());
}

TEST_F(Records, RejectListsAboveTheSizeLimit) {
    Run("create table conf_Chat (id, rewards, sceanid, description)");
    // 1100 (hexadecimal 44c) numbers of 8 bytes: more than the 8192 bytes that a list may have.
    Run("insert into conf_Chat values (1, cast(x'4c040000' || zeroblob(8800) as blob), '', '')");
    ExpectErrorLine("rewards: the list is truncated");
    EXPECT_FALSE(ConfChat::Get(1));
}

TEST(AllTables, AreReadAgainAfterAReload) {
    TablesFile tables;
    tables.Add(ConfKeyWords{.id = 1, .word = "old"});
    SQLiteHelper::Initialize(tables.Path());
    auto* old = ConfKeyWords::Array()[0];
    EXPECT_FALSE(ConfFact::ResLoaded());  // true once all tables have been read
    ForEachTable([]<class R>() { R::Array(); });
    EXPECT_TRUE(ConfFact::ResLoaded());
    EXPECT_FALSE(ConfFact::IsReloadCompleted());

    tables.Add(ConfKeyWords{.id = 2, .word = "new"});
    EXPECT_EQ(ConfKeyWords::Array().size(), 1u);
    ConfFact::ReloadConfig();
    EXPECT_EQ(ConfKeyWords::Get(1), old);  // Rows that were returned before stay valid.
    EXPECT_EQ(ConfKeyWords::Array().size(), 2u);
    EXPECT_TRUE(ConfFact::IsReloadCompleted());
    EXPECT_FALSE(ConfFact::IsReloadCompleted()) << "each reload must be reported only once";
}

// A formula lists the props that the player needs to raise an officer to a level, or to employ the officer.
TEST(Officer, HasASkillAndAFormulaForEachLevel) {
    ConfOfficer officer{};
    // Here the id of a skill is its level, and the id of a formula is its level + 100.
    officer.skillId = 1, officer.level2SkillId = 2, officer.level9SkillId = 9, officer.level10SkillId = 10;
    officer.unlockFormula = 101, officer.up2Formula = 102;
    officer.up9Formula = 109, officer.up10Formula = 110;
    // Level 0: not employed yet, but already with the first skill. Skill or formula 0: there is none.
    struct {
        int level, skill, formula;
    } cases[] = {{-1, 0, 0}, {0, 1, 0}, {1, 1, 101}, {2, 2, 102}, {9, 9, 109}, {10, 10, 110}, {11, 0, 0}};
    for (auto& c : cases) {
        EXPECT_EQ(officer.SkillAt(c.level), c.skill) << c.level;
        EXPECT_EQ(officer.FormulaTo(c.level), c.formula) << c.level;
    }
}

TEST(Database, RunsStatementsAndCountsRows) {
    SqliteDatabase database(":memory:");
    EXPECT_THROW(database.ExecuteScript("select 1"), SqliteException) << "the database isn't open yet";
    database.Open();
    EXPECT_THROW(database.Open(), SqliteException);
    database.ExecuteScript("create table a (t); insert into a values ('one; two'), ('three');\n");
    auto rows = database.ExecuteQuery("select t from a");
    ASSERT_TRUE(rows.Read());
    EXPECT_EQ(rows.Get<std::string>(0), "one; two");
    EXPECT_THROW(database.ExecuteScript("select t from a"), SqliteException) << "scripts can't return rows";

    SQLiteHelper::Initialize(":memory:");
    SQLiteHelper::ExecuteQuery("create table numbers as select 1 as a, 2 as b, 3 as c");
    EXPECT_EQ(SQLiteHelper::GetSelectCount("numbers"), 1);
    EXPECT_THAT(SQLiteHelper::GetSpecificColumns("numbers", {"c", "a"})->Columns, ElementsAre("c", "a"));
    EXPECT_THAT(SQLiteHelper::GetSpecificColumns("numbers", {})->Columns, ElementsAre("a", "b", "c"));
}

TEST(Database, ReturnsNoRowsIfItIsDamaged) {
    Platform::TemporaryFolder folder("quarin-damaged-");
    auto path = folder.Path() / "damaged.db";
    SQLiteHelper::Initialize(path);
    ASSERT_TRUE(SQLiteHelper::ExecuteQuery("create table conf_Sound (id, SoundPath)"));
    // With 2000 rows the table fills several pages of the file.
    SQLiteHelper::ExecuteQuery(
        "insert into conf_Sound with recursive n(i) as"
        " (select 1 union all select i + 1 from n where i < 2000)"
        " select 'k' || i, 'a.ogg' from n");
    SQLiteHelper::CloseSql();
    {
        std::fstream file(path, std::ios::in | std::ios::out | std::ios::binary);
        constexpr int pageSize = 4096;
        file.seekp(3 * pageSize);  // a page in the middle of the table
        file << std::string(pageSize, '\xff');
    }

    SQLiteHelper::Initialize(path);
    // An incomplete table must not look like a complete one. The error line quotes the failed query.
    ExpectErrorLine("SELECT * FROM conf_Sound");
    ExpectErrorLine(queryFailed);
    EXPECT_TRUE(ConfSound::Array().empty());
    SQLiteHelper::CloseSql();
    EXPECT_FALSE(ConfSound::Get("k1"));  // A closed database has no rows, and logs no error.

    std::ofstream(path, std::ios::trunc) << "not a database, but long enough for the header of one";
    SQLiteHelper::Initialize(path);
    ExpectErrorLine("file is not a database");
    ExpectErrorLine(queryFailed);
    EXPECT_FALSE(ConfSound::Get("k1"));
    SQLiteHelper::CloseSql();

    ExpectErrorLine("Could not open database file");
    SQLiteHelper::Initialize(folder.Path());  // a folder instead of a file
}

}  // namespace
