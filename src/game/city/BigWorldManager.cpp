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
    if (m_bigWorldSystem) return GameEvents::BigWorld_Event::OnCameraMove(buildID);
    GameHooks::Guide::ReLoadGuid();
    DebugUtil::Log("Load BigWorld");
    m_bigWorldSystem = Make<BigWorldSystem>();
    auto system = m_bigWorldSystem.Get();
    LoadingProgressManager::LoadBigWorldScene(
        Bind(system, [=] { system->OnEnterBigWorld(openUIName, needShowMainUI, buildID); }));
}

void BigWorldManager::EnterBigWorld() {
    // A late reply can lead here during a search. The map is loaded anyway when the player leaves it.
    if (m_bigWorldSystem)
        m_bigWorldSystem->OnEnterBigWorld("", true, PoliceBuildID);
    else if (!GameHooks::Scenes::IsPlaying())
        LoadBigWorld("", true, PoliceBuildID);
}

void BigWorldManager::ClearBigWorld() {
    if (!m_bigWorldSystem) return;
    m_bigWorldSystem->OnDestory();
    GameEvents::UIEvents::UI_Loading_Event::OnStartLoading = {};
    m_bigWorldSystem = nullptr;
}

static const AtStart serve([] {
    GameHooks::CityMap::Load =
        Bind(nullptr, [](const std::string& window, bool showsMainScreen, int64_t building) {
            BigWorldManager::Instance().LoadBigWorld(window, showsMainScreen, building);
        });
    GameHooks::CityMap::Clear = Bind(nullptr, [] { BigWorldManager::Instance().ClearBigWorld(); });
});

}  // namespace QuarinGame
