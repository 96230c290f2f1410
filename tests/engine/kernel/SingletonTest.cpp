#include "engine/kernel/Singleton.h"

#include <gtest/gtest.h>

using namespace Platform;
using namespace EngineCore;

namespace Attic {

struct Ledger : Singleton<Ledger> {};

struct Janitor : MonoSingleton<Janitor> {
    void Init() override { ++inits; }
    int inits = 0;
};
struct Gardener : MonoSingleton<Gardener> {
    void Init() override { ADD_FAILURE() << "must not be created: there is one in the scene"; }
};

TEST(Singleton, CreatesANewInstanceAfterDestroy) {
    Weak<Ledger> first = &Ledger::Instance();
    EXPECT_EQ(first, &Ledger::Instance());
    Ledger::Destroy();
    EXPECT_FALSE(first);
}

TEST(MonoSingleton, IsFoundInTheSceneOrElseCreated) {
    auto janitor = Janitor::instance();
    EXPECT_EQ(janitor->inits, 1);
    EXPECT_EQ(Janitor::instance(), janitor);
    EXPECT_TRUE(Scenes::FindObject("Singleton of Attic.Janitor"));

    auto gardener = SceneObject::Create("garden")->Add<Gardener>();
    SceneObject::Create("shed")->Add<Gardener>();
    EXPECT_EQ(Gardener::instance(), gardener);
}

}  // namespace Attic
