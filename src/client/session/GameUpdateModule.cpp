#include "client/session/GameUpdateModule.h"

#include <algorithm>

#include "client/services/PopUpManager.h"
#include "client/session/LoadingProgressManager.h"
#include "engine/resources/ResourceModule.h"
#include "events/game/LoadingEvents.h"
#include "platform/Log.h"
#include "platform/system/Device.h"
#include "platform/system/Format.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace EngineCoreEvents;
using Platform::Bind;
namespace Stages = GameEvents::UIEvents::UI_Loading_Event;

void GameUpdateModule::Start() {
    ResourceEvent::OnHaveUpdateAssets += Bind<&GameUpdateModule::OnAlertHaveUpdateAssets>(this);
    ResourceEvent::AssetsServerError += Bind<&GameUpdateModule::AssetServerError>(this);
    AbstractModule::Start();
}

void GameUpdateModule::CheckGameUpdate(const SafeAction<>& goOn) {
    m_goOn = goOn;
    ResourceEvent::CheckUpdate();
}

// Shows a dialog over the loading screen. The progress bar doesn't move until the player has answered.
void GameUpdateModule::ShowDialog(const std::string& text, const std::string& param,
                                  const SafeAction<>& then) {
    if (!std::exchange(m_isLoadingShown, true)) LoadingProgressManager::LoadOneStage();
    PopUpManager::OpenPopUp({.content = text, .content_param0 = param, .oneAction = then});
}

void GameUpdateModule::OnAlertHaveUpdateAssets(int count) {
    if (count == 0) return m_goOn();
    double megabytes = static_cast<double>(ResourceModule::Instance().UpdateInfo().TotalAssetSize) / 1e6;
    megabytes = std::max(megabytes, 0.1);  // don't show 0.0
    ShowDialog("update.ready", Platform::Format("{0:0.0}", {megabytes}),
               Bind<&GameUpdateModule::StartGameUpdate>(this));
}

// The reason is in the log.
void GameUpdateModule::AssetServerError() {
    ShowDialog("update.failed", "", Bind<&GameUpdateModule::OnFinishUpdate>(this));
}

void GameUpdateModule::StartGameUpdate() {
    Stages::OnLoadingState(0, true);
    auto showProgress = [](const AssetUpdateInfo& info) {
        Stages::OnChangeStageTime(0, 1.0f / static_cast<float>(info.TotalAssetCount),
                                  info.AveragePerFileTime());
    };
    ResourceEvent::BeginUpdateAssets(Bind<&GameUpdateModule::OnFinishUpdate>(this), Bind(this, showProgress));
}

void GameUpdateModule::OnFinishUpdate() {
    constexpr float seconds = 0.3f;  // for the rest of the bar
    Stages::OnLoadingStageTime(0, seconds);
    Stages::OnLoadingState(0, true);
    Stages::OnLoadingState(1, true);
    m_goOn();
}

void UpdateTool::OpenAppStore() {
    DebugUtil::Log("app id = ", Platform::DeviceInfo::ApplicationId());
    Platform::OpenStorePage();
}

}  // namespace QuarinGame
