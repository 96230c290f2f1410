#include <gmock/gmock.h>

#include <filesystem>
#include <sstream>

#include "events/UIEvent.h"
#include "main/RunScript.h"
#include "support/Stage.h"

using namespace EngineCore;

namespace {

// A window with a button that does nothing, and one that closes the window.
class DeadEndUILogic final : public UILogicBase {
    void OnInit() override {
        Make<GameButton>("button");
        SetCloseBtnID("close");
    }
};
REGISTER_WINDOW(DeadEndUILogic, "test_deadend.prefab")

// Positions are relative to the middle of the screen, which is the screen point (568, 320).
constexpr Platform::Rectangle middle{0, 0, 40, 40}, aboveMiddle{0, 100, 40, 40},
    outsideScreen{0, 2000, 40, 40};

// Opens the window with its buttons in these places, and runs a script command that must fail. Returns its
// error message. "wander 300 1" taps randomly 300 times, with the random seed 1.
std::string FailureMessage(Platform::Rectangle button, Platform::Rectangle closeButton,
                           const std::string& command = "wander 300 1") {
    Stage stage;
    auto window = stage.CreateWindowPrefab("test_deadend.prefab", /*order=*/1);
    AddObject<Platform::Image, Platform::Button>(*window, "close", closeButton);
    AddObject<Platform::Image, Platform::Button>(*window, "button", button);  // in front of it
    EngineCoreEvents::UIEvent::ShowUIEvent("test_deadend");
    stage.WaitFor("test_deadend");
    std::istringstream lines(command);
    std::ostringstream output;
    auto temporaryFolder = std::filesystem::temp_directory_path();
    setenv("TMPDIR", "/nowhere", 1);  // prevents a picture of the screen, whose path would be in the message
    EXPECT_EQ(QuarinGame::RunScript(lines, output), 1);
    setenv("TMPDIR", temporaryFolder.c_str(), 1);
    return output.str();
}

// The message ends with the last commands. "home" is the failed attempt to return to the main screen.
TEST(RandomPlayer, FailsWithoutAWayToTheMainScreen) {
    EXPECT_THAT(FailureMessage(middle, outsideScreen),
                testing::AllOf(testing::StartsWith(
                                   "wander 300 1: no way leads to the main screen\nwindows: test_deadend\n"),
                               testing::HasSubstr("\ntapat 568 320 test_deadend button\n"),
                               testing::Not(testing::HasSubstr("close")), testing::EndsWith("\nhome\n")));
}

TEST(RandomPlayer, TapsBesideWhatCoversTheMiddleOfAButton) {
    constexpr Platform::Rectangle aroundMiddle{0, 0, 400, 400};
    EXPECT_THAT(FailureMessage(middle, aroundMiddle),
                testing::AllOf(testing::StartsWith("wander 300 1: nothing can be tapped\n"),
                               testing::HasSubstr("\ntapat 388 140 test_deadend close\n")));
}

TEST(RandomPlayer, FailsIfNothingCanBeTapped) {
    // After the window is closed, the screen is empty.
    EXPECT_THAT(FailureMessage(middle, aboveMiddle),
                testing::AllOf(testing::StartsWith("wander 300 1: nothing can be tapped\nwindows:\n"),
                               testing::HasSubstr("\ntapat 568 420 test_deadend close\n")));
}

// "story 1" plays the game until one criminal case is solved. It only taps buttons that it knows, so not the
// one in the middle.
TEST(StoryPlayer, FailsIfNothingCanBeTapped) {
    EXPECT_THAT(FailureMessage(middle, outsideScreen, "story 1"),
                testing::StartsWith("story 1: nothing can be tapped\nwindows: test_deadend\nlast actions:"));
}

}  // namespace
