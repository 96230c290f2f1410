#include <SDL2/SDL.h>
#include <gtest/gtest.h>

#include <fstream>
#include <random>

#include "engine/kernel/GameObjectUtil.h"
#include "platform/Window.h"
#include "platform/canvas/CanvasBatcher.h"
#include "platform/canvas/CanvasScene.h"

using namespace Platform;
using EngineCore::GameObjectUtil::GetOrAddComponent;

namespace {

// The canvas has 1136 x 640 units. The x and y of a rectangle are its centre, relative to its parent's
// centre. Most tests use a screen of half the canvas's size, so that a canvas unit is half a pixel.
constexpr Vec2 halfSize{568, 320};
constexpr int centreX = 284, centreY = 160;  // the pixel in the middle of this screen

using Rgb = std::array<int, 3>;
constexpr Rgb white{255, 255, 255}, red{255, 0, 0}, green{0, 255, 0}, blue{0, 0, 255};

// Renders a canvas into a texture of the screen's size, and reads its pixels. If the environment variable
// PICTURES names a folder, the pictures are saved there as PNG files.
class CanvasPixelsTest : public testing::Test {
protected:
    void CreateScene(Vec2 screen) {
        ASSERT_TRUE(Window::Open("test", 64, 64));
        Camera::screenSize = screen;
        Device::Create(Device::Kind::OpenGL);
        scene = std::make_unique<CanvasScene>(Device::Kind::OpenGL);
        scene->root->Get<CanvasScaler>()->SetMatch(1);  // 640 units fill the height of the screen
        scene->camera->target =
            Make<RenderTexture>(static_cast<int>(screen.x), static_cast<int>(screen.y), /*withDepth=*/true);
    }
    ~CanvasPixelsTest() override {
        FrameLoop::Quit();
        scene = nullptr;
        Device::Destroy();
        Window::Close();
    }

    Pixels Render(const char* name) {
        FrameLoop::RunFrame();
        Device::Get().SetTarget(scene->camera->target.Get());
        auto pixels = Device::Get().Read();
        if (auto* folder = std::getenv("PICTURES")) {
            auto png = EncodePng(pixels);
            std::ofstream(std::string(folder) + "/" + name + ".png", std::ios::binary)
                .write(reinterpret_cast<const char*>(png.data()), static_cast<std::streamsize>(png.size()));
        }
        return pixels;
    }
    // Renders after discarding the draw calls of all canvases (by SetEnabled) and all vertices.
    Pixels RenderFromScratch() {
        for (auto& canvas : scene->root->GetAllBelow<Canvas>())
            if (canvas->IsActive()) canvas->SetEnabled(false), canvas->SetEnabled(true);
        for (auto& graphic : scene->root->GetAllBelow<Graphic>()) graphic->MarkAllDirty();
        return Render("redrawn");
    }
    // The results of hit tests all over the screen. A null separates the points.
    static std::vector<Weak<Graphic>> AllHits() {
        std::vector<Weak<Graphic>> hits;
        for (float x = 5; x < Camera::screenSize.x; x += 10)
            for (float y = 5; y < Camera::screenSize.y; y += 10) {
                for (auto& hit : Canvas::HitsAt({x, y})) hits.push_back(hit.graphic);
                hits.emplace_back();
            }
        return hits;
    }
    // Hit tests skip graphics whose bounds don't contain the point. A canvas that is marked as dirty tests
    // all of its graphics, which must give the same result.
    void ExpectHitTestsMissNothing() {
        auto hits = AllHits();
        for (auto& canvas : scene->root->GetAllBelow<Canvas>()) Canvas::MarkTreeDirty(*canvas->Owner());
        EXPECT_TRUE(hits == AllHits()) << "hit tests must find all graphics at the point";
    }
    // The colour of a pixel. The origin is at the bottom left.
    static Rgb At(const Pixels& p, int x, int y) {
        auto* c = &p.bytes[(static_cast<size_t>(y) * p.width + x) * 4];
        return {c[0], c[1], c[2]};
    }

    std::unique_ptr<CanvasScene> scene;
};

// A disc on a transparent background.
Ref<Sprite> Disc(Colour colour) {
    Pixels disc{32, 32, {}};
    for (int y = 0; y < 32; ++y)
        for (int x = 0; x < 32; ++x) {
            bool inside = (x - 15.5f) * (x - 15.5f) + (y - 15.5f) * (y - 15.5f) < 15 * 15;
            colour.a = inside ? 1 : 0;
            for (uint8_t part : colour.Bytes()) disc.bytes.push_back(part);
        }
    return Sprite::Whole(Make<Texture>(disc));
}

// Draws 75 panels. Each has a badge, an image and a price tag, which overlap a little.
TEST_F(CanvasPixelsTest, MergedDrawsLookTheSame) {
    CreateScene(halfSize);
    std::vector<Ref<Sprite>> sprites{Disc({1, 0.9f, 0.7f}), Disc({0.8f, 0.1f, 0.1f}),
                                     Disc({0.1f, 0.5f, 0.2f}), Disc({0.2f, 0.2f, 0.7f})};
    sprites[0]->border = {12, 12, 12, 12};
    auto window = scene->AddWindow("window", /*sortingOrder=*/10);
    std::vector<Weak<Image>> images;
    auto add = [&](int spriteIndex, Rectangle rect) {
        images.push_back(scene->AddWidget<Image>("image", rect, window.Get()));
        images.back()->SetSprite(sprites[spriteIndex]);
        images.back()->SetType(spriteIndex ? Image::Type::Simple : Image::Type::Sliced);
    };
    for (int row = 0; row < 15; ++row)
        for (int column = 0; column < 5; ++column) {
            float x = column * 220 - 440.0f, y = row * 41 - 287.0f;
            add(0, {x, y, 210, 39});          // panel
            add(1, {x - 80, y, 30, 30});      // badge
            add(2, {x - 60, y + 5, 30, 20});  // image
            add(3, {x + 70, y - 8, 50, 25});  // price tag, which reaches a little below its panel
        }
    auto merged = Render("merged");
    EXPECT_EQ(images.size(), 300u);
    EXPECT_LE(Device::Get().frame.draws, 30);  // most images share a draw call

    // Images with different materials can't share a draw call.
    for (auto& image : images) image->SetMaterial(Make<Material>(Shader::Find("UI/Default")));
    auto unmerged = Render("unmerged");
    EXPECT_EQ(Device::Get().frame.draws, 300);
    EXPECT_EQ(merged.bytes, unmerged.bytes);
}

TEST_F(CanvasPixelsTest, MasksClipToTheirShape) {
    CreateScene(halfSize);
    scene->AddWidget<Image>("ground", {0, 0, 1136, 640})->SetColour({1, 1, 1, 1});
    auto outer = scene->AddWidget<Image>("outer", {0, 0, 200, 200});
    outer->SetSprite(Disc({1, 0, 0}));
    outer->Owner()->Add<Mask>();
    auto inner = scene->AddWidget<Image>("inner", {50, 0, 100, 100}, outer->Owner().Get());
    inner->SetColour({0, 0, 0, 0});
    inner->Owner()->Add<Mask>()->showGraphic = false;
    scene->AddWidget<Image>("deep", {0, 0, 500, 500}, inner->Owner().Get())->SetColour({0, 0, 1, 1});
    scene->AddWidget<Image>("after", {-200, 0, 100, 100})->SetColour({0, 1, 0, 1});
    auto picture = Render("masks");
    struct Case {
        int x, y;  // canvas units from the centre
        Rgb colour;
    };
    for (auto& c : std::vector<Case>{{0, 0, blue},     // inside both masks
                                     {-50, 0, red},    // only inside the outer mask
                                     {80, 80, white},  // a transparent corner of the outer mask's image
                                     {97, 45, white},  // only inside the inner mask
                                     {130, 0, white},
                                     {-200, 0, green}}) {
        EXPECT_EQ(At(picture, centreX + c.x / 2, centreY + c.y / 2), c.colour) << c.x << ", " << c.y;
    }
}

TEST_F(CanvasPixelsTest, TextIsSharpInAnEnlargedWindow) {
    CreateScene(halfSize);
    scene->AddWidget<Text>("label", {0, 0, 300, 40})->SetText("侦探 detective");
    // The window shows the screen twice as large. A texture of the window's size stands for it.
    Vec2 windowSize = halfSize * 2.0f;
    int width = static_cast<int>(windowSize.x), height = static_cast<int>(windowSize.y);
    SDL_SetWindowSize(Window::SdlWindow(), width, height);
    scene->camera->target = Make<RenderTexture>(width, height, /*withDepth=*/true);
    auto enlarged = Render("enlarged");
    Camera::screenSize = windowSize;
    scene->root->Get<CanvasScaler>()->Apply();
    EXPECT_EQ(enlarged.bytes, Render("large").bytes) << "the text must look the same on a larger screen";
}

TEST_F(CanvasPixelsTest, ShadowsAreDrawnBehindTheirImage) {
    CreateScene(halfSize);
    scene->AddWidget<Image>("ground", {0, 0, 1136, 640})->SetColour({1, 1, 1, 1});
    auto sheet = scene->AddWidget<Image>("sheet", {0, 0, 100, 100});
    sheet->SetColour({1, 0, 0, 1});
    auto shadow = sheet->Owner()->Add<Shadow>();
    shadow->colour = {0, 0, 1, 1};
    shadow->offset = {20, -20};
    for (bool outline : {false, true}) {
        shadow->outline = outline;
        sheet->MarkAllDirty();
        auto picture = Render("shadow");
        EXPECT_EQ(At(picture, centreX, centreY), red);
        EXPECT_EQ(At(picture, centreX + 30, centreY - 30), blue) << "the shadow must reach beyond the sheet";
        EXPECT_EQ(At(picture, centreX - 30, centreY + 30), outline ? blue : white)
            << "only an outline must reach beyond the opposite corner";
    }
}

// After random changes, the incrementally updated canvas must look like one that is drawn from scratch.
TEST_F(CanvasPixelsTest, ChangesMatchAFullRedraw) {
    CreateScene({284, 160});
    std::mt19937 random(7);
    // A random number from 0 to count - 1. As a bool, it is mostly true: only 0 is false.
    auto pick = [&](int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); };
    std::vector<Ref<Sprite>> sprites{{}, Disc({1, 0.5f, 0}), Disc({0, 0.5f, 1})};
    sprites[1]->border = {10, 10, 10, 10};
    std::vector<Weak<SceneObject>> objects{scene->root, scene->AddWindow("window", /*sortingOrder=*/5)};
    objects[1]->Add<Raycaster>();
    for (int i = 0; i < 40; ++i) {
        auto& parent = *objects[pick(static_cast<int>(objects.size()))];
        Rectangle rect(pick(400) - 200, pick(240) - 120, 60 + pick(200), 40 + pick(100));
        auto& object = scene->AddObject("object", rect, &parent);
        if (i % 3)
            object.Add<Image>();
        else
            object.Add<Text>()->SetText("房间 " + std::to_string(i));
        objects.emplace_back(&object);
    }
    for (int step = 0; step < 160; ++step) {
        auto& object = *objects[2 + pick(40)];  // not the root or the window
        auto graphic = object.Get<Graphic>();
        const std::pair<const char*, std::function<void()>> changes[] = {
            // Some alphas exceed 1: both pictures must treat them in the same way.
            {"move",
             [&] {
                 object.GetRect()->SetAnchoredPosition({pick(400) - 200, pick(240) - 120});
             }},
            {"resize",
             [&] {
                 object.GetRect()->SetSizeDelta({20 + pick(300), 20 + pick(200)});
             }},
            {"scale", [&] { object.GetRect()->SetLocalScale(Vec3(0.5f + pick(4) * 0.25f)); }},
            {"turn",
             [&] {
                 object.GetRect()->SetLocalEuler({0, 0, pick(4) * 15});
             }},
            {"recolour",
             [&] {
                 graphic->SetColour({pick(3) / 2.0f, pick(3) / 2.0f, pick(3) / 2.0f, pick(6) / 3.0f});
             }},
            {"fade", [&] { GetOrAddComponent<CanvasGroup>(&object)->SetAlpha(pick(8) / 5.0f); }},
            {"activate or deactivate", [&] { object.SetActive(pick(4)); }},
            {"enable or disable", [&] { graphic->SetEnabled(pick(4)); }},
            {"reorder", [&] { object.SetSiblingIndex(pick(6)); }},
            {"change the parent",
             [&] {
                 auto& parent = *objects[pick(42)];
                 if (!parent.IsPartOf(&object)) object.SetParent(&parent, pick(2));
             }},
            {"mask", [&] { GetOrAddComponent<Mask>(&object)->SetEnabled(!pick(4)); }},
            {"add or change a canvas",
             [&] {
                 GetOrAddComponent<Raycaster>(&object);
                 auto canvas = GetOrAddComponent<Canvas>(&object);
                 canvas->SetEnabled(pick(6));
                 canvas->SetOverrideSorting(pick(2));
                 canvas->SetSortingOrder(pick(9));
                 object.SetLayer(pick(6) ? LayerDefine::UIShowLayer : LayerDefine::UIHideLayer);
             }},
            {"change the text or sprite",
             [&] {
                 if (auto text = object.Get<Text>()) {
                     text->SetText(
                         std::string(static_cast<size_t>(pick(20)), static_cast<char>('a' + pick(26))));
                 } else {
                     object.Get<Image>()->SetSprite(sprites[pick(3)]);
                     object.Get<Image>()->SetType(static_cast<Image::Type>(pick(3)));
                     object.Get<Image>()->SetFillAmount(pick(5) / 4.0f);
                 }
             }},
        };
        auto& [name, apply] = changes[pick(std::size(changes))];
        SCOPED_TRACE(testing::Message() << "step " << step << ": " << name);
        apply();
        auto changed = Render("changed");
        if (step % 4) continue;  // so that several changes add up
        ExpectHitTestsMissNothing();
        ASSERT_EQ(changed.bytes, RenderFromScratch().bytes);
    }
}

// Scrolling doesn't rewrite vertices. Mixed with other changes, the result must still be right.
TEST_F(CanvasPixelsTest, ScrollingMatchesAFullRedraw) {
    CreateScene(halfSize);
    auto window = scene->AddWindow("window", /*sortingOrder=*/5);
    window->Add<Raycaster>();
    auto view = scene->AddWidget<Image>("view", {30, 10, 500, 400}, window.Get())->Owner();
    view->Add<Mask>();
    auto& list = scene->AddObject("list", {0, 0, 500, 3000}, view.Get());
    std::vector<Weak<SceneObject>> rows;
    for (int i = 0; i < 60; ++i) {
        float y = 1475 - i * 50.0f;
        auto row = scene->AddWidget<Image>("row", {0, y, 480, 46}, &list)->Owner();
        row->Get<Image>()->SetColour({0.2f + i % 5 * 0.2f, 0.5f, 0.8f, 1});
        scene->AddWidget<Text>("label", {0, 0, 300, 40}, row.Get())->SetText("房间 " + std::to_string(i));
        // A nested mask, with images that overlap the next row.
        auto shelf = scene->AddWidget<Image>("shelf", {-180, 0, 90, 60}, row.Get())->Owner();
        shelf->Add<Mask>()->showGraphic = false;
        scene->AddWidget<Image>("item", {i % 7 * 20.0f - 60, 0, 60, 60}, shelf.Get())
            ->SetSprite(Disc({1, i % 3 * 0.5f, 0}));
        rows.push_back(row);
    }
    for (int step = 0; step < 48; ++step) {
        SCOPED_TRACE(step);
        list.GetRect()->SetAnchoredPosition({step % 5 * 3.0f, std::sin(step * 0.3f) * 1300});
        auto& row = *rows[static_cast<size_t>(step * 7 % 60)];
        auto shelf = row.Child(1);
        if (step % 8 == 1) row.GetRect()->SetAnchoredPosition(row.GetRect()->AnchoredPosition() + Vec2(9, 4));
        if (step % 8 == 2) row.Child(0)->Get<Text>()->SetText("sold");
        if (step % 8 == 3) GetOrAddComponent<CanvasGroup>(&list)->SetAlpha(0.5f + step % 3 * 0.25f);
        if (step % 8 == 4) list.GetRect()->SetLocalScale(Vec3(step % 16 < 8 ? 0.9f : 1));
        if (step % 8 == 5) shelf->Child(0)->GetRect()->SetAnchoredPosition({step - 20, 5});
        if (step % 8 == 6) view->GetRect()->SetAnchoredPosition({step, -step});
        if (step % 8 == 7) list.GetRect()->SetSizeDelta({500, 3000 + step});
        auto scrolled = Render("scrolled");
        if (step % 3) continue;  // so that several changes add up
        ExpectHitTestsMissNothing();
        ASSERT_EQ(scrolled.bytes, RenderFromScratch().bytes);
    }
}

// Graphics have no lightmap, so lightUv gives shaders the pixel's position instead: in canvas units, relative
// to the graphic's pivot.
TEST_F(CanvasPixelsTest, ShadersGetLocalPositions) {
    CreateScene(halfSize);
    auto& parent = scene->AddObject("parent", {200, 100, 300, 300});
    auto sheet = scene->AddWidget<Image>("sheet", {50, 0, 100, 100}, &parent);
    sheet->SetMaterial(Make<Material>(Shader::Read(
        "halves.shader", "shader Halves\npass nodepth\n    O = vec4(step(0.0, lightUv), 1.0, 1.0);\n")));
    auto picture = Render("halves");
    // x and y are canvas units from the centre of the sheet, which is at (250, 100) on the canvas.
    auto at = [&](float x, float y) {
        return At(picture, static_cast<int>(centreX + (250 + x) / 2),
                  static_cast<int>(centreY + (100 + y) / 2));
    };
    // The shader returns red right of the centre and green above it; blue everywhere.
    EXPECT_EQ(at(-20, -20), blue);
    EXPECT_EQ(at(20, -20), (Rgb{255, 0, 255}));
    EXPECT_EQ(at(-20, 20), (Rgb{0, 255, 255}));
}

// Vertical strokes have the full colour of the text, even if a canvas unit isn't a whole number of pixels.
TEST_F(CanvasPixelsTest, TextIsSharp) {
    CreateScene({1429, 805});
    scene->AddWidget<Image>("ground", {0, 0, 1136, 640});
    auto window = scene->AddWindow("window", /*sortingOrder=*/10);
    auto label = scene->AddWidget<Text>("label", {0.37f, 0.21f, 400, 60}, window.Get());
    label->SetText("侦探 HIT 1234 ☕😀");
    label->SetColour({0, 0, 0, 1});
    auto picture = Render("letters");
    int black = 0, grey = 0;  // pixels of the text; the others are white
    for (size_t i = 0; i < picture.bytes.size(); i += 4) {
        int brightness = picture.bytes[i];  // of the red channel
        if (brightness < 40)
            ++black;
        else if (brightness < 215)
            ++grey;
    }
    EXPECT_GT(black, grey) << "most pixels of the text must have its full colour";
}

}  // namespace
