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

BigWorldSystem::BigWorldSystem() {
    Replies::Listen<&BigWorldSystem::OnRes>(this);
    Replies::Listen<&BigWorldSystem::OnLevelUp>(this);
    Loading::OnLoadingOver += Bind<&BigWorldSystem::OnLoadingOver>(this);
    GameEvents::NetWorkEvents::OnReconnected += Bind<&BigWorldSystem::OnReconnected>(this);
}

void BigWorldSystem::OnEnterBigWorld(const std::string& openUIName, bool needShowMainUI, int64_t buildID) {
    m_openUIName = openUIName;
    m_needShowMainUI = needShowMainUI;
    m_currentGroupID = buildID;                       // the building that the camera shows first
    if (isBuildLoad) return OnRequestBigWorldData();  // The scene is loaded already.
    DebugUtil::Log("start load build");
    EngineCoreEvents::ResourceEvent::LoadAdditiveScene(WORLDNAME,
                                                       Bind<&BigWorldSystem::OnLoadedBigWorldCallback>(this));
}

// m_gameObject manages the contents of the city's scene, such as buildings and lighting.
void BigWorldSystem::OnLoadedBigWorldCallback() {
    if (!m_gameObject->GetRootObjByScene()) return DebugUtil::LogError("bigworld error ===");
    isBuildLoad = true;
    m_gameObject->LoadAllSceneMaterial(Bind<&BigWorldSystem::OnRequestBigWorldData>(this));
}

void BigWorldSystem::OnRequestBigWorldData() {
    DebugUtil::Log("Request BigWorld");
    GameEvents::NetWorkEvents::SendMsg(std::make_shared<CSBuildingListReq>());
    // isFirstLoad is true until the map's loading screen closes, which waits for the reply. A request times
    // out after 15 s, so send another one after 20 s.
    if (isFirstLoad)
        TimeModule::Instance().SetTimeout(Bind<&BigWorldSystem::OnRequestBigWorldData>(this), 20);
}

void BigWorldSystem::OnRes(const std::shared_ptr<const SCBuildingListResp>& reply) {
    TimeModule::Instance().RemoveTimeaction(Bind<&BigWorldSystem::OnRequestBigWorldData>(this));
    for (auto& building : reply->infos()) {
        if (building.status() <= BigWorldBuild::locked) continue;
        // Report this once for each building. GetBuildLockCache() is false only at the first call for it.
        if (building.status() == BigWorldBuild::canUnlock &&
            !PlayerPrefTool::GetBuildLockCache(building.buildingid()))
            BigWorldBuild::LogUnlockStep(building.buildingid(), "canlock");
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
