#pragma once
#include <string>

#include "engine/kernel/AbstractModule.h"
#include "events/SafeAction.h"

namespace QuarinGame {

// Downloads new assets from the resource server before the login, and then restarts the client with them.
class GameUpdateModule final : public EngineCore::SingletonModule<GameUpdateModule> {
public:
    void Start() override;

    // Calls back if there is nothing to download, or if the update has failed. After an update, the client
    // restarts instead.
    void CheckGameUpdate(const SafeAction<>& onFinished);

private:
    void OnAlertHaveUpdateAssets(int count);
    void AssetServerError();
    void ShowDialog(const std::string& text, const std::string& param, const SafeAction<>& onClosed);
    void StartGameUpdate();
    void OnFinishUpdate();
    void ContinueWithoutUpdate();

    SafeAction<> m_onFinished;
    bool m_isLoadingShown = false;
};

// For players who need a newer client, not just new assets.
namespace UpdateTool {
void OpenAppStore();  // opens the game's page in the store
}

}  // namespace QuarinGame
