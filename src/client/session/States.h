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

enum class ENUM_ACCOUNT_TYPE { E_GUEST, E_APPLE, E_FACEBOOK, E_TWITTER, E_INVALID };

// The session's values and the game's modules, all in one frame.
class GameInitState final : public EngineCore::SimpleFSMStateBase {
public:
    void BeginState(int stateFlag) override;
};

// Tables, texts, and the bundles that are always there.
class PreGameState final : public EngineCore::SimpleFSMStateBase {
public:
    void BeginState(int stateFlag) override;

private:
    void InitClientConfig();
    void LoadNext();
    void ReloadGameModules();
    void PreloadAssets();
    void OnPreloadAssetsCallback(const std::string& bundle, std::shared_ptr<Platform::Bundle>);
    void FetchNewAssets();
    void InitClientJson();
    void InitLoadingSystem();

    StepQueue m_preGameQueue;
    const std::vector<std::string> m_preloadAssetsList{
        UIDefine::UI_Loading,         GameConst::LOADING_IMAGE_BUNDLE, GameConst::EXHIBIT_ICON_BUNDLE,
        GameConst::ATLAS_ICON_BUNDLE, GameConst::DIALOG_BUNDLE,        GameConst::SHADER_BUNDLE,
        UIDefine::UI_GUEST_LOGIN};
    // With the dialogs: the player is told of what is missing, also when an update took all files away.
    const std::set<std::string> m_persistAssetList{
        GameConst::EXHIBIT_ICON_BUNDLE, GameConst::ATLAS_ICON_BUNDLE, GameConst::LOADING_IMAGE_BUNDLE,
        GameConst::DIALOG_BUNDLE, GameConst::SHADER_BUNDLE};
    int m_remainPreloadCount = 0;
};

// The login screen. With an account type it logs in at once.
class GameLoginState final : public EngineCore::SimpleFSMStateBase {
public:
    void BeginState(int stateFlag) override;
    void EndState(int nextState) override;
};

// A player's session.
class GameState final : public EngineCore::SimpleFSMStateBase {
public:
    void BeginState(int stateFlag) override;
    void EndState(int nextState) override;

private:
    void PreloadAssets();
    void OnPreloadAssetBundle(const std::string& bundle, std::shared_ptr<Platform::Bundle>);
    void InitGameLogicModules();
    void InitWorld();
    void EnablePing();

    StepQueue m_gameStateExecuteQueue;
    bool m_waitsForShaders = false;
};

}  // namespace QuarinGame
