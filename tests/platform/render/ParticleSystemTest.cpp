#include "platform/render/ParticleSystem.h"

#include <gtest/gtest.h>

#include "platform/Clock.h"
#include "platform/FrameLoop.h"
#include "platform/SceneObject.h"

using namespace Platform;

namespace {
class ParticleSystemTest : public testing::Test {
protected:
    ParticleSystemTest() {
        Clock::UseManualTime(0);
        FrameLoop::RunFrame();  // the clock's first frame takes no time
        system->rate = 10;      // particles per second
        system->startLife = 1;  // seconds until a particle expires
        system->duration = 2;   // in seconds; then the system starts again, unless loop is false
    }
    // Runs ten frames, which take this time together.
    void Advance(float seconds) {
        for (int frame = 0; frame < 10; ++frame) {
            Clock::Advance(seconds / 10);
            FrameLoop::RunFrame();
        }
    }
    Weak<ParticleSystem> system = SceneObject::Create("effect")->Add<ParticleSystem>();
};
}  // namespace

TEST_F(ParticleSystemTest, PlaysWhileItsObjectIsActive) {
    Advance(0.5f);
    EXPECT_NEAR(system->Count(), 5, 1);
    Advance(5);
    EXPECT_NEAR(system->Count(), 10, 1) << "particles must expire after a second";
    system->Owner()->SetActive(false);
    EXPECT_EQ(system->Count(), 0) << "deactivating the object must remove the particles";
    system->Owner()->SetActive(true);
    Advance(0.5f);
    EXPECT_NEAR(system->Count(), 5, 1) << "activating the object must restart the system";
}

TEST_F(ParticleSystemTest, WithoutLoopItEndsAndBurstsAreLimited) {
    system->loop = false;
    system->bursts = {{.time = 0.5f, .count = 1000}};
    system->maxParticles = 50;
    Advance(1);
    EXPECT_EQ(system->Count(), 50) << "a burst must respect the limit";
    Advance(3);
    EXPECT_FALSE(system->IsPlaying());
    EXPECT_EQ(system->Count(), 0);
}

TEST_F(ParticleSystemTest, StopsFollowingTheClockAfterSimulate) {
    system->Simulate(0.5f);
    size_t count = system->Count();
    EXPECT_NEAR(count, 5, 1);
    Advance(0.3f);
    EXPECT_EQ(system->Count(), count) << "the clock must not emit particles after Simulate()";
    system->Simulate(0.3f, /*withChildren=*/true, /*restart=*/false);
    EXPECT_GT(system->Count(), count) << "must continue from the existing particles";
}
