#include "game/city/BigWorldSystem.h"

#include "client/services/Analytics.h"
#include "config/local/PlayerPrefTool.h"
#include "engine/kernel/TimeModule.h"
#include "events/ResourceEvent.h"
#include "events/game/LoadingEvents.h"
#include "events/game/NetWorkEvents.h"
#include "net/Replies.h"
#include "platform/Log.h"

namespace QuarinGame {

using namespace Platform;
using namespace EngineCore;
namespace Loading = GameEvents::UIEvents::UI_Loading_Event;

constexpr const char* WORLDNAME = "ChengShiDiTu_01";  // scene of the city map, called "big world" in names

// The map opens behind a loading screen: its scene is loaded, then the server sends the status of each
// building. When the loading screen has closed, the camera moves to a building and the main screen opens.

BigWorldSystem::BigWorldSystem() {
    Replies::Listen<&BigWorldSystem::OnRes>(this);
    Replies::Listen<&BigWorldSystem::OnLevelUp>(this);
    Loading::OnLoadingOver += Bind<&BigWorldSystem::OnLoadingOver>(this);
    GameEvents::NetWorkEvents::OnReconnected += Bind<&BigWorldSystem::OnReconnected>(this);
}

// OnLoadingOver() uses the arguments, but only once. Later calls just request the status of the buildings.
void BigWorldSystem::OnEnterBigWorld(const std::string& openUIName, bool needShowMainUI, int64_t buildID) {
    m_openUIName = openUIName;
    m_needShowMainUI = needShowMainUI;
    m_currentGroupID = buildID;
    if (isBuildLoad) return OnRequestBigWorldData();
    DebugUtil::Log("start load build");
    EngineCoreEvents::ResourceEvent::LoadAdditiveScene(WORLDNAME,
                                                       Bind<&BigWorldSystem::OnLoadedBigWorldCallback>(this));
}

void BigWorldSystem::OnLoadedBigWorldCallback() {
    // m_gameObject has the contents of the scene, such as buildings and lighting.
    if (!m_gameObject->GetRootObjByScene()) return DebugUtil::LogError("bigworld error ===");
    isBuildLoad = true;
    m_gameObject->LoadAllSceneMaterial(Bind<&BigWorldSystem::OnRequestBigWorldData>(this));
}

void BigWorldSystem::OnRequestBigWorldData() {
    DebugUtil::Log("Request BigWorld");
    GameEvents::NetWorkEvents::SendMsg(std::make_shared<CSBuildingListReq>());
    // The loading screen waits for the reply, so repeat the request if it has timed out, which takes 15 s.
    if (isFirstLoad)
        TimeModule::Instance().SetTimeout(Bind<&BigWorldSystem::OnRequestBigWorldData>(this), 20);
}

void BigWorldSystem::OnRes(const std::shared_ptr<const SCBuildingListResp>& reply) {
    TimeModule::Instance().RemoveTimeaction(Bind<&BigWorldSystem::OnRequestBigWorldData>(this));
    for (auto& building : reply->infos()) {
        if (building.status() <= BigWorldBuild::locked) continue;
        // Tell the analytics, but only once: GetBuildLockCache() returns true from the second call on.
        if (building.status() == BigWorldBuild::canUnlock &&
            !PlayerPrefTool::GetBuildLockCache(building.buildingid()))
            BigWorldBuild::LogUnlockStep(building.buildingid(), BigWorldBuild::canUnlockStep);
        m_gameObject->LockBuildStatus(building.buildingid(), building.status());  // shows the status
    }
    Loading::OnLoadingState(/*stage=*/2, /*done=*/true);  // lets the loading screen close
}

// At a new level the player may be able to unlock more buildings.
void BigWorldSystem::OnLevelUp(const std::shared_ptr<const SCPlayerUpLevel>&) {
    if (!isFirstLoad) OnRequestBigWorldData();
}

void BigWorldSystem::OnLoadingOver() {
    // Only the first loading screen is that of the map. Others can follow while the map exists.
    if (std::exchange(isFirstLoad, false))
        m_gameObject->InitCameraManager(m_openUIName, m_needShowMainUI, m_currentGroupID);
}

void BigWorldSystem::OnReconnected(const std::set<int32_t>& lostRequests) {
    if (isBuildLoad && Replies::HasAny<CSBuildingListReq, CSBuildingUnlockReq>(lostRequests))
        OnRequestBigWorldData();
}

void BigWorldSystem::OnDestory() {
    DebugUtil::Log("Destory BigWorld");
    Replies::StopListening<&BigWorldSystem::OnRes>(this);
    Replies::StopListening<&BigWorldSystem::OnLevelUp>(this);
    Loading::OnLoadingOver -= Bind<&BigWorldSystem::OnLoadingOver>(this);
    GameEvents::NetWorkEvents::OnReconnected -= Bind<&BigWorldSystem::OnReconnected>(this);
    TimeModule::Instance().RemoveTimeaction(Bind<&BigWorldSystem::OnRequestBigWorldData>(this));
    m_gameObject->OnDestory();
    m_gameObject->Retire();
    Retire();  // From now on, callbacks skip this object.
}

}  // namespace QuarinGame
