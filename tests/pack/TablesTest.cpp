// The game's tables are CSV files ("sheets"). MakeTables() converts them to a database for the client, or
// returns the errors that it finds.
//
// Words of the game: the story consists of cases (table Chapter), and a case of tasks. In a search (Scene),
// the player looks for hidden objects; an incident (Event) is a game with officers. Props are things that the
// player owns, such as food, tickets, and tools for searches.
#include "pack/Tables.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <set>
#include <sstream>

#include "client/services/GameCustomAudioKey.h"
#include "client/services/LocalizeModule.h"
#include "config/tables/AllTables.h"

using namespace QuarinGame;
using testing::ElementsAre;
using testing::IsEmpty;
namespace fs = std::filesystem;

namespace {

const fs::path sheets = fs::path(CONTENT) / "tables";  // the sheets of the real game

std::string Read(const fs::path& file) {
    std::stringstream text;
    text << std::ifstream(file, std::ios::binary).rdbuf();
    return text.str();
}

// Replaces row numbers and cell counts by N, because they change with the content. Those of KeyWords.csv
// stay, to check that they are right.
std::string WithoutNumbers(const std::string& error) {
    static const std::regex number("(, row |: has | cells instead of )[0-9]+");
    return error.starts_with("KeyWords.csv") ? error : std::regex_replace(error, number, "$1N");
}

struct Tables : testing::Test {
    fs::path folder = fs::path(testing::TempDir()) / ("tables-" + std::to_string(getpid()));
    fs::path database = folder / "ConfData.bytes";
    fs::path copy = folder / "sheets";  // for tests that change the sheets

    Tables() { fs::create_directories(folder); }
    ~Tables() override { fs::remove_all(folder); }

    void CopySheets() {
        fs::remove_all(copy);
        fs::copy(sheets, copy, fs::copy_options::recursive);
    }
    // Replaces the first text that matches a regular expression in a sheet of the copy.
    void Change(const std::string& sheet, const std::string& before, const std::string& after) {
        std::string text = Read(copy / sheet);
        std::smatch match;
        ASSERT_TRUE(std::regex_search(text, match, std::regex(before)))
            << sheet << " has changed: it no longer contains " << before;
        text.replace(static_cast<size_t>(match.position()), static_cast<size_t>(match.length()), after);
        std::ofstream(copy / sheet, std::ios::binary) << text;
    }
    // Replaces a cell of the copy, in the row with this id.
    void SetCell(const std::string& sheet, const std::string& id, const std::string& column,
                 const std::string& value) {
        std::string text = Read(copy / sheet);
        auto endOfCell = [&](size_t at) {
            bool isQuoted = false;  // Then commas and line ends belong to the cell.
            for (; isQuoted || std::string(",\r\n").find(text[at]) == text.npos; ++at)
                if (text[at] == '"') isQuoted = !isQuoted;
            return at;
        };
        size_t row = text.find("\n" + id + ",");
        ASSERT_NE(row, text.npos) << sheet << " has no row " << id << " any more. Choose another one.";
        size_t cell = row + 1;
        // Goes through the names of the columns and the cells of the row together.
        for (size_t name = 0; text.substr(name, endOfCell(name) - name) != column;) {
            name = endOfCell(name) + 1;
            cell = endOfCell(cell) + 1;
            ASSERT_NE(text[name - 1], '\n') << sheet << " has no column " << column;
        }
        std::ofstream(copy / sheet, std::ios::binary) << text.replace(cell, endOfCell(cell) - cell, value);
    }
    // Call after changes that cause an error.
    void ExpectOnlyError(const std::string& error) {
        auto errors = Pack::MakeTables(copy, database);
        std::transform(errors.begin(), errors.end(), errors.begin(), WithoutNumbers);
        EXPECT_THAT(errors, ElementsAre(error)) << "must be the only error";
        EXPECT_FALSE(fs::exists(database));
    }
};

TEST_F(Tables, AreReadableAndIndexed) {
    ASSERT_THAT(Pack::MakeTables(sheets, database), IsEmpty());
    SQLiteHelper::Initialize(database);
    ForEachTable([]<class R>() {
        auto& rows = R::Array();
        ASSERT_FALSE(rows.empty()) << R::shortName;
        R row = *rows.back();  // a copy, because Columns() isn't const
        auto key = std::get<0>(row.Columns());
        EXPECT_TRUE(R::Get(key)) << R::shortName;
        // Looking up a row must use the index, not scan the table.
        std::string column = std::string(R::columnNames).substr(0, std::string(R::columnNames).find(','));
        auto plan = SQLiteHelper::ExecuteQuery(std::string("explain query plan select * from ") +
                                               R::tableName + " where " + column + "= " + SqlLiteral(key));
        ASSERT_TRUE(plan && plan->Read());
        constexpr size_t detail = 3;  // column of the query plan
        EXPECT_THAT(plan->ToText(detail), testing::HasSubstr("USING INDEX")) << R::shortName;
    });
    EXPECT_EQ(ConfMsgCode::Get(-3)->id, -3);
    EXPECT_EQ(ConfLanguage::Get("UI.OK")->English, "OK");
    EXPECT_FLOAT_EQ(Confexhibit::Get(10001)->colliderScale, 1.2f);
}

// The client doesn't get to the main screen without these rows.
TEST_F(Tables, HaveTheRowsThatTheClientNeeds) {
    ASSERT_THAT(Pack::MakeTables(sheets, database), IsEmpty());
    SQLiteHelper::Initialize(database);
    for (int64_t chapter = 1; chapter <= ValueOf(ServiceSetting::OPEN_CHAPTERS); ++chapter)
        EXPECT_TRUE(ConfChapter::Get(chapter)) << chapter;
    EXPECT_EQ(ConfBuilding::Get(1)->lockResource, "Group001");
    // Confetl has the experience that players need on each level to reach the next one, without gaps.
    for (size_t level = 1; level <= Confetl::Array().size(); ++level)
        EXPECT_EQ(Confetl::Array()[level - 1]->level, static_cast<int>(level));
    for (int rank = 1; rank <= 10; ++rank) EXPECT_TRUE(ConfPoliceRankIcon::Get(rank)) << rank;
    for (int tip = 1; tip <= 4; ++tip) EXPECT_TRUE(Conffailtips::Get(tip)) << tip;
#define EXPECT_SOUND(key) EXPECT_TRUE(ConfSound::Get(#key)) << #key;
    QUARIN_SOUNDS(EXPECT_SOUND)
    QUARIN_MUSIC(EXPECT_SOUND)
    EXPECT_TRUE(ConfGuidNew::Get(10002));  // the step of the tutorial that ends its comic
}

// Some tasks need a building, which costs coins and needs a level. A player who only does the tasks of the
// cases must have both in time.
TEST_F(Tables, LetPlayersUnlockBuildingsBeforeTheirTasks) {
    ASSERT_THAT(Pack::MakeTables(sheets, database), IsEmpty());
    SQLiteHelper::Initialize(database);
    int64_t level = 1, exp = 0, coins = 300;  // of a new player
    std::set<int64_t> ownedBuildings;
    for (auto* chapter : ConfChapter::Array())
        for (int64_t id : chapter->taskIds) {
            auto task = ConfTask::Get(id);
            for (int64_t building : task->building) {
                auto row = ConfBuilding::Get(building);
                EXPECT_GE(level, row->unlockLevel) << "level, at task " << id;
                if (ownedBuildings.insert(building).second) coins -= row->coin;
                EXPECT_GE(coins, 0) << "coins, at task " << id;
            }
            exp += task->rewardExp;
            coins += task->rewardCoin;
            if (auto search = ConfScene::Get(task->conditionSceneId)) {  // null if the task needs no search
                exp += search->outputExp;
                coins += search->outputMoney;
            }
            for (; exp >= Confetl::Get(level)->exp; ++level) exp -= Confetl::Get(level)->exp;
        }
    for (int64_t building : ownedBuildings) {
        int64_t unlockLevel = ConfBuilding::Get(building)->unlockLevel;
        if (unlockLevel <= 1) continue;
        // The row of a level tells what the player gets on reaching the next one, such as a building.
        EXPECT_TRUE(ConfBuilding::Get(Confetl::Get(unlockLevel - 1)->building)) << "level " << unlockLevel;
    }
}

TEST_F(Tables, SearchesGiveNoDiamondsOrEnergy) {
    ASSERT_THAT(Pack::MakeTables(sheets, database), IsEmpty());
    SQLiteHelper::Initialize(database);
    // outputCash are diamonds, outputVit is energy.
    for (auto* search : ConfScene::Array())
        EXPECT_EQ(search->outputCash + search->outputVit, 0) << search->id;
}

// In each case, the first text that matches `before` becomes `after`.
TEST_F(Tables, ReportFaultyRowsAndColumns) {
    struct {
        const char *sheet, *before, *after, *error;
    } cases[] = {
        {"KeyWords.csv", "id,word", "id", "KeyWords.csv: column word is missing"},
        {"KeyWords.csv", "id,word", "id,word,more", "KeyWords.csv: unknown column more"},
        {"KeyWords.csv", "id,word", "word,id", "KeyWords.csv: column 1 must be id instead of word"},
        {"KeyWords.csv", "1,trait.patient", "1,trait.patient,",
         "KeyWords.csv, row 2: has 3 cells instead of 2"},
        {"KeyWords.csv", "trait.tidy\n", "trait.tidy\n3,trait.tidy\n",
         "KeyWords.csv, row 13, id: 3 is used twice"},
        {"KeyWords.csv", "trait.tidy", "trait.t\xef", "KeyWords.csv: must be saved as UTF-8"},
        {"KeyWords.csv", "trait.tidy", "\"trait.tidy", "KeyWords.csv: missing closing quote in row 12"},
        // The quoted cells in later rows must not end this one.
        {"Language/guide.csv", "English\n", "English\nbroken,\"text,text\n",
         "Language/guide.csv: a quote is missing or not doubled in row 2"},
        {"Language/guide.csv", "id,Chinese,English", "id;Chinese;English",
         "Language/guide.csv: the cells must be separated by commas"},
        {"Language/city.csv", "<policename>", "<officer>",
         "Language/city.csv, row N, Chinese: must have the same {0}, {1} and <policename> as the English "
         "text"},
        {"Prop.csv", "\n1,", "\n1,,", "Prop.csv, row N: has N cells instead of N"},
        {"DropOut2.csv", "value:[0-9]+", "value:9212",
         "DropOut2.csv, row N, merge: there is no id 9212 in Prop"},
        {"DropOut2.csv", ",value:[0-9]+", "",
         "DropOut2.csv, row N, merge: must look like [{count:1,rate:1000,value:401}]"},
        // The last task in clueUnlockTaskIds, the column before clueIds.
        {"Chapter.csv", ";[0-9]+(?=,clue_)", "",
         "Chapter.csv, row N, clueUnlockTaskIds: needs one task for each clue"},
        {"Chapter.csv", "[0-9]+(?=,clue_)", "1101",
         "Chapter.csv, row N, clueUnlockTaskIds: task 1101 isn't in taskIds"},
        {"ServiceConfig.csv", "\n31,.*", "",
         "ServiceConfig.csv: the row of WHEEL_COINS, with the id 31, is missing"},
        {"ServiceConfig.csv", "\n7,", "\n8,,,,5,TEA\n7,", "ServiceConfig.csv, row N, id: unknown setting"},
        {"Language/guide.csv", "English", "English,Deutsch",  // must be called German
         "Language/guide.csv: column Deutsch is no language that the game supports"},
        {"Language/guide.csv", "English", "English,Arabic",  // is written from right to left
         "Language/guide.csv: column Arabic is no language that the game supports"},
        {"Language/guide.csv", "id,Chinese", "key,Chinese",
         "Language/guide.csv: column 1 must be id instead of key"},
    };
    for (auto& [sheet, before, after, error] : cases) {
        CopySheets();
        Change(sheet, before, after);
        if (HasFatalFailure()) return;
        ExpectOnlyError(error);
    }
}

// In each case, a cell in the row with this id gets this value. Where the error doesn't explain the change, a
// comment does.
TEST_F(Tables, ReportEachKindOfFaultyCell) {
    struct {
        const char *sheet, *id, *column, *value, *error;
    } cases[] = {
        {"KeyWords.csv", "1", "id", "one", "KeyWords.csv, row 2, id: \"one\" is not a whole number"},
        {"KeyWords.csv", "11", "word", "trait.untidy",
         "KeyWords.csv, row 12, word: there is no text trait.untidy in Language"},
        {"DemoScene.csv", "3", "demoSceneID", "10199",
         "DemoScene.csv, row N, demoSceneID: there is no id 10199 in Scene"},
        {"GuidNew.csv", "10002", "preFuncId", "1;33",
         "GuidNew.csv, row N, preFuncId: there is no id 33 in GuidNewFunction"},
        // Step 305 is the one after step 317.
        {"GuidNewFunction.csv", "305", "nextFuncID", "317",
         "GuidNewFunction.csv, row N, nextFuncID: the step would follow itself"},
        {"Building.csv", "2", "unlockMaterial", "cafe_walls",
         "Building.csv, row N, unlockMaterial: needs one material for each unlockResource"},
        // A question must name the line that follows each answer.
        {"ChatItem.csv", "10206", "jumpids", "10208;10207",
         "ChatItem.csv, row N, jumpids: line 10208 isn't where it must be: below the question, in the order "
         "of the answers"},
        {"ChatItem.csv", "10106", "jumpids", "10107",
         "ChatItem.csv, row N, jumpids: needs one line for each answer"},
        // Players can now sell the torn photo, prop 501. It is the ticket for jigsaws.
        {"Prop.csv", "501", "tradeLimit", "1",
         "JigsawScene.csv, row N, costPropIds: a search must drop the ticket 501, and its tradeLimit must "
         "forbid selling it"},
        // The task now waits for another one that comes later in the story.
        {"Task.csv", "1005", "triggerValue", "1117",
         "Task.csv, row N, triggerValue: the task can never start, because it waits for a task that can't be "
         "done before"},
        // The building is now locked until this task is done, but an earlier one needs it.
        {"Building.csv", "2", "unlockTask", "1004",
         "Task.csv, row N, building: the task can never start, because it waits for a task that can't be "
         "done before"},
        // The task now leads to incident 2, and none to incident 1.
        {"Task.csv", "1006", "conditionEventId", "2", "Event.csv, row N, id: no task leads to this incident"},
        // No activity drops prop 606 any more.
        {"ActiveDrop.csv", "3", "propids", "605;605",
         "Prop.csv, row N, id: players can't get this prop: it is never dropped, given as a reward or sold"},
        // The address of a prop names the places where players can get it.
        {"Prop.csv", "7", "address", "where.search",
         "Prop.csv, row N, id: address has where.search, but no search drops this prop"},
        {"Prop.csv", "7", "address", "where.daily",
         "Prop.csv, row N, id: address has where.daily, but this prop is no reward for signing in"},
        // Friends only give prop 11, the first food.
        {"Prop.csv", "13", "address", "where.friends",
         "Prop.csv, row N, address: has where.friends, but friends only give the first food in this table"},
        {"Npc.csv", "5", "dialogueId2", "124",
         "Npc.csv, row N, dialogueId2: dialogueId2, dialogueId3 and dialogueId4 must differ"},
        {"Notice.csv", "1", "title", "",
         "Notice.csv, row N, picture: a notice needs either a picture, or a title and a content"},
        {"Language/guide.csv", "guide.team", "id", "guide.crew",
         "GuidNewFunction.csv, row N, funcParams: there is no text guide.team in Language"},
        {"Language/story.csv", "clue_comet", "id", "clue_star",
         "Chapter.csv, row N, clueIds: there is no text clue_comet in Language"},
        {"Language/story.csv", "task.pier.found", "id", "task.pier.lost",
         "Task.csv, row N, name: needs another text with \".found\" after its key, which the reward panel "
         "shows"},
        // Case 1 no longer leads to case 2.
        {"Chapter.csv", "1", "nextChapterId", "0",
         "Chapter.csv, row N, id: no other case has this one as its nextChapterId"},
        // This skill of a tool now does nothing (17). Only officers may have such skills.
        {"Skill.csv", "107", "type", "17", "Skill.csv, row N, type: this type has no effect"},
        {"Skill.csv", "201", "phase", "3",
         "Skill.csv, row N, phase: must be 2 for skills of officers, and only for these"},
        {"Chat.csv", "114", "rewards", "10102",
         "Chat.csv, row N, rewards: a person's dialogue can't give rewards, because players can repeat it"},
        {"Task.csv", "1002", "building", "7",
         "Task.csv, row N, building: building 7 can't be unlocked, because its accessibles is 0"},
        {"Task.csv", "1105", "type", "1",
         "Task.csv, row N, type: another main task (type 1) has the same trigger"},
        // The task now leads to the intro comic of case 2, not to that of its own case.
        {"Task.csv", "1021", "conditionSceneId", "40002",
         "Chapter.csv, row N, startSceneId: no task of this case has its intro as conditionSceneId"},
        {"Task.csv", "1104", "conditionCartoon", "30001",
         "Task.csv, row N, conditionCartoon: isn't supported: write the comic in conditionSceneId"},
        {"Task.csv", "1101", "conditionExhibitsNum", "",
         "Task.csv, row N, conditionExhibitsNum: needs one number for each item of conditionExhibits"},
        // The task should start after another one, but now names none.
        {"Task.csv", "1003", "triggerValue", "",
         "Task.csv, row N, triggerValue: the task can never start, because it waits for a task that can't be "
         "done before"},
        {"Npc.csv", "1", "icon", "", "Npc.csv, row N, icon: is empty"},
        {"PropGiftItem2.csv", "1", "propGiftId", "304",
         "PropGiftItem2.csv, row N, propGiftId: there is no id 304 in PropGift"},
        // This search was the only one that offers tool 5.
        {"Scene.csv", "10102", "props", "1;3;4", "Prop.csv, row N, id: no search scene offers this tool"},
        {"Prop.csv", "201", "type", "3",
         "Prop.csv, row N, type: a gift box needs a row in PropGiftItem1.csv or PropGiftItem2.csv"},
        {"Language/props.csv", "prop.festival_hamper", "English", "",
         "Language/props.csv, row N, id: needs a Chinese and an English text; copy one to the other until it "
         "is translated"},
        {"ActivityBase.csv", "1", "startTime", "01.12.2026 00:00:00",
         "ActivityBase.csv, row N, startTime: must be a date such as 2026-12-24 18:00:00"},
        {"ActivityBase.csv", "1", "endTime", "2026-11-31 00:00:00",
         "ActivityBase.csv, row N, endTime: must be a date such as 2026-12-24 18:00:00"},
        {"ActivityBase.csv", "1", "endTime", "2000-01-01 00:00:00",
         "ActivityBase.csv, row N, endTime: must be after startTime"},
        {"ActivityBase.csv", "2", "activeId", "1",
         "ActivityBase.csv, row N, activeId: another activity with the same activeId runs at that time"},
        {"ActiveDrop.csv", "1", "rate", "4000;400",
         "ActiveDrop.csv, row N, rate: 4000 is more than 1000, which means always"},
        {"ActiveDrop.csv", "1", "rate", "400",
         "ActiveDrop.csv, row N, rate: needs one chance for each item of propids"},
        {"ActiveDrop.csv", "1", "nums", "3",
         "ActiveDrop.csv, row N, nums: needs one number for each item of propids"},
        {"Prop.csv", "1", "price", "-10", "Prop.csv, row N, price: \"-10\" is below 0"},
        {"Skill.csv", "101", "cd", "-10", "Skill.csv, row N, cd: \"-10\" is below 0"},
        {"Officer.csv", "1", "vitConsume", "0", "Officer.csv, row N, vitConsume: must be above 0"},
        {"Achievement.csv", "1", "progress3", "1",
         "Achievement.csv, row N, progress1: must have 0 < progress1 < progress2 < progress3"},
        {"DropOut2.csv", "1", "numRate", "\"1:500,2:300\"",
         "DropOut2.csv, row N, numRate: the chances add up to 800 instead of 1000"},
        {"PropGiftItem1.csv", "1", "rate", "50",
         "PropGiftItem1.csv, row N, rate: the chances of a gift box must add up to 1000"},
        {"Title.csv", "1", "benefit", "\"{type:7,value:2}\"",
         "Title.csv, row N, benefit: must look like {type:1,value:5}, with a type from 1 to 3"},
        {"Task.csv", "1001", "rewardPropNums", "\"1,1,1,1,1\"",
         "Task.csv, row N, rewardPropNums: needs one number for each item of rewardPropIds"},
        {"JigsawScene.csv", "20001", "type2", "4",
         "JigsawScene.csv, row N, type1: type1 to type4 must be 0 (coins), 1 (diamonds), 2 (experience) or 3 "
         "(energy)"},
        {"ServiceConfig.csv", "34", "fieldValue", "5oo",
         "ServiceConfig.csv, row N, fieldValue: \"5oo\" is not a whole number"},
    };
    for (auto& [sheet, id, column, value, error] : cases) {
        CopySheets();
        SetCell(sheet, id, column, value);
        if (HasFatalFailure()) return;
        ExpectOnlyError(error);
    }
}

TEST_F(Tables, ReportAnUnreadableLanguageFileWithoutTheTextsThatItLacks) {
    CopySheets();
    Change("Language/story.csv", "English", "Englisch");
    EXPECT_THAT(Pack::MakeTables(copy, database),
                ElementsAre("Language/story.csv: column 3 must be English instead of Englisch"));
}

TEST_F(Tables, ReportAllErrorsInOneRun) {
    CopySheets();
    Change("Language/officers.csv", "trait.patient,", "trait.patient,,");
    Change("KeyWords.csv", "trait.tidy", "trait.untidy");
    SetCell("Scene.csv", "10141", "dropId", "999");
    std::set<std::string> invalidTables;  // those with unreadable rows; wrong references don't count
    // Despite the errors, the callback can check the tables that were readable.
    auto errors = Pack::MakeTables(copy, database, [&](auto& tables, auto& invalid) {
        invalidTables = invalid;
        EXPECT_TRUE(tables.ExecuteQuery("select id from conf_Scene").Read());
    });
    EXPECT_THAT(errors, ElementsAre("Language/officers.csv, row 2: has 4 cells instead of 3",
                                    "KeyWords.csv, row 12, word: there is no text trait.untidy in Language",
                                    "Scene.csv, row 2, dropId: there is no id 999 in DropOut2"));
    EXPECT_THAT(invalidTables, ElementsAre("Language"));
}

// Officers may have skills that do nothing, such as those of type 5. So their gain, the strength of the
// effect, can be 0.
TEST_F(Tables, AcceptAnOfficersSkillWithoutEffect) {
    CopySheets();
    SetCell("Skill.csv", "504", "gain", "0");
    SetCell("Skill.csv", "504", "type", "5");
    EXPECT_THAT(Pack::MakeTables(copy, database), IsEmpty());
}

TEST_F(Tables, AcceptNegativeNumbersThatHaveAMeaning) {
    CopySheets();
    SetCell("ChatItem.csv", "10206", "jumpids", "10207;-1");  // The second answer has no reply of its own.
    SetCell("Officer.csv", "1", "upGainSceneVit", "-1");      // Each promotion makes the officer cheaper.
    EXPECT_THAT(Pack::MakeTables(copy, database), IsEmpty());
}

TEST_F(Tables, AcceptCsvFilesFromSpreadsheets) {
    CopySheets();
    // With a byte order mark, Windows line ends, and a cell with quotes, a comma and a line break.
    auto text =
        "\xef\xbb\xbf" + std::regex_replace(Read(copy / "ServiceConfig.csv"), std::regex("\n"), "\r\n");
    std::ofstream(copy / "ServiceConfig.csv", std::ios::binary) << text;
    Change("ServiceConfig.csv", "\r\n7,,", "\r\n7,\"a \"\"comma\"\", and\nanother line\",");
    SetCell("ServiceConfig.csv", "7", "fieldValue", "0050");
    SetCell("Officer.csv", "1", "features", "1;4;8");
    ASSERT_THAT(Pack::MakeTables(copy, database), IsEmpty());
    SQLiteHelper::Initialize(database);
    EXPECT_EQ(ConfServiceConfig::Get(7)->editLog, "a \"comma\", and\nanother line");
    // In a text column, numbers keep their leading zeros.
    EXPECT_EQ(ConfServiceConfig::Get(7)->fieldValue, "0050");
    EXPECT_THAT(ConfOfficer::Get(1)->features, ElementsAre(1, 4, 8)) << "lists";
    EXPECT_THAT(ConfBuilding::Get(1)->unlockResource, ElementsAre("walls", "roof"));
}

// Only one file has the new column, with translations of two texts.
TEST_F(Tables, SupportFurtherLanguagesAsColumns) {
    CopySheets();
    auto sheet = copy / "Language/officers.csv";
    std::istringstream lines(Read(sheet));
    std::ofstream translated(sheet, std::ios::binary);
    int row = 0;
    for (std::string line; std::getline(lines, line);) {
        const char* newCells[] = {"Vietnamese", "Kiên nhẫn", "Tinh mắt"};
        translated << line << "," << (row < 3 ? newCells[row] : "") << "\n";
        ++row;
    }
    translated.close();
    ASSERT_THAT(Pack::MakeTables(copy, database), IsEmpty());
    EXPECT_THAT(Pack::TextsLeftToTranslate(copy),
                testing::Contains(Platform::Join("Language/officers.csv, rows 4-", row,
                                                 ": not translated to Vietnamese yet")));

    SQLiteHelper::Initialize(database);
    setenv("LC_ALL", "vi_VN.UTF-8", 1);
    auto module = Platform::Make<LocalizeModule>();  // GetString() only works while this exists.
    EXPECT_EQ(LocalizeModule::GetString("trait.patient"), "Kiên nhẫn");
    EXPECT_EQ(LocalizeModule::GetString("UI.OK"), "") << "must be empty: its file has no Vietnamese column";
}

TEST_F(Tables, ListTheAssetsThatTheyReferTo) {
    std::map<std::string, std::string> where;  // the first cell that refers to each asset
    for (auto& named : Pack::AssetsNamedIn(sheets)) where.emplace(named.asset, named.where);
    EXPECT_EQ(where["teapot.png"], "exhibit.csv, row 2, iconName");
    EXPECT_EQ(where["clue_ticket.png"], "Chapter.csv, row 2, clueIds");
    EXPECT_EQ(where["UI_activities_common.prefab"], "ActivityBase.csv, row 2, targetPrefab");
    EXPECT_FALSE(where.contains(""));
}

}  // namespace
