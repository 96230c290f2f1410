// Benchmarks of a window with a long list: opening it, filling the list, and animating the rows.
#include <benchmark/benchmark.h>

#include "engine/kernel/TimeModule.h"
#include "events/ResourceEvent.h"
#include "events/UIEvent.h"
#include "platform/Clock.h"
#include "platform/FrameLoop.h"
#include "platform/canvas/Image.h"
#include "platform/render/Device.h"
#include "ui/toolkit/ButtonEffects.h"
#include "ui/windows/UILogicBase.h"

using namespace Platform;
using namespace EngineCore;
using namespace EngineCoreEvents;

namespace {

// The logic of the window. Here, Make() finds a widget by its name in the prefab, the window's template,
// which ListWindow creates below.
class ListUILogic final : public UILogicBase {
public:
    struct Row final : GameUIComponent {
        Weak<GameLabel> name = Make<GameLabel>("name");
        Weak<GameButton> button = Make<GameButton>("button");
    };
    Weak<GameUIContainer> rows = Make<GameUIContainer>("rows");
};
REGISTER_WINDOW(ListUILogic, "UI_list.prefab")

// Opens the window. Each row of its list has an image and two buttons with texts; ListUILogic treats the
// first button as a mere label. Rows grow when they appear.
struct ListWindow {
    explicit ListWindow(int64_t rowCount) {
        if (!Device::Exists()) Device::Create(Device::Kind::Counting);  // only counts draw calls
        Clock::UseManualTime(0);
        auto root = SceneObject::CreateRect("UIRoot");
        auto cameraObject = SceneObject::Create("UICamera", root.Get());
        cameraObject->Add<Camera>()->orthographic = true;
        root->Add<Canvas>()->camera = cameraObject->Get<Camera>();

        prefab = SceneObject::CreateTemplate("window", /*hasRect=*/true);
        prefab->Add<Canvas>()->SetOverrideSorting(true);
        auto rows = SceneObject::CreateTemplate("rows", /*hasRect=*/true);
        rows->SetParent(prefab.Get());
        // The list copies its child "Template" for each row.
        auto row = SceneObject::CreateTemplate("Template", /*hasRect=*/true);
        row->SetParent(rows.Get());
        row->Add<Image>();
        row->Add<KXGUI::TweenScale>()->style = KXGUI::UITweener::Style::OnShow;
        for (auto widgetName : {"name", "button"}) {
            auto child = SceneObject::CreateTemplate(widgetName, /*hasRect=*/true);
            child->SetParent(row.Get());
            child->Add<Text>()->SetText(widgetName);
            child->Add<Button>();
            child->Add<KXGUI::UIButtonScale>();
        }
        // Stands in for the resource module: each asset is a copy of the prefab.
        ResourceEvent::GetAssetEvent =
            Bind([this](const std::string& name, const ResourceEvent::AssetCallback& callback, LoadPriority) {
                callback(name, Ref<Object>(Instantiate(*prefab)));
            });
        windows->Start();
        Open();
        // FrameMgr calls windows "frames".
        logic = dynamic_cast<ListUILogic*>(windows->GetFrame(windowName)->LogicHandler().Get());
        logic->rows->EnsureSize<ListUILogic::Row>(static_cast<int>(rowCount));
        RunFrame();
    }
    ~ListWindow() { FrameLoop::Quit(); }

    void Open() { UIEvent::ShowUIEvent(windowName); }
    void RunFrame() {
        Clock::Advance(1 / 60.0);
        time->Update();
        windows->Update();
        FrameLoop::RunFrame();
    }

    const std::string windowName = "UI_list.prefab";
    Ref<SceneObject> prefab;
    Ref<TimeModule> time = Make<TimeModule>();
    Ref<FrameMgr> windows = Make<FrameMgr>();
    Weak<ListUILogic> logic;
};

// The argument of each benchmark is the number of rows.
void ReopenWindow(benchmark::State& state) {
    ListWindow window(state.range(0));
    for (auto _ : state) {
        UIEvent::HideUIEvent(window.windowName);
        window.Open();
    }
}
BENCHMARK(ReopenWindow)->Arg(100);

void RefillList(benchmark::State& state) {
    ListWindow window(/*rowCount=*/0);
    for (auto _ : state) {
        window.logic->rows->Clear();
        window.logic->rows->EnsureSize<ListUILogic::Row>(static_cast<int>(state.range(0)));
        window.RunFrame();
    }
}
BENCHMARK(RefillList)->Arg(100);

// A frame in which the scale of all rows is animated.
void FrameWithTweens(benchmark::State& state) {
    ListWindow window(state.range(0));
    for (auto& tween : window.logic->rows->GetComponents<KXGUI::TweenScale>()) {
        tween->from = Vec3(0.5f);
        tween->style = KXGUI::UITweener::Style::PingPong;
        tween->ResetAndPlayForward();
    }
    for (auto _ : state) window.RunFrame();
}
BENCHMARK(FrameWithTweens)->Arg(1000);

}  // namespace
