#pragma once
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "client/session/ClientFSM.h"
#include "config/local/GameConst.h"
#include "ui/windows/UIDefine.h"

namespace Platform {
class Bundle;
}

namespace QuarinGame {

// The kind of account to log in with. E_INVALID: none.
enum class ENUM_ACCOUNT_TYPE { E_GUEST, E_APPLE, E_FACEBOOK, E_TWITTER, E_INVALID };

// The states of the client's state machine, ClientFSM. stateFlag is the state's own number in it.

// Initialises global values and creates the game's modules, such as the tutorial.
class GameInitState final : public EngineCore::SimpleFSMStateBase {
public:
    void BeginState(int stateFlag) override;
};

// Loads tables, texts and the asset bundles that stay in memory.
class PreGameState final : public EngineCore::SimpleFSMStateBase {
public:
    void BeginState(int stateFlag) override;

private:
    // The steps, in this order. Each calls LoadNext() when it has finished.
    void InitClientConfig();   // loads the tables
    void ReloadGameModules();  // makes the texts available and starts the music
    void PreloadAssets();
    void FetchNewAssets();     // downloads newer assets if a server offers any, and then restarts the client
    void InitClientJson();     // starts to load the definitions of jigsaws and comics
    void InitLoadingSystem();  // enables the waiting overlay and the offline dialog

    void LoadNext();
    void OnPreloadAssetsCallback(const std::string& bundle, std::shared_ptr<Platform::Bundle>);

    StepQueue m_preGameQueue;
    // Bundles that must have loaded before the login. A window (UI_...) stands for the bundle that has it.
    const std::vector<std::string> m_preloadAssetsList{
        UIDefine::UI_Loading,         GameConst::LOADING_IMAGE_BUNDLE, GameConst::EXHIBIT_ICON_BUNDLE,
        GameConst::ATLAS_ICON_BUNDLE, GameConst::DIALOG_BUNDLE,        GameConst::SHADER_BUNDLE,
        UIDefine::UI_GUEST_LOGIN};
    // Bundles that are never unloaded. DIALOG_BUNDLE is needed even after an update has deleted its file.
    const std::set<std::string> m_persistAssetList{
        GameConst::EXHIBIT_ICON_BUNDLE, GameConst::ATLAS_ICON_BUNDLE, GameConst::LOADING_IMAGE_BUNDLE,
        GameConst::DIALOG_BUNDLE, GameConst::SHADER_BUNDLE};
    int m_remainPreloadCount = 0;  // bundles that are still loading
};

// Shows the login screen. If GotoStateWithParam() passes an ENUM_ACCOUNT_TYPE, logs in at once.
class GameLoginState final : public EngineCore::SimpleFSMStateBase {
public:
    void BeginState(int stateFlag) override;
    void EndState(int nextState) override;
};

// Runs the game for the player who has logged in.
class GameState final : public EngineCore::SimpleFSMStateBase {
public:
    void BeginState(int stateFlag) override;
    void EndState(int nextState) override;

private:
    // The steps at the start, in this order.
    void PreloadAssets();         // makes sure that the shaders from PreGameState are still loaded
    void InitGameLogicModules();  // loads the shop's offers for real money
    void InitWorld();             // requests the player's tasks, mails and so on, and opens the city
    void EnablePing();            // starts to poll the server for messages

    void OnPreloadAssetBundle(const std::string& bundle, std::shared_ptr<Platform::Bundle>);

    StepQueue m_gameStateExecuteQueue;
    bool m_isPreloading = false;  // whether PreloadAssets() hasn't finished yet
};

}  // namespace QuarinGame
