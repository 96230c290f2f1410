#include "game/search/SceneBlur.h"

#include <gtest/gtest.h>

#include "effects/BlurEffects.h"
#include "effects/PostEffectBehaviour.h"
#include "platform/SceneObject.h"

using namespace Platform;
using namespace QuarinGame;

namespace {

struct SceneBlurTest : testing::Test {
    SceneBlur& scene = SceneBlur::Instance();
    Weak<BlurWithMask> blur = NewRoom();

    static Weak<BlurWithMask> NewRoom() {
        auto camera = SceneObject::Create("camera");
        camera->SetTag("MainCamera");
        camera->Add<Camera>();
        return camera->Add<PostEffectBehaviour>()->GetPostFX<BlurWithMask>(EffectType::BlurWithMask);
    }
};

}  // namespace

TEST_F(SceneBlurTest, RestoresTheCamerasSettingsWhenTheWindowCloses) {
    blur->blurSize = 7;
    for (int i = 0; i < 2; ++i) scene.HandleBlurUIBackground(true);
    EXPECT_TRUE(blur->IsApply);
    EXPECT_FALSE(blur->masked);
    EXPECT_EQ(std::tuple(blur->downsample, blur->blurSize, blur->blurIterations), std::tuple(2, 4.f, 2));
    scene.HandleBlurUIBackground(false);
    EXPECT_FALSE(blur->IsApply);
    EXPECT_EQ(std::tuple(blur->downsample, blur->blurSize, blur->blurIterations), std::tuple(1, 7.f, 2));
}

TEST_F(SceneBlurTest, KeepsTheFogsMaskBehindAWindow) {
    auto mask = scene.ReplacementMaskTexture = Make<Texture>(1, 1);
    scene.HandleBlurScene(true);
    for (bool hasWindow : {true, false}) {
        scene.HandleBlurUIBackground(hasWindow);
        EXPECT_TRUE(blur->IsApply);
        EXPECT_TRUE(blur->masked);
        EXPECT_EQ(blur->m_MaskTexture, mask);
        EXPECT_EQ(blur->blurIterations, hasWindow ? 2 : 3);
    }
}

TEST_F(SceneBlurTest, LeavesFogOffWhenTheWindowCloses) {
    scene.ReplacementMaskTexture = Make<Texture>(1, 1);
    scene.HandleBlurScene(true);
    scene.ReplacementMaskTexture = nullptr;  // the drawing board has none while it is disabled
    scene.HandleBlurScene(false);
    scene.HandleBlurUIBackground(true);
    EXPECT_TRUE(blur->IsApply);
    EXPECT_FALSE(blur->masked);
    scene.HandleBlurUIBackground(false);
    EXPECT_FALSE(blur->IsApply);
}
