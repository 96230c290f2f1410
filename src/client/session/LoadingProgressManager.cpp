#include "client/session/LoadingProgressManager.h"

#include "events/UIEvent.h"
#include "events/game/LoadingEvents.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame::LoadingProgressManager {

static void LoadProgress(const char* window, LoadingData data) {
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam(
        {.UIName = window, .Param = std::make_shared<const LoadingData>(std::move(data))});
}

// The lists are the duration of each stage, the progress at its end, and whether it can start at once.
void LoadProgressScene() {
    LoadProgress(UIDefine::UI_Loading, {{2, 3, 1}, {0.4f, 0.9f, 1}, {true, false, false}});
}
void LoadProgressTalkScene() {
    LoadProgress(UIDefine::UI_Loading, {{2, 2, 1}, {0.5f, 0.9f, 1}, {true, false, false}});
}
void LoadBigWorldScene(const SafeAction<>& onShown) {
    GameEvents::UIEvents::UI_Loading_Event::OnStartLoading = onShown;
    LoadProgress(UIDefine::UI_Loading, {{3, 1, 1}, {0.7f, 0.9f, 1}, {true, false, false}});
}
// 100 s until GameUpdateModule knows how long the download takes.
void LoadOneStage() { LoadProgress(UIDefine::UI_Loading, {{100, 0.3f}, {0.95f, 1}, {false, false}}); }
// This window only checks that it gets some data. It always takes 5 s.
void LoadFacebook() { LoadProgress(UIDefine::UI_FB_Loading, {{6.5f}, {6.5f}, {true}}); }

}  // namespace QuarinGame::LoadingProgressManager
