#include <gmock/gmock.h>

#include "effects/BlurEffects.h"
#include "effects/ColourEffects.h"
#include "effects/LightEffects.h"
#include "effects/PostEffectBehaviour.h"
#include "effects/RenderTexturePool.h"
#include "effects/StyleEffects.h"
#include "effects/Transitions.h"
#include "events/ShaderEvent.h"
#include "platform/SceneObject.h"
#include "support/ErrorLines.h"
#include "support/SmallScreen.h"

using namespace Platform;
using namespace QuarinGame;
using testing::ElementsAre;

namespace {

// At the edge between the red and the blue half, a blur lowers the red of a pixel from 255 to about 128.
constexpr int maxBlurredRed = 180;

// A camera with all effects, initially disabled, on a screen of 64 x 36 pixels. Its image is red on the left
// and blue on the right. Pixel (0, 0) is at the lower left, also in textures. A frame of RunFrames() lasts
// secondsPerFrame (default: 0). At() returns the red, green and blue of a pixel, from 0 to 255.
class EffectsTest : public testing::Test, protected SmallScreen {
protected:
    explicit EffectsTest(bool draws = true) : SmallScreen(64, 36, draws) {  // false: only counts draw calls
        camera = SceneObject::Create("camera")->Add<Camera>();
        camera->orthographic = true;
        camera->halfHeight = 18;
        camera->GetTransform()->SetPosition({0, 0, -10});
        postEffects = camera->Owner()->Add<PostEffectBehaviour>();
        scenery = SceneObject::Create("scenery")->Add<MeshRenderer>();
        scenery->SetMesh(Mesh::Quad({-32, -18, 64, 36}, {0, 0, 1, 1}, {}));
        scenery->SetSharedMaterial(Make<Material>(Shader::Find("Unlit/Mesh")));
        ShowColours({255, 0, 0}, {0, 0, 255});
    }
    ~EffectsTest() override { RenderTexturePool::ReleaseAll(); }

    using Bytes = std::vector<uint8_t>;
    // Changes the colours of the left and the right half of the image.
    void ShowColours(const Bytes& left, const Bytes& right) {
        scenery->SharedMaterial()->SetTexture("_MainTex", TwoHalves(left, right));
    }
    static Ref<Texture> TwoHalves(const Bytes& left, const Bytes& right) {
        auto texture =
            Make<Texture>(Pixels{2, 1, {left[0], left[1], left[2], 255, right[0], right[1], right[2], 255}});
        texture->smooth = false;
        return texture;
    }

    // Adds a camera that draws before the main one. It sees no layers, so its image is only its background.
    static Weak<Camera> AddBackgroundCamera(const char* name) {
        auto added = SceneObject::Create(name)->Add<Camera>();
        added->visibleLayers = {0};
        added->depth = -1;
        return added;
    }

    template <class T>
    T& Effect(EffectType type) {
        return *postEffects->GetPostFX<T>(type);
    }
    // The effect becomes visible in the second frame: the first frame only initialises it.
    template <class T>
    T& Enable(EffectType type) {
        auto& effect = Effect<T>(type);
        effect.IsApply = true;
        return effect;
    }

    Weak<Camera> camera;
    Weak<PostEffectBehaviour> postEffects;
    Weak<MeshRenderer> scenery;
};
// Counts draw calls instead of drawing.
struct CountedEffectsTest : EffectsTest {
    CountedEffectsTest() : EffectsTest(/*draws=*/false) {}
};

}  // namespace

TEST_F(CountedEffectsTest, DisabledEffectsNeedNoDrawCallsAndNoTextures) {
    RunFrames(1);
    int objects = Object::objectCount;
    RunFrames(2);
    EXPECT_EQ(Device::Get().frame.draws, 1) << "must draw only the scene";
    EXPECT_EQ(Object::objectCount, objects) << "must not create a texture or any other object";
    auto& flip = Enable<ScreenFlip>(EffectType::ScreenFlip);
    RunFrames(2);
    EXPECT_EQ(Device::Get().frame.draws, 2) << "must draw the scene, and one pass of the effect";
    flip.IsApply = false;
    RunFrames(1);
    EXPECT_EQ(Device::Get().frame.draws, 1);
}

// Each OpenGL error and each error line in the log fails the test.
TEST_F(EffectsTest, AllEffectsCanBeDrawnWithoutErrors) {
    auto& effects = postEffects->GetPostEffectsList();
    for (auto& effect : effects) {
        SCOPED_TRACE("EffectType " + std::to_string(static_cast<int>(effect->effectType)));
        effect->IsApply = true;
        RunFrames(3, /*secondsPerFrame=*/0.1f);
        EXPECT_TRUE(effect->IsApply) << "must stay enabled";
        effect->IsApply = false;
    }
    for (auto& effect : effects) effect->IsApply = true;
    RunFrames(3, /*secondsPerFrame=*/0.1f);
    // The camera can be disabled and enabled while all effects are active.
    postEffects->SetEnabled(false);
    RunFrames(1);
    postEffects->SetEnabled(true);
    RunFrames(3);
}

TEST_F(EffectsTest, SomeEffectsChangeNothingUntilTheirFieldsAreSet) {
    RunFrames(1);
    auto plain = Picture().bytes;
    for (auto type : {EffectType::ScreenGlow, EffectType::OutlineEffect, EffectType::Colors_Adjust_ColorRGB,
                      EffectType::BrightnessSaturationAndContrast, EffectType::ScreenSpeedLine,
                      EffectType::ColorGrading, EffectType::SpiritPressure, EffectType::DarkSceneWithMask}) {
        auto& effect = Enable<PostEffectBase>(type);
        RunFrames(3);
        EXPECT_EQ(Picture().bytes, plain) << "EffectType " << static_cast<int>(type);
        effect.IsApply = false;
    }
}

TEST_F(EffectsTest, ParametersDetermineThePicture) {
    struct Case {
        EffectType type;
        PostEffectBase::Parameters parameters;  // in the order of the effect's ToParam()
        int x, y;                               // the pixel to check
        std::vector<int> colour;                // its expected colour; each channel may differ by 1
    };
    using enum EffectType;
    const std::vector<int> red{255, 0, 0}, blue{0, 0, 255}, black{0, 0, 0};
    auto blackAndWhite = TwoHalves({0, 0, 0}, {255, 255, 255});
    constexpr int customQuality = static_cast<int>(QualityPreset::Custom),
                  coloured = static_cast<int>(ColorMode::Colored);
    using Parameters = PostEffectBase::Parameters;
    const Parameters addedColours{/*Red=*/-0.5f, /*Green=*/0.25f, /*Blue=*/0.f, /*Brightness=*/0.25f};
    const Parameters halfSize{/*Size=*/0.5f, /*Smooth=*/0.f};
    const Parameters distortion{customQuality, /*Samples=*/0, /*Distortion=*/0.2f, /*CubicDistortion=*/0.6f,
                                /*Scale=*/0.8f};
    const Parameters greyscale{/*brightness=*/1.f, /*saturation=*/0.f, /*contrast=*/1.f};
    const Parameters greenBorder{coloured, /*Color=*/Colour{0, 1, 0, 1}, /*Center=*/Vec2(0.5f),
                                 /*Sharpness=*/100.f, /*Darkness=*/50.f};
    // `row` is the number of repetitions of lineTex around the centre. Two of them turn the upper left and
    // the lower right corner white.
    const Parameters whiteCorners{/*lineTex=*/blackAndWhite, /*lineColor=*/Colour{1, 1, 1, 1}, /*row=*/2.f};
    // Without effects, the picture is red on the left and blue on the right. LensDistortionBlur and
    // ChromaticAberration must keep this: they only move colours towards the centre or away from it.
    const Case cases[] = {
        {Bloom, {/*Threshhold=*/0.f, /*Intensity=*/0.f}, 10, 10, red},
        {ScreenGlow, {/*threshold=*/0.5f, /*maskTex=*/blackAndWhite}, 50, 10, blue},
        {Colors_Adjust_ColorRGB, addedColours, 10, 10, {191, 128, 64}},
        {TV_WideScreenCircle, {}, 1, 1, black},
        {TV_WideScreenCircle, {}, 28, 18, red},
        {TV_WideScreenHorizontal, halfSize, 10, 4, black},
        {TV_WideScreenHorizontal, halfSize, 10, 14, red},
        {TV_WideScreenVertical, halfSize, 10, 14, black},
        {TV_WideScreenVertical, halfSize, 20, 14, red},
        {LensDistortionBlur, distortion, 10, 10, red},
        {ChromaticAberration, {/*Red=*/1.f, /*Green=*/1.f, /*Blue=*/0.5f}, 34, 18, blue},
        {BrightnessSaturationAndContrast, greyscale, 10, 10, {76, 76, 76}},  // grey of the same luminance
        {FastVignette, greenBorder, 1, 1, {0, 255, 0}},
        {FastVignette, greenBorder, 28, 18, red},
        {ScreenSpeedLine, whiteCorners, 2, 30, {255, 255, 255}},
        {ScreenFlip, {}, 10, 10, blue},
        {DarkSceneWithMask, {blackAndWhite}, 10, 10, black},
    };
    for (auto& [type, parameters, x, y, colour] : cases) {
        auto& effect = Enable<PostEffectBase>(type);
        effect.ToParam(parameters);
        RunFrames(2);
        auto isSimilar = testing::Truly(
            [](auto channels) { return std::abs(std::get<0>(channels) - std::get<1>(channels)) <= 1; });
        EXPECT_THAT(At(x, y), testing::Pointwise(isSimilar, colour))
            << "EffectType " << static_cast<int>(type) << " at pixel " << x << ", " << y;
        effect.IsApply = false;
    }
}

TEST_F(EffectsTest, AnIdentityLookupTextureKeepsAllColours) {
    // 32 squares side by side, one for each level of blue. Red increases to the right, green upwards.
    Pixels lookup{1024, 32, {}};
    auto channel = [](int level) { return static_cast<uint8_t>(level * 255 / 31); };
    for (int y = 0; y < 32; ++y)
        for (int x = 0; x < 1024; ++x)
            lookup.bytes.insert(lookup.bytes.end(), {channel(x % 32), channel(y), channel(x / 32), 255});
    ShowColours({40, 130, 250}, {255, 255, 255});
    Enable<ColorGrading>(EffectType::ColorGrading).ToParam({/*blendAmount=*/1.f, Make<Texture>(lookup)});
    RunFrames(2);
    for (int i : {0, 1, 2}) {
        EXPECT_NEAR(At(10, 10)[i], (std::array{40, 130, 250}[i]), 1);
        EXPECT_EQ(At(50, 10)[i], 255);
    }
}

TEST_F(CountedEffectsTest, GlitchesStartAndEndAutomatically) {
    auto& glitch = Enable<Glitch>(EffectType::Glitch);
    glitch.RandomActivation = true;
    glitch.RandomEvery = {2, 2};     // always pauses for 2 s
    glitch.RandomDuration = {1, 1};  // always lasts 1 s
    RunFrames(1);                    // starts the first pause
    std::string states;              // one per second; "!": the image is disturbed, ".": it isn't
    for (int i = 0; i < 6; ++i) {
        RunFrames(1, /*secondsPerFrame=*/1);
        states += glitch.IsActive() ? '!' : '.';
    }
    EXPECT_EQ(states, ".!..!.");
}

TEST_F(EffectsTest, BlurWithMaskKeepsTheWhitePartOfTheMaskSharp) {
    // The lower half of the mask is white.
    auto mask = Make<Texture>(Pixels{1, 2, {255, 255, 255, 255, 0, 0, 0, 255}});
    mask->smooth = false;
    auto& blur = Enable<BlurWithMask>(EffectType::BlurWithMask);
    blur.m_MaskTexture = mask;
    blur.masked = true;
    RunFrames(1);
    EXPECT_THAT(At(31, 30), ElementsAre(255, 0, 0)) << "the blur must start in the second frame";
    RunFrames(1);
    // The lower half stays sharp up to the edge between red and blue.
    EXPECT_THAT(At(31, 5), ElementsAre(255, 0, 0));
    EXPECT_THAT(At(32, 5), ElementsAre(0, 0, 255));
    // In the upper half, the blur mixes both colours at this edge.
    EXPECT_THAT(At(31, 30)[0], testing::AllOf(testing::Gt(100), testing::Lt(maxBlurredRed)));
    EXPECT_THAT(At(2, 30), ElementsAre(255, 0, 0)) << "must stay red far from the edge";
    blur.masked = false;
    RunFrames(1);
    EXPECT_LT(At(31, 5)[0], maxBlurredRed) << "must blur everything without a mask";
}

TEST_F(CountedEffectsTest, ReusesTheBlurWhileNothingChanges) {
    // A second camera draws the mask of the blur.
    auto maskCamera = AddBackgroundCamera("maskCamera");
    maskCamera->target = Make<RenderTexture>(8, 8);
    auto& blur = Enable<BlurWithMask>(EffectType::BlurWithMask);
    blur.m_MaskTexture = maskCamera->target;
    blur.masked = true;
    auto drawCallsOfNextFrame = [this] {
        RunFrames(1);
        return Device::Get().frame.draws;
    };
    RunFrames(4);  // initialises the effect and draws the first blur
    EXPECT_EQ(drawCallsOfNextFrame(), 1) << "must only copy the image of the last frame";
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"the position of an object",
         [&] {
             scenery->GetTransform()->SetPosition({1, 0, 0});
         }},
        {"the colour of an object",
         [&] {
             ShowColours({0, 255, 0}, {0, 0, 255});
         }},
        {"the position of the camera",
         [&] {
             camera->GetTransform()->SetPosition({1, 0, -10});
         }},
        {"a setting of the blur", [&] { blur.blurSize += 1; }},
        {"the contents of the mask",
         [&] {
             maskCamera->background = {1, 1, 1, 1};
         }},
        {"the enabled effects", [&] { Enable<ScreenGlow>(EffectType::ScreenGlow); }}};
    for (auto& [name, change] : changes) {
        change();
        EXPECT_GT(drawCallsOfNextFrame(), 1) << "must blur again after a change of " << name;
        Effect<ScreenGlow>(EffectType::ScreenGlow).IsApply = false;  // The last of the changes enables it.
        RunFrames(3);
        EXPECT_EQ(drawCallsOfNextFrame(), 1) << "must reuse the new blur after a change of " << name;
    }
}

TEST_F(EffectsTest, AReusedBlurLooksTheSameUntilTheSceneChanges) {
    Enable<BlurWithMask>(EffectType::BlurWithMask);
    RunFrames(2);
    auto firstImage = Picture().bytes;
    RunFrames(3);
    EXPECT_EQ(Picture().bytes, firstImage);
    ShowColours({0, 255, 0}, {0, 0, 255});
    RunFrames(1);
    EXPECT_THAT(At(2, 18), ElementsAre(0, 255, 0));
}

TEST_F(EffectsTest, DarknessHidesAllButTheWhitePartOfTheMask) {
    // Only the upper left quarter is white.
    auto mask = Make<Texture>(Pixels{2, 2, {0, 0, 0, 255, 0, 0, 0, 255, 255, 255, 255, 255, 0, 0, 0, 255}});
    mask->smooth = false;
    Enable<DarkSceneWithMask>(EffectType::DarkSceneWithMask).maskTex = mask;
    RunFrames(2);
    EXPECT_THAT(At(10, 30), ElementsAre(255, 0, 0));
    for (auto [x, y] : {std::pair(10, 5), {50, 5}, {50, 30}})
        EXPECT_THAT(At(x, y), ElementsAre(0, 0, 0)) << x << " " << y;
}

TEST_F(EffectsTest, BlurOptimizedKeepsListedObjectsSharp) {
    // Covers the lower half of the image.
    auto object = SceneObject::Create("listed");
    object->GetTransform()->SetPosition({0, -9, -1});
    auto renderer = object->Add<MeshRenderer>();
    renderer->SetMesh(Mesh::Quad({-32, -9, 64, 18}, {0, 0, 1, 1}, {}));
    renderer->SetSharedMaterial(scenery->SharedMaterial());
    auto& blur = Enable<BlurOptimized>(EffectType::BlurOptimized);
    blur.SetMaskGameObjects({object});
    RunFrames(3);
    EXPECT_LT(At(31, 5)[0], maxBlurredRed) << "must blur the object while `masked` is false";
    blur.masked = true;
    RunFrames(2);
    EXPECT_THAT(At(31, 5), ElementsAre(255, 0, 0)) << "must keep the object sharp";
    EXPECT_LT(At(31, 30)[0], maxBlurredRed) << "must blur the rest of the scene";
}

TEST_F(EffectsTest, AppliesEffectsInAFixedOrder) {
    ShowColours({0, 0, 0}, {0, 0, 0});
    // The effect that must be applied last is enabled first.
    Enable<BrightnessSaturationAndContrast>(EffectType::BrightnessSaturationAndContrast).saturation = 0;
    RunFrames(2);
    Enable<CameraFilter_Colors_Adjust_ColorRGB>(EffectType::Colors_Adjust_ColorRGB).Red = 0.5f;
    RunFrames(2);
    EXPECT_EQ(At(9, 9)[0], At(9, 9)[2]) << "red must be added first, then turned into grey";
    constexpr float luminanceOfRed = 0.3f;
    EXPECT_NEAR(At(9, 9)[0], luminanceOfRed * 0.5f * 255, 1);
}

TEST_F(EffectsTest, SkipsAnEffectUntilItsShaderHasLoaded) {
    bool shaderExists = false;
    EngineCore::EngineCoreEvents::ShaderEvent::GetShaderByName = Bind([&](const std::string& name) {
        return name == "PostEffect/ScreenFlip" && !shaderExists ? Ref<Shader>() : Shader::Find(name);
    });
    ExpectErrorLine("no shader PostEffect/ScreenFlip");
    Enable<ScreenFlip>(EffectType::ScreenFlip);
    Enable<CameraFilter_Colors_Adjust_ColorRGB>(EffectType::Colors_Adjust_ColorRGB).Green = 1;
    RunFrames(3);
    EXPECT_THAT(At(10, 10), ElementsAre(255, 255, 0)) << "must only add green, and not flip the image yet";
    shaderExists = true;
    RunFrames(2);
    EXPECT_THAT(At(10, 10), ElementsAre(0, 255, 255)) << "must add green and flip the image";
}

TEST_F(EffectsTest, ACapturedImageFadesOutWithinItsDuration) {
    Enable<FrameFadeout>(EffectType::FrameFadeout);  // lasts 5 s by default
    RunFrames(2);
    ShowColours({0, 0, 255}, {0, 0, 255});  // Only the captured image is red.
    for (float opacity : {0.8f, 0.6f, 0.4f, 0.2f, 0.f, 0.f}) {
        RunFrames(1, /*secondsPerFrame=*/1);
        EXPECT_NEAR(At(10, 10)[0], opacity * 255, 1);
    }
    EXPECT_FALSE(Effect<FrameFadeout>(EffectType::FrameFadeout).IsApply) << "must disable itself at the end";
}

TEST_F(CountedEffectsTest, EachKindOfFadeEndsAfterItsDuration) {
    using enum FadeOutEaseType;
    for (auto type : {Linear, easeInCubic, easeOutCubic, easeInExpo, easeOutExpo}) {
        auto& fade = Enable<FrameFadeout>(EffectType::FrameFadeout);  // lasts 5 s by default
        fade.FadeOutType = type;
        RunFrames(2);
        RunFrames(4, /*secondsPerFrame=*/1);
        EXPECT_TRUE(fade.IsApply) << NamesOf(type)[static_cast<size_t>(type)];
        RunFrames(1, /*secondsPerFrame=*/1);
        EXPECT_FALSE(fade.IsApply) << NamesOf(type)[static_cast<size_t>(type)];
    }
}

TEST(FrameFadeoutTest, EasesItsProgress) {
    // Progress of a fade-out that lasts 2 s: maps the time (iMin to iMax) to the progress (oMin to oMax).
    auto progress = [](float seconds, FadeOutEaseType type) {
        return FrameFadeout::CalculateFadeOutFactor(seconds, /*iMin=*/0, /*iMax=*/2, /*oMin=*/0, /*oMax=*/1,
                                                    type);
    };
    EXPECT_FLOAT_EQ(progress(1, FadeOutEaseType::easeInCubic), 0.125f);
    EXPECT_FLOAT_EQ(progress(1, FadeOutEaseType::easeOutCubic), 0.875f);
    EXPECT_FLOAT_EQ(progress(2, FadeOutEaseType::easeInExpo), 1);
    EXPECT_FLOAT_EQ(progress(0, FadeOutEaseType::easeOutExpo), 0);
}

TEST_F(EffectsTest, BloomIsTheSameAfterOtherEffects) {
    Enable<XBloom>(EffectType::Bloom);
    RunFrames(2);
    auto first = Picture().bytes;
    // Other effects leave full-size textures in the pool.
    RenderTexturePool::ReleaseAll();
    for (auto& texture : {RenderTexturePool::GetFullScreen(), RenderTexturePool::GetFullScreen()})
        RenderTexturePool::Release(texture);
    RunFrames(1);
    EXPECT_EQ(Picture().bytes, first);
}

TEST_F(EffectsTest, OutlinesSurroundOnlyTheirObject) {
    auto object = SceneObject::Create("outlined");
    object->GetTransform()->SetPosition({0, 0, -1});
    auto renderer = object->Add<MeshRenderer>();
    renderer->SetMesh(Mesh::Quad({-16, -9, 32, 18}, {0, 0, 1, 1}, {1, 1, 1, 1}));
    renderer->SetSharedMaterial(Make<Material>(Shader::Find("Unlit/Mesh")));
    auto& outline = Enable<OutlineEffect>(EffectType::OutlineEffect);
    // The first three fields keep their defaults.
    outline.ToParam({{}, {}, {}, /*intensity=*/2.f, Colour{0, 1, 0, 1}, OutlineEffect::Renderers{renderer}});
    for (bool wasReenabled : {false, true}) {
        SCOPED_TRACE(wasReenabled ? "after disabling and enabling all effects" : "at first");
        RunFrames(2);
        EXPECT_THAT(At(32, 18), ElementsAre(255, 255, 255)) << "must not cover the object";
        EXPECT_GT(At(14, 18)[1], 60) << "must be green beside the edge of the object";
        EXPECT_THAT(At(1, 1), ElementsAre(255, 0, 0)) << "must not reach the corner of the screen";
        postEffects->SetEnabled(false);
        postEffects->SetEnabled(true);
    }
}

TEST_F(EffectsTest, SilhouettesOfSpritesLeaveOutTransparentParts) {
    // The left half is transparent, and the right half, from the centre of the screen on, is white.
    auto texture = Make<Texture>(Pixels{2, 1, {0, 0, 0, 0, 255, 255, 255, 255}});
    texture->smooth = false;
    auto object = SceneObject::Create("sprite");
    object->GetTransform()->SetPosition({0, 0, -1});
    object->GetTransform()->SetLocalScale(Vec3(2000));  // 40 x 20 pixels
    auto sprite = object->Add<SpriteRenderer>();
    sprite->SetSprite(Sprite::Whole(texture));
    auto& outline = Enable<OutlineEffect>(EffectType::OutlineEffect);
    outline.ToParam({{}, {}, {}, /*intensity=*/2.f, Colour{0, 1, 0, 1}, OutlineEffect::Renderers{sprite}});
    RunFrames(2);
    EXPECT_GT(At(30, 18)[1], 60) << "must draw a green outline beside the white half";
    outline.IsApply = false;
    auto& blur = Enable<BlurOptimized>(EffectType::BlurOptimized);
    blur.SetMaskGameObjects({object});
    blur.masked = true;
    RunFrames(2);
    EXPECT_GT(At(30, 18)[1], 60) << "must blur what is visible through the transparent half";
    EXPECT_THAT(At(33, 18), ElementsAre(255, 255, 255)) << "must keep the white half sharp";
}

TEST_F(EffectsTest, BlendsInASecondCamera) {
    auto second = AddBackgroundCamera("second");
    second->background = {0, 1, 0, 1};
    Enable<CameraBlend>(EffectType::Blend2Camera_Color).ToParam({second, /*SwitchCameraToCamera2=*/1.f});
    RunFrames(2);
    EXPECT_THAT(At(10, 10), ElementsAre(0, 255, 0));
    // Another of these effects can add the image of a third camera.
    auto third = AddBackgroundCamera("third");
    third->background = {0, 0, 1, 1};
    Enable<CameraBlend>(EffectType::Blend2Camera_ColorDodge)
        .ToParam({third, /*SwitchCameraToCamera2=*/0.5f, /*BlendFX=*/0.f});
    RunFrames(2);
    EXPECT_NEAR(At(10, 10)[1], 128, 1);
    EXPECT_NEAR(At(10, 10)[2], 128, 1);
}

TEST_F(EffectsTest, ASecondCameraThatDrawsLastDoesNotCoverTheImage) {
    auto second = AddBackgroundCamera("second");
    second->background = {0, 1, 0, 1};
    second->depth = 1;
    // At() reads what the last camera drew into. In the game, this is the camera of the windows.
    auto last = AddBackgroundCamera("last");
    last->clear = Camera::Clear::Depth;
    last->depth = 2;
    Enable<CameraBlend>(EffectType::Blend2Camera_Color)
        .ToParam({second, /*SwitchCameraToCamera2=*/0.5f, /*BlendFX=*/0.f});
    RunFrames(1);
    EXPECT_THAT(At(10, 10), ElementsAre(255, 0, 0)) << "must not show the second camera alone";
    RunFrames(1);
    EXPECT_NEAR(At(10, 10)[0], 128, 1);
    EXPECT_NEAR(At(10, 10)[1], 128, 1);
}

TEST_F(EffectsTest, DetectsEdgesByDepth) {
    scenery->GetTransform()->SetPosition({32, 0, 0});  // Its red half now covers the right of the screen.
    auto& edges = Enable<EdgeDetection>(EffectType::EdgeDetection);
    edges.mode = EdgeDetectMode::SobelDepth;
    RunFrames(2);
    EXPECT_THAT(At(32, 18), ElementsAre(0, 0, 0)) << "must draw a black line at the edge of the scenery";
    EXPECT_THAT(At(40, 18), ElementsAre(255, 0, 0)) << "must not change the surface";
}

TEST(RenderTexturePoolTest, ReusesTexturesThatAreLargeEnough) {
    auto large = RenderTexturePool::Get(64, 36),
         withDepthBuffer = RenderTexturePool::Get(64, 36, /*withDepth=*/true);
    RenderTexturePool::Release(large);
    RenderTexturePool::Release(large);  // The second call must have no effect.
    RenderTexturePool::Release(withDepthBuffer);
    RenderTexturePool::Release(nullptr);
    EXPECT_EQ(RenderTexturePool::Get(16, 9, /*withDepth=*/true), withDepthBuffer);
    EXPECT_EQ(RenderTexturePool::Get(16, 9), large);
    EXPECT_NE(RenderTexturePool::Get(16, 9), large) << "must be in the pool only once";
}

TEST(RenderTexturePoolTest, CreatesTexturesLikeAnotherAndDoesNotReuseDeletedOnes) {
    auto original = RenderTexturePool::Get(64, 36, /*withDepth=*/true);
    auto twin = RenderTexturePool::Get(*original);
    EXPECT_NE(twin, original);
    EXPECT_TRUE(twin->Depth() && twin->Width() == 64 && twin->Height() == 36);
    RenderTexturePool::Delete(twin);
    RenderTexturePool::Delete(nullptr);
    EXPECT_NE(RenderTexturePool::Get(64, 36, /*withDepth=*/true), twin);
}
