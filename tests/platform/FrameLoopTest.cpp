#include "platform/FrameLoop.h"

#include <gtest/gtest.h>

#include "platform/Clock.h"
#include "platform/SceneObject.h"
#include "platform/system/Workers.h"

using namespace Platform;

namespace {

std::string hookLog;

template <FramePhase phase>
void Write() {
    hookLog += std::to_string(static_cast<int>(phase)) + " ";
}
const FrameStep steps[] = {
    {FramePhase::Events, Write<FramePhase::Events>},       {FramePhase::Posted, Write<FramePhase::Posted>},
    {FramePhase::Transfers, Write<FramePhase::Transfers>}, {FramePhase::Pointer, Write<FramePhase::Pointer>},
    {FramePhase::Tweens, Write<FramePhase::Tweens>},       {FramePhase::Layout, Write<FramePhase::Layout>},
    {FramePhase::Draw, Write<FramePhase::Draw>},
};

struct Worker : Component {
    std::string name;
    bool first = false;

    void Start() override { hookLog += name + ".start "; }
    void Update() override { hookLog += name + ".update "; }
    void LateUpdate() override { hookLog += name + ".late "; }
    void OnDestroy() override { hookLog += name + ".destroy "; }
    bool UpdatesFirst() const override { return first; }
};

Weak<Worker> AddWorker(const std::string& name, bool first = false) {
    auto worker = SceneObject::Create(name)->Add<Worker>();
    worker->name = name;
    worker->first = first;
    return worker;
}

// After a long time without frames: the computer was suspended, or the process was stopped.
TEST(FrameLoop, PausesAfterALongTimeWithoutFrames) {
    struct Ear : Component {
        std::string heard;
        void OnPause(bool paused) override { heard += paused ? "pause " : "go on "; }
        void Update() override { heard += "frame "; }
    };
    auto ear = SceneObject::Create("ear")->Add<Ear>();
    Clock::UseManualTime(0);
    for (double seconds : {1.0, 5.0, 8 * 3600.0, 1.0}) {
        Clock::Advance(seconds);
        FrameLoop::RunFrame();
    }
    EXPECT_EQ(ear->heard, "frame frame pause go on frame frame ");
}

TEST(FrameLoop, RunsTheStepsOfAFrameInOrder) {
    auto clerk = AddWorker("clerk");
    AddWorker("chief", true)->StartRoutine([] {
        hookLog += "routine ";
        return true;
    });
    EXPECT_EQ(std::exchange(hookLog, ""), "routine ");
    MainThread::Post([] {
        hookLog += "posted ";
        AddWorker("guest");
        MainThread::Post([] { hookLog += "posted later "; });
    });
    FrameLoop::RunFrame();
    auto first = std::exchange(hookLog, "");
    EXPECT_NE(first.find("posted "), first.npos);
    EXPECT_LT(first.find("posted "), first.find("2 "));
    EXPECT_LT(first.find("guest.start"), first.find("3 ")) << "made early, it starts in this very frame";
    EXPECT_EQ(first.find("later"), first.npos);

    FrameLoop::RunFrame();
    hookLog.clear();
    Destroy(clerk);
    FrameLoop::RunFrame();
    EXPECT_EQ(hookLog,
              "0 1 2 3 chief.update clerk.update guest.update 4 routine "
              "chief.late clerk.late guest.late clerk.destroy 5 6 ");
}

TEST(FrameLoop, RunsOneStepOfARoutinePerFrame) {
    struct Beginner : Component {
        int steps = 0;
        void Update() override {
            if (steps == 0) StartRoutine([this, own = 0]() mutable { return steps = ++own, true; });
        }
    };
    auto beginner = SceneObject::Create("beginner")->Add<Beginner>();
    for (int frame = 1; frame < 4; ++frame) {
        FrameLoop::RunFrame();
        EXPECT_EQ(beginner->steps, frame);
    }
}

}  // namespace
