// Plays the game by scripts: the files *.drive in this folder. Each line is a command: "run 2" lets two
// seconds pass, "text" prints a text from the screen, and "home" returns to the main screen from any window.
// A script fails if a command fails, such as "home" if no way leads back.
#include <gmock/gmock.h>

#include <sstream>

#include "client/player/GuidNewManager.h"
#include "client/services/LocalizeModule.h"
#include "config/tables/CityTables.h"
#include "main/ReplyDelay.h"
#include "main/RunScript.h"
#include "support/ClientStage.h"
#include "support/Scripts.h"

// The tutorial groups that the player has completed at the start, as a mask of 17 bits.
const std::string beforeTutorial = "0";

// Plays scripts, one after the other, and returns their output: a line for each command.
// To run a script by hand: ./play --guide 131071 --drive tests/game/road.drive
static std::string Play(ClientStage& stage, const std::vector<std::string>& names, double replySeconds = 0) {
    QuarinGame::SetReplyDelay(replySeconds);
    auto script = ReadScripts(names);
    std::ostringstream answers;
    // Scripts need the server for the command "server login", which logs in from another device.
    EXPECT_EQ(QuarinGame::RunScript(script, answers, &stage.server), 0) << answers.str();
    return answers.str();
}

// Matches the output if a script has printed the text with this key. Call it after Play(): the client reads
// the texts.
static auto HasText(const std::string& key) {
    return testing::HasSubstr("\n" + QuarinGame::LocalizeModule::GetString(key) + "\n");
}

// "road" unlocks a café. Then another device logs in, which ends this session, and the player logs in again.
TEST(ScriptedPlay, LogsInAgainAfterARemoteLogin) {
    ClientStage stage;
    auto answers = Play(stage, {"road"});
    auto coinsLeft = 300 - QuarinGame::ConfBuilding::Get(2)->coin;
    EXPECT_THAT(answers, testing::HasSubstr("\n" + std::to_string(coinsLeft) + "\n"))
        << "the café must be paid from 300 coins";
    EXPECT_THAT(answers, testing::HasSubstr("UI_build_top UI_mainpanel_1 UI_mainpanel_toparea"))
        << "the main screen must be open after the second login";
}

TEST(ScriptedPlay, ReturnsHomeFromEachKindOfWindow) {
    ClientStage stage;
    std::stringstream script;
    script << "home\n";
    // Open windows with different ways out, such as a running slot machine or jigsaw. "home" must leave each.
    for (auto* commands :
         {"open UI_store_energy", "open UI_store_cash", "open UI_bag_useprop", "open UI_select_police2",
          "tap UI_mainpanel_toparea Panel_top:person:icon\nwait UI_playerdetail_1\nrun 1\n"
          "tap UI_playerdetail_1 Panel_main:Panel_right:Image_right:Button_help",
          "open UI_slots_1\nwait UI_slots_1\nrun 2\ntap UI_slots_1 btn_play\nrun 15",
          "open UI_jigsaws_1\nrun 8"})
        script << commands << "\nrun 1\nhome\n";
    std::ostringstream answers;
    EXPECT_EQ(QuarinGame::RunScript(script, answers), 0) << answers.str();
}

static void ExpectTheFirstCaseSolved(const std::string& answers) {
    EXPECT_THAT(answers, HasText("chapter.1")) << "must show the case's report";
    EXPECT_THAT(answers, HasText("title.lamplighter")) << "must show the title that the case unlocks";
}

// "known" does what the tutorial would have led the player to do, and "evening" solves the case.
TEST(ScriptedPlay, SolvesTheFirstCase) {
    ClientStage stage;
    ExpectTheFirstCaseSolved(Play(stage, {"known", "evening"}));
}

// "second" and "third" begin with a command that completes all earlier tasks without playing them.
TEST(ScriptedPlay, SolvesTheSecondCase) {
    ClientStage stage;
    auto answers = Play(stage, {"second"});
    EXPECT_THAT(answers, HasText("chapter.2")) << "must show the case's report";
}

TEST(ScriptedPlay, CompletesTheTasksAfterTheSecondCase) {
    ClientStage stage;
    auto answers = Play(stage, {"third"});
    EXPECT_THAT(answers, HasText("task.band")) << "must reach the last task";
}

TEST(ScriptedPlay, SolvesTheFirstCaseAfterTheTutorial) {
    ClientStage stage(beforeTutorial);
    ExpectTheFirstCaseSolved(Play(stage, {"tutorial", "evening"}));
    EXPECT_TRUE(QuarinGame::GuidNewManager::Instance().IsFinish());
}

TEST(ScriptedPlay, SolvesTheFirstCaseOnASlowConnection) {
    ClientStage stage(beforeTutorial);
    ExpectTheFirstCaseSolved(Play(stage, {"tutorial", "evening"}, /*replySeconds=*/0.3));
    EXPECT_TRUE(QuarinGame::GuidNewManager::Instance().IsFinish());
}
