#pragma once
#include <memory>
#include <set>
#include <string>

#include "game/city/BigWorldGameObject.h"

class SCBuildingListResp;
class SCPlayerUpLevel;

namespace QuarinGame {

// One instance of the city map: loads its scene, then the states of its buildings, then places the camera.
class BigWorldSystem final : public Platform::Object {
public:
    BigWorldSystem();
    // Loads the scene. If that is done already, requests the states of the buildings again. The parameters
    // are those of BigWorldManager::LoadBigWorld().
    void OnEnterBigWorld(const std::string& openUIName, bool needShowMainUI, int64_t buildID);
    void OnDestory();

private:
    void OnLoadedBigWorldCallback();
    void OnRequestBigWorldData();
    void OnRes(const std::shared_ptr<const SCBuildingListResp>& reply);
    void OnLevelUp(const std::shared_ptr<const SCPlayerUpLevel>&);
    void OnLoadingOver();
    void OnReconnected(const std::set<int32_t>& lostRequests);

    Platform::Ref<BigWorldGameObject> m_gameObject = Platform::Make<BigWorldGameObject>();
    bool isBuildLoad = false;  // the scene is loaded
    bool isFirstLoad = true;   // until the loading screen has closed
    std::string m_openUIName;
    bool m_needShowMainUI = true;
    int64_t m_currentGroupID = 1;  // id of the building that the camera shows first
};

}  // namespace QuarinGame
