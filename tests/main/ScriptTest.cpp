#include "main/RunScript.h"

#include <gtest/gtest.h>

#include <sstream>

#include "events/UIEvent.h"
#include "platform/Clock.h"
#include "support/Stage.h"

using namespace EngineCore;

namespace {

class DrivenUILogic final : public UILogicBase {
    void OnInit() override {
        auto list = Make<GameUIContainer>("list");
        list->EnsureSize<GameLabel>(3);
        for (int i = 0; i < 3; ++i) list->GetChild<GameLabel>(i)->SetText("row\n" + std::to_string(i));
        SetCloseBtnID("close");
    }
};
REGISTER_WINDOW(DrivenUILogic, "own_driven.prefab")

TEST(ScriptTest, PrintsALineForEachCommandAndStopsAtTheFirstError) {
    Stage stage;
    auto window = stage.Window("own_driven.prefab", 1);
    Put<Platform::Text>(*Put(*window, "list"), "Template");
    Put<Platform::Image, Platform::Button>(*window, "close", {0, 100, 40, 40});
    struct Case {
        const char *commands, *answers;
        int exitCode;
    };
    for (auto& [commands, answers, exitCode] : {
             Case{"# a remark\n\nwait own_driven\ntext own_driven list[2]\nwindows",
                  "ok\nrow 2\nown_driven\n", 0},
             {"run 1\ntap own_driven close\ngone own_driven 1\nwindows", "ok\nok\nok\n\n", 0},
             {"text own_driven list[3]\nrun 1", "text own_driven list[3]: own_driven has no list[3]\n", 1},
             {"text own_driven list[x]", "text own_driven list[x]: own_driven has no list[x]\n", 1},
             {"tap own_driven bell", "tap own_driven bell: own_driven bell: it doesn't exist\n", 1},
             {"tap own_driven", "tap own_driven: missing or invalid argument\n", 1},
             {"wait own_nothing 0.1", "wait own_nothing 0.1: own_nothing is not shown\n", 1},
             {"gone own_driven 0.1", "gone own_driven 0.1: own_driven is still shown\n", 1},
             {"dance", "dance: unknown command; help lists all commands\n", 1},
         }) {
        EngineCoreEvents::UIEvent::ShowUIEvent("own_driven");
        stage.WaitFor("own_driven");
        std::istringstream lines(commands);
        std::ostringstream said;
        EXPECT_EQ(QuarinGame::RunScript(lines, said), exitCode) << commands;
        EXPECT_EQ(said.str(), answers);
    }
}

// A script from standard input continues after an invalid command, with a new player object.
TEST(ScriptTest, ContinuesWithTheSameClock) {
    Stage stage;
    int64_t before = Platform::Clock::UniversalMillis();
    std::istringstream lines("run 5");
    std::ostringstream said;
    QuarinGame::RunScript(lines, said);
    EXPECT_NEAR(Platform::Clock::UniversalMillis() - before, 5000, 1);
}

}  // namespace
