// The lighting of the city map.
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

Ref<Texture> Light() { return Make<Texture>(Pixels{1, 1, {0, 0, 0, 255}}); }

struct DayNight : testing::Test {
    Stage stage;
    std::array<Ref<Texture>, 3> lights{Light(), Light(), Light()};
    CityMaterials materials{{"wall", Make<Material>()}};
    Ref<BigWorldDayNightSystem> system;
    const Material& wall = *materials["wall"];

    int ticks = 0;
    DayNight() {
        GameEvents::BigWorld_Event::OnReflashTime += Bind(nullptr, [this] { ++ticks; });
    }

    // time: in seconds since local midnight
    void Begin(int64_t time) {
        setenv("TZ", "UTC", 1);
        tzset();
        Clock::UseManualTime((1'800'000'000 / 86400 * 86400 + time) * 1000);
        Lightmap::Set(lights[0]);
        stage.Serve("Lightmap-0_comp_light_dusk.exr", lights[1]);
        stage.Serve("Lightmap-0_comp_light_night.exr", lights[2]);
        system = Make<BigWorldDayNightSystem>(materials);
        system->LoadLightTex({});
        stage.Run(0.05f);
    }
    void Ticks(int count) {
        EXPECT_TRUE(stage.Until([&, last = ticks + count] { return ticks >= last; }));
    }
};

struct Hour {
    const char* name;
    int64_t time;
    int light;  // index of the lightmap
    float share;
    bool hasNightLights;
};
struct DayNightAt : DayNight, testing::WithParamInterface<Hour> {};
INSTANTIATE_TEST_SUITE_P(
    , DayNightAt,
    testing::Values(Hour{"Midnight", 0, 0, 1 / 1600.0f, false}, Hour{"Morning", 6 * 3600, 0, 1, false},
                    Hour{"TheFirstLamps", 8 * 3600 + 1600 * 6 - 6, 1, 1, true},
                    Hour{"JustBefore", 8 * 3600 + 1600 * 6 - 12, 1, 1599 / 1600.0f, false},
                    Hour{"Noon", 12 * 3600, 1, 1, true}, Hour{"Afternoon", 16 * 3600, 2, 1 / 1600.0f, false},
                    Hour{"TheLastSecond", 86394, 0, 0, false}),
    [](auto& info) { return info.param.name; });
TEST_P(DayNightAt, SetsTheLightingByTheClock) {
    auto lamps = SceneObject::Create("night");
    lamps->SetTag("sceneYeWan");
    Begin(GetParam().time);
    Ticks(1);
    int light = GetParam().light;
    EXPECT_EQ(Lightmap::Get(), lights[light]);
    EXPECT_EQ(wall.GetTexture("_NightTex"), lights[(light + 1) % 3]);
    EXPECT_NEAR(wall.Float("_lerp"), GetParam().share, 0.0001f);
    EXPECT_EQ(lamps->IsActive(), GetParam().hasNightLights);
}

TEST_F(DayNight, SetsTheColoursOfEffects) {
    auto shine = SceneObject::CreateTemplate("shine", true);
    auto material = Make<Material>();
    shine->Add<MeshRenderer>()->SetSharedMaterial(material);
    Colour red{1, 0, 0, 1}, blue{0, 0, 1, 1};
    shine->Add<BigWorldDayNightParticle>()->m_color = {red, blue};
    auto shown = Instantiate(*shine);
    Begin(8 * 3600 - 6);
    Ticks(1);
    EXPECT_EQ(material->Vector("_TintColor"), Vec4(0, 0, 1, 1));
    EXPECT_EQ(material->Vector("_NextColor"), Vec4(1, 0, 0, 1));
    shown->SetActive(false);
    Ticks(5);
    EXPECT_NEAR(material->Float("_lerp"), 0, 0.0001f);
}

TEST_F(DayNight, StartsAtTheTimeOfTheClockEachTime) {
    for (int visit = 0; visit < 2; ++visit) {
        Begin(12 * 3600);
        Ticks(1);
        EXPECT_EQ(Lightmap::Get(), lights[1]);
        system->OnDestory();
        stage.Run(300);
    }
}

TEST_F(DayNight, SkipsAMissingLightmap) {
    lights[1] = nullptr;
    Begin(8 * 3600);
    Ticks(2);
    EXPECT_EQ(Lightmap::Get(), lights[0]);
    EXPECT_GT(wall.Float("_lerp"), 0);
    system->OnDestory();
    EXPECT_FALSE(Lightmap::Get());
    EXPECT_EQ(stage.uses, 1) << "the loaded lightmap is released";
}

}  // namespace
