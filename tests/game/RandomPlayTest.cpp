// After random taps, the player must always be able to return to the main screen and to play the story.
#include <gtest/gtest.h>

#include <atomic>
#include <sstream>

#include "client/player/GuidNewManager.h"
#include "client/session/GlobalInfo.h"
#include "config/local/GameConst.h"
#include "main/RunScript.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"
#include "support/Interceptor.h"
#include "support/Scripts.h"

namespace {

// Parameters of ClientStage: the tutorial groups that are completed at the start, as a bit mask. By
// default, all are.
constexpr const char *nothingCompleted = "0", *completedBeforeFirstHire = "65599";

// Runs a script. Its command "wander TAPS SEED" taps randomly, and returns to the main screen in between;
// with "new" after the seed, it also follows the tutorial. "story CASES" plays the story until this number of
// cases is solved; without CASES, it plays all of them. "home" returns to the main screen.
void Play(ClientStage& stage, const std::string& script) {
    std::istringstream lines(script);
    std::ostringstream answers;
    EXPECT_EQ(QuarinGame::RunScript(lines, answers, &stage.server), 0) << answers.str();
}

struct RandomPlayers : testing::TestWithParam<int> {
    const std::string seed = std::to_string(GetParam());

    RandomPlayers() {  // Random taps also send invalid friend requests.
        AllowErrorLines("they are friends already");
        AllowErrorLines("there is no such user");
    }
};
struct RandomNewcomers : RandomPlayers {};  // begin with the tutorial

TEST_P(RandomPlayers, ReturnAndSolveTheFirstCase) {
    ClientStage stage;
    Play(stage, "home\nwander 150 " + seed + "\nstory 1");
}
// These seeds, and those below, have found faults before.
INSTANTIATE_TEST_SUITE_P(Seed, RandomPlayers, testing::Values(1, 22));

TEST_P(RandomNewcomers, ReturnAndSolveTheFirstCase) {
    ClientStage stage(nothingCompleted);
    Play(stage, "wander 300 " + seed + " new\nstory 1");
}
INSTANTIATE_TEST_SUITE_P(Seed, RandomNewcomers, testing::Values(4, 8));

// Every tenth reply is lost after the server has handled the request.
TEST_P(RandomPlayers, ReturnDespiteLostReplies) {
    AllowConnectionErrors();
    ClientStage stage;
    std::atomic<int> requests = 0;
    Interceptor proxy(stage.server.Address());
    proxy.losesResponse = [&](const std::string&) { return ++requests % 10 == 0; };
    QuarinGame::GameConst::SetServerIP(proxy.Address());
    // The client may have copied the old address already.
    QuarinGame::GlobalInfo::SERVER_ADDRESS = proxy.Address();
    Play(stage, "home\nwander 300 " + seed);
    EXPECT_GT(requests, 100);
}

// The script command "line 1.5 mixed" delays the server's replies by up to 1.5 s, so that they can overtake
// each other, and the tutorial often points at the next button late.
TEST(Newcomer, FollowsTheTutorialOnASlowConnection) {
    ClientStage stage(completedBeforeFirstHire);
    Play(stage, "line 1.5 mixed\nstory 1");
}

TEST(Newcomer, SolvesAllCases) {
    ClientStage stage(nothingCompleted);
    Play(stage, "story");
}

// Hiring costs props, items from the player's bag. After hiring Blum, the player can't afford the officer
// that the tutorial shows, but the tutorial must still end.
TEST(Newcomer, MayHireAnotherOfficerThanTheTutorialShows) {
    ClientStage stage(nothingCompleted);
    auto tutorial = ReadScripts({"tutorial"}).str();
    Play(stage, tutorial.substr(0, tutorial.find("# The officers are unlocked")));
    auto tryToOpenOfficers = [&] {
        stage.TryTap("UI_mainpanel_1", "Panel_down:grid:Toggle_2");
        return stage.IsShown("UI_Police");
    };
    ASSERT_TRUE(stage.Until(tryToOpenOfficers, 30));
    stage.WaitSeconds(0.3f);  // until the window has slid in
    stage.Tap("UI_Police", "Panel_down:Panel:grid[officer_blum_head.png]");
    stage.Tap("UI_Police", "Upgrade:btnEmploy");
    Play(stage, "story 1");
    EXPECT_TRUE(QuarinGame::GuidNewManager::Instance().IsFinish());
}

}  // namespace
