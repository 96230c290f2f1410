#pragma once
#include <memory>
#include <string>

#include "client/session/ClientFSM.h"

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
    void LoadNext();
    void ReloadGameModules();
    void PreloadAssets();
    void OnPreloadAssetsCallback(const std::string& bundle, std::shared_ptr<Platform::Bundle>);
    void FetchNewAssets();
    void InitClientJson();

    StepQueue m_preGameQueue;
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
    void InitWorld();

    StepQueue m_gameStateExecuteQueue;
    bool m_waitsForShaders = false;
};

}  // namespace QuarinGame
