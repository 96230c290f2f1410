#include "client/session/GameRoot.h"

#include "client/GameHooks.h"
#include "client/session/GlobalInfo.h"
#include "config/db/SQLiteHelper.h"
#include "engine/kernel/EngineDelegateCore.h"
#include "events/BridgeEvent.h"
#include "events/SystemEvents.h"
#include "events/game/PlayerEvents.h"
#include "platform/Clock.h"
#include "platform/FrameLoop.h"
#include "platform/SceneObject.h"

namespace QuarinGame {

using namespace Platform;
using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;

REGISTER_COMPONENT(GameRoot)

static Weak<GameRoot> root;
Weak<GameRoot> GameRoot::Instance() { return root; }

void GameRoot::Awake() {
    root = this;
    SystemEvents::OnEngineReady += Bind<&GameRoot::OnEngineReady>(this);
    // The engine can't include this class, and reaches it through these functions.
    BridgeEvent::GetGameRootObject = Bind(this, [this] { return Owner(); });
    BridgeEvent::GetGameRootBehaviour = Bind(this, [this] { return Weak<Component>(this); });
    EngineDelegateCore::GameClientEntrySceneName = "GameClient";
    EngineDelegateCore::DefaultBGMMixerGroup = MixerGroup::Music;
    EngineDelegateCore::DefaultEffectMixerGroup = MixerGroup::Effects;
    AtStart::RunAll();  // Features register their functions and event handlers.
    m_clientFsm.InitClientFSM();
    ModuleMgr::Instance().Init(GameHooks::Modules::CreateEngineModules());
}

void GameRoot::OnEngineReady() {
    SystemEvents::OnEngineReady -= Bind<&GameRoot::OnEngineReady>(this);
    m_isEngineReady = true;
    m_clientFsm.GotoState(ClientFSM::INIT);
}

bool GameRoot::IsLoginState() const {
    auto state = m_clientFsm.CurrentState();
    return state && state->StateFlag == ClientFSM::LOGIN;
}

void GameRoot::Update() {
    ModuleMgr::Instance().Update();
    if (m_isEngineReady) m_clientFsm.Tick(Clock::Delta());
}
void GameRoot::LateUpdate() {
    if (m_isEngineReady) ModuleMgr::Instance().LateUpdate();
}

void GameRoot::OnPause(bool paused) {
    // Update the player's data after a pause, but not during a login. The login sends the same request: it
    // would take this reply for its own and continue too early.
    if (!paused && GlobalInfo::MY_PLAYER_ID > 0 && !IsLoginState())
        GameEvents::PlayerEvents::RequestLatestPlayerInfo();
    SystemEvents::OnApplicationPause(paused);
}

void GameRoot::OnQuit() {
    SQLiteHelper::CloseSql();
    ModuleMgr::Instance().Destroy();
}

}  // namespace QuarinGame
