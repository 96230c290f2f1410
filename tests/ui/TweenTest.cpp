#include <gtest/gtest.h>

#include "platform/render/ParticleSystem.h"
#include "support/ErrorLines.h"
#include "support/Stage.h"
#include "ui/toolkit/Tweens.h"

using namespace Platform;
using namespace KXGUI;

namespace {

// Tweens are components that animate a value of their object, such as its scale, and then call callbacks.
class TweenTest : public testing::Test {
protected:
    Stage stage;
    Ref<SceneObject> box = SceneObject::CreateRect("box");

    float Scale() { return box->GetTransform()->LocalScale().x; }
    // Adds a tween that changes the scale from 0 to 1, the default of `to`. It doesn't run yet.
    Weak<TweenScale> AddGrowTween(UITweener::Style style, float duration, float delay = 0) {
        auto tween = box->Add<TweenScale>();
        tween->SetEnabled(false);
        tween->style = style;
        tween->from = Vec3(0);
        tween->duration = duration;
        tween->delay = delay;
        return tween;
    }
};

TEST_F(TweenTest, EasingsGoFromZeroToOne) {
    constexpr auto invalidType = static_cast<EaseType>(40);
    struct Case {
        EaseType type;
        float atQuarter;  // eased value of 0.25
    };
    for (auto& [type, atQuarter] : {
             Case{EaseType::linear, 0.25f},
             {EaseType::easeInQuad, 0.0625f},
             {EaseType::easeOutQuad, 0.4375f},
             {EaseType::easeInOutQuad, 0.125f},
             {EaseType::easeOutCubic, 0.578125f},
             {EaseType::easeInSine, 0.07612f},
             {EaseType::easeInBack, -0.06414f},
             {EaseType::easeOutBounce, 0.47266f},
             {EaseType::easeInOutElastic, -0.00781f},
             {EaseType::punch, 0.25f},  // linear, despite its name
             {invalidType, 0.25f},      // also linear
         })
        EXPECT_NEAR(EaseManager::EasingFromType(type, 0.25f), atQuarter, 1e-4) << static_cast<int>(type);
    for (int type = 0; type <= static_cast<int>(EaseType::punch); ++type) {
        EXPECT_NEAR(EaseManager::EasingFromType(static_cast<EaseType>(type), 0), 0, 1e-3) << type;
        EXPECT_NEAR(EaseManager::EasingFromType(static_cast<EaseType>(type), 1), 1, 1e-3) << type;
    }
}

TEST_F(TweenTest, AppliesDelayAndDurationAndCallsBackOnceAtTheEnd) {
    int ends = 0;
    // A window plays its tweens of the style OnShow when it is shown. Here, the test plays the tween.
    auto tween = AddGrowTween(UITweener::Style::OnShow, /*duration=*/1, /*delay=*/0.5f);
    auto count = Bind([&] { ++ends; });
    tween->AddOnFinished(count);
    tween->AddOnFinished(count);  // the same callback again: no effect
    tween->ResetAndPlayForward();
    stage.WaitSeconds(0.45f);
    EXPECT_EQ(Scale(), 0);
    stage.WaitSeconds(0.5f);
    EXPECT_NEAR(Scale(), 0.5f, 0.1f);
    stage.WaitSeconds(0.7f);
    EXPECT_EQ(Scale(), 1);
    EXPECT_FALSE(tween->IsEnabled());
    stage.WaitSeconds(1);
    EXPECT_EQ(ends, 1);
    tween->ResetAndPlayForward();
    stage.WaitSeconds(2);
    EXPECT_EQ(ends, 2);
}

TEST_F(TweenTest, PingPongAndLoopContinue) {
    struct Case {
        UITweener::Style style;
        float seconds, scale;  // the scale after this time
    };
    for (auto& [style, seconds, scale] : {Case{UITweener::Style::PingPong, 1.3f, 0.7f},
                                          {UITweener::Style::PingPong, 2.2f, 0.2f},
                                          {UITweener::Style::Loop, 1.15f, 0.15f}}) {
        auto tween = AddGrowTween(style, /*duration=*/1);
        tween->ResetAndPlayForward();
        stage.WaitSeconds(seconds);
        EXPECT_NEAR(Scale(), scale, 0.05f);
        tween->SetEnabled(false);
    }
}

TEST_F(TweenTest, BeginStartsFromTheCurrentValue) {
    box->GetTransform()->SetLocalScale(Vec3(3));
    auto tween = TweenScale::Begin(box, /*duration=*/1, /*to=*/Vec3(5));
    stage.WaitSeconds(0.5f);
    EXPECT_NEAR(Scale(), 4, 0.2f);
    // With a duration of 0, the tween ends at once.
    EXPECT_EQ(TweenScale::Begin(box, /*duration=*/0, /*to=*/Vec3(7)), tween)
        << "must reuse the existing tween";
    EXPECT_EQ(Scale(), 7);
    EXPECT_FALSE(tween->IsEnabled());
}

TEST_F(TweenTest, BeginOnlyUsesTweensOfGroup0) {
    auto ofGroup1 = box->Add<TweenScale>();
    ofGroup1->tweenGroup = 1;
    auto added = TweenScale::Begin(box, /*duration=*/1, /*to=*/Vec3(5));
    EXPECT_NE(added, ofGroup1);
    EXPECT_EQ(TweenScale::Begin(box, /*duration=*/1, /*to=*/Vec3(7), ofGroup1), added);
}

TEST_F(TweenTest, CallbacksCanThrowAndRemoveOtherCallbacks) {
    std::string calls;
    SafeAction<> third = Bind([&] { calls += "3"; });
    auto tween = AddGrowTween(UITweener::Style::Once, 0.1f);
    tween->AddOnFinished(Bind([] { throw std::runtime_error("first callback"); }),
                         /*oneShot=*/true);
    tween->AddOnFinished(Bind([&, tween] {
        calls += "2";
        tween->RemoveOnFinished(third);
    }));
    tween->AddOnFinished(third);
    ExpectErrorLine("first callback");
    for (int i = 0; i < 2; ++i) {
        tween->ResetAndPlayForward();
        stage.WaitSeconds(0.3f);
    }
    EXPECT_EQ(calls, "22") << "the second callback must run each time, and the third never";
}

// A callback of one tween can make another tween reach its end. The callbacks of that other tween are then
// called only if SetEndAndStop() was used.
TEST_F(TweenTest, TweensCanEndWithinACallbackOfAnother) {
    std::string calls;
    auto outer = AddGrowTween(UITweener::Style::Once, 0.1f),
         stopped = AddGrowTween(UITweener::Style::Once, 0.1f),
         instant = AddGrowTween(UITweener::Style::Once, /*duration=*/0);
    stopped->AddOnFinished(Bind([&, stopped] {
        calls += "stopped ";
        stopped->SetEndAndStop();  // must not call this callback again
    }));
    instant->AddOnFinished(Bind([&] { calls += "instant "; }));
    outer->AddOnFinished(Bind([&, stopped, instant] {
        calls += "outer ";
        instant->ResetAndPlayForward();  // reaches its end at once, but must not call its callback
        stopped->SetEndAndStop();        // must call its callback
    }));
    outer->ResetAndPlayForward();
    stage.WaitSeconds(0.3f);
    EXPECT_EQ(calls, "outer stopped ");
    instant->ResetAndPlayForward();
    EXPECT_EQ(calls, "outer stopped instant ")
        << "outside callbacks of other tweens, `instant` must call its callback";
}

TEST_F(TweenTest, ReversesFromItsCurrentValue) {
    auto tween = AddGrowTween(UITweener::Style::Once, /*duration=*/1);
    box->GetTransform()->SetLocalScale(Vec3(2));
    tween->SetStartToCurrentValue();
    box->GetTransform()->SetLocalScale(Vec3(6));
    tween->SetEndToCurrentValue();
    tween->SetTweenFactor(0.5f);  // halfway, so at a scale of 4
    tween->PlayReverse();
    stage.WaitSeconds(0.25f);
    EXPECT_NEAR(Scale(), 3, 0.2f);
    stage.WaitSeconds(0.5f);
    EXPECT_EQ(Scale(), 2);
    EXPECT_EQ(tween->TweenFactor(), 0);
    EXPECT_FALSE(tween->IsEnabled());
}

TEST_F(TweenTest, NumbersAreRoundedAndHaveNoTrailingZeros) {
    auto text = box->Add<Text>();
    auto tween = box->Add<TweenText>();
    // Halves are rounded to the even digit.
    for (auto [digits, value, shown] : {std::tuple{0, 2.5f, "2"},
                                        {1, 2.25f, "2.2"},
                                        {2, 1.5f, "1.5"},
                                        {2, 3.0f, "3"},
                                        {0, 2e7f, "20000000"},
                                        {1, -0.01f, "0"}}) {
        tween->digits = digits;
        tween->SetCurrentValue(value);
        EXPECT_EQ(text->GetText(), shown);
    }
}

TEST_F(TweenTest, TweensChangeTheirValueGradually) {
    auto group = box->Add<CanvasGroup>();
    auto image = box->Add<Image>();
    auto text = box->Add<Text>();
    auto bar = box->Add<Slider>();
    auto rect = box->GetRect();
    constexpr float duration = 1;
    auto playFirstHalf = [&](auto tween) {
        tween->ResetToBeginning();
        stage.WaitSeconds(duration / 2);
        tween->SetEnabled(false);
    };
    playFirstHalf(TweenAlpha::Begin(box, duration, /*to=*/0));
    EXPECT_NEAR(group->Alpha(), 0.5f, 0.05f);
    playFirstHalf(TweenColor::Begin(box, duration, Colour{0, 1, 1, 1}));
    EXPECT_NEAR(image->GetColour().r, 0.5f, 0.05f);
    playFirstHalf(TweenPosition::Begin(box, duration, Vec3(100, 0, 0)));
    EXPECT_NEAR(rect->AnchoredPosition().x, 50, 5);
    playFirstHalf(CustomTweenRotation::Begin(box, duration, Vec3(0, 0, 350)));
    EXPECT_NEAR(rect->LocalEuler().z, 355, 1) << "must be half the shortest way, which is -10 degrees";
    playFirstHalf(TweenRotation::Begin(box, duration, /*delay=*/0, /*from=*/Vec3(0), /*to=*/Vec3(0, 0, 720)));
    EXPECT_NEAR(std::fmod(rect->LocalEuler().z + 180, 360), 180, 40)
        << "must be near 0 degrees, after one of two full turns";
    playFirstHalf(TweenProgressBarValue::Begin(box, duration, /*from=*/0.2f, /*to=*/0.6f));
    EXPECT_NEAR(bar->GetValue(), 0.4f, 0.05f);
    playFirstHalf(TweenText::Begin(box, duration, /*delay=*/0, /*from=*/0, /*to=*/3));
    EXPECT_TRUE(text->GetText() == "1" || text->GetText() == "2") << text->GetText();
    playFirstHalf(TweenWidth::Begin(box, duration, /*delay=*/0, /*from=*/100, /*to=*/300));
    EXPECT_NEAR(rect->Size().x, 200, 10);
    playFirstHalf(TweenFillAmount::Begin(box, duration, /*to=*/0));
    EXPECT_NEAR(image->GetFillAmount(), 0.5f, 0.05f);
}

TEST_F(TweenTest, TweenColorChangesSpritesAndParticlesWithoutAMaterial) {
    const Colour red{1, 0, 0, 1};
    auto sprite = SceneObject::Create("sprite")->Add<SpriteRenderer>();
    TweenColor::Begin(sprite->Owner(), /*duration=*/0, red);
    EXPECT_EQ(sprite->GetColour(), red);
    auto sparks = SceneObject::Create("sparks")->Add<ParticleSystem>();
    TweenColor::Begin(sparks->Owner(), /*duration=*/0, red);
    EXPECT_EQ(sparks->startColour, red);
}

TEST_F(TweenTest, AnglesStayInRangeIfTheEasingGoesBeyondTheEnd) {
    auto scale = TweenScale::Begin(box, /*duration=*/1, Vec3(2));
    auto angle = TweenRotation::Begin(box, /*duration=*/1, Vec3(0, 0, 90));
    scale->easeType = angle->easeType = EaseType::easeOutBack;
    stage.WaitSeconds(0.6f);
    EXPECT_GT(Scale(), 2.05f) << "scales may go beyond the end";
    EXPECT_NEAR(box->GetRect()->LocalEuler().z, 90, 0.01f);
}

TEST_F(TweenTest, SlidersCanFillSeveralTimes) {
    auto bar = box->Add<Slider>();
    auto tween = box->Add<TweenSlider>();
    // A value of 1.25 fills the slider once, and then a quarter of it. With NeedCarry, a value of exactly 1
    // is shown as 0.
    for (auto [needCarry, value, shown] :
         {std::tuple{true, 1.0f, 0.0f}, {false, 1.0f, 1.0f}, {false, 1.25f, 0.25f}}) {
        tween->NeedCarry = needCarry;
        tween->SetCurrentValue(value);
        EXPECT_FLOAT_EQ(bar->GetValue(), shown);
    }
}

}  // namespace
