#include <gtest/gtest.h>

#include <sstream>

#include "main/Drive.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"

// Each of them was once lost somewhere.
struct Wanderers : testing::TestWithParam<const char*> {
    static void FindHome(const std::string& guide) {
        ClientStage stage(guide);
        AllowErrorLines("they are friends already");
        AllowErrorLines("there is no such user");
        std::istringstream script(GetParam());
        std::ostringstream answers;
        EXPECT_EQ(QuarinGame::Drive(script, answers, &stage.server), 0) << answers.str();
    }
};

TEST_P(Wanderers, FindHome) { FindHome("131071"); }
INSTANTIATE_TEST_SUITE_P(Each, Wanderers, testing::Values("wander 300 1", "wander 300 2"));

struct Newcomers : Wanderers {};
TEST_P(Newcomers, FindHome) { FindHome("0"); }
INSTANTIATE_TEST_SUITE_P(Each, Newcomers, testing::Values("wander 300 1 new", "wander 300 2 new"));
