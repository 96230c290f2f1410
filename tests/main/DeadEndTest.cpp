#include <gmock/gmock.h>

#include <filesystem>
#include <sstream>

#include "events/UIEvent.h"
#include "main/RunScript.h"
#include "support/Stage.h"

using namespace EngineCore;

namespace {

class DeadEndUILogic final : public UILogicBase {
    void OnInit() override {
        Make<GameButton>("wall");
        SetCloseBtnID("exit");
    }
};
REGISTER_WINDOW(DeadEndUILogic, "own_maze.prefab")

constexpr Platform::Rectangle outOfReach{0, 2000, 40, 40};

// The error message of a player who meets a dead end.
std::string FailureMessage(Platform::Rectangle wall, Platform::Rectangle exit,
                           const std::string& command = "wander 300 1") {
    Stage stage;
    auto window = stage.Window("own_maze.prefab", 1);
    Put<Platform::Image, Platform::Button>(*window, "wall", wall);
    Put<Platform::Image, Platform::Button>(*window, "exit", exit);
    EngineCoreEvents::UIEvent::ShowUIEvent("own_maze");
    stage.WaitFor("own_maze");
    std::istringstream lines(command);
    std::ostringstream said;
    auto place = std::filesystem::temp_directory_path();
    setenv("TMPDIR", "/nowhere", 1);  // prevents a picture
    EXPECT_EQ(QuarinGame::RunScript(lines, said), 1);
    setenv("TMPDIR", place.c_str(), 1);
    return said.str();
}

TEST(RandomPlayer, FailsWithoutAWayToTheMainScreen) {
    EXPECT_THAT(FailureMessage({0, 0, 40, 40}, outOfReach),
                testing::AllOf(
                    testing::StartsWith("wander 300 1: no way leads to the main screen\nwindows: own_maze\n"),
                    testing::HasSubstr("\ntapat 568 320 own_maze wall\n"),
                    testing::Not(testing::HasSubstr("exit")), testing::EndsWith("\nhome\n")));
}

TEST(RandomPlayer, FailsIfNothingCanBeTapped) {
    EXPECT_THAT(FailureMessage({0, 0, 40, 40}, {0, 100, 40, 40}),
                testing::AllOf(testing::StartsWith("wander 300 1: nothing can be tapped\nwindows:\n"),
                               testing::HasSubstr("\ntapat 568 420 own_maze exit\n")));
}

TEST(StoryPlayer, FailsWithoutProgress) {
    EXPECT_THAT(FailureMessage({0, 0, 40, 40}, outOfReach, "story 1"),
                testing::StartsWith("story 1: nothing can be tapped\nwindows: own_maze\nlast actions:"));
}

}  // namespace
