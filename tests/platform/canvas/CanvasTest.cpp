#include "platform/canvas/Canvas.h"

#include <gmock/gmock.h>

#include "platform/canvas/CanvasScene.h"
#include "platform/system/Format.h"

using namespace Platform;
using testing::ElementsAre;

namespace {

Ref<Texture> Plain() { return Make<Texture>(Pixels{1, 1, {255, 255, 255, 255}}); }

std::vector<std::string> Drawn() {
    std::vector<std::string> names;
    for (auto& shown : Canvas::AllShown()) names.push_back(shown.graphic->Owner()->Name());
    return names;
}

TEST(Canvas, DrawsByOrderThenTree) {
    CanvasScene scene;
    auto above = scene.Window("above", 20), below = scene.Window("below", 10);
    scene.Put<Image>("a1", {0, 0, 10, 10}, above.Get());
    scene.Put<Image>("a2", {0, 0, 10, 10}, above.Get());
    scene.Put<Image>("b", {0, 0, 10, 10}, below.Get());
    scene.Put<Image>("ground", {0, 0, 10, 10});
    FrameLoop::RunFrame();
    EXPECT_THAT(Drawn(), ElementsAre("ground", "b", "a1", "a2"));

    above->Get<Canvas>()->SetSortingOrder(5);
    above->Child(0)->SetSiblingIndex(1);
    FrameLoop::RunFrame();
    EXPECT_THAT(Drawn(), ElementsAre("ground", "a2", "a1", "b"));

    // Hiding moves the window's own layer, and nothing else.
    above->SetLayer(Layers::noDrawUI);
    FrameLoop::RunFrame();
    EXPECT_THAT(Drawn(), ElementsAre("ground", "b"));
    EXPECT_EQ(Canvas::frame.meshesBuilt, 0);

    // A canvas that doesn't sort by itself draws in its parent's place.
    below->Get<Canvas>()->SetOverrideSorting(false);
    FrameLoop::RunFrame();
    EXPECT_THAT(Drawn(), ElementsAre("b", "ground"));
}

TEST(Canvas, AQuietFrameCostsNothing) {
    CanvasScene scene;
    auto window = scene.Window("window", 10);
    for (int i = 0; i < 5; ++i)
        scene.Put<Text>("label", {0, i * 40.0f, 200, 30}, window.Get())->SetText("房间");
    auto& device = Device::Get();
    FrameLoop::RunFrame();
    EXPECT_EQ(Canvas::frame.meshesBuilt, 5);
    EXPECT_EQ(device.frame.draws, 1);
    FrameLoop::RunFrame();
    EXPECT_EQ(Canvas::frame.meshesBuilt, 0);
    EXPECT_EQ(device.frame.uploads, 0);

    // Neither moving the whole window nor fading it touches a mesh.
    window->GetRect()->SetAnchoredPosition({100, 0});
    window->Add<CanvasGroup>()->SetAlpha(0.5f);
    FrameLoop::RunFrame();
    EXPECT_EQ(Canvas::frame.meshesBuilt, 0);
    EXPECT_EQ(device.frame.uploads, 0);
    EXPECT_EQ(device.drawn.at(0).toWorld[3].x, 100);
    EXPECT_EQ(device.drawn.at(0).alpha, 0.5f);

    window->Child(2)->Get<Text>()->SetText("门");
    FrameLoop::RunFrame();
    EXPECT_EQ(Canvas::frame.meshesBuilt, 1);
    EXPECT_LT(device.frame.uploadedBytes, 1000u);
}

TEST(Canvas, UploadsOnlyNewGlyphs) {
    CanvasScene scene;
    auto label = scene.Put<Text>("label", {0, 0, 1000, 600});
    label->SetText("a");
    FrameLoop::RunFrame();
    std::u32string hundred;
    for (char32_t letter = 0x4e00; letter < 0x4e00 + 100; ++letter) hundred += letter;
    label->SetText(ToUtf8(hundred));
    FrameLoop::RunFrame();
    auto texels = Device::Get().frame.uploadedTexels;
    EXPECT_GT(texels, 0u);
    EXPECT_LT(texels, 100u * 27 * 27);  // letters 24 pixels high, each with its frame
}

TEST(Canvas, OverlappingNeighboursKeepTheirOrder) {
    CanvasScene scene;
    auto a = Sprite::Whole(Plain()), b = Sprite::Whole(Plain());
    auto put = [&](const Ref<Sprite>& sprite, float x) {
        scene.Put<Image>("i", {x, 0, 50, 50})->SetSprite(sprite);
    };
    put(a, 0), put(b, 100), put(a, 200), put(b, 300);
    FrameLoop::RunFrame();
    EXPECT_EQ(Device::Get().frame.draws, 2);
    put(a, 310);
    FrameLoop::RunFrame();
    EXPECT_EQ(Device::Get().frame.draws, 3);
}

TEST(Canvas, PointersReachWhatIsShown) {
    CanvasScene scene;
    auto window = scene.Window("window", 10);
    scene.Put<Image>("ground", {0, 0, 1136, 640});
    auto& masked = scene.Place("mask", {0, 0, 100, 100}, window.Get());
    masked.Add<Image>()->SetRayTarget(false);
    masked.Add<Mask>();
    scene.Put<Image>("button", {40, 0, 100, 100}, &masked);
    FrameLoop::RunFrame();
    auto hits = [&](Vec2 at) {
        std::vector<std::string> names;
        for (auto& hit : Canvas::HitsAt(Vec2(568, 320) + at)) names.push_back(hit.graphic->Owner()->Name());
        return names;
    };
    EXPECT_THAT(hits({20, 0}), ElementsAre("ground"));  // the window has no raycaster yet
    window->Add<Raycaster>();
    EXPECT_THAT(hits({20, 0}), ElementsAre("button", "ground"));
    EXPECT_THAT(hits({70, 0}), ElementsAre("ground"));  // cut away
    window->SetLayer(Layers::noDrawUI);
    EXPECT_THAT(hits({20, 0}), ElementsAre("ground"));
}

}  // namespace
