#pragma once
#include <string>

#include "engine/kernel/AbstractModule.h"
#include "events/SafeAction.h"

namespace QuarinGame {

// Fetches what is new on the resource server, before the player logs in. It is there from the next start on.
class GameUpdateModule final : public EngineCore::SingletonModule<GameUpdateModule> {
public:
    void Start() override;

    // Goes on as soon as there is nothing more to fetch, also when the server fails.
    void CheckGameUpdate(const SafeAction<>& goOn);

private:
    void OnAlertHaveUpdateAssets(int count);
    void AssetServerError();
    void Tell(const std::string& text, const std::string& param, const SafeAction<>& then);
    void StartGameUpdate();
    void OnFinishUpdate();

    SafeAction<> m_goOn;
    bool m_isLoadingShown = false;
};

// For whoever needs a newer client, not only new assets.
namespace UpdateTool {
void OpenAppStore();  // on the page of this game
}

}  // namespace QuarinGame
