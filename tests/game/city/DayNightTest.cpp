// The lighting of the city map is a cycle with three periods of 4800 steps. Each is named after its first
// look. Within 1600 steps it fades to another look, which it then keeps:
//   period 0, "day", fades to dusk;
//   period 1, "dusk", fades to night;
//   period 2, "night", fades to day.
// The cycle advances by a step per tick, every 0.1 s. The local time only decides where it starts: at step 0
// at midnight, and a step later for each 6 s after it. So it starts with period 1 at 8:00, and 2 at 16:00.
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
constexpr int64_t secondsPerStep = 6;  // of local time, which decides where the cycle starts
constexpr int64_t fadeSteps = 1600;    // length of the fade at the beginning of a period

struct DayNight : testing::Test {
    Stage stage;
    std::array<Ref<Texture>, 3> lightmaps{MakeLightmap(), MakeLightmap(), MakeLightmap()};
    CityMaterials materials{{"wall", Make<Material>()}};
    Ref<BigWorldDayNightSystem> system;
    const Material& wall = *materials["wall"];

    int ticks = 0;  // Each raises OnReflashTime once.
    DayNight() {
        GameEvents::BigWorld_Event::OnReflashTime += Bind([this] { ++ticks; });
    }

    void StartAt(int64_t secondsSinceMidnight) {
        setenv("TZ", "UTC", 1);
        tzset();
        constexpr int64_t anyMidnight = 1'800'000'000 / 86400 * 86400;
        Clock::UseManualTime((anyMidnight + secondsSinceMidnight) * 1000);
        Lightmap::Set(lightmaps[0]);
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

// A local time at which the cycle starts, and the lighting one step later, after the first tick.
struct StartTime {
    const char* name;
    int64_t secondsSinceMidnight;
    int period;           // 0: day, 1: dusk, 2: night
    float fade;           // towards the look of the next period
    bool hasNightLights;  // only while the city fully looks like night
};
constexpr int64_t hour = 3600, endOfDuskFade = 8 * hour + fadeSteps * secondsPerStep;
constexpr float oneStep = 1.0f / fadeSteps;
struct DayNightAt : DayNight, testing::WithParamInterface<StartTime> {};
INSTANTIATE_TEST_SUITE_P(
    , DayNightAt,
    testing::Values(StartTime{"StartOfDay", 0, 0, oneStep, false}, StartTime{"Day", 6 * hour, 0, 1, false},
                    StartTime{"LastStepOfFade", endOfDuskFade - 2 * secondsPerStep, 1, 1 - oneStep, false},
                    StartTime{"EndOfFade", endOfDuskFade - secondsPerStep, 1, 1, true},
                    StartTime{"Dusk", 12 * hour, 1, 1, true},
                    StartTime{"StartOfNight", 16 * hour, 2, oneStep, false},
                    StartTime{"WrapsToStartOfDay", 24 * hour - secondsPerStep, 0, 0, false}),
    [](auto& info) { return info.param.name; });
TEST_P(DayNightAt, SetsTheLightingByTheClock) {
    auto nightLights = SceneObject::Create("night");
    nightLights->SetTag("sceneYeWan");
    StartAt(GetParam().secondsSinceMidnight);
    RunTicks(1);
    int period = GetParam().period;
    // Materials fade from the lightmap to their texture "_NightTex". "_lerp" tells how far.
    EXPECT_EQ(Lightmap::Get(), lightmaps[period]);
    EXPECT_EQ(wall.GetTexture("_NightTex"), lightmaps[(period + 1) % 3]);
    EXPECT_NEAR(wall.Float("_lerp"), GetParam().fade, 0.0001f);
    EXPECT_EQ(nightLights->IsActive(), GetParam().hasNightLights);
}

// BigWorldDayNightParticle tints an effect by the period. The periods take its colours in turn.
TEST_F(DayNight, SetsTheColoursOfActiveEffects) {
    auto prefab = SceneObject::CreateTemplate("effect", true);
    auto material = Make<Material>();
    prefab->Add<MeshRenderer>()->SetSharedMaterial(material);
    Colour red{1, 0, 0, 1}, blue{0, 0, 1, 1};
    prefab->Add<BigWorldDayNightParticle>()->m_color = {red, blue};
    auto effect = Instantiate(*prefab);
    StartAt(8 * hour - secondsPerStep);
    RunTicks(1);  // to the start of period 1; the periods are red, blue and red
    EXPECT_EQ(material->Vector("_TintColor"), Vec4(0, 0, 1, 1)) << "blue";
    EXPECT_EQ(material->Vector("_NextColor"), Vec4(1, 0, 0, 1)) << "red";
    effect->SetActive(false);
    RunTicks(5);
    EXPECT_NEAR(material->Float("_lerp"), 0, 0.0001f) << "must keep its value while the effect is inactive";
}

TEST_F(DayNight, EachNewSystemStartsByTheClock) {
    for (int i = 0; i < 2; ++i) {
        StartAt(12 * hour);
        RunTicks(1);
        EXPECT_EQ(Lightmap::Get(), lightmaps[1]) << "dusk";
        system->OnDestory();
        stage.WaitSeconds(300);  // The cycle would reach night if it went on.
    }
}

TEST_F(DayNight, KeepsTheOldLightmapIfAPeriodHasNone) {
    lightmaps[1] = nullptr;
    StartAt(8 * hour);
    RunTicks(2);
    EXPECT_EQ(Lightmap::Get(), lightmaps[0]);
    EXPECT_GT(wall.Float("_lerp"), 0) << "materials must still be updated";
    system->OnDestory();
    EXPECT_FALSE(Lightmap::Get());
    EXPECT_EQ(stage.assetsInUse, 1) << "all must be released but the missing one, which counts, too";
}

}  // namespace
