#include "game/city/BigWorldManager.h"

#include "client/GameHooks.h"
#include "client/session/LoadingProgressManager.h"
#include "events/game/BigWorldEvents.h"
#include "events/game/LoadingEvents.h"
#include "game/city/BigWorldSystem.h"
#include "platform/Log.h"

namespace QuarinGame {

using namespace Platform;

void BigWorldManager::LoadBigWorld(const std::string& openUIName, bool needShowMainUI, int64_t buildID) {
    // If the city map exists already, the camera only flies to the building.
    if (m_bigWorldSystem) return GameEvents::BigWorld_Event::OnCameraMove(buildID);
    GameHooks::Guide::ReLoadGuid();  // restarts the current part of the tutorial
    DebugUtil::Log("Load BigWorld");
    m_bigWorldSystem = Make<BigWorldSystem>();
    auto system = m_bigWorldSystem.Get();
    LoadingProgressManager::LoadBigWorldScene(
        Bind(system, [=] { system->OnEnterBigWorld(openUIName, needShowMainUI, buildID); }));
}

void BigWorldManager::EnterBigWorld() {
    // If the map has loaded, this only requests the states of its buildings again.
    if (m_bigWorldSystem)
        return m_bigWorldSystem->OnEnterBigWorld("", /*needShowMainUI=*/true, PoliceBuildID);
    // A late reply from the server can lead here while the player searches a scene, for example. The map is
    // loaded when that search ends.
    if (GameHooks::Scenes::IsPlaying()) return;
    LoadBigWorld("", /*needShowMainUI=*/true, PoliceBuildID);
}

void BigWorldManager::ClearBigWorld() {
    if (!m_bigWorldSystem) return;
    m_bigWorldSystem->OnDestory();
    GameEvents::UIEvents::UI_Loading_Event::OnStartLoading = {};  // was set by LoadBigWorldScene()
    m_bigWorldSystem = nullptr;
}

static const AtStart setHooks([] {
    GameHooks::CityMap::Load = Bind([](const std::string& openUIName, bool needShowMainUI, int64_t buildID) {
        BigWorldManager::Instance().LoadBigWorld(openUIName, needShowMainUI, buildID);
    });
    GameHooks::CityMap::Clear = Bind([] { BigWorldManager::Instance().ClearBigWorld(); });
});

}  // namespace QuarinGame
