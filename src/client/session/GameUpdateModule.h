#pragma once
#include <string>

#include "engine/kernel/AbstractModule.h"
#include "events/SafeAction.h"

namespace QuarinGame {

// Downloads new assets from the resource server before the login. They are used from the next start on.
class GameUpdateModule final : public EngineCore::SingletonModule<GameUpdateModule> {
public:
    void Start() override;

    // Calls back when the download has finished or failed, or if there is nothing to download.
    void CheckGameUpdate(const SafeAction<>& onFinished);

private:
    void OnAlertHaveUpdateAssets(int count);
    void AssetServerError();
    void ShowDialog(const std::string& text, const std::string& param, const SafeAction<>& onClosed);
    void StartGameUpdate();
    void OnFinishUpdate();

    SafeAction<> m_onFinished;
    bool m_isLoadingShown = false;
};

// For players who need a newer client, not just new assets.
namespace UpdateTool {
void OpenAppStore();  // opens the game's page in the store
}

}  // namespace QuarinGame
