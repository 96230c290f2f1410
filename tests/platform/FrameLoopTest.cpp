#include "platform/FrameLoop.h"

#include <gtest/gtest.h>

#include "platform/Clock.h"
#include "platform/SceneObject.h"
#include "platform/system/Workers.h"

using namespace Platform;

namespace {

std::string hookLog;

constexpr const char* phaseNames[] = {"[events] ", "[posted] ", "[transfers] ", "[pointer] ",
                                      "[tweens] ", "[layout] ", "[draw] "};
template <FramePhase phase>
void Write() {
    hookLog += phaseNames[static_cast<size_t>(phase)];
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
        hookLog += "first post ";
        AddRecorder("added");
        MainThread::Post([] { hookLog += "second post "; });
    });
    FrameLoop::RunFrame();
    auto firstFrame = std::exchange(hookLog, "");
    EXPECT_NE(firstFrame.find("first post"), firstFrame.npos);
    EXPECT_LT(firstFrame.find("first post"), firstFrame.find("[transfers]"));
    EXPECT_LT(firstFrame.find("added.start"), firstFrame.find("[pointer]"))
        << "added before the Start hooks run, so it starts in this frame";
    EXPECT_EQ(firstFrame.find("second post"), firstFrame.npos) << "it runs in the next frame";

    FrameLoop::RunFrame();
    hookLog.clear();
    Destroy(normal);
    FrameLoop::RunFrame();
    EXPECT_EQ(hookLog,
              "[events] [posted] [transfers] [pointer] first.update normal.update added.update [tweens] "
              "routine first.late normal.late added.late normal.destroy [layout] [draw] ");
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
