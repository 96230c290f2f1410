#include "ui/windows/GameUIEffect.h"

#include <gtest/gtest.h>

#include "events/UIEvent.h"
#include "platform/render/ParticleSystem.h"
#include "support/Stage.h"

using namespace QuarinGame;
using namespace Platform;
using EngineCore::FrameMgr;

namespace {

// A window with two widgets for effects.
class LampUILogic final : public EngineCore::UILogicBase {};
REGISTER_WINDOW(LampUILogic, "test_lamp.prefab")

struct GameUIEffectTest : testing::Test {
    GameUIEffectTest() {
        for (auto* name : {"glow", "spark"}) {
            auto effect = SceneObject::CreateTemplate(name, /*rect=*/false);
            effect->Add<ParticleSystem>()->startSize = 4;
            auto tween = effect->Add<KXGUI::TweenRotation>();
            tween->to = Vec3(0, 0, 90);
            tween->duration = 0.5f;
            stage.Serve(std::string(name) + ".prefab", effect);
        }
        for (auto* name : {"first", "second"}) Put(*window, name);
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent("test_lamp");
        stage.WaitFor("test_lamp");
        auto logic = FrameMgr::Instance().GetFrame("test_lamp.prefab")->LogicHandler();
        first = logic->Make<GameUIEffect>("first");
        second = logic->Make<GameUIEffect>("second");
    }
    static Weak<SceneObject> EffectObjectOf(const Weak<GameUIEffect>& effect) {
        return effect->gameObject()->Child(0);
    }

    Stage stage;
    Ref<SceneObject> window = stage.Window("test_lamp.prefab", 1);
    Weak<GameUIEffect> first, second;
};

TEST_F(GameUIEffectTest, ResetsEffectsThatAnotherWidgetReuses) {
    first->SetScale(3);
    first->SetRealScale(Vec3(2));
    first->SetRotation({0, 0, 45});
    first->SetEffectPrefabName("glow.prefab");
    stage.Run(1);
    auto glow = EffectObjectOf(first);
    ASSERT_TRUE(glow);
    EXPECT_EQ(glow->Get<ParticleSystem>()->startSize, 3 * 4)
        << "SetScale() multiplies the size in the prefab";
    first->SetEffectPrefabName("spark.prefab");  // "glow" is free from now on.
    stage.Run(0.1f);

    int plays = 0;
    second->OnPlayEffect = Stage::Count(plays);
    second->SetEffectPrefabName("glow.prefab");
    ASSERT_EQ(EffectObjectOf(second), glow) << "reused at once, without loading";
    EXPECT_EQ(plays, 1);
    EXPECT_TRUE(glow->IsActive());
    EXPECT_EQ(glow->Get<ParticleSystem>()->startSize, 4);
    EXPECT_EQ(glow->GetTransform()->LocalScale(), Vec3(1));
    EXPECT_LT(glow->GetTransform()->LocalEuler().z, 20) << "its tween must start again";
    stage.Run(1);
    EXPECT_NEAR(glow->GetTransform()->LocalEuler().z, 90, 0.1f);
}

TEST_F(GameUIEffectTest, CancelsTheLoadOfAnEffectThatIsReplaced) {
    first->SetEffectPrefabName("glow.prefab");
    first->SetEffectPrefabName("spark.prefab");
    stage.Run(0.1f);
    EXPECT_EQ(first->gameObject()->ChildCount(), 1u);
    EXPECT_TRUE(first->IsEffectEntityAvaliable("spark.prefab"));
    EXPECT_EQ(stage.assetsInUse, 2) << "only the window and the second effect are in use";
}

}  // namespace
