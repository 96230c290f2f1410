#pragma once
#include <map>
#include <set>
#include <string>
#include <vector>

#include "events/SafeAction.h"
#include "game/city/BigWorldBuild.h"
#include "game/city/BigWorldDayNightSystem.h"

namespace QuarinGame {

// The contents of the city's scene: buildings ("build" in names), their materials, and the lighting.
class BigWorldGameObject final : public Platform::Object {
public:
    BigWorldGameObject();

    bool GetRootObjByScene();  // call when the scene is loaded; false if its root object is missing
    // Creates the buildings, and loads their materials and the lighting. Call after GetRootObjByScene().
    void LoadAllSceneMaterial(const SafeAction<>& onLoaded);
    void LockBuildStatus(int64_t buildID, int32_t status);  // shows the building in this ConfBuilding::Status
    // Moves the camera to a building, then enables gestures and taps. If needShowMainUI is set, it also opens
    // the main screen, on the tab of the window openUIName, or on the city tab if that is empty.
    void InitCameraManager(const std::string& openUIName, bool needShowMainUI, int64_t buildID);
    void OnDestory();  // releases everything; call before the scene is unloaded

private:
    using Asset = Platform::Ref<Platform::Object>;

    // Steps of LoadAllSceneMaterial(), in this order.
    void OnUnlockAnimationMaterialLoaded(const std::string& name, const Asset& asset);
    void GetSceneMaterial();  // creates the buildings and requests materials that the scene lacks
    void OnBuildingMaterialLoaded(const std::string& name, const Asset& asset);
    void LoadLighting();

    // Handlers of events about a building. buildNode is the name of its node.
    void OnBuildClick(const std::string& buildNode);
    void OnBuildUnLock(const std::string& buildNode);
    // Shows the tutorial's icon over a child of the building's node. childNode is its path.
    void OnShowBuildTopUI(int64_t buildID, const std::string& childNode);
    void OnCameraMove(int64_t buildID);  // flies to the building
    Platform::Weak<BigWorldBuild> FindBuilding(int64_t buildID) const;
    void OnCameraArrived();

    Platform::Weak<Platform::SceneObject> m_rootObj;
    CityMaterials m_cacheMaterial;
    std::set<std::string> m_loadingMaterial;                    // names of materials that haven't arrived yet
    std::vector<std::pair<std::string, Asset>> m_loadedAssets;  // released in OnDestory()
    // Names of the buildings' nodes, and the buildings.
    std::vector<std::pair<std::string, Platform::Ref<BigWorldBuild>>> m_builds;
    Platform::Ref<Platform::Material> m_unLockMaterial;   // for the animation of an unlocked building
    Platform::Weak<KXGUI::ParticleScale> m_unLockEffect;  // particles at the end of that animation
    Platform::Ref<BigWorldDayNightSystem> m_dayNight;
    SafeAction<> m_onLoaded;       // called when the materials and the lighting are loaded
    std::string m_openUIName;      // see InitCameraManager()
    bool m_needShowMainUI = true;  // see InitCameraManager()
};

}  // namespace QuarinGame
