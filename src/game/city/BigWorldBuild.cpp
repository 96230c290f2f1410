#include "game/city/BigWorldBuild.h"

#include "client/GameHooks.h"
#include "client/player/GuidNewManager.h"
#include "client/player/PlayerInfo.h"
#include "client/services/Analytics.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/services/LocalizeModule.h"
#include "client/services/PopUpManager.h"
#include "client/session/GlobalInfo.h"
#include "config/data/BigWorldData.h"
#include "config/tables/StoryTables.h"
#include "engine/kernel/TimeModule.h"
#include "events/AudioEvents.h"
#include "events/UIEvent.h"
#include "events/game/BigWorldEvents.h"
#include "game/city/BuildTopUILogic.h"
#include "game/common/GuidNewNodeManager.h"
#include "platform/Clock.h"
#include "platform/Log.h"
#include "platform/system/Dates.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using namespace Platform;
using EngineCore::TimeModule;

// A building of the city map is `locked` until the player has reached its level and completed its task. Then
// the player can pay for it: it is `canUnlock`, and the scene shows its "wall" as a mark. When it becomes
// `unlocked`, its models get new materials, after an animation with a material of its own.

BigWorldBuild::BigWorldBuild(const ConfBuilding& row, const Weak<SceneObject>& building,
                             const CityMaterials& materials, const Ref<Material>& animationMaterial,
                             const Weak<KXGUI::ParticleScale>& unlockParticles)
    : m_confBuild(row),
      m_buildObj(building),
      m_buildWall(building->Find("wall")),
      m_cacheMaterial(materials),
      m_unlockMaterial(animationMaterial),  // m_confBuild.unlockMaterial names the materials after it
      m_unLockEffect(unlockParticles) {
    BuildWallActive(false);
    if (!m_buildWall) DebugUtil::LogError("please create wall : ", building->Name());
}

void BigWorldBuild::StoreStatus(int32_t status) {
    m_status = status;
    // Tutorial steps can wait until this building is unlocked. lockResource is its name in the scene.
    GuidNewNodeManager::Instance().SetNodeStatus(
        m_confBuild.lockResource, status == unlocked ? NodeStatus::Complete : NodeStatus::None);
}

// Shows the status that the server has sent.
void BigWorldBuild::LockBuildStatus(int32_t status) {
    StoreStatus(status);
    if (status == canUnlock) BuildWallActive(true);
    if (status != unlocked) return;
    auto animation = m_buildObj->Get<BigWorldGroupData>();  // the unlock animation
    if (animation && animation->IsPlaying()) return;        // At its end, it shows the unlocked building.
    BuildWallActive(false);
    UnLockBuildEffect();
    if (animation) DestroyNow(animation);  // An unlocked building doesn't need it any more.
}

void BigWorldBuild::BuildWallActive(bool flag) {
    if (!m_buildWall) return;
    m_buildWall->SetActive(flag);
    if (flag) DebugUtil::Log("lock ======= ", m_buildObj->Name());  // means that it can be unlocked
}

// Calls `change` for each model in unlockResource, with its new material from unlockMaterial.
void BigWorldBuild::ChangeBuildMaterial(
    const std::function<void(MeshRenderer&, const Ref<Material>&)>& change) {
    auto& materialNames = m_confBuild.unlockMaterial;
    auto& modelNames = m_confBuild.unlockResource;
    if (materialNames.size() != modelNames.size()) return DebugUtil::LogError("buid resource error", Id());
    for (size_t i = 0; i < modelNames.size(); ++i) {
        auto model = m_buildObj->Find(modelNames[i]);
        auto renderer = model ? model->Get<MeshRenderer>() : Weak<MeshRenderer>();
        auto material = m_cacheMaterial.find(materialNames[i]);
        if (!model)
            DebugUtil::LogError("unlockResource error  ", modelNames[i]);
        else if (renderer && material == m_cacheMaterial.end())
            DebugUtil::LogError("material is not exist ", materialNames[i]);
        else if (renderer)
            change(*renderer, material->second);
    }
}

// Sets the materials of the unlocked building.
void BigWorldBuild::UnLockBuildEffect() {
    ChangeBuildMaterial(
        [](MeshRenderer& renderer, const Ref<Material>& material) { renderer.SetSharedMaterial(material); });
}

void BigWorldBuild::OnBuildClick() {
    // Until the tutorial has introduced the city, buildings don't react.
    if (!GuidNewManager::Instance().GetProgressByIndex(Lesson::City)) return;
    // The flag "accessibles" is 0 if the building has no content yet.
    if (!m_confBuild.accessibles) return PopUpManager::OpenNormalOnePop("group_unlock_future_tips");
    if (m_status == canUnlock)
        return EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam(
            {.UIName = UIDefine::UI_UNLOCK, .Param = Id()});
    if (m_status == unlocked) return;
    // The building is locked: tell the player which task or level it requires.
    bool requiresTask = m_confBuild.unlockTask > 0;
    if (requiresTask && GameHooks::Story::IsTaskComplete)  // An unset hook would never call back.
        return GameHooks::Story::IsTaskComplete(m_confBuild.unlockTask,
                                                Bind<&BigWorldBuild::OnUnlockTaskChecked>(this));
    PopUpManager::OpenNormalOnePop("map_clock_level", std::to_string(m_confBuild.unlockLevel));
}

// Names the required task, and also the required level if the player hasn't reached it. If the task is
// complete, there is no message, even if the level is too low.
void BigWorldBuild::OnUnlockTaskChecked(bool isComplete) {
    if (isComplete) return;
    auto* task = ConfTask::Get(m_confBuild.unlockTask);
    auto name = task ? LocalizeModule::GetString(task->name) : "";
    auto player = GlobalInfo::MY_PLAYER_INFO();
    bool isLevelEnough = player && player->Level() >= m_confBuild.unlockLevel;
    PopUpManager::OpenPopUp({.content = isLevelEnough
                                            ? LocalizeModule::GetString("group_unlock_tips", {name})
                                            : LocalizeModule::GetString("map_clock_level_mission",
                                                                        {m_confBuild.unlockLevel, name}),
                             .IsMultipleLanguage = false});
}

// Called when the player has paid for the building.
void BigWorldBuild::OnBuildUnLock() {
    StoreStatus(unlocked);
    BuildWallActive(false);
    PlayUnLockEffect();
}

// Plays the unlock animation. At its end, OnUnlockAnimationOver() shows particles and the unlocked building.
void BigWorldBuild::PlayUnLockEffect() {
    EngineCore::EngineCoreEvents::AudioEvents::PlayEffectAudio(GameCustomAudioKey::lotto_show, {});
    auto animation = m_buildObj->Get<BigWorldGroupData>();
    if (!animation) return DebugUtil::LogError("group data error");
    std::vector<Ref<Material>> animatedMaterials;
    ChangeBuildMaterial([&](MeshRenderer& renderer, const Ref<Material>& newMaterial) {
        renderer.SetSharedMaterial(m_unlockMaterial);
        auto copy = renderer.OwnMaterial();  // Each model has its own height and textures.
        if (!copy) return;
        auto model = renderer.Get<BigWorldModelData>();
        copy->SetFloat("_MaxHei", model ? model->maxHei : 1);
        copy->SetTexture("_MainTex", newMaterial->GetTexture("_MainTex"));
        // "_lerp" is how far the light has faded to the lightmap "_NightTex". During the short animation, the
        // copy needn't follow the time of day.
        copy->SetTexture("_NightTex", newMaterial->GetTexture("_NightTex"));
        copy->SetFloat("_lerp", newMaterial->Float("_lerp"));
        animatedMaterials.push_back(copy);
    });
    animation->PlayEffect(animatedMaterials, Bind<&BigWorldBuild::OnUnlockAnimationOver>(this));
}

void BigWorldBuild::OnUnlockAnimationOver() {
    UnLockBuildEffect();
    auto animation = m_buildObj->Get<BigWorldGroupData>();
    if (m_unLockEffect && animation) {
        auto building = m_buildObj->GetTransform();
        // m_FuncPos is the effect's position relative to the building.
        m_unLockEffect->GetTransform()->SetPosition(building->Position() +
                                                    building->Rotation() * animation->m_FuncPos);
        m_unLockEffect->scale = animation->m_EffectScale;
        m_unLockEffect->Owner()->SetActive(true);
        constexpr float effectSeconds = 2;
        TimeModule::Instance().SetTimeout(Bind<&BigWorldBuild::HideUnlockParticles>(this), effectSeconds);
    }
    LogUnlockStep(Id(), unlockedStep);
    Destroy(animation);
}

// Reports to the analytics that the building can be unlocked (canUnlockStep) or has been (unlockedStep).
void BigWorldBuild::LogUnlockStep(int64_t buildID, const char* step) {
    LogEvent(UBSEventKeyName::build_plan, {},
             UBSParams{{UBSParamKeyName::ContentID, buildID},
                       {UBSParamKeyName::ContentType, step},
                       {UBSParamKeyName::Description,
                        FormatDate("yyyy-MM-dd HH:mm:ss:ms", ToUtcDateTime(Clock::UniversalMillis()))}});
}

// Shows the tutorial's icon over a part of the building.
void BigWorldBuild::OnShowBuildTopUI(const std::string& nodeName) {
    nodeTran = m_buildObj->Find(nodeName);
    if (!nodeTran) return DebugUtil::LogError("build node error ", nodeName);
    OnTickBuildTop();
    if (!BuidTopHelp::BuildUIShow)  // The window for icons isn't open yet, so try again until it is.
        TimeModule::Instance().SetTimeInterval(Bind<&BigWorldBuild::OnTickBuildTop>(this), 0.1f);
}

// Shows the icon over nodeTran, or does nothing while the window for such icons is closed.
void BigWorldBuild::OnTickBuildTop() {
    if (!BuidTopHelp::BuildUIShow) return;
    TimeModule::Instance().RemoveTimeaction(Bind<&BigWorldBuild::OnTickBuildTop>(this));
    GameEvents::BigWorld_Event::OnBuildTopUIByObj(Id(), nodeTran);
}

}  // namespace QuarinGame
