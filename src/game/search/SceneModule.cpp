#include "game/search/SceneModule.h"

#include "client/Above.h"
#include "client/player/VitManager.h"
#include "engine/kernel/InputModule.h"
#include "events/ResourceEvent.h"
#include "events/UIEvent.h"
#include "events/game/SceneEvents.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using namespace Platform;
using GameEvents::SceneEvents::OnLeaveScene;

static Weak<SceneModule> instance;
Weak<SceneModule> SceneModule::Instance() { return instance; }

void SceneModule::Start() {
    AbstractModule::Start();
    instance = this;
    GameEvents::SceneEvents::OnLeaveScene += Bind<&SceneModule::OnLeaveScene>(this);
    Above::Scenes::EnterMainScene = Bind<&SceneModule::CreateScene>(this);
    Above::Scenes::IsPlaying = Bind(this, [this] { return m_currentScene && m_currentScene->IsPlayed(); });
}
void SceneModule::Dispose() {
    GameEvents::SceneEvents::OnLeaveScene -= Bind<&SceneModule::OnLeaveScene>(this);
}

void SceneModule::Update() {
    if (m_currentScene) m_currentScene->Update();
    VitManager::Instance().Tick();
}

void SceneModule::OnLeaveScene() {
    if (m_currentScene && m_currentScene->IsPlayed()) m_currentScene->DestroyScene();
    EngineCore::InputModule::Instance().SetEnable(false);
    EngineCore::EngineCoreEvents::ResourceEvent::LeaveScene();
}

void SceneModule::EnterMainScene(const std::string& window) {
    CreateScene();
    Above::CityMap::Load(window, true, 1);
    EngineCore::EngineCoreEvents::UIEvent::HideUIEvent(UIDefine::UI_GUEST_LOGIN);
}

}  // namespace QuarinGame
