// Time that the main thread needs for a frame with 300 images, 200 labels and 60 meshes. Set DRAWS=1 in the
// environment to draw with OpenGL; otherwise the draw calls are only counted.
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

void MakeDevice() {
    if (Device::Exists()) return;
    bool draws = std::getenv("DRAWS");
    Camera::screenSize = {1136, 640};
    if (draws) Window::Open("crowd", 1136, 640);
    Device::Create(draws ? Device::Kind::OpenGL : Device::Kind::Counting);
}

// Some images and labels overlap. The images use eight textures.
struct Screen {
    Screen() {
        MakeDevice();
        root = SceneObject::CreateRect("UIRoot");
        root->Add<Canvas>();
        root->GetRect()->SetSizeDelta({1136, 640});
        auto eye = SceneObject::Create("UICamera", root.Get());
        eye->GetTransform()->SetPosition({0, 0, -100});
        auto camera = eye->Add<Camera>();
        camera->orthographic = true;
        camera->halfHeight = 320;
        for (auto& page : pages) page = Sprite::Whole(Make<Texture>(Pixels(8, 8)));
        for (int i = 0; i < 300; ++i) pictures.push_back(AddPicture(*root, i));
        for (int i = 0; i < 200; ++i) {
            labels.push_back(Child(*root, {90, 24}, Place(i * 3 + 1))->Add<Text>());
            labels.back()->SetText("label " + std::to_string(i));
        }
        for (int i = 0; i < 60; ++i) {
            auto thing = SceneObject::Create("thing");
            thing->GetTransform()->SetPosition(Vec3(Place(i * 5), 10));
            thing->GetTransform()->SetLocalScale(Vec3(30));
            thing->Add<MeshRenderer>()->SetMesh(Mesh::Cube());
            things.push_back(thing);
        }
        for (int i = 0; i < 3; ++i) FrameLoop::RunFrame();
    }
    ~Screen() { FrameLoop::Quit(); }

    static Vec2 Place(int i) {
        return {static_cast<float>(i * 73 % 1050 - 525), static_cast<float>(i * 131 % 580 - 290)};
    }
    static Ref<SceneObject> Child(SceneObject& parent, const Vec2& size, const Vec2& at) {
        auto child = SceneObject::CreateRect("part", &parent);
        child->GetRect()->SetSizeDelta(size);
        child->GetRect()->SetAnchoredPosition(at);
        return child;
    }
    Weak<Image> AddPicture(SceneObject& parent, int i) const {
        auto picture = Child(parent, {48, 48}, Place(i))->Add<Image>();
        picture->SetSprite(pages[i % 8]);
        return picture;
    }

    void MovePictures(int count, int frame) const {
        float way = std::abs(static_cast<float>(frame % 60) / 30 - 1);
        for (int i = 0; i < count; ++i) {
            auto& picture = *pictures[static_cast<size_t>(i) * 7];
            picture.GetRect()->SetAnchoredPosition(Place(i * 7) + Vec2(way * 80, 0));
            picture.GetRect()->SetLocalScale(Vec3(0.6f + way * 0.4f));
            picture.SetColour({1, 1, 1, 0.2f + way * 0.8f});
        }
    }

    void Run(benchmark::State& state, const std::function<void(int)>& change) {
        int frame = 0;
        for (auto _ : state) {
            change(++frame);
            Device::Get().BeginFrame();
            FrameLoop::RunFrame();
        }
        state.counters["draws"] = Device::Get().frame.draws;
    }

    Ref<SceneObject> root;
    Ref<Sprite> pages[8];
    std::vector<Weak<Image>> pictures;
    std::vector<Weak<Text>> labels;
    std::vector<Ref<SceneObject>> things;
};

void NothingChanges(benchmark::State& state) {
    Screen().Run(state, [](int) {});
}
BENCHMARK(NothingChanges);

void OneLabelChanges(benchmark::State& state) {
    Screen screen;
    screen.Run(state,
               [&](int frame) { screen.labels[100]->SetText("score " + std::to_string(frame % 1000)); });
}
BENCHMARK(OneLabelChanges);

void FortyPicturesMoveGrowAndFade(benchmark::State& state) {
    Screen screen;
    screen.Run(state, [&](int frame) { screen.MovePictures(40, frame); });
}
BENCHMARK(FortyPicturesMoveGrowAndFade);

// How much longer a frame takes while a pointer is over the screen. Measures with and without a pointer by
// turns, so that other load on the machine slows down both. The argument is the number of moving images.
void PointerOverScreen(benchmark::State& state) {
    Screen screen;
    screen.root->Add<Raycaster>();
    std::chrono::duration<double, std::micro> taken[2]{};
    std::vector<char> others(8 << 20);
    for (auto _ : state)
        for (bool isThere : {false, true}) {
            isThere ? PointerInput::Move(0, Camera::screenSize / 2.0f) : PointerInput::Leave(0);
            FrameLoop::RunFrame();
            for (int frame = 0; frame < 60; ++frame) {
                // Evicts the processor's cache, as other programs do between two frames of the game.
                for (size_t at = 0; at < others.size(); at += 64) ++others[at];
                auto start = std::chrono::steady_clock::now();
                screen.MovePictures(static_cast<int>(state.range(0)), frame);
                Device::Get().BeginFrame();
                FrameLoop::RunFrame();
                taken[isThere] += std::chrono::steady_clock::now() - start;
            }
        }
    double frames = static_cast<double>(state.iterations()) * 60;
    state.counters["us_without"] = taken[0].count() / frames;
    state.counters["us_with"] = taken[1].count() / frames;
    state.counters["percent_dearer"] = (taken[1] / taken[0] - 1) * 100;
}
BENCHMARK(PointerOverScreen)->Arg(0)->Arg(40);

void AHundredRowsComeAndGo(benchmark::State& state) {
    Screen screen;
    std::vector<Ref<SceneObject>> rows;
    screen.Run(state, [&](int frame) {
        for (auto& row : rows) DestroyNow(row);
        rows.clear();
        for (int i = 0; i < 100; ++i) {
            auto row = Screen::Child(*screen.root, {300, 40}, Screen::Place(i * 11));
            row->Add<Image>();
            screen.AddPicture(*row, i % 4);
            Screen::Child(*row, {200, 30}, {0, 0})->Add<Text>()->SetText("row " + std::to_string(i));
            rows.push_back(row);
        }
    });
}
BENCHMARK(AHundredRowsComeAndGo);

void AMaskedListScrolls(benchmark::State& state) {
    Screen screen;
    auto view = Screen::Child(*screen.root, {400, 500}, {0, 0});
    view->Add<Image>();
    view->Add<Mask>();
    auto list = Screen::Child(*view, {400, 40000}, {0, 0});
    list->Add<VerticalLayout>();
    for (int i = 0; i < 1000; ++i) {
        auto row = Screen::Child(*list, {400, 40}, {0, 0});
        row->Add<Image>();
        Screen::Child(*row, {300, 30}, {0, 0})->Add<Text>()->SetText("row " + std::to_string(i));
    }
    screen.Run(state, [&](int frame) {
        list->GetRect()->SetAnchoredPosition({0, static_cast<float>(frame * 3 % 30000 - 15000)});
    });
}
BENCHMARK(AMaskedListScrolls);

}  // namespace
