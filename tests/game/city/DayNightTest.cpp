// The lighting of the city map is a cycle with three periods of 4800 steps. Each period fades from one look
// to the next in its first 1600 steps, and then keeps the new look:
//   period 0 fades from day to dusk;
//   period 1 fades from dusk to night;
//   period 2 fades from night to day.
// The cycle advances by a step per tick, every 0.1 s. The local time only decides with which step it starts.
#include <gtest/gtest.h>

#include <ctime>

#include "events/game/BigWorldEvents.h"
#include "game/city/BigWorldDayNightSystem.h"
#include "platform/Clock.h"
#include "platform/render/Lightmap.h"
#include "support/ErrorLines.h"
#include "support/Stage.h"

using namespace QuarinGame;
using namespace Platform;

namespace {

Ref<Texture> MakeLightmap() { return Make<Texture>(Pixels{1, 1, {0, 0, 0, 255}}); }
constexpr int64_t periodSteps = 4800, fadeSteps = 1600;
constexpr int64_t fullDusk = 3600, fullNight = 7200;  // steps in the middle of these looks

struct DayNight : testing::Test {
    Stage stage;
    // Of day, dusk and night.
    std::array<Ref<Texture>, 3> lightmaps{MakeLightmap(), MakeLightmap(), MakeLightmap()};
    CityMaterials materials{{"wall", Make<Material>()}};
    Ref<BigWorldDayNightSystem> system;
    const Material& wall = *materials["wall"];

    int ticks = 0;  // Each raises OnReflashTime once.
    DayNight() {
        GameEvents::BigWorld_Event::OnReflashTime += Bind([this] { ++ticks; });
    }

    // Sets the local time at which the cycle starts with this step: midnight for 0, noon for 7200.
    void StartAtStep(int64_t step) {
        setenv("TZ", "UTC", 1);
        tzset();
        constexpr int64_t anyMidnight = 1'800'000'000 / 86400 * 86400, secondsPerStep = 6;
        Clock::UseManualTime((anyMidnight + step * secondsPerStep) * 1000);
        Lightmap::Set(lightmaps[0]);  // The scene already has this one. The system loads the others.
        stage.AddAsset("Lightmap-0_comp_light_dusk.exr", lightmaps[1]);
        stage.AddAsset("Lightmap-0_comp_light_night.exr", lightmaps[2]);
        system = Make<BigWorldDayNightSystem>(materials);
        system->LoadLightTex(/*loadOver=*/{});
        stage.WaitSeconds(0.05f);  // Loads the lightmaps. The first tick comes later.
    }
    void RunTicks(int count) {
        EXPECT_TRUE(stage.Until([&, last = ticks + count] { return ticks >= last; }));
    }
};

// The step at which the cycle starts, and the lighting one step later, after the first tick.
struct StartCase {
    const char* name;  // describes the lighting
    int64_t step;
    int period;
    float fade;           // from 0 to 1, towards the next look
    bool hasNightLights;  // only while the city fully looks like night
};
constexpr int64_t startOfFullNight = periodSteps + fadeSteps;
constexpr float oneStep = 1.0f / fadeSteps;
struct DayNightAt : DayNight, testing::WithParamInterface<StartCase> {};
constexpr StartCase startCases[]{
    {"FirstStepFromDayToDusk", 0, 0, oneStep, false},
    {"FullDusk", fullDusk, 0, 1, false},
    {"LastStepFromDuskToNight", startOfFullNight - 2, 1, 1 - oneStep, false},
    {"StartOfFullNight", startOfFullNight - 1, 1, 1, true},
    {"FullNight", fullNight, 1, 1, true},
    {"FirstStepFromNightToDay", 2 * periodSteps, 2, oneStep, false},
    {"WrapsToDay", 3 * periodSteps - 1, 0, 0, false},
};
INSTANTIATE_TEST_SUITE_P(, DayNightAt, testing::ValuesIn(startCases),
                         [](auto& info) { return info.param.name; });
TEST_P(DayNightAt, SetsTheLightingByTheClock) {
    auto nightLights = SceneObject::Create("night");
    nightLights->SetTag("sceneYeWan");  // The system finds the lights by this tag.
    StartAtStep(GetParam().step);
    RunTicks(1);
    int period = GetParam().period;
    // Materials fade from the lightmap to their texture "_NightTex". "_lerp" tells how far.
    EXPECT_EQ(Lightmap::Get(), lightmaps[period]);
    EXPECT_EQ(wall.GetTexture("_NightTex"), lightmaps[(period + 1) % 3]);
    EXPECT_NEAR(wall.Float("_lerp"), GetParam().fade, 0.0001f);
    EXPECT_EQ(nightLights->IsActive(), GetParam().hasNightLights);
}

// BigWorldDayNightParticle tints an effect by the look of the city. The looks take its colours in turn.
TEST_F(DayNight, SetsTheColoursOfActiveEffects) {
    auto prefab = SceneObject::CreateTemplate("effect", true);
    auto material = Make<Material>();
    prefab->Add<MeshRenderer>()->SetSharedMaterial(material);
    Colour red{1, 0, 0, 1}, blue{0, 0, 1, 1};
    prefab->Add<BigWorldDayNightParticle>()->m_color = {red, blue};
    auto effect = Instantiate(*prefab);
    StartAtStep(periodSteps - 1);
    RunTicks(1);  // to the start of period 1, which fades from dusk (blue) to night (red)
    EXPECT_EQ(material->Vector("_TintColor"), Vec4(0, 0, 1, 1)) << "blue";
    EXPECT_EQ(material->Vector("_NextColor"), Vec4(1, 0, 0, 1)) << "red";
    effect->SetActive(false);
    RunTicks(5);
    EXPECT_NEAR(material->Float("_lerp"), 0, 0.0001f) << "must keep its value while the effect is inactive";
}

TEST_F(DayNight, EachNewSystemStartsByTheClock) {
    for (int i = 0; i < 2; ++i) {
        StartAtStep(fullNight);
        RunTicks(1);
        EXPECT_EQ(Lightmap::Get(), lightmaps[1]) << "must be in period 1";
        system->OnDestory();
        stage.WaitSeconds(300);  // The cycle would reach period 2 if it went on.
    }
}

TEST_F(DayNight, KeepsTheOldLightmapIfAPeriodHasNone) {
    lightmaps[1] = nullptr;
    StartAtStep(periodSteps);  // Period 1 needs the missing lightmap.
    RunTicks(2);
    EXPECT_EQ(Lightmap::Get(), lightmaps[0]);
    EXPECT_GT(wall.Float("_lerp"), 0) << "materials must still be updated";
    system->OnDestory();
    EXPECT_FALSE(Lightmap::Get());
    // The stage has counted both requests, but the missing lightmap can't be released.
    EXPECT_EQ(stage.assetsInUse, 1) << "the lightmap of night must be released";
}

}  // namespace
