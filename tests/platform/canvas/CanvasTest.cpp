#include "platform/canvas/Canvas.h"

#include <gmock/gmock.h>

#include "platform/canvas/CanvasScene.h"
#include "platform/canvas/ScreenPoints.h"
#include "platform/render/ParticleSystem.h"
#include "platform/render/Renderer.h"
#include "platform/system/Format.h"

using namespace Platform;
using testing::ElementsAre;

// A canvas draws graphics, such as images and labels, with few draw calls. Each test fills a CanvasScene: a
// canvas of 1136 x 640 units (here also pixels) with a camera. AddWidget() adds an object with a graphic at
// {x, y, width, height}: x and y lead from the centre of its parent to its own. AddWindow() adds an object
// that fills the screen and has a canvas of its own. Device::Get() only records the draw calls and uploads.
namespace {

Ref<Texture> WhitePixel() { return Make<Texture>(Pixels{1, 1, {255, 255, 255, 255}}); }

// The names of all graphics on layers that a camera sees, back to front.
std::vector<std::string> ShownNames() {
    std::vector<std::string> names;
    for (auto& shown : Canvas::ShownGraphics()) names.push_back(shown.graphic->Owner()->Name());
    return names;
}

TEST(Canvas, DrawsBySortingOrderThenByObjectTree) {
    CanvasScene scene;
    auto windowA = scene.AddWindow("windowA", /*sortingOrder=*/20), windowB = scene.AddWindow("windowB", 10);
    scene.AddWidget<Image>("a1", {0, 0, 10, 10}, windowA.Get());
    scene.AddWidget<Image>("a2", {0, 0, 10, 10}, windowA.Get());
    scene.AddWidget<Image>("b", {0, 0, 10, 10}, windowB.Get());
    scene.AddWidget<Image>("ground", {0, 0, 10, 10});
    FrameLoop::RunFrame();
    EXPECT_THAT(ShownNames(), ElementsAre("ground", "b", "a1", "a2"));

    windowA->Get<Canvas>()->SetSortingOrder(5);
    windowA->Child(0)->SetSiblingIndex(1);  // swaps a1 and a2
    FrameLoop::RunFrame();
    EXPECT_THAT(ShownNames(), ElementsAre("ground", "a2", "a1", "b"));

    // Windows are hidden by changing only the layer of their own object.
    windowA->SetLayer(LayerDefine::UIHideLayer);
    FrameLoop::RunFrame();
    EXPECT_THAT(ShownNames(), ElementsAre("ground", "b"));
    EXPECT_EQ(Canvas::frameCounts.graphicsRebuilt, 0);

    // Without overrideSorting, a canvas is drawn as a part of the canvas around it, in the order of objects.
    windowB->Get<Canvas>()->SetOverrideSorting(false);
    FrameLoop::RunFrame();
    EXPECT_THAT(ShownNames(), ElementsAre("b", "ground"));
}

TEST(Canvas, UnchangedFramesUploadNothing) {
    CanvasScene scene;
    auto window = scene.AddWindow("window", 10);
    for (int i = 0; i < 5; ++i)
        scene.AddWidget<Text>("label", {0, i * 40.0f, 200, 30}, window.Get())->SetText("房间");
    auto& device = Device::Get();
    FrameLoop::RunFrame();
    EXPECT_EQ(Canvas::frameCounts.graphicsRebuilt, 5);
    EXPECT_EQ(device.frame.draws, 1);
    FrameLoop::RunFrame();
    EXPECT_EQ(Canvas::frameCounts.graphicsRebuilt, 0);
    EXPECT_EQ(device.frame.uploads, 0);

    // Moving or fading a whole window rebuilds none of its graphics.
    window->GetRect()->SetAnchoredPosition({100, 0});
    window->Add<CanvasGroup>()->SetAlpha(0.5f);
    FrameLoop::RunFrame();
    EXPECT_EQ(Canvas::frameCounts.graphicsRebuilt, 0);
    EXPECT_EQ(device.frame.uploads, 0);
    EXPECT_EQ(device.drawn.at(0).toWorld[3].x, 100);
    EXPECT_EQ(device.drawn.at(0).alpha, 0.5f);

    window->Child(2)->Get<Text>()->SetText("门");
    FrameLoop::RunFrame();
    EXPECT_EQ(Canvas::frameCounts.graphicsRebuilt, 1);
    EXPECT_LT(device.frame.uploadedBytes, 1000u) << "must upload only the vertices of the changed label";
}

TEST(Canvas, ScrollingUploadsNoVertices) {
    CanvasScene scene;
    auto mask = scene.AddWidget<Image>("mask", {0, 0, 400, 200})->Owner();  // clips all but 5 of 1,000 rows
    mask->Add<Mask>();
    auto& list = scene.AddObject("list", {0, 0, 400, 40000}, mask.Get());
    for (int i = 0; i < 1000; ++i)
        scene.AddWidget<Image>("row", {0, i * 40.0f - 20000, 400, 36}, &list)->SetColour({1, 1, 1, 0.5f});
    auto uploadsOfScrolling = [&] {
        list.GetRect()->SetAnchoredPosition(list.GetRect()->AnchoredPosition() + Vec2(0, 2.3f));
        FrameLoop::RunFrame();
        return Device::Get().frame.uploads;
    };
    FrameLoop::RunFrame();
    // The first scrolling also adds the rows just outside the mask, so the next ones need no new indices.
    EXPECT_EQ(uploadsOfScrolling(), 1) << "must upload the indices, but no vertices";
    for (int frame = 0; frame < 40; ++frame) EXPECT_EQ(uploadsOfScrolling(), 0);
    auto& rows = Device::Get().drawn.at(1);  // after the shape of the mask
    constexpr unsigned indicesPerRow = 6;
    EXPECT_LT(rows.indexCount, 15 * indicesPerRow) << "must draw only rows in the mask or just outside it";
    EXPECT_EQ(rows.toWorld[3].y, 94) << "41 times 2.3, snapped to whole pixels";
}

TEST(Canvas, UploadsOnlyNewGlyphs) {
    CanvasScene scene;
    auto label = scene.AddWidget<Text>("label", {0, 0, 1000, 600});
    label->SetText("a");
    FrameLoop::RunFrame();  // uploads the whole texture for glyphs
    constexpr char32_t firstChinese = 0x4e00;
    std::u32string newLetters;
    for (char32_t i = 0; i < 100; ++i) newLetters += firstChinese + i;
    label->SetText(ToUtf8(newLetters));
    FrameLoop::RunFrame();
    auto texels = Device::Get().frame.uploadedTexels;
    EXPECT_GT(texels, 0u);
    EXPECT_LT(texels, 100u * 27 * 27);  // glyphs 24 pixels high, with their borders
}

TEST(Canvas, OverlappingGraphicsKeepTheirOrder) {
    CanvasScene scene;
    auto a = Sprite::Whole(WhitePixel()), b = Sprite::Whole(WhitePixel());
    auto addImage = [&](const Ref<Sprite>& sprite, float x) {
        scene.AddWidget<Image>("image", {x, 0, 50, 50})->SetSprite(sprite);
    };
    addImage(a, 0), addImage(b, 100), addImage(a, 200), addImage(b, 300);
    FrameLoop::RunFrame();
    EXPECT_EQ(Device::Get().frame.draws, 2) << "one for each texture";
    addImage(a, 310);
    FrameLoop::RunFrame();
    EXPECT_EQ(Device::Get().frame.draws, 3) << "the last image must be drawn over the one that it overlaps";
}

// The alpha of the first vertex of each drawn image, in drawing order. An image has six indices.
std::vector<int> Alphas() {
    std::vector<int> alphas;
    for (auto& call : Device::Get().drawn)
        for (uint32_t i = 0; i < call.indexCount; i += 6)
            alphas.push_back(call.mesh->vertices[call.mesh->indices[call.firstIndex + i]].colour[3]);
    return alphas;
}

TEST(Canvas, GroupsFadeTheirDescendants) {
    CanvasScene scene;
    auto& outer = scene.AddObject("outer", {0, 0, 100, 100});
    scene.AddWidget<Image>("a", {0, 0, 10, 10}, &outer);
    auto& inner = scene.AddObject("inner", {50, 0, 10, 10}, &outer);
    scene.AddWidget<Image>("b", {0, 0, 10, 10}, &inner);
    auto outerGroup = outer.Add<CanvasGroup>();
    auto innerGroup = inner.Add<CanvasGroup>();
    innerGroup->SetAlpha(0.5f);
    FrameLoop::RunFrame();
    EXPECT_THAT(Alphas(), ElementsAre(255, 128));
    outerGroup->SetAlpha(0.2f);
    FrameLoop::RunFrame();
    EXPECT_THAT(Alphas(), ElementsAre(51, 26));  // 0.2 and 0.2 * 0.5
    EXPECT_EQ(Canvas::frameCounts.graphicsRebuilt, 0);
    outerGroup->SetAlpha(0);
    FrameLoop::RunFrame();
    EXPECT_THAT(Alphas(), ElementsAre()) << "transparent images must not be drawn";
    outerGroup->SetEnabled(false);
    innerGroup->SetAlpha(1);
    FrameLoop::RunFrame();
    EXPECT_THAT(Alphas(), ElementsAre(255, 255));
}

// Particles without a sorting order are drawn between the graphics around them in the object tree.
TEST(Canvas, ParticlesAreDrawnInTreeOrder) {
    CanvasScene scene;
    auto mask = scene.AddWidget<Image>("mask", {0, 0, 100, 100});
    mask->Owner()->Add<Mask>();
    auto effect = SceneObject::Create("effect", mask->Owner().Get());
    effect->SetLayer(LayerDefine::UIShowLayer);
    auto particles = effect->Add<ParticleSystem>();
    particles->bursts = {{/*time=*/0, /*count=*/3}};
    scene.AddWidget<Image>("front", {0, 0, 100, 100});
    auto drawn = [] {
        std::vector<std::string> names;
        for (auto& call : Device::Get().drawn) names.push_back(call.object->Name());
        return names;
    };
    particles->Simulate(0.1f);
    FrameLoop::RunFrame();
    // A mask is drawn twice: before and after the objects that it clips.
    EXPECT_THAT(drawn(), ElementsAre("mask", "effect", "mask", "front"));
    EXPECT_EQ(Device::Get().drawn[1].stencil.readBits, 0)
        << "particles must not be clipped before they have a masked material";

    auto original = Make<Material>(Shader::Find("Particles/Alpha"));
    // Take() returns a copy of the material that is clipped by `maskDepth` masks.
    auto maskedMaterial = MaskedMaterials::Take(original, Mask::Depth(*effect));
    EXPECT_EQ(MaskedMaterials::Take(original, /*maskDepth=*/1), maskedMaterial)
        << "objects below the same number of masks must share one copy of the material";
    particles->SetSharedMaterial(maskedMaterial);
    FrameLoop::RunFrame();
    EXPECT_EQ(Device::Get().drawn[1].stencil.readBits, 1) << "must be clipped by the mask";

    particles->sortingOrder = 5;
    FrameLoop::RunFrame();
    EXPECT_THAT(drawn(), ElementsAre("mask", "mask", "front", "effect"));
}

TEST(Canvas, ParticlesDoNotHideTheWholeImageBehindThem) {
    CanvasScene scene;
    scene.AddWidget<Image>("wall", {0, 0, 1136, 640});  // covers the screen
    auto effect = SceneObject::Create("effect", scene.root.Get());
    effect->SetLayer(LayerDefine::UIShowLayer);
    auto particles = effect->Add<ParticleSystem>();
    particles->bursts = {{/*time=*/0, /*count=*/3}};
    particles->Simulate(0.1f);
    FrameLoop::RunFrame();
    ASSERT_EQ(Device::Get().drawn.size(), 2u);
    EXPECT_EQ(Device::Get().drawn[0].object->Name(), "wall");
}

TEST(Canvas, FullyCoveredObjectsAreNotDrawn) {
    CanvasScene scene;
    // The canvas's camera draws over the picture of cityCamera, without clearing it.
    scene.camera->clear = Camera::Clear::Depth;
    scene.camera->depth = 10;
    SceneObject::Create("cityCamera")->Add<Camera>()->visibleLayers = {1u << LayerDefine::standard};
    auto city = SceneObject::Create("city");  // on the standard layer
    city->GetTransform()->SetPosition({0, 0, 10});
    city->Add<MeshRenderer>()->SetMesh(Mesh::Cube());
    auto window = scene.AddWindow("window", 10), room = scene.AddWindow("room", 20);
    scene.AddWidget<Image>("below", {0, 0, 100, 100}, window.Get());
    auto wall = scene.AddWidget<Image>("wall", {0, 0, 1136, 640}, room.Get());
    // With the same texture, "front" would be drawn in one call with the wall.
    scene.AddWidget<Image>("front", {0, 0, 100, 100}, room.Get())->SetSprite(Sprite::Whole(WhitePixel()));
    auto drawFrame = [] {  // returns the names of the drawn objects
        FrameLoop::RunFrame();
        std::string names;
        for (auto& call : Device::Get().drawn) names += call.object->Name() + " ";
        return names;
    };
    EXPECT_EQ(drawFrame(), "city wall front ")
        << "the first frame must draw the covered city, to upload its mesh, but not the covered image";
    EXPECT_EQ(drawFrame(), "wall front ");
    EXPECT_THAT(ShownNames(), ElementsAre("below", "wall", "front"))
        << "hit tests must still find covered graphics";

    auto group = room->Add<CanvasGroup>();
    auto rect = wall->GetRect();
    // Each of these lets the objects behind the wall show through.
    const std::pair<const char*, std::function<void(bool)>> changes[] = {
        {"a translucent colour",
         [&](bool on) {
             wall->SetColour({1, 1, 1, on ? 0.99f : 1});
         }},
        {"a window that fades", [&](bool on) { group->SetAlpha(on ? 0.5f : 1); }},
        {"a gap at the side",
         [&](bool on) {
             rect->SetAnchoredPosition({on ? 1 : 0, 0});
         }},
        {"a gap in the corners",
         [&](bool on) {
             rect->SetLocalEuler({0, 0, on ? 1 : 0});
         }},
        {"a window that opens", [&](bool on) { room->GetTransform()->SetLocalScale(Vec3(on ? 0.9f : 1)); }},
        {"a texture that isn't marked as opaque",
         [&](bool on) { wall->SetSprite(on ? Sprite::Whole(WhitePixel()) : nullptr); }},
        {"a hidden window",
         [&](bool on) { room->SetLayer(on ? LayerDefine::UIHideLayer : LayerDefine::UIShowLayer); }}};
    const std::string everything = "city below wall front ";
    for (auto& [name, change] : changes) {
        change(true);
        EXPECT_EQ(drawFrame(), room->Layer() == LayerDefine::UIShowLayer ? everything : "city below ")
            << name;
        change(false);
        EXPECT_EQ(drawFrame(), "wall front ") << name;
    }
}

// An image can show only a part of its sprite, as progress bars do. This test fills it to a quarter in each
// way, and checks the area and the centroid of the triangles.
TEST(Image, FillsFromAllSides) {
    struct Case {
        Image::FillMethod method;
        // The side where filling starts. Horizontal: 0 left, 1 right. Vertical: 0 bottom, 1 top. Radial: 0
        // bottom, 1 right, 2 top, 3 left.
        int origin;
        bool clockwise;
        Vec2 centroid;  // relative to the centre of the image, whose sides are at -1 and 1
    };
    using Fill = Image::FillMethod;
    constexpr auto methodNames = NamesOf(Fill{});
    CanvasScene scene;
    auto image = scene.AddWidget<Image>("image", {0, 0, 200, 100});
    image->SetSprite(Sprite::Whole(WhitePixel()));
    image->SetType(Image::Type::Filled);
    for (auto& c : std::vector<Case>{{Fill::Horizontal, 0, true, {-0.75f, 0}},
                                     {Fill::Horizontal, 1, true, {0.75f, 0}},
                                     {Fill::Vertical, 0, true, {0, -0.75f}},
                                     {Fill::Vertical, 1, true, {0, 0.75f}},
                                     {Fill::Radial, 0, true, {-0.5f, -0.5f}},
                                     {Fill::Radial, 0, false, {0.5f, -0.5f}},
                                     {Fill::Radial, 1, true, {0.5f, -0.5f}},
                                     {Fill::Radial, 2, true, {0.5f, 0.5f}},
                                     {Fill::Radial, 3, true, {-0.5f, 0.5f}}}) {
        SCOPED_TRACE(testing::Message() << methodNames[static_cast<size_t>(c.method)] << ", origin "
                                        << c.origin << (c.clockwise ? ", clockwise" : ", counter-clockwise"));
        image->SetFillMethod(c.method);
        image->SetFillOrigin(c.origin);
        image->SetClockwise(c.clockwise);
        image->SetFillAmount(0.25f);
        FrameLoop::RunFrame();
        auto& call = Device::Get().drawn.at(0);
        float area = 0;
        Vec2 centroid(0);
        for (uint32_t i = 0; i < call.indexCount; i += 3) {
            Vec2 corner[3];
            for (int k = 0; k < 3; ++k)
                corner[k] = Vec2(call.mesh->vertices[call.mesh->indices[call.firstIndex + i + k]].position);
            Vec2 a = corner[1] - corner[0], b = corner[2] - corner[0];
            float triangleArea = std::abs(a.x * b.y - a.y * b.x) / 2;
            area += triangleArea;
            centroid += (corner[0] + corner[1] + corner[2]) / 3.0f * triangleArea;
        }
        EXPECT_NEAR(area, 200 * 100 / 4, 1);
        centroid /= area * Vec2(100, 50);  // half the size of the image
        EXPECT_NEAR(centroid.x, c.centroid.x, 0.01f);
        EXPECT_NEAR(centroid.y, c.centroid.y, 0.01f);
    }
}

TEST(Canvas, HitsSkipHiddenAndClippedGraphics) {
    CanvasScene scene;
    auto window = scene.AddWindow("window", 10);
    scene.AddWidget<Image>("ground", {0, 0, 1136, 640});
    auto& mask = scene.AddObject("mask", {0, 0, 100, 100}, window.Get());
    mask.Add<Image>()->SetRayTarget(false);  // hit tests ignore it
    mask.Add<Mask>();
    scene.AddWidget<Image>("button", {40, 0, 100, 100}, &mask);
    FrameLoop::RunFrame();
    auto hits = [&](Vec2 fromCentre) {
        std::vector<std::string> names;
        for (auto& hit : Canvas::HitsAt(CanvasScene::screenCentre + fromCentre))
            names.push_back(hit.graphic->Owner()->Name());
        return names;
    };
    EXPECT_THAT(hits({20, 0}), ElementsAre("ground"));  // the window has no Raycaster yet
    window->Add<Raycaster>();
    EXPECT_THAT(hits({20, 0}), ElementsAre("button", "ground"));
    EXPECT_THAT(hits({70, 0}), ElementsAre("ground"));  // clipped by the mask
    window->SetLayer(LayerDefine::UIHideLayer);
    EXPECT_THAT(hits({20, 0}), ElementsAre("ground"));
}

TEST(Canvas, HitsSkipDestroyedCanvases) {
    CanvasScene scene;
    scene.AddWidget<Image>("ground", {0, 0, 1136, 640});
    auto& badge = scene.AddObject("badge", {0, 0, 100, 100});
    badge.SetLayer(LayerDefine::UIShowLayer);
    badge.Add<Canvas>();
    badge.Add<Raycaster>();
    badge.Add<Image>();
    FrameLoop::RunFrame();
    ASSERT_EQ(Canvas::HitsAt(CanvasScene::screenCentre).size(), 2u);
    DestroyNow(&badge);
    EXPECT_EQ(Canvas::HitsAt(CanvasScene::screenCentre).size(), 1u);
}

// Changes an image that a mask clips. Hit tests must find it exactly at those points that are in the
// rectangles of both, directly after each change and also after the next frame.
TEST(Canvas, HitsMatchTheRectangle) {
    CanvasScene scene;
    auto& mask = scene.AddObject("mask", {0, 0, 1000, 600});
    mask.Add<Image>()->SetRayTarget(false);
    mask.Add<Mask>();
    auto& list = scene.AddObject("list", {0, 0, 10, 10}, &mask);
    auto& parent = scene.AddObject("parent", {0, 0, 200, 200}, &list);
    auto image = scene.AddWidget<Image>("image", {0, 0, 60, 20}, &parent);
    auto rect = image->GetRect();
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"no change", [] {}},
        {"move",
         [&] {
             rect->SetAnchoredPosition({200, 100});
         }},
        {"resize",
         [&] {
             rect->SetSizeDelta({20, 200});
         }},
        {"turn",
         [&] {
             rect->SetLocalEuler({0, 0, 30});
         }},
        {"tilt out of the canvas",
         [&] {
             rect->SetLocalEuler({0, 60, 30});
         }},
        {"stretch the parent",
         [&] {
             parent.GetRect()->SetLocalScale({2, 1, 1});
         }},
        {"scroll",
         [&] {
             list.GetRect()->SetAnchoredPosition({-150, -70});
         }},
        {"anchor to the parent's right side",
         [&] {
             rect->SetAnchorMax({1, 0.5f});
         }},
        {"resize the parent",
         [&] {
             parent.GetRect()->SetSizeDelta({300, 100});
         }},
        {"move the canvas",
         [&] {
             scene.root->GetRect()->SetLocalPosition({40, 0, 0});
         }},
    };
    FrameLoop::RunFrame();
    int pointsInside = 0;
    for (auto& [name, apply] : changes) {
        apply();
        for (bool isNextFrame : {false, true}) {
            SCOPED_TRACE(testing::Message() << name << (isNextFrame ? ", after the next frame" : ""));
            if (isNextFrame) FrameLoop::RunFrame();
            for (float x = 5; x < 1136; x += 10)
                for (float y = 5; y < 640; y += 10) {
                    bool isInside = RectContainsScreenPoint(*rect, {x, y}, scene.camera.Get()) &&
                                    RectContainsScreenPoint(*mask.GetRect(), {x, y}, scene.camera.Get());
                    pointsInside += isInside;
                    EXPECT_EQ(!Canvas::HitsAt({x, y}).empty(), isInside) << x << ", " << y;
                }
        }
    }
    EXPECT_GT(pointsInside, 200) << "the rectangle must contain enough of the tested points";
}

}  // namespace
