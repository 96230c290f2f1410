#include "game/search/SceneBlur.h"

#include <gtest/gtest.h>

#include "effects/BlurEffects.h"
#include "effects/PostEffectBehaviour.h"
#include "platform/SceneObject.h"

using namespace Platform;
using namespace QuarinGame;

namespace {

struct SceneBlurTest : testing::Test {
    SceneBlur& sceneBlur = SceneBlur::Instance();
    Weak<BlurWithMask> blur = CreateCamera();

    static Weak<BlurWithMask> CreateCamera() {
        auto camera = SceneObject::Create("camera");
        camera->SetTag("MainCamera");
        camera->Add<Camera>();
        return camera->Add<PostEffectBehaviour>()->GetPostFX<BlurWithMask>(EffectType::BlurWithMask);
    }
};

}  // namespace

TEST_F(SceneBlurTest, RestoresTheCamerasSettingsWhenTheWindowCloses) {
    blur->blurSize = 7;
    // A second call must not replace the saved settings by those of the blur.
    for (int calls = 0; calls < 2; ++calls) sceneBlur.HandleBlurUIBackground(true);
    EXPECT_TRUE(blur->IsApply);
    EXPECT_FALSE(blur->masked);
    EXPECT_EQ(std::tuple(blur->downsample, blur->blurSize, blur->blurIterations), std::tuple(2, 4.f, 2));
    sceneBlur.HandleBlurUIBackground(false);
    EXPECT_FALSE(blur->IsApply);
    EXPECT_EQ(std::tuple(blur->downsample, blur->blurSize, blur->blurIterations), std::tuple(1, 7.f, 2));
}

// In foggy scenes, a mask defines where the player has wiped away the fog.
TEST_F(SceneBlurTest, KeepsTheFogsMaskBehindAWindow) {
    auto mask = sceneBlur.ReplacementMaskTexture = Make<Texture>(1, 1);
    sceneBlur.HandleBlurScene(true);  // The fog starts.
    for (bool hasWindow : {true, false}) {
        sceneBlur.HandleBlurUIBackground(hasWindow);
        EXPECT_TRUE(blur->IsApply);
        EXPECT_TRUE(blur->masked);
        EXPECT_EQ(blur->m_MaskTexture, mask);
        EXPECT_EQ(blur->blurIterations, hasWindow ? 2 : 3)
            << "fog needs a stronger blur, but not while a window is open";
    }
}

TEST_F(SceneBlurTest, DoesntRestoreEndedFogWhenAWindowCloses) {
    sceneBlur.ReplacementMaskTexture = Make<Texture>(1, 1);
    sceneBlur.HandleBlurScene(true);
    sceneBlur.ReplacementMaskTexture = nullptr;  // The fog ends, and its mask is released.
    sceneBlur.HandleBlurScene(false);
    sceneBlur.HandleBlurUIBackground(true);
    EXPECT_TRUE(blur->IsApply);
    EXPECT_FALSE(blur->masked);
    sceneBlur.HandleBlurUIBackground(false);
    EXPECT_FALSE(blur->IsApply);
}
