#include "engine/kernel/SimpleFSM.h"

#include <gtest/gtest.h>

#include "support/ErrorLines.h"

using namespace Platform;
using namespace EngineCore;

namespace {

std::string calls;  // the calls of all states, in order

struct TestState : SimpleFSMStateBase {
    void BeginState(int state) override {
        calls += "begin " + std::to_string(state) + (Params.IsNone() ? "" : " with " + Params.Text()) + "; ";
    }
    void Tick(float) override { calls += "tick; "; }
    void EndState(int next) override {
        calls += "end for " + std::to_string(next) + "; ";
        if (endThrows) throw std::runtime_error("can't end");
    }
    bool endThrows = false;
};

TEST(SimpleFSM, EndsTheStateBeforeTheNextOneBegins) {
    SimpleFSM machine;
    machine.Tick(1);  // has no state yet
    machine.AddState(1, Make<TestState>());
    machine.AddState(2, Make<TestState>(), "data");
    EXPECT_TRUE(machine.GotoState(1));
    EXPECT_TRUE(machine.GotoState(1));  // ends the state and begins it again
    machine.Tick(1);
    EXPECT_TRUE(machine.GotoState(2, Value("parameter")));
    EXPECT_FALSE(machine.GotoState(99));
    EXPECT_FALSE(machine.CurrentState());
    machine.Tick(1);
    EXPECT_TRUE(machine.GotoState(2));  // The state keeps its last parameter.
    EXPECT_EQ(machine.CurrentState()->Data.Text(), "data");
    EXPECT_EQ(calls,
              "begin 1; end for 1; begin 1; tick; end for 2; begin 2 with parameter; end for 99; "
              "begin 2 with parameter; ");
}

TEST(SimpleFSM, SwitchesEvenIfEndStateThrows) {
    SimpleFSM machine;
    auto broken = Make<TestState>();
    broken->endThrows = true;
    machine.AddState(1, broken);
    machine.AddState(2, Make<TestState>());
    machine.GotoState(1);
    ExpectErrorLine("can't end");
    EXPECT_TRUE(machine.GotoState(2));
    EXPECT_EQ(machine.CurrentState()->StateFlag, 2);
}

}  // namespace
