#include "platform/FrameLoop.h"

#include <gtest/gtest.h>

#include "platform/Clock.h"
#include "platform/SceneObject.h"
#include "platform/system/Workers.h"

using namespace Platform;

namespace {

std::string hookLog;  // phases and hooks in the order in which they ran

constexpr const char* phaseNames[] = {"[events] ", "[posted] ", "[assets] ", "[pointer] ",
                                      "[tweens] ", "[layout] ", "[draw] "};
template <FramePhase phase>
void LogPhase() {
    hookLog += phaseNames[static_cast<size_t>(phase)];
}
// The constructor of each FrameStep adds its function to the frame loop.
const FrameStep phaseLoggers[] = {
    {FramePhase::Events, LogPhase<FramePhase::Events>}, {FramePhase::Posted, LogPhase<FramePhase::Posted>},
    {FramePhase::Assets, LogPhase<FramePhase::Assets>}, {FramePhase::Pointer, LogPhase<FramePhase::Pointer>},
    {FramePhase::Tweens, LogPhase<FramePhase::Tweens>}, {FramePhase::Layout, LogPhase<FramePhase::Layout>},
    {FramePhase::Draw, LogPhase<FramePhase::Draw>},
};

struct Recorder : Component {
    std::string name;
    bool updatesFirst = false;

    void Start() override { hookLog += name + ".start "; }
    void Update() override { hookLog += name + ".update "; }
    void LateUpdate() override { hookLog += name + ".lateUpdate "; }
    void OnDestroy() override { hookLog += name + ".destroy "; }
    bool UpdatesFirst() const override { return updatesFirst; }
};

Weak<Recorder> AddRecorder(const std::string& name, bool updatesFirst = false) {
    auto recorder = SceneObject::Create(name)->Add<Recorder>();
    recorder->name = name;
    recorder->updatesFirst = updatesFirst;
    return recorder;
}

TEST(FrameLoop, ReportsAPauseAfterTheComputerWasSuspended) {
    struct PauseRecorder : Component {
        std::string log;
        void OnPause(bool paused) override { log += paused ? "pause " : "resume "; }
        void Update() override { log += "frame "; }
    };
    auto recorder = SceneObject::Create("object")->Add<PauseRecorder>();
    Clock::UseManualTime(0);
    // Only a long gap between two frames counts as a suspension: 5 s can be a slow frame.
    constexpr double night = 8 * 3600;
    for (double seconds : {1.0, 5.0, night, 1.0}) {
        Clock::Advance(seconds);
        FrameLoop::RunFrame();
    }
    EXPECT_EQ(recorder->log, "frame frame pause resume frame frame ");
}

TEST(FrameLoop, RunsThePhasesOfAFrameInOrder) {
    auto normal = AddRecorder("normal");
    AddRecorder("first", /*updatesFirst=*/true)->StartRoutine([] {
        hookLog += "routine ";
        return true;  // continue in the next frame
    });
    EXPECT_EQ(std::exchange(hookLog, ""), "routine ") << "the first step of the routine must run at once";
    MainThread::Post([] {
        hookLog += "outer task ";
        AddRecorder("added");
        MainThread::Post([] { hookLog += "inner task "; });
    });
    FrameLoop::RunFrame();
    auto firstFrame = std::exchange(hookLog, "");
    EXPECT_NE(firstFrame.find("outer task"), firstFrame.npos);
    EXPECT_LT(firstFrame.find("outer task"), firstFrame.find("[assets]"));
    EXPECT_LT(firstFrame.find("added.start"), firstFrame.find("[pointer]"))
        << "a posted task runs before the Start hooks, so its object must start in the same frame";
    EXPECT_EQ(firstFrame.find("inner task"), firstFrame.npos) << "must only run in the next frame";

    FrameLoop::RunFrame();  // runs the inner task
    hookLog.clear();
    Destroy(normal);
    FrameLoop::RunFrame();
    EXPECT_EQ(hookLog,
              "[events] [posted] [assets] [pointer] first.update normal.update added.update [tweens] "
              "routine first.lateUpdate normal.lateUpdate added.lateUpdate normal.destroy [layout] [draw] ");
}

TEST(FrameLoop, RunsOneStepOfARoutinePerFrame) {
    struct RoutineStarter : Component {
        int steps = 0;
        // StartRoutine runs the first step at once. The second step must wait for the next frame.
        void Update() override {
            if (steps == 0) StartRoutine([this] { return ++steps, true; });
        }
    };
    auto starter = SceneObject::Create("object")->Add<RoutineStarter>();
    for (int frame = 1; frame < 4; ++frame) {
        FrameLoop::RunFrame();
        EXPECT_EQ(starter->steps, frame);
    }
}

}  // namespace
