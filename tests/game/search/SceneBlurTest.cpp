// SceneBlur blurs the main camera's image in foggy scenes, and behind windows that ask for it. Afterwards it
// restores the camera's own settings.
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
    Weak<BlurWithMask> blur = CreateCamera();  // the camera's effect, which SceneBlur controls
    void SetWindowOpen(bool isOpen) { sceneBlur.HandleBlurUIBackground(isOpen); }

    static Weak<BlurWithMask> CreateCamera() {
        auto camera = SceneObject::Create("camera");
        camera->SetTag("MainCamera");
        camera->Add<Camera>();
        return camera->Add<PostEffectBehaviour>()->GetPostFX<BlurWithMask>(EffectType::BlurWithMask);
    }
};

}  // namespace

TEST_F(SceneBlurTest, RestoresTheCamerasSettingsWhenTheWindowCloses) {
    blur->blurSize = 7;  // The defaults of the other settings are 1 and 2.
    // A second call must not replace the saved settings by those of the blur.
    for (int calls = 0; calls < 2; ++calls) SetWindowOpen(true);
    EXPECT_TRUE(blur->IsApply);
    EXPECT_FALSE(blur->masked);
    EXPECT_EQ(std::tuple(blur->downsample, blur->blurSize, blur->blurIterations), std::tuple(2, 4.f, 2));
    SetWindowOpen(false);
    EXPECT_FALSE(blur->IsApply);
    EXPECT_EQ(std::tuple(blur->downsample, blur->blurSize, blur->blurIterations), std::tuple(1, 7.f, 2));
}

// Fog is a blur, too. ReplacementMaskTexture becomes its mask, to keep the places sharp that players wipe.
TEST_F(SceneBlurTest, KeepsTheFogsMaskBehindAWindow) {
    auto mask = sceneBlur.ReplacementMaskTexture = Make<Texture>(1, 1);
    sceneBlur.HandleBlurScene(true);  // The fog starts.
    for (bool hasWindow : {true, false}) {
        SetWindowOpen(hasWindow);
        EXPECT_TRUE(blur->IsApply);
        EXPECT_TRUE(blur->masked);
        EXPECT_EQ(blur->m_MaskTexture, mask);
        EXPECT_EQ(blur->blurIterations, hasWindow ? 2 : 3)
            << "fog has a stronger blur than the background of a window";
    }
}

TEST_F(SceneBlurTest, DoesntRestoreEndedFogWhenAWindowCloses) {
    sceneBlur.ReplacementMaskTexture = Make<Texture>(1, 1);
    sceneBlur.HandleBlurScene(true);
    sceneBlur.ReplacementMaskTexture = nullptr;  // The fog ends, and its mask is released.
    sceneBlur.HandleBlurScene(false);
    SetWindowOpen(true);
    EXPECT_TRUE(blur->IsApply);
    EXPECT_FALSE(blur->masked);
    SetWindowOpen(false);
    EXPECT_FALSE(blur->IsApply);
}
