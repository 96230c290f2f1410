#include "platform/ValueTween.h"

#include <gtest/gtest.h>

#include "platform/Clock.h"
#include "platform/FrameLoop.h"
#include "platform/SceneObject.h"
#include "platform/pointer/Controls.h"

using namespace Platform;

namespace {
class ValueTweenTest : public testing::Test {
protected:
    ValueTweenTest() {
        Clock::UseManualTime(0);
        FrameLoop::RunFrame();  // so that the next frame counts only the time from here on
    }
    // Runs one frame that takes this time.
    void Advance(double seconds) {
        Clock::Advance(seconds);
        FrameLoop::RunFrame();
    }
    Ref<SceneObject> object = SceneObject::CreateRect("icon");
    RectTransform* rect = object->GetRect().Get();
    int completedCount = 0;
    Callback<void()> countCompletion = Bind([this] { ++completedCount; });
};
}  // namespace

TEST_F(ValueTweenTest, StepsAndCompletesInSequence) {
    auto move = ValueTween::MoveAnchored(rect, {100, 0}, 1).SetEase(Ease::Linear).OnComplete(countCompletion);
    move.Then(ValueTween::MoveAnchored(rect, {100, 50}, 1).SetEase(Ease::Linear)).OnComplete(countCompletion);
    Advance(0.5);
    EXPECT_TRUE(Near(rect->AnchoredPosition(), Vec2(50, 0)));
    Advance(0.75);
    EXPECT_EQ(completedCount, 1);
    EXPECT_TRUE(Near(rect->AnchoredPosition(), Vec2(100, 12.5f)))
        << "the next tween must start with the 0.25 s that the first one left over";
    Advance(0.75);
    EXPECT_EQ(completedCount, 2);
    EXPECT_FALSE(move.IsRunning());
}

TEST_F(ValueTweenTest, DoesntCompleteIfItIsKilledOrItsTargetIsDestroyed) {
    ValueTween tween;
    std::vector<float> steps;
    tween = ValueTween::Number(/*from=*/0, /*to=*/10, /*seconds=*/1, Bind([&](float value) {
                                   steps.push_back(value);
                                   if (value > 5) tween.Kill();
                               }))
                .SetEase(Ease::Linear)
                .OnComplete(countCompletion);
    ValueTween::Scale(rect, Vec3(2), 1).OnComplete(countCompletion);
    Advance(0.4);
    DestroyNow(object);
    for (int frame = 0; frame < 5; ++frame) Advance(0.2);
    EXPECT_EQ(steps, (std::vector<float>{4, 6})) << "no steps may follow after Kill()";
    EXPECT_EQ(completedCount, 0) << "neither the killed tween nor that of the destroyed object may complete";
}

TEST_F(ValueTweenTest, AZeroDurationStillStepsAndCompletes) {
    float last = 0;
    ValueTween::Number(/*from=*/0, /*to=*/7, /*seconds=*/0, Bind([&](float value) { last = value; }))
        .OnComplete(countCompletion);
    Advance(0);
    EXPECT_EQ(last, 7);
    EXPECT_EQ(completedCount, 1);
}

TEST_F(ValueTweenTest, JumpsAlongAParabola) {
    ValueTween::Jump(rect, {40, 0}, /*height=*/30, /*seconds=*/1).SetEase(Ease::Linear);
    Advance(0.5);
    EXPECT_TRUE(Near(rect->AnchoredPosition(), Vec2(20, 30))) << "the jump must reach its height halfway";
}

TEST_F(ValueTweenTest, TurnsInTheShorterDirection) {
    object->GetTransform()->SetEuler({0, 350, 0});
    ValueTween::Turn(rect, Vec3(0, 30, 0), 1).SetEase(Ease::Linear);
    Advance(0.25);
    EXPECT_NEAR(std::remainder(rect->Euler().y, 360.0f), 0, 0.01f)
        << "after a quarter of the way from 350 over 360 to 30 degrees, it must be at 360";
}

TEST_F(ValueTweenTest, FollowsAPathOfUnevenlySpacedPointsAtConstantSpeed) {
    ValueTween::Path(rect, {Vec3(0), Vec3(30, 0, 0), Vec3(100, 0, 0)}, 1).SetEase(Ease::Linear);
    Advance(0.5);
    EXPECT_NEAR(rect->Position().x, 50, 0.5f);
    Advance(0.5);
    EXPECT_TRUE(Near(rect->Position(), Vec3(100, 0, 0)));
}

TEST_F(ValueTweenTest, SeveralTweensRunAtTheSameTime) {
    ValueTween::MoveLocalX(rect, /*to=*/7, /*seconds=*/1).SetEase(Ease::Linear);
    auto target = FromEuler({0, 90, 0});
    ValueTween::Turn(rect, target, 1).SetEase(Ease::Linear);
    rect->SetLocalPosition({3, 5, 0});  // the tween reads its start value in the next frame
    auto slider = SceneObject::CreateRect("bar")->Add<Slider>();
    ValueTween::Value(slider.Get(), /*to=*/1, /*seconds=*/1);
    Advance(0.5);
    EXPECT_TRUE(Near(rect->LocalPosition(), Vec3(5, 5, 0)));
    EXPECT_NEAR(slider->GetValue(), 0.75f, 1e-5f) << "QuadOut, the default, must reach 3/4 in half the time";
    Advance(0.5);
    EXPECT_GT(std::abs(glm::dot(rect->Rotation(), target)), 0.9999f);
}
