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

// A list whose rows have a fixed size, an image and a label.
struct List {
    explicit List(int64_t rows) {
        if (!Device::Exists()) Device::Create(Device::Kind::Counting);
        root = SceneObject::CreateRect("UIRoot");
        root->Add<Canvas>();
        root->GetRect()->SetSizeDelta({1136, 640});
        auto cameraObject = SceneObject::Create("UICamera", root.Get());
        cameraObject->GetTransform()->SetPosition({0, 0, -100});
        auto camera = cameraObject->Add<Camera>();
        camera->orthographic = true;
        camera->halfHeight = 320;
        list = SceneObject::CreateRect("list", root.Get());
        list->Add<VerticalLayout>()->spacing = 2;
        list->Add<SizeFitter>()->SetFit(1, SizeFitter::Fit::Preferred);
        for (int64_t i = 0; i < rows; ++i) {
            auto row = SceneObject::CreateRect("row", list.Get());
            row->GetRect()->SetSizeDelta({400, 40});
            row->Add<Image>();
            auto label = SceneObject::CreateRect("label", row.Get());
            label->GetRect()->SetSizeDelta({300, 30});
            labels.push_back(label->Add<Text>());
            labels.back()->SetText("row " + std::to_string(i));
        }
        FrameLoop::RunFrame();
        FrameLoop::RunFrame();
    }
    ~List() { FrameLoop::Quit(); }

    Ref<SceneObject> root, list;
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
        list.list->Child(5)->GetRect()->SetAnchoredPosition({x = 300 - x, 0});
        FrameLoop::RunFrame();
    }
}
BENCHMARK(MoveOneRow)->Arg(100)->Arg(3000);

void Scroll(benchmark::State& state) {
    List list(state.range(0));
    float y = 0;
    for (auto _ : state) {
        list.list->GetRect()->SetAnchoredPosition({0, y += 3});
        FrameLoop::RunFrame();
    }
}
BENCHMARK(Scroll)->Arg(100)->Arg(3000);

void HitTest(benchmark::State& state) {
    List list(state.range(0));
    list.root->Add<Raycaster>();
    FrameLoop::RunFrame();
    for (auto _ : state) benchmark::DoNotOptimize(Canvas::HitsAt({568, 320}));
}
BENCHMARK(HitTest)->Arg(100)->Arg(3000);

void OpenList(benchmark::State& state) {
    for (auto _ : state) List list(state.range(0));
}
BENCHMARK(OpenList)->Arg(100)->Arg(3000)->Unit(benchmark::kMillisecond);

}  // namespace
