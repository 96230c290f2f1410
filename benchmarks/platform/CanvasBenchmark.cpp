// Time that the main thread needs for frames with a long list. The draw calls are only counted, not executed.
// The argument of each benchmark is the number of rows.
#include <benchmark/benchmark.h>

#include "platform/FrameLoop.h"
#include "platform/SceneObject.h"
#include "platform/canvas/Canvas.h"
#include "platform/canvas/Image.h"
#include "platform/canvas/Layout.h"
#include "platform/canvas/Text.h"
#include "platform/render/Device.h"

using namespace Platform;

namespace {

const Vec2 screenSize{1136, 640};

// A list whose rows have a fixed size, an image and a label.
struct List {
    explicit List(int64_t rowCount) {
        if (!Device::Exists()) Device::Create(Device::Kind::Counting);
        root = SceneObject::CreateRect("UIRoot");
        root->Add<Canvas>();
        root->GetRect()->SetSizeDelta(screenSize);
        auto cameraObject = SceneObject::Create("UICamera", root.Get());
        cameraObject->GetTransform()->SetPosition({0, 0, -100});
        auto camera = cameraObject->Add<Camera>();
        camera->orthographic = true;
        camera->halfHeight = screenSize.y / 2;
        rows = SceneObject::CreateRect("list", root.Get());
        rows->Add<VerticalLayout>()->spacing = 2;
        rows->Add<SizeFitter>()->SetFit(/*axis=*/1, SizeFitter::Fit::Preferred);  // vertical
        for (int64_t i = 0; i < rowCount; ++i) {
            auto row = SceneObject::CreateRect("row", rows.Get());
            row->GetRect()->SetSizeDelta({400, 40});
            row->Add<Image>();
            auto label = SceneObject::CreateRect("label", row.Get());
            label->GetRect()->SetSizeDelta({300, 30});
            labels.push_back(label->Add<Text>());
            labels.back()->SetText("row " + std::to_string(i));
        }
        for (int i = 0; i < 2; ++i) FrameLoop::RunFrame();  // Afterwards, nothing is dirty.
    }
    ~List() { FrameLoop::Quit(); }

    Ref<SceneObject> root;  // the canvas
    Ref<SceneObject> rows;  // parent of the rows
    std::vector<Weak<Text>> labels;
};

void ChangeOneLabel(benchmark::State& state) {
    List list(state.range(0));
    int number = 0;
    for (auto _ : state) {
        list.labels[list.labels.size() / 2]->SetText("score " + std::to_string(++number % 1000));
        FrameLoop::RunFrame();
    }
}
BENCHMARK(ChangeOneLabel)->Arg(100)->Arg(3000);

void UnchangedFrame(benchmark::State& state) {
    List list(state.range(0));
    for (auto _ : state) FrameLoop::RunFrame();
}
BENCHMARK(UnchangedFrame)->Arg(3000);

void MoveOneRow(benchmark::State& state) {
    List list(state.range(0));
    float x = 0;
    for (auto _ : state) {
        x = 300 - x;  // moves to and fro
        list.rows->Child(5)->GetRect()->SetAnchoredPosition({x, 0});
        FrameLoop::RunFrame();
    }
}
BENCHMARK(MoveOneRow)->Arg(100)->Arg(3000);

void Scroll(benchmark::State& state) {
    List list(state.range(0));
    float y = 0;
    for (auto _ : state) {
        y += 3;
        list.rows->GetRect()->SetAnchoredPosition({0, y});
        FrameLoop::RunFrame();
    }
}
BENCHMARK(Scroll)->Arg(100)->Arg(3000);

void HitTest(benchmark::State& state) {
    List list(state.range(0));
    list.root->Add<Raycaster>();
    FrameLoop::RunFrame();
    for (auto _ : state) benchmark::DoNotOptimize(Canvas::HitsAt(screenSize / 2.0f));
}
BENCHMARK(HitTest)->Arg(100)->Arg(3000);

void OpenList(benchmark::State& state) {
    for (auto _ : state) List list(state.range(0));
}
BENCHMARK(OpenList)->Arg(100)->Arg(3000)->Unit(benchmark::kMillisecond);

}  // namespace
