#include <gtest/gtest.h>

#include <sstream>

#include "main/Drive.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"

// Their seeds are those of some who were once lost.
struct Wanderers : testing::TestWithParam<int> {
    static void Play(const std::string& guide, const std::string& before, const std::string& after = "") {
        ClientStage stage(guide);
        AllowErrorLines("they are friends already");
        AllowErrorLines("there is no such user");
        std::istringstream script(before + std::to_string(GetParam()) + after);
        std::ostringstream answers;
        EXPECT_EQ(QuarinGame::Drive(script, answers, &stage.server), 0) << answers.str();
    }
};

TEST_P(Wanderers, FindHome) { Play("131071", "home\nwander 150 "); }
INSTANTIATE_TEST_SUITE_P(Seed, Wanderers, testing::Values(1, 22));

struct Newcomers : Wanderers {};
TEST_P(Newcomers, FindHome) { Play("0", "wander 300 ", " new"); }
INSTANTIATE_TEST_SUITE_P(Seed, Newcomers, testing::Values(4, 8));
