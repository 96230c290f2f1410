#pragma once
#include <map>
#include <string>

#include "config/tables/CityTables.h"
#include "platform/SceneObject.h"
#include "platform/render/Renderer.h"
#include "ui/toolkit/ParticleEffects.h"

namespace QuarinGame {

using CityMaterials = std::map<std::string, Platform::Ref<Platform::Material>>;  // by name

// One building of the city: what it looks like, and what a tap on it says.
class BigWorldBuild final : public Platform::Object {
public:
    using enum ConfBuilding::Status;

    BigWorldBuild(const ConfBuilding& row, const Platform::Weak<Platform::SceneObject>& node,
                  const CityMaterials& materials, const Platform::Ref<Platform::Material>& unlockMaterial,
                  const Platform::Weak<KXGUI::ParticleScale>& unlockEffect);

    int64_t Id() const { return m_confBuild.id; }
    void LockBuildStatus(int32_t status);  // what the server says
    void OnBuildClick();
    void OnBuildUnLock();  // the player has just unlocked it
    // An icon over a part of it, as soon as the window for that is there.
    void OnShowBuildTopUI(const std::string& node);

    static void LogPlan(int64_t building, const char* what);

private:
    void SetStatus(int32_t status);  // the guide may wait for it, by the name of the building's object
    void BuildWallActive(bool flag);
    void ChangeBuildMaterial(
        const std::function<void(Platform::MeshRenderer&, const Platform::Ref<Platform::Material>&)>& step);
    void UnLockBuildEffect();
    void PlayUnLockEffect();
    void OnSweepOver();
    void HideEffect() { m_unLockEffect->Owner()->SetActive(false); }
    void OnTaskAnswer(bool isComplete);
    void OnTickBuildTop();

    const ConfBuilding& m_confBuild;
    Platform::Weak<Platform::SceneObject> m_buildObj, m_buildWall, nodeTran;
    const CityMaterials& m_cacheMaterial;
    Platform::Ref<Platform::Material> m_unlockMaterial;
    Platform::Weak<KXGUI::ParticleScale> m_unLockEffect;
    int32_t m_status = locked;
};

}  // namespace QuarinGame
