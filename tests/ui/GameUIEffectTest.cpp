#include "ui/windows/GameUIEffect.h"

#include <gtest/gtest.h>

#include "events/UIEvent.h"
#include "platform/render/ParticleSystem.h"
#include "support/Stage.h"

using namespace QuarinGame;
using namespace Platform;
using EngineCore::FrameMgr;

namespace {

// An empty window. The fixture adds two objects for widgets that show effects.
class EffectTestUILogic final : public EngineCore::UILogicBase {};
REGISTER_WINDOW(EffectTestUILogic, "test_effects.prefab")

struct GameUIEffectTest : testing::Test {
    GameUIEffectTest() {
        // Two effects. Each has particles, and a tween that rotates it from 0 to 90 degrees within 0.5 s.
        for (auto* name : {"glow", "spark"}) {
            auto effect = SceneObject::CreateTemplate(name, /*hasRect=*/false);
            effect->Add<ParticleSystem>()->startSize = originalSize;
            auto tween = effect->Add<KXGUI::TweenRotation>();
            tween->to = Vec3(0, 0, 90);
            tween->duration = 0.5f;
            stage.AddAsset(std::string(name) + ".prefab", effect);
        }
        for (auto* name : {"first", "second"}) AddObject(*windowPrefab, name);
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent("test_effects.prefab");
        stage.WaitFor("test_effects");  // WaitFor() expects the name without ".prefab".
        auto logic = FrameMgr::Instance().GetFrame("test_effects.prefab")->LogicHandler();
        firstWidget = logic->Make<GameUIEffect>("first");
        secondWidget = logic->Make<GameUIEffect>("second");
    }
    // Null until the effect has loaded.
    static Weak<SceneObject> EffectObjectOf(const Weak<GameUIEffect>& effect) {
        return effect->gameObject()->Child(0);
    }

    static constexpr float originalSize = 4;  // of the particles
    Stage stage;
    Ref<SceneObject> windowPrefab = stage.CreateWindowPrefab("test_effects.prefab", /*order=*/1);
    Weak<GameUIEffect> firstWidget, secondWidget;
};

TEST_F(GameUIEffectTest, ResetsEffectsThatAnotherWidgetReuses) {
    firstWidget->SetScale(3);            // of each particle
    firstWidget->SetRealScale(Vec3(2));  // of the whole effect
    firstWidget->SetRotation({0, 0, 45});
    firstWidget->SetEffectPrefabName("glow.prefab");
    stage.WaitSeconds(1);
    auto glow = EffectObjectOf(firstWidget);
    ASSERT_TRUE(glow);
    EXPECT_EQ(glow->Get<ParticleSystem>()->startSize, 3 * originalSize);
    firstWidget->SetEffectPrefabName("spark.prefab");  // Now another widget can reuse the object of "glow".
    stage.WaitSeconds(0.1f);

    int plays = 0;
    secondWidget->OnPlayEffect = Stage::CountCalls(plays);
    secondWidget->SetEffectPrefabName("glow.prefab");
    ASSERT_EQ(EffectObjectOf(secondWidget), glow) << "must be reused at once, without loading";
    EXPECT_EQ(plays, 1) << "the effect must start once";
    EXPECT_TRUE(glow->IsActive());
    EXPECT_EQ(glow->Get<ParticleSystem>()->startSize, originalSize);
    EXPECT_EQ(glow->GetTransform()->LocalScale(), Vec3(1));
    EXPECT_LT(glow->GetTransform()->LocalEuler().z, 20) << "the tween must start again at 0 degrees";
    stage.WaitSeconds(1);
    EXPECT_NEAR(glow->GetTransform()->LocalEuler().z, 90, 0.1f);
}

TEST_F(GameUIEffectTest, CancelsTheLoadOfAnEffectThatIsReplaced) {
    firstWidget->SetEffectPrefabName("glow.prefab");
    firstWidget->SetEffectPrefabName("spark.prefab");
    stage.WaitSeconds(0.1f);
    EXPECT_EQ(firstWidget->gameObject()->ChildCount(), 1u);
    EXPECT_TRUE(firstWidget->IsEffectEntityAvaliable("spark.prefab")) << "must have loaded this effect";
    EXPECT_EQ(stage.assetsInUse, 2) << "only the window and spark.prefab may be in use";
}

}  // namespace
