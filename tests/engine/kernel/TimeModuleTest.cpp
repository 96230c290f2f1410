#include "engine/kernel/TimeModule.h"

#include <gtest/gtest.h>

#include "platform/Clock.h"
#include "platform/FrameLoop.h"
#include "support/ErrorLines.h"

using namespace Platform;
using namespace EngineCore;

namespace {

struct Receiver : Object {
    void OnTimer() { ++calls; }
    void OnTimerThrow() {
        ++calls;
        throw std::runtime_error("the callback is broken");
    }
    int calls = 0;
};

struct TimeModuleTest : testing::Test {
    TimeModuleTest() {
        Clock::UseManualTime(0);
        Tick(0);
    }
    // Runs a frame. If a timer runs out in it, the callback is called in the next one.
    void Tick(double seconds) {
        Clock::Advance(seconds);
        FrameLoop::RunFrame();
        time->Update();
    }
    Ref<TimeModule> time = Make<TimeModule>();
    Ref<Receiver> receiver = Make<Receiver>();
};

TEST_F(TimeModuleTest, CallsBackOnceInTheUpdateAfterTheTimeout) {
    time->SetTimeout(Bind<&Receiver::OnTimer>(receiver.Get()), 0.5f);
    time->SetTimeout(Bind<&Receiver::OnTimer>(receiver.Get()), 0.1f);  // ignored: the callback has a timer
    Tick(0.25);
    Tick(0.25);
    EXPECT_EQ(receiver->calls, 0);
    // The timer has run out, so it can't be removed any more. Its callback runs in the next update, even if
    // the time scale is 0.
    time->RemoveTimeaction(Bind<&Receiver::OnTimer>(receiver.Get()));
    Clock::scale = 0;
    Tick(1);
    EXPECT_EQ(receiver->calls, 1);
    time->SetTimeout(Bind<&Receiver::OnTimer>(receiver.Get()), 0.5f);
    Tick(1);
    Tick(1);
    EXPECT_EQ(receiver->calls, 1) << "timers must stand still at scale 0";
    Clock::scale = 1;
    time->SetTimeout(Bind<&Receiver::OnTimer>(receiver.Get()), 0);  // calls back at once
    EXPECT_EQ(receiver->calls, 2);
}

TEST_F(TimeModuleTest, CallsOtherTimersEvenIfOneThrows) {
    auto broken = Make<Receiver>();
    time->SetTimeInterval(Bind<&Receiver::OnTimer>(receiver.Get()), 1);
    time->SetTimeInterval(Bind<&Receiver::OnTimerThrow>(broken.Get()), 1);
    for (int i = 0; i < 3; ++i) ExpectErrorLine("the callback is broken");
    for (int i = 0; i < 4; ++i) Tick(1);
    EXPECT_EQ(broken->calls, 3);
    EXPECT_EQ(receiver->calls, 3);
}

TEST_F(TimeModuleTest, RepeatsUntilTheDurationOrTheReceiverEnds) {
    int finished = 0;
    auto other = Make<Receiver>();
    time->SetTimeout(Bind<&Receiver::OnTimer>(other.Get()), 3.5f);  // OnComplete removes it in time.
    time->SetTimeInterval(Bind<&Receiver::OnTimer>(receiver.Get()), 1, /*duration=*/2, /*canPause=*/true)
        ->OnComplete(Bind([&] {
            ++finished;
            time->RemoveTimeaction(Bind<&Receiver::OnTimer>(other.Get()));
        }));
    for (int i = 0; i < 6; ++i) Tick(1);
    EXPECT_EQ(finished, 1);
    EXPECT_EQ(receiver->calls, 2);
    EXPECT_EQ(other->calls, 0) << "OnComplete must have removed this timer";

    time->SetTimeInterval(Bind<&Receiver::OnTimer>(receiver.Get()), 1);
    receiver->Retire();  // ends all its callbacks
    Tick(1);
    Tick(1);
    EXPECT_EQ(receiver->calls, 2);
}

TEST_F(TimeModuleTest, RepeatsForeverWithoutADuration) {
    time->SetTimeout(Bind<&Receiver::OnTimer>(receiver.Get()), 0.02f, /*loop=*/true);
    for (int i = 0; i < 201; ++i) Tick(0.02);  // 201, since each call comes one frame late
    EXPECT_EQ(receiver->calls, 200);
}

// While the window is minimised, no frames run. The next frame is as long as this gap.
TEST_F(TimeModuleTest, NewTimersIgnoreTheGapBeforeThem) {
    auto setBeforeGap = Make<Receiver>();
    time->SetTimeout(Bind<&Receiver::OnTimer>(setBeforeGap.Get()), 20);
    // Like Tick(3600), but sets a timer between the start of the frame and the update.
    Clock::Advance(3600);
    FrameLoop::RunFrame();
    time->SetTimeout(Bind<&Receiver::OnTimer>(receiver.Get()), 20);
    time->Update();
    Tick(19);
    Tick(0);  // calls back if a timer has run out
    EXPECT_EQ(setBeforeGap->calls, 1);
    EXPECT_EQ(receiver->calls, 0);
    Tick(1.1);
    Tick(0);
    EXPECT_EQ(receiver->calls, 1);
}

TEST_F(TimeModuleTest, PauseStopsOnlyPausableTimers) {
    auto unpausable = Make<Receiver>();
    time->SetTimeout(Bind<&Receiver::OnTimer>(receiver.Get()), 1);  // pausable by default
    // This overload has no duration: the timer is endless.
    time->SetTimeInterval(Bind<&Receiver::OnTimer>(unpausable.Get()), 1, /*canPause=*/false);
    time->Pause = true;
    for (int i = 0; i < 4; ++i) Tick(1);
    EXPECT_EQ(receiver->calls, 0);
    EXPECT_EQ(unpausable->calls, 3);
    time->Pause = false;
    Tick(1);
    Tick(0);
    EXPECT_EQ(receiver->calls, 1);
}

}  // namespace
