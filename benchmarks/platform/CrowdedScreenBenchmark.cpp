// Time that the main thread needs for a frame with 300 images, 200 labels and 60 meshes. Set OPENGL=1 in the
// environment to draw them with OpenGL. Otherwise the draw calls are only counted.
#include <benchmark/benchmark.h>

#include <chrono>
#include <cstdlib>

#include "platform/FrameLoop.h"
#include "platform/SceneObject.h"
#include "platform/Window.h"
#include "platform/canvas/Canvas.h"
#include "platform/canvas/Image.h"
#include "platform/canvas/Layout.h"
#include "platform/canvas/Mask.h"
#include "platform/canvas/Text.h"
#include "platform/pointer/PointerEvent.h"
#include "platform/render/Device.h"
#include "platform/render/Renderer.h"

using namespace Platform;

namespace {

void EnsureDevice() {
    if (Device::Exists()) return;
    bool usesOpenGL = std::getenv("OPENGL");
    Camera::screenSize = {1136, 640};
    if (usesOpenGL) Window::Open("benchmark", 1136, 640);
    Device::Create(usesOpenGL ? Device::Kind::OpenGL : Device::Kind::Counting);
}

// The objects that all benchmarks draw. Some images and labels overlap. The images use eight textures.
struct Screen {
    Screen() {
        EnsureDevice();
        root = SceneObject::CreateRect("UIRoot");
        root->Add<Canvas>();
        root->GetRect()->SetSizeDelta({1136, 640});
        auto cameraObject = SceneObject::Create("UICamera", root.Get());
        cameraObject->GetTransform()->SetPosition({0, 0, -100});
        auto camera = cameraObject->Add<Camera>();
        camera->orthographic = true;
        camera->halfHeight = 320;
        for (auto& sprite : sprites) sprite = Sprite::Whole(Make<Texture>(Pixels(8, 8)));
        for (int i = 0; i < 300; ++i) images.push_back(AddImage(*root, i));
        for (int i = 0; i < 200; ++i) {
            labels.push_back(AddChild(*root, {90, 24}, PositionOf(i * 3 + 1))->Add<Text>());
            labels.back()->SetText("label " + std::to_string(i));
        }
        for (int i = 0; i < 60; ++i) {
            auto cube = SceneObject::Create("cube");
            cube->GetTransform()->SetPosition(Vec3(PositionOf(i * 5), 10));
            cube->GetTransform()->SetLocalScale(Vec3(30));
            cube->Add<MeshRenderer>()->SetMesh(Mesh::Cube());
            cubes.push_back(cube);
        }
        for (int i = 0; i < 3; ++i) FrameLoop::RunFrame();  // until no layout or mesh is dirty
    }
    ~Screen() { FrameLoop::Quit(); }

    // Spreads objects over the screen: the positions look random, but are the same in each run.
    static Vec2 PositionOf(int i) {
        return {static_cast<float>(i * 73 % 1050 - 525), static_cast<float>(i * 131 % 580 - 290)};
    }
    static Ref<SceneObject> AddChild(SceneObject& parent, const Vec2& size, const Vec2& position) {
        auto child = SceneObject::CreateRect("child", &parent);
        child->GetRect()->SetSizeDelta(size);
        child->GetRect()->SetAnchoredPosition(position);
        return child;
    }
    // The number i selects the position and the texture.
    Weak<Image> AddImage(SceneObject& parent, int i) const {
        auto image = AddChild(parent, {48, 48}, PositionOf(i))->Add<Image>();
        image->SetSprite(sprites[i % 8]);
        return image;
    }

    // Moves, scales and fades images, to and fro within 60 frames.
    void AnimateImages(int count, int frame) const {
        float progress = std::abs(static_cast<float>(frame % 60) / 30 - 1);
        for (int i = 0; i < count; ++i) {
            int index = i * 7;  // spread over the drawing order
            auto& image = *images[static_cast<size_t>(index)];
            image.GetRect()->SetAnchoredPosition(PositionOf(index) + Vec2(progress * 80, 0));
            image.GetRect()->SetLocalScale(Vec3(0.6f + progress * 0.4f));
            image.SetColour({1, 1, 1, 0.2f + progress * 0.8f});
        }
    }

    // Measures frames. Each includes a call of `change`, which gets the number of the frame.
    void Run(benchmark::State& state, const std::function<void(int)>& change) {
        int frame = 0;
        for (auto _ : state) {
            change(++frame);
            FrameLoop::RunFrame();
        }
        state.counters["draws"] = Device::Get().frame.draws;  // draw calls of the last frame
    }

    Ref<SceneObject> root;
    Ref<Sprite> sprites[8];
    std::vector<Weak<Image>> images;
    std::vector<Weak<Text>> labels;
    std::vector<Ref<SceneObject>> cubes;
};

void CrowdedScreenUnchanged(benchmark::State& state) {
    Screen().Run(state, [](int) {});
}
BENCHMARK(CrowdedScreenUnchanged);

void CrowdedScreenChangeOneLabel(benchmark::State& state) {
    Screen screen;
    screen.Run(state,
               [&](int frame) { screen.labels[100]->SetText("score " + std::to_string(frame % 1000)); });
}
BENCHMARK(CrowdedScreenChangeOneLabel);

void CrowdedScreenAnimate40Images(benchmark::State& state) {
    Screen screen;
    screen.Run(state, [&](int frame) { screen.AnimateImages(40, frame); });
}
BENCHMARK(CrowdedScreenAnimate40Images);

// How much longer a frame takes while a pointer is over the screen. Measures frames with and without a
// pointer alternately, so that other load on the machine slows down both. The argument is the number of
// moving images.
void CrowdedScreenPointer(benchmark::State& state) {
    Screen screen;
    screen.root->Add<Raycaster>();
    std::chrono::duration<double, std::micro> duration[2]{};  // without and with a pointer
    std::vector<char> otherMemory(8 << 20);
    constexpr int framesPerTurn = 60;
    for (auto _ : state)
        for (bool hasPointer : {false, true}) {
            hasPointer ? PointerInput::Move(0, Camera::screenSize / 2.0f) : PointerInput::Leave(0);
            FrameLoop::RunFrame();  // not measured: the pointer enters or leaves in this frame
            for (int frame = 0; frame < framesPerTurn; ++frame) {
                // Evicts the processor's cache, as other programs do between two frames of the game.
                constexpr size_t cacheLine = 64;
                for (size_t at = 0; at < otherMemory.size(); at += cacheLine) ++otherMemory[at];
                auto start = std::chrono::steady_clock::now();
                screen.AnimateImages(static_cast<int>(state.range(0)), frame);
                FrameLoop::RunFrame();
                duration[hasPointer] += std::chrono::steady_clock::now() - start;
            }
        }
    double frames = static_cast<double>(state.iterations()) * framesPerTurn;
    state.counters["us_without"] = duration[0].count() / frames;
    state.counters["us_with"] = duration[1].count() / frames;
    state.counters["percent_longer"] = (duration[1] / duration[0] - 1) * 100;
}
BENCHMARK(CrowdedScreenPointer)->Arg(0)->Arg(40);

void CrowdedScreenRecreate100Rows(benchmark::State& state) {
    Screen screen;
    std::vector<Ref<SceneObject>> rows;
    screen.Run(state, [&](int frame) {
        for (auto& row : rows) DestroyNow(row);
        rows.clear();
        for (int i = 0; i < 100; ++i) {
            auto row = Screen::AddChild(*screen.root, {300, 40}, Screen::PositionOf(i * 11));
            row->Add<Image>();
            screen.AddImage(*row, i % 4);  // one of four images, which lie beside the row
            Screen::AddChild(*row, {200, 30}, {0, 0})->Add<Text>()->SetText("row " + std::to_string(i));
            rows.push_back(row);
        }
    });
}
BENCHMARK(CrowdedScreenRecreate100Rows);

void CrowdedScreenScrollMaskedList(benchmark::State& state) {
    Screen screen;
    auto view = Screen::AddChild(*screen.root, {400, 500}, {0, 0});
    view->Add<Image>();
    view->Add<Mask>();
    auto list = Screen::AddChild(*view, {400, 40000}, {0, 0});
    list->Add<VerticalLayout>();
    for (int i = 0; i < 1000; ++i) {
        auto row = Screen::AddChild(*list, {400, 40}, {0, 0});
        row->Add<Image>();
        Screen::AddChild(*row, {300, 30}, {0, 0})->Add<Text>()->SetText("row " + std::to_string(i));
    }
    screen.Run(state, [&](int frame) {
        list->GetRect()->SetAnchoredPosition({0, static_cast<float>(frame * 3 % 30000 - 15000)});
    });
}
BENCHMARK(CrowdedScreenScrollMaskedList);

}  // namespace
