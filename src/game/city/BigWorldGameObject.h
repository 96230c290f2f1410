#pragma once
#include <map>
#include <set>
#include <string>
#include <vector>

#include "events/SafeAction.h"
#include "game/city/BigWorldBuild.h"
#include "game/city/BigWorldDayNightSystem.h"

namespace QuarinGame {

// The contents of the city's scene: buildings, their materials, and the lighting.
class BigWorldGameObject final : public Platform::Object {
public:
    BigWorldGameObject();

    bool GetRootObjByScene();  // false if the scene has no root object
    void LoadAllSceneMaterial(const SafeAction<>& loaded);
    void LockBuildStatus(int64_t buildID, int32_t status);
    // Flies to a building, then enables gestures and taps and opens the main screen.
    void InitCameraManager(const std::string& openUIName, bool needShowMainUI, int64_t buildID);
    void OnDestory();

private:
    using Asset = Platform::Ref<Platform::Object>;
    void OnUnlockMaterial(const std::string& name, const Asset& asset);
    void GetSceneMaterial();
    void OnSceneMaterial(const std::string& name, const Asset& asset);
    void FinishLoading();

    void OnBuildClick(const std::string& node);
    void OnBuildUnLock(const std::string& node);
    void OnShowBuildTopUI(int64_t buildID, const std::string& node);
    void OnCameraMove(int64_t buildID);
    Platform::Weak<BigWorldBuild> BuildOf(int64_t buildID) const;
    void Arrive();

    Platform::Weak<Platform::SceneObject> m_rootObj;
    CityMaterials m_cacheMaterial;
    std::set<std::string> m_loadingMaterial;
    std::vector<std::pair<std::string, Asset>> m_loaded;  // released in OnDestory()
    std::vector<std::pair<std::string, Platform::Ref<BigWorldBuild>>>
        m_builds;  // by the names of their nodes
    Platform::Ref<Platform::Material> m_unLockMaterial;
    Platform::Weak<KXGUI::ParticleScale> m_unLockEffect;
    Platform::Ref<BigWorldDayNightSystem> m_dayNight;
    SafeAction<> m_whenLoaded;
    std::string m_openUIName;
    bool m_needShowMainUI = true;
};

}  // namespace QuarinGame
