#include "platform/FrameLoop.h"

#include <gtest/gtest.h>

#include "platform/Clock.h"
#include "platform/SceneObject.h"
#include "platform/system/Workers.h"

using namespace Platform;

namespace {

std::string diary;

template <FramePhase phase>
void Write() {
    diary += std::to_string(static_cast<int>(phase)) + " ";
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

    void Start() override { diary += name + ".start "; }
    void Update() override { diary += name + ".update "; }
    void LateUpdate() override { diary += name + ".late "; }
    void OnDestroy() override { diary += name + ".destroy "; }
    bool TicksFirst() const override { return first; }
};

Weak<Worker> Hire(const std::string& name, bool first = false) {
    auto worker = SceneObject::Create(name)->Add<Worker>();
    worker->name = name;
    worker->first = first;
    return worker;
}

// After a long time without frames: the computer was suspended, or the process was stopped.
TEST(FrameLoop, TellsOfAPauseInWhichNothingRan) {
    struct Ear : Component {
        std::string heard;
        void OnPause(bool paused) override { heard += paused ? "pause " : "go on "; }
        void Update() override { heard += "frame "; }
    };
    auto ear = SceneObject::Create("ear")->Add<Ear>();
    Clock::TurnByHand(0);
    for (double seconds : {1.0, 5.0, 8 * 3600.0, 1.0}) {
        Clock::Advance(seconds);
        FrameLoop::RunFrame();
    }
    EXPECT_EQ(ear->heard, "frame frame pause go on frame frame ");
}

TEST(FrameLoop, EachThingHasItsPlaceInTheFrame) {
    auto clerk = Hire("clerk");
    Hire("chief", true)->StartRoutine([] {
        diary += "routine ";
        return true;
    });
    EXPECT_EQ(std::exchange(diary, ""), "routine ");
    MainThread::Post([] {
        diary += "posted ";
        Hire("guest");
        MainThread::Post([] { diary += "posted later "; });
    });
    FrameLoop::RunFrame();
    auto first = std::exchange(diary, "");
    EXPECT_NE(first.find("posted "), first.npos);
    EXPECT_LT(first.find("posted "), first.find("2 "));
    EXPECT_LT(first.find("guest.start"), first.find("3 ")) << "made early, it starts in this very frame";
    EXPECT_EQ(first.find("later"), first.npos);

    FrameLoop::RunFrame();
    diary.clear();
    Destroy(clerk);
    FrameLoop::RunFrame();
    EXPECT_EQ(diary,
              "0 1 2 3 chief.update clerk.update guest.update 4 routine "
              "chief.late clerk.late guest.late clerk.destroy 5 6 ");
}

TEST(FrameLoop, ARoutineTakesOneStepAFrame) {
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
