// Loading screens and the waiting overlay.
#include "client/GameHooks.h"
#include "client/session/LoadingSystem.h"
#include "events/game/GameSystemEvents.h"
#include "events/game/LoadingEvents.h"
#include "platform/Clock.h"
#include "ui/windows/ControlWidgets.h"
#include "ui/windows/GameUIEffect.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace GameEvents::UIEvents;

namespace {

// Progress bar with a glow at its end. LoadingProgressManager opens these windows with LoadingData;
// only a test opens them without.
class LoadingWindow : public UILogicBase {
protected:
    LoadingWindow() {
        AutoDestroy = false;
        NeedUpdateByFrame = true;
    }
    void Begin() {
        ShowProgress(0, 0);
        m_effect->SetEffectPrefabName("UI_jindutiao.prefab");
        m_effect->SetVisible(true);
        UI_Loading_Event::OnStartLoading();  // The city map waits for this before it loads.
    }
    void ShowProgress(float progress, float barWidth) {
        m_Slider->SetValue(progress);
        m_effect->SetX(barWidth * progress);
        m_effect->SetY(0);
    }
    void OnHide() override { m_effect->SetVisible(false); }

    Weak<GameProgressBar> m_Slider = Make<GameProgressBar>("Slider");
    Weak<GameUIEffect> m_effect = Make<GameUIEffect>("UI_jindutiao");  // the glow
};

// Loading screen for scenes and downloads.
class LoadingUILogic final : public LoadingWindow {
    void OnShow(const Value& param) override {
        if (auto data = param.Shared<LoadingData>()) {
            m_LoadingSystem = Platform::Make<LoadingSystem>(*data);
            Begin();
        }
        m_width = m_Slider->Widget()->Size().x;
    }
    void Update() override {
        if (!m_LoadingSystem) return;
        bool isLoading = m_LoadingSystem->UpdateLoading(Platform::Clock::Delta());
        ShowProgress(m_LoadingSystem->TimeSection(), m_width);
        if (!isLoading) CloseFrame();
    }
    void OnHide() override {
        if (m_LoadingSystem) m_LoadingSystem->OnHide();
        m_LoadingSystem = nullptr;
        LoadingWindow::OnHide();
        UI_Loading_Event::OnLoadingOver();
        GameHooks::Guide::OnReflashGuidStatus();  // continues the tutorial
    }

    Platform::Ref<LoadingSystem> m_LoadingSystem;
    float m_width = 600;  // width of the bar; measured when the window opens
};
REGISTER_WINDOW(LoadingUILogic, "UI_Loading_1.prefab")

// Loading screen while the player switches to another account. Always closes after 5 s: it doesn't measure
// real progress. "FB" stands for the social network.
class FBLoadingUILogic final : public LoadingWindow {
    void OnShow(const Value& param) override {
        if (param.Shared<LoadingData>()) Begin();
        cur_time = 0;
        is_show = true;
    }
    void Update() override {
        constexpr float max_time = 5 /*seconds*/, barWidth = 800;
        if (!is_show) return;
        cur_time += Platform::Clock::Delta();
        if (cur_time > max_time) {
            is_show = false;
            return CloseFrame();
        }
        ShowProgress(cur_time / max_time, barWidth);
    }

    float cur_time = 0;  // seconds
    bool is_show = false;
};
REGISTER_WINDOW(FBLoadingUILogic, "UI_FB_Loading_1.prefab")

// Waiting overlay: covers all windows and blocks input during synchronous requests.
class SyncLoadingUILogic final : public UILogicBase {
public:
    SyncLoadingUILogic() { AutoDestroy = false; }

private:
    void OnShow(const Value&) override {
        WhileShown(GameEvents::System_Events::SetLoadingTips,
                   Platform::Bind<&SyncLoadingUILogic::OnSetLoadingTips>(this));
        m_syncEffect->SetActive(true);
    }
    void OnHide() override { m_syncEffect->SetActive(false); }
    void OnSetLoadingTips(const std::string& text) { m_lbLoadingTips->SetText(text); }

    Weak<GameLabel> m_lbLoadingTips = Make<GameLabel>("Text");
    Weak<GameUIComponent> m_syncEffect =  // the turning symbol
        Make<GameUIComponent>("waiting:Effect:UI_juhua");
};
REGISTER_WINDOW(SyncLoadingUILogic, "UI_Loading_Sync.prefab")

}  // namespace
}  // namespace QuarinGame
