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

class CrowdUILogic final : public UILogicBase {
public:
    struct Row final : GameUIComponent {
        Weak<GameLabel> name = Make<GameLabel>("name");
        Weak<GameButton> greet = Make<GameButton>("greet");
    };
    Weak<GameUIContainer> rows = Make<GameUIContainer>("rows");
};
REGISTER_WINDOW(CrowdUILogic, "UI_crowd.prefab")

// A window with a list. Each row has an image and two buttons with texts, and grows when it appears.
struct Crowd {
    explicit Crowd(int64_t count) {
        if (!Device::Exists()) Device::Create(Device::Kind::Counting);
        Clock::UseManualTime(0);
        auto root = SceneObject::CreateRect("UIRoot");
        auto eye = SceneObject::Create("UICamera", root.Get());
        eye->Add<Camera>()->orthographic = true;
        root->Add<Canvas>()->camera = eye->Get<Camera>();

        prefab = SceneObject::CreateTemplate("crowd", true);
        prefab->Add<Canvas>()->SetOverrideSorting(true);
        auto rows = SceneObject::CreateTemplate("rows", true);
        rows->SetParent(prefab.Get());
        auto row = SceneObject::CreateTemplate("Template", true);
        row->SetParent(rows.Get());
        row->Add<Image>();
        row->Add<KXGUI::TweenScale>()->style = KXGUI::UITweener::Style::OnShow;
        for (auto name : {"name", "greet"}) {
            auto part = SceneObject::CreateTemplate(name, true);
            part->SetParent(row.Get());
            part->Add<Text>()->SetText(name);
            part->Add<Button>();
            part->Add<KXGUI::UIButtonScale>();
        }
        ResourceEvent::GetAssetEvent =
            Bind(nullptr, [this](const std::string& name, const ResourceEvent::AssetCallback& answer,
                                 LoadPriority) { answer(name, Ref<Object>(Instantiate(*prefab))); });
        windows->Start();
        Open();
        logic = dynamic_cast<CrowdUILogic*>(windows->GetFrame(name)->LogicHandler().Get());
        logic->rows->EnsureSize<CrowdUILogic::Row>(static_cast<int>(count));
        Frame();
    }
    ~Crowd() { FrameLoop::Quit(); }

    void Open() { UIEvent::ShowUIEvent(name); }
    void Frame() {
        Clock::Advance(1 / 60.0);
        time->Update();
        windows->Update();
        FrameLoop::RunFrame();
    }

    const std::string name = "UI_crowd.prefab";
    Ref<SceneObject> prefab;
    Ref<TimeModule> time = Make<TimeModule>();
    Ref<FrameMgr> windows = Make<FrameMgr>();
    Weak<CrowdUILogic> logic;
};

void ReopenWindow(benchmark::State& state) {
    Crowd crowd(state.range(0));
    for (auto _ : state) {
        UIEvent::HideUIEvent(crowd.name);
        crowd.Open();
    }
}
BENCHMARK(ReopenWindow)->Arg(100);

void RefillList(benchmark::State& state) {
    Crowd crowd(0);
    for (auto _ : state) {
        crowd.logic->rows->Clear();
        crowd.logic->rows->EnsureSize<CrowdUILogic::Row>(static_cast<int>(state.range(0)));
        crowd.Frame();
    }
}
BENCHMARK(RefillList)->Arg(100);

// A frame in which the scale of all rows is animated.
void FrameWithTweens(benchmark::State& state) {
    Crowd crowd(state.range(0));
    for (auto& tween : crowd.logic->rows->GetComponents<KXGUI::TweenScale>()) {
        tween->from = Vec3(0.5f);
        tween->style = KXGUI::UITweener::Style::PingPong;
        tween->ResetAndPlayForward();
    }
    for (auto _ : state) crowd.Frame();
}
BENCHMARK(FrameWithTweens)->Arg(1000);

}  // namespace
