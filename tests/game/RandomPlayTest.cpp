// After random taps a player can always return to the main screen and play through the story.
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

// The script command "wander" taps randomly. "story" plays the story, up to the given case.
void Play(ClientStage& stage, const std::string& script) {
    std::istringstream lines(script);
    std::ostringstream answers;
    EXPECT_EQ(QuarinGame::RunScript(lines, answers, &stage.server), 0) << answers.str();
}

struct RandomPlayers : testing::TestWithParam<int> {
    const std::string seed = std::to_string(GetParam());

    RandomPlayers() {
        AllowErrorLines("they are friends already");
        AllowErrorLines("there is no such user");
    }
};
struct RandomNewcomers : RandomPlayers {};

// These seeds have found faults before.
TEST_P(RandomPlayers, ReturnAndSolveTheFirstCase) {
    ClientStage stage;
    Play(stage, "home\nwander 150 " + seed + "\nstory 1");
}
INSTANTIATE_TEST_SUITE_P(Seed, RandomPlayers, testing::Values(1, 22));

TEST_P(RandomNewcomers, ReturnAndSolveTheFirstCase) {
    ClientStage stage("0");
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
    QuarinGame::GlobalInfo::SERVER_ADDRESS = proxy.Address();  // It may have been read from there already.
    Play(stage, "home\nwander 300 " + seed);
    EXPECT_GT(requests, 100);
}

// On such a connection it takes seconds until the tutorial points at the next button.
TEST(Newcomer, FollowsTheTutorialOnASlowConnection) {
    constexpr const char* untilTheFirstHire = "65599";
    ClientStage stage(untilTheFirstHire);
    Play(stage, "line 1.5 mixed\nstory 1");
}

TEST(Newcomer, SolvesAllCases) {
    ClientStage stage("0");
    Play(stage, "story");
}

// The player hires another officer than the tutorial shows, and has no prop left for that one.
TEST(Newcomer, MayHireAnotherOfficerThanTheTutorialShows) {
    ClientStage stage("0");
    auto tutorial = Scripts({"tutorial"}).str();
    Play(stage, tutorial.substr(0, tutorial.find("# The officers are unlocked")));
    auto opensOfficers = [&] {
        stage.TryTap("UI_mainpanel_1", "Panel_down:grid:Toggle_2");
        return stage.IsShown("UI_Police");
    };
    ASSERT_TRUE(stage.Until(opensOfficers, 30));
    stage.Run(0.3f);  // until the window has slid in
    stage.Tap("UI_Police", "Panel_down:Panel:grid[officer_blum_head.png]");
    stage.Tap("UI_Police", "Upgrade:btnEmploy");
    Play(stage, "story 1");
    EXPECT_TRUE(QuarinGame::GuidNewManager::Instance().IsFinish());
}

}  // namespace
