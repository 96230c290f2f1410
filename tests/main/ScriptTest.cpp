#include "main/RunScript.h"

#include <gtest/gtest.h>

#include <sstream>

#include "events/UIEvent.h"
#include "platform/Clock.h"
#include "platform/FrameLoop.h"
#include "platform/system/Workers.h"
#include "support/Stage.h"

using namespace EngineCore;

namespace {

// A window with a list of three rows, and a button that closes the window. The text of each row has a line
// break, which scripts print as a space.
class ListUILogic final : public UILogicBase {
    void OnInit() override {
        auto list = Make<GameUIContainer>("list");
        list->EnsureSize<GameLabel>(3);
        for (int i = 0; i < 3; ++i) list->GetChild<GameLabel>(i)->SetText("row\n" + std::to_string(i));
        SetCloseBtnID("close");
    }
};
REGISTER_WINDOW(ListUILogic, "test_list.prefab")

TEST(ScriptTest, PrintsTheOutputOfEachCommandAndStopsAtTheFirstError) {
    Stage stage;
    auto window = stage.CreateWindowPrefab("test_list.prefab", /*order=*/1);
    AddObject<Platform::Text>(*AddObject(*window, "list"), "Template");  // each row is a copy of this
    AddObject<Platform::Image, Platform::Button>(*window, "close", {0, 100, 40, 40});
    // "wait" waits until a window is shown, "gone" until it is hidden; a number after the window is the
    // time-out in seconds. "run" lets a number of seconds pass.
    struct Case {
        const char *commands, *output;
        int exitCode;
    };
    for (auto& [commands, expectedOutput, exitCode] : {
             Case{"# a comment\n\nwait test_list\ntext test_list list[2]\nwindows", "ok\nrow 2\ntest_list\n",
                  0},
             {"run 1\ntap test_list close\ngone test_list 1\nwindows", "ok\nok\nok\n\n", 0},
             {"text test_list list[3]\nrun 1", "text test_list list[3]: test_list has no list[3]\n", 1},
             {"text test_list list[x]", "text test_list list[x]: test_list has no list[x]\n", 1},
             {"tap test_list missing", "tap test_list missing: test_list missing: it doesn't exist\n", 1},
             {"tap test_list", "tap test_list: missing or invalid argument\n", 1},
             {"wait test_missing 0.1", "wait test_missing 0.1: test_missing is not shown\n", 1},
             {"gone test_list 0.1", "gone test_list 0.1: test_list is still shown\n", 1},
             {"task 1 2", "task 1 2: the player doesn't have task 1\n", 1},
             {"scene 99999", "scene 99999: no such scene\n", 1},
             {"talk 99999", "talk 99999: no such dialogue\n", 1},
             {"unknown", "unknown: unknown command; help lists all commands\n", 1},
         }) {
        EngineCoreEvents::UIEvent::ShowUIEvent("test_list");  // The script before may have closed it.
        stage.WaitFor("test_list");
        std::istringstream lines(commands);
        std::ostringstream output;
        EXPECT_EQ(QuarinGame::RunScript(lines, output), exitCode) << commands;
        EXPECT_EQ(output.str(), expectedOutput);
    }
}

TEST(ScriptTest, FailsIfItIsInterrupted) {
    Stage stage;
    // Runs in the next frame, as if the player had pressed Ctrl+C.
    Platform::MainThread::Post([] { Platform::FrameLoop::quitRequested = true; });
    std::istringstream lines("run 1\nwindows");
    std::ostringstream output;
    EXPECT_EQ(QuarinGame::RunScript(lines, output), 1);
    EXPECT_EQ(output.str(), "run 1: interrupted\n");
    // Now the game is interrupted before the first command.
    EXPECT_EQ(QuarinGame::RunScript(lines, output), 1);
    Platform::FrameLoop::quitRequested = false;
}

// A Stage stops the game's clock and advances it frame by frame, and so does RunScript(). The program calls
// RunScript() again after an invalid command from standard input. That must not reset the clock.
TEST(ScriptTest, DoesNotResetTheClock) {
    Stage stage;
    int64_t before = Platform::Clock::UniversalMillis();
    std::istringstream lines("run 5");  // lets 5 seconds pass
    std::ostringstream output;
    QuarinGame::RunScript(lines, output);
    EXPECT_NEAR(Platform::Clock::UniversalMillis() - before, 5000, 1);
}

}  // namespace
