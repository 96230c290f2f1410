#include "engine/kernel/Singleton.h"

#include <gtest/gtest.h>

using namespace Platform;
using namespace EngineCore;

namespace Example {

struct Manager : Singleton<Manager> {};

struct CreatedComponent : MonoSingleton<CreatedComponent> {
    void Init() override { ++inits; }
    int inits = 0;
};
struct SceneComponent : MonoSingleton<SceneComponent> {
    void Init() override { ADD_FAILURE() << "must not be created: there is one in the scene"; }
};

TEST(Singleton, CreatesANewInstanceAfterDestroy) {
    Weak<Manager> first = &Manager::Instance();
    EXPECT_EQ(first, &Manager::Instance());
    Manager::Destroy();
    EXPECT_FALSE(first);
}

TEST(MonoSingleton, IsFoundInTheSceneOrElseCreated) {
    auto created = CreatedComponent::instance();
    EXPECT_EQ(created->inits, 1);
    EXPECT_EQ(CreatedComponent::instance(), created);
    EXPECT_TRUE(Scenes::FindObject("Singleton of Example.CreatedComponent"));

    auto found = SceneObject::Create("first")->Add<SceneComponent>();
    SceneObject::Create("second")->Add<SceneComponent>();
    EXPECT_EQ(SceneComponent::instance(), found);
}

}  // namespace Example
