#include "client/session/GameUpdateModule.h"

#include <algorithm>
#include <cstdlib>

#include "client/services/PopUpManager.h"
#include "client/session/LoadingProgressManager.h"
#include "engine/resources/ResourceModule.h"
#include "events/game/LoadingEvents.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/system/Device.h"
#include "platform/system/Format.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace EngineCoreEvents;
using Platform::Bind;
using namespace GameEvents::UIEvents;

// Despite its name, LoadOneStage() opens a loading screen with two stages: the download fills most of the
// progress bar, the final stage the rest. The bar stops before each stage until OnLoadingState() releases it.
constexpr int32_t downloadStage = 0, finalStage = 1;

// This environment variable tells the client that it has restarted after an update. It then doesn't look for
// another one. Otherwise, if a file on the server is faulty, each restart would offer the update again, and
// the player would never get to the login.
constexpr const char* updatedVariable = "QUARIN_UPDATED";

void GameUpdateModule::Start() {
    ResourceEvent::OnHaveUpdateAssets += Bind<&GameUpdateModule::OnAlertHaveUpdateAssets>(this);
    ResourceEvent::AssetsServerError += Bind<&GameUpdateModule::AssetServerError>(this);
    AbstractModule::Start();
}

void GameUpdateModule::CheckGameUpdate(const SafeAction<>& onFinished) {
    if (std::getenv(updatedVariable)) return onFinished();
    m_onFinished = onFinished;
    ResourceEvent::CheckUpdate();
}

// Shows a dialog over the loading screen. The progress bar doesn't move until the player has answered.
void GameUpdateModule::ShowDialog(const std::string& text, const std::string& param,
                                  const SafeAction<>& onClosed) {
    if (!std::exchange(m_isLoadingShown, true)) LoadingProgressManager::LoadOneStage();
    PopUpManager::OpenPopUp({.content = text, .content_param0 = param, .oneAction = onClosed});
}

static void RestartAfterUpdate() {
    setenv(updatedVariable, "1", /*overwrite=*/1);
    Platform::FrameLoop::RequestRestart();
}

void GameUpdateModule::OnAlertHaveUpdateAssets(int assetCount) {
    if (assetCount == 0 && ResourceModule::Instance().UpdateInfo().IsInstalled) return RestartAfterUpdate();
    if (assetCount == 0) return m_onFinished();
    double megabytes = static_cast<double>(ResourceModule::Instance().UpdateInfo().TotalAssetSize) / 1e6;
    megabytes = std::max(megabytes, 0.1);  // so that the dialog never says 0.0 MB
    ShowDialog("update.ready", Platform::Format("{0:0.0}", {megabytes}),
               Bind<&GameUpdateModule::StartGameUpdate>(this));
}

// The resource server can't be reached or has no valid files. The reason is in the log.
void GameUpdateModule::AssetServerError() {
    ShowDialog("update.failed", "", Bind<&GameUpdateModule::ContinueWithoutUpdate>(this));
}

void GameUpdateModule::StartGameUpdate() {
    UI_Loading_Event::OnLoadingState(downloadStage, /*isReleased=*/true);
    auto showProgress = [](const AssetUpdateInfo& info) {
        // In the average time that a file takes, the bar advances by one file's share.
        float shareOfOneFile = 1.0f / static_cast<float>(info.TotalAssetCount);
        UI_Loading_Event::OnChangeStageTime(downloadStage, shareOfOneFile, info.AveragePerFileTime());
    };
    ResourceEvent::BeginUpdateAssets(Bind<&GameUpdateModule::OnFinishUpdate>(this), Bind(this, showProgress));
}

// Fills the progress bar. The loading screen then closes.
static void FinishLoading() {
    constexpr float secondsToFillStage = 0.3f;
    UI_Loading_Event::OnLoadingStageTime(downloadStage, secondsToFillStage);
    UI_Loading_Event::OnLoadingState(downloadStage, /*isReleased=*/true);  // not released yet after an error
    UI_Loading_Event::OnLoadingState(finalStage, /*isReleased=*/true);
}

// All files have arrived. The client has already loaded tables, texts and pictures from the old ones, so it
// restarts.
void GameUpdateModule::OnFinishUpdate() {
    UI_Loading_Event::OnLoadingOver += Bind<&RestartAfterUpdate>();
    FinishLoading();
}

void GameUpdateModule::ContinueWithoutUpdate() {
    FinishLoading();
    m_onFinished();
}

void UpdateTool::OpenAppStore() {
    DebugUtil::Log("app id = ", Platform::DeviceInfo::ApplicationId());
    Platform::OpenStorePage();
}

}  // namespace QuarinGame
