#include "engine/kernel/SimpleFSM.h"

#include <gtest/gtest.h>

#include "support/ErrorLines.h"

using namespace Platform;
using namespace EngineCore;

namespace {

std::string log;

struct Mood : SimpleFSMStateBase {
    void BeginState(int flag) override { log += "+" + std::to_string(flag) + (Params.IsNone() ? "" : "!"); }
    void Tick(float) override { log += "."; }
    void EndState(int next) override {
        log += "-" + std::to_string(next);
        if (next == 3) throw std::runtime_error("stuck");
    }
};

TEST(SimpleFSM, EndsTheStateBeforeTheNextOneBegins) {
    SimpleFSM moods;
    moods.Tick(1);
    moods.AddState(1, Make<Mood>());
    moods.AddState(2, Make<Mood>(), "blue");
    EXPECT_TRUE(moods.GotoState(1));
    EXPECT_TRUE(moods.GotoState(1));
    moods.Tick(1);
    EXPECT_TRUE(moods.GotoState(2, Value(7)));
    EXPECT_FALSE(moods.GotoState(99));
    EXPECT_FALSE(moods.CurrentState());
    moods.Tick(1);
    EXPECT_TRUE(moods.GotoState(2));  // keeps its last parameter
    EXPECT_EQ(moods.CurrentState()->Data.Text(), "blue");
    EXPECT_EQ(log, "+1-1+1.-2+2!-99+2!");
}

TEST(SimpleFSM, SwitchesEvenIfEndStateThrows) {
    SimpleFSM moods;
    moods.AddState(1, Make<Mood>());
    moods.AddState(3, Make<Mood>());
    moods.GotoState(1);
    ExpectErrorLine("stuck");
    EXPECT_TRUE(moods.GotoState(3));
    EXPECT_EQ(moods.CurrentState()->StateFlag, 3);
}

}  // namespace
