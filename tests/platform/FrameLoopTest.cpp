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

struct Recorder : Component {
    std::string name;
    bool first = false;

    void Start() override { hookLog += name + ".start "; }
    void Update() override { hookLog += name + ".update "; }
    void LateUpdate() override { hookLog += name + ".late "; }
    void OnDestroy() override { hookLog += name + ".destroy "; }
    bool UpdatesFirst() const override { return first; }
};

Weak<Recorder> AddRecorder(const std::string& name, bool first = false) {
    auto recorder = SceneObject::Create(name)->Add<Recorder>();
    recorder->name = name;
    recorder->first = first;
    return recorder;
}

// This happens when the computer was suspended or the process stopped.
TEST(FrameLoop, PausesAfterALongTimeWithoutFrames) {
    struct PauseRecorder : Component {
        std::string log;
        void OnPause(bool paused) override { log += paused ? "pause " : "resume "; }
        void Update() override { log += "frame "; }
    };
    auto recorder = SceneObject::Create("object")->Add<PauseRecorder>();
    Clock::UseManualTime(0);
    for (double seconds : {1.0, 5.0, 8 * 3600.0, 1.0}) {
        Clock::Advance(seconds);
        FrameLoop::RunFrame();
    }
    EXPECT_EQ(recorder->log, "frame frame pause resume frame frame ");
}

TEST(FrameLoop, RunsTheStepsOfAFrameInOrder) {
    auto normal = AddRecorder("normal");
    AddRecorder("first", true)->StartRoutine([] {
        hookLog += "routine ";
        return true;
    });
    EXPECT_EQ(std::exchange(hookLog, ""), "routine ");
    MainThread::Post([] {
        hookLog += "posted ";
        AddRecorder("added");
        MainThread::Post([] { hookLog += "posted later "; });
    });
    FrameLoop::RunFrame();
    auto firstFrame = std::exchange(hookLog, "");
    EXPECT_NE(firstFrame.find("posted "), firstFrame.npos);
    EXPECT_LT(firstFrame.find("posted "), firstFrame.find("2 "));
    EXPECT_LT(firstFrame.find("added.start"), firstFrame.find("3 "))
        << "added before the Start hooks run, so it starts in this frame";
    EXPECT_EQ(firstFrame.find("later"), firstFrame.npos);

    FrameLoop::RunFrame();
    hookLog.clear();
    Destroy(normal);
    FrameLoop::RunFrame();
    EXPECT_EQ(hookLog,
              "0 1 2 3 first.update normal.update added.update 4 routine "
              "first.late normal.late added.late normal.destroy 5 6 ");
}

TEST(FrameLoop, RunsOneStepOfARoutinePerFrame) {
    struct RoutineStarter : Component {
        int steps = 0;
        void Update() override {
            if (steps == 0) StartRoutine([this, own = 0]() mutable { return steps = ++own, true; });
        }
    };
    auto starter = SceneObject::Create("object")->Add<RoutineStarter>();
    for (int frame = 1; frame < 4; ++frame) {
        FrameLoop::RunFrame();
        EXPECT_EQ(starter->steps, frame);
    }
}

}  // namespace
