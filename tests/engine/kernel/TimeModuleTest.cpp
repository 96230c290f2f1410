#include "engine/kernel/TimeModule.h"

#include <gtest/gtest.h>

#include "platform/Clock.h"
#include "platform/FrameLoop.h"
#include "support/ErrorLines.h"

using namespace Platform;
using namespace EngineCore;

namespace {

struct Bell : Object {
    void Ring() { ++rings; }
    void Break() {
        ++rings;
        throw std::runtime_error("the bell is broken");
    }
    int rings = 0;
};

struct TimeModuleTest : testing::Test {
    TimeModuleTest() {
        Clock::UseManualTime(0);
        Tick(0);
    }
    void Tick(double seconds) {
        Clock::Advance(seconds);
        FrameLoop::RunFrame();
        time->Update();
    }
    Ref<TimeModule> time = Make<TimeModule>();
    Ref<Bell> bell = Make<Bell>();
};

TEST_F(TimeModuleTest, CallsBackOnceInTheUpdateAfterTheTimeout) {
    time->SetTimeout(Bind<&Bell::Ring>(bell.Get()), 0.5f);
    time->SetTimeout(Bind<&Bell::Ring>(bell.Get()), 0.1f);  // ignored: the callback has a timer
    Tick(0.25);
    Tick(0.25);
    EXPECT_EQ(bell->rings, 0);
    time->RemoveTimeaction(Bind<&Bell::Ring>(bell.Get()));  // has run out already
    Clock::scale = 0;
    Tick(1);
    EXPECT_EQ(bell->rings, 1);
    time->SetTimeout(Bind<&Bell::Ring>(bell.Get()), 0.5f);
    Tick(1);
    Tick(1);
    EXPECT_EQ(bell->rings, 1);  // the time scale is 0
    Clock::scale = 1;
    time->SetTimeout(Bind<&Bell::Ring>(bell.Get()), 0);
    EXPECT_EQ(bell->rings, 2);
}

TEST_F(TimeModuleTest, CallsOtherTimersEvenIfOneThrows) {
    auto broken = Make<Bell>();
    time->SetTimeInterval(Bind<&Bell::Ring>(bell.Get()), 1);
    time->SetTimeInterval(Bind<&Bell::Break>(broken.Get()), 1);
    for (int i = 0; i < 3; ++i) ExpectErrorLine("the bell is broken");
    for (int i = 0; i < 4; ++i) Tick(1);
    EXPECT_EQ(broken->rings, 3);
    EXPECT_EQ(bell->rings, 3);
}

TEST_F(TimeModuleTest, RepeatsUntilTheDurationOrTheReceiverEnds) {
    int finished = 0;
    auto other = Make<Bell>();
    time->SetTimeout(Bind<&Bell::Ring>(other.Get()), 3.5f);
    // The duration counts only the updates in which the timer fires.
    time->SetTimeInterval(Bind<&Bell::Ring>(bell.Get()), 1, 2.0f)->OnComplete(Bind(nullptr, [&] {
        ++finished;
        time->RemoveTimeaction(Bind<&Bell::Ring>(other.Get()));
    }));
    for (int i = 0; i < 6; ++i) Tick(1);
    EXPECT_EQ(finished, 1);
    EXPECT_EQ(bell->rings, 2);
    EXPECT_EQ(other->rings, 0);

    time->SetTimeInterval(Bind<&Bell::Ring>(bell.Get()), 1);
    bell->Retire();
    Tick(1);
    Tick(1);
    EXPECT_EQ(bell->rings, 2);
}

TEST_F(TimeModuleTest, RepeatsForeverWithoutADuration) {
    time->SetTimeout(Bind<&Bell::Ring>(bell.Get()), 0.02f, true, true);
    for (int i = 0; i < 201; ++i) Tick(0.02);
    EXPECT_EQ(bell->rings, 200);
}

// As after the window was minimised: the next frame is as long as the pause.
TEST_F(TimeModuleTest, IgnoresThePauseBeforeATimerWasSet) {
    auto former = Make<Bell>();
    time->SetTimeout(Bind<&Bell::Ring>(former.Get()), 20);
    Clock::Advance(3600);
    FrameLoop::RunFrame();
    time->SetTimeout(Bind<&Bell::Ring>(bell.Get()), 20);
    time->Update();
    Tick(19);
    Tick(0);
    EXPECT_EQ(former->rings, 1);
    EXPECT_EQ(bell->rings, 0);
    Tick(1.1);
    Tick(0);
    EXPECT_EQ(bell->rings, 1);
}

TEST_F(TimeModuleTest, PauseStopsOnlyPausableTimers) {
    auto clock = Make<Bell>();
    time->SetTimeout(Bind<&Bell::Ring>(bell.Get()), 1);
    time->SetTimeInterval(Bind<&Bell::Ring>(clock.Get()), 1, -1, false);
    time->Pause = true;
    for (int i = 0; i < 4; ++i) Tick(1);
    EXPECT_EQ(bell->rings, 0);
    EXPECT_EQ(clock->rings, 3);
    time->Pause = false;
    Tick(1);
    Tick(0);
    EXPECT_EQ(bell->rings, 1);
}

}  // namespace
