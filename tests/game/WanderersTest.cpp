// Players by chance find home from wherever they stray, and from there the story goes on to its end.
#include <gtest/gtest.h>

#include <atomic>
#include <sstream>

#include "client/session/GlobalInfo.h"
#include "config/local/GameConst.h"
#include "main/Drive.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"
#include "support/Interceptor.h"
#include "support/Scripts.h"

namespace {

struct Wanderers : testing::TestWithParam<int> {
    const std::string seed = std::to_string(GetParam());

    Wanderers() {
        AllowErrorLines("they are friends already");
        AllowErrorLines("there is no such user");
    }
    static void Play(ClientStage& stage, const std::string& script) {
        std::istringstream lines(script);
        std::ostringstream answers;
        EXPECT_EQ(QuarinGame::Drive(lines, answers, &stage.server), 0) << answers.str();
    }
};
struct Newcomers : Wanderers {};

// Their seeds are those of some who were once lost.
TEST_P(Wanderers, FindHome) {
    ClientStage stage;
    Play(stage, "home\nwander 150 " + seed);
}
INSTANTIATE_TEST_SUITE_P(Seed, Wanderers, testing::Values(1, 22));

TEST_P(Newcomers, FindHome) {
    ClientStage stage("0");
    Play(stage, "wander 300 " + seed + " new");
}
INSTANTIATE_TEST_SUITE_P(Seed, Newcomers, testing::Values(4, 8));

// Every tenth answer gets lost, after the server has acted.
TEST_P(Wanderers, FindHomeOnABadLine) {
    for (auto* loss : {"returned nothing", "connect to server", "receiving data from the peer"})
        AllowErrorLines(loss);
    ClientStage stage;
    std::atomic<int> requests = 0;
    Interceptor between(stage.server.Address());
    between.loses = [&](const std::string&) { return ++requests % 10 == 0; };
    QuarinGame::GameConst::SetServerIP(between.Address());
    QuarinGame::GlobalInfo::SERVER_ADDRESS = between.Address();  // in case the client has looked already
    Play(stage, "home\nwander 300 " + seed);
    EXPECT_GT(requests, 100);
}

TEST_P(Wanderers, CanStillFinishTheFirstCase) {
    ClientStage stage;
    Play(stage, "home\nwander 150 " + seed + "\nstory 1");
}
TEST_P(Newcomers, CanStillFinishTheFirstCase) {
    ClientStage stage("0");
    Play(stage, "wander 150 " + seed + " new\nstory 1");
}

}  // namespace
