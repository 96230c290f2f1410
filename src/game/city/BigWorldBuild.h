#pragma once
#include <map>
#include <string>

#include "config/tables/CityTables.h"
#include "platform/SceneObject.h"
#include "platform/render/Renderer.h"
#include "ui/toolkit/ParticleEffects.h"

namespace QuarinGame {

using CityMaterials = std::map<std::string, Platform::Ref<Platform::Material>>;  // keys are material names

// A building of the city map ("build" in names): its lock status, its look, and its reaction to taps.
class BigWorldBuild final : public Platform::Object {
public:
    using enum ConfBuilding::Status;

    BigWorldBuild(const ConfBuilding& row, const Platform::Weak<Platform::SceneObject>& node,
                  const CityMaterials& materials, const Platform::Ref<Platform::Material>& animationMaterial,
                  const Platform::Weak<KXGUI::ParticleScale>& unlockParticles);

    int64_t Id() const { return m_confBuild.id; }
    void LockBuildStatus(int32_t status);  // applies the status that the server has sent
    void OnBuildClick();
    void OnBuildUnLock();  // call when the player has unlocked the building; plays the animation
    // Shows the tutorial's icon over a node of the building. Waits until UI_BUILD_TOP, the window for such
    // icons, is open.
    void OnShowBuildTopUI(const std::string& node);

    // Reports to the analytics. step: "canlock" (sic) when the building can be unlocked, "locked" (sic) when
    // it has been unlocked.
    static void LogUnlockStep(int64_t buildID, const char* step);

private:
    void SetStatus(int32_t status);   // also continues tutorial steps that wait for the unlock
    void BuildWallActive(bool flag);  // shows or hides m_buildWall
    // Calls `change` for each model that looks different in the unlocked building, with its new material.
    void ChangeBuildMaterial(
        const std::function<void(Platform::MeshRenderer&, const Platform::Ref<Platform::Material>&)>& change);
    void UnLockBuildEffect();  // sets the materials of the unlocked building
    void PlayUnLockEffect();   // animates the change to those materials
    void OnUnlockAnimationOver();
    void HideUnlockParticles() { m_unLockEffect->Owner()->SetActive(false); }
    // Called after a tap on a locked building, when it is known whether the player has completed the task
    // that the building requires.
    void OnUnlockTaskChecked(bool isComplete);
    void OnTickBuildTop();  // called every 0.1 s until UI_BUILD_TOP is open; then shows the tutorial's icon

    const ConfBuilding& m_confBuild;
    Platform::Weak<Platform::SceneObject> m_buildObj;
    Platform::Weak<Platform::SceneObject> m_buildWall;  // marks a building that can be unlocked
    Platform::Weak<Platform::SceneObject> nodeTran;     // the tutorial's icon is shown over this node
    const CityMaterials& m_cacheMaterial;
    // For the unlock animation. The building's materials after it are listed in ConfBuilding::unlockMaterial.
    Platform::Ref<Platform::Material> m_unlockMaterial;
    // Particles at the end of that animation. All buildings share them.
    Platform::Weak<KXGUI::ParticleScale> m_unLockEffect;
    int32_t m_status = locked;
};

}  // namespace QuarinGame
