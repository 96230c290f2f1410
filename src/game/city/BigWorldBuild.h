#pragma once
#include <map>
#include <string>

#include "config/tables/CityTables.h"
#include "platform/SceneObject.h"
#include "platform/render/Renderer.h"
#include "ui/toolkit/ParticleEffects.h"

namespace QuarinGame {

using CityMaterials = std::map<std::string, Platform::Ref<Platform::Material>>;  // by their names

// A building of the city map: its unlock state, its look, and how it answers a tap.
class BigWorldBuild final : public Platform::Object {
public:
    using enum ConfBuilding::Status;

    BigWorldBuild(const ConfBuilding& row, const Platform::Weak<Platform::SceneObject>& node,
                  const CityMaterials& materials, const Platform::Ref<Platform::Material>& unlockMaterial,
                  const Platform::Weak<KXGUI::ParticleScale>& unlockEffect);

    int64_t Id() const { return m_confBuild.id; }
    void LockBuildStatus(int32_t status);  // applies the server's state
    void OnBuildClick();
    void OnBuildUnLock();  // after the player has unlocked it; plays the unlock effect
    // Shows the tutorial's icon over a node of the building as soon as the window for icons is open.
    void OnShowBuildTopUI(const std::string& node);

    static void LogPlan(int64_t building, const char* what);

private:
    void SetStatus(int32_t status);  // the tutorial can wait for it, by the name of the building's node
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
