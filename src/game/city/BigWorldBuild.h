#pragma once
#include <map>
#include <string>

#include "config/tables/CityTables.h"
#include "platform/SceneObject.h"
#include "platform/render/Renderer.h"
#include "ui/toolkit/ParticleEffects.h"

namespace QuarinGame {

using CityMaterials = std::map<std::string, Platform::Ref<Platform::Material>>;  // keys are material names

// A building of the city map ("build" in names). It is `locked` until the player has reached its level and
// completed its task. Then the player can pay for it (`canUnlock`). When it becomes `unlocked`, an animation
// leads to its new look.
class BigWorldBuild final : public Platform::Object {
public:
    using enum ConfBuilding::Status;

    BigWorldBuild(const ConfBuilding& row, const Platform::Weak<Platform::SceneObject>& building,
                  const CityMaterials& materials, const Platform::Ref<Platform::Material>& animationMaterial,
                  const Platform::Weak<KXGUI::ParticleScale>& unlockParticles);

    int64_t Id() const { return m_confBuild.id; }
    void LockBuildStatus(int32_t status);  // shows the status that the server has sent, without an animation
    void OnBuildClick();
    void OnBuildUnLock();  // call when the player has paid: makes the building `unlocked`, with the animation
    // Shows the tutorial's icon over a part of the building, as soon as UI_BUILD_TOP is open, the window for
    // such icons.
    void OnShowBuildTopUI(const std::string& nodeName);

    // Reports one of these steps to the analytics, where "lock" means unlock.
    static void LogUnlockStep(int64_t buildID, const char* step);
    static constexpr const char *canUnlockStep = "canlock", *unlockedStep = "locked";

private:
    void StoreStatus(int32_t status);  // and tells the tutorial; doesn't change the building's look
    void BuildWallActive(bool flag);   // shows or hides m_buildWall
    // Calls `change` for each model that looks different in the unlocked building, with its new material.
    void ChangeBuildMaterial(
        const std::function<void(Platform::MeshRenderer&, const Platform::Ref<Platform::Material>&)>& change);
    void UnLockBuildEffect();  // sets the materials of the unlocked building
    void PlayUnLockEffect();   // animates the change to those materials
    void OnUnlockAnimationOver();
    void HideUnlockParticles() { m_unLockEffect->Owner()->SetActive(false); }
    // After a tap on a locked building: tells the player which task it requires, unless that is complete.
    void OnUnlockTaskChecked(bool isComplete);
    void OnTickBuildTop();  // called every 0.1 s until UI_BUILD_TOP is open; then shows the tutorial's icon

    const ConfBuilding& m_confBuild;
    Platform::Weak<Platform::SceneObject> m_buildObj;
    Platform::Weak<Platform::SceneObject> m_buildWall;  // marks a building that can be unlocked
    Platform::Weak<Platform::SceneObject> nodeTran;     // the tutorial's icon is shown over this node
    const CityMaterials& m_cacheMaterial;  // all materials of the city, also those of unlocked buildings
    // Only shown during the animation. ConfBuilding::unlockMaterial names the materials after it.
    Platform::Ref<Platform::Material> m_unlockMaterial;
    // Particles at the end of the animation. All buildings share them.
    Platform::Weak<KXGUI::ParticleScale> m_unLockEffect;
    int32_t m_status = locked;
};

}  // namespace QuarinGame
