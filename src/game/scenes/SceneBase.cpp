#include "game/scenes/SceneBase.h"

#include <algorithm>

#include "client/session/GlobalInfo.h"
#include "events/ResourceEvent.h"
#include "events/game/SceneEvents.h"
#include "platform/Log.h"

namespace QuarinGame {

using namespace Platform;
using namespace GameEvents;

SceneBase::SceneBase(SceneMode mode) : mode(mode) {
    SceneEvents::AddLazyEffectToScene += Bind<&SceneBase::AddLazyEffect>(this);
    SceneEvents::RemoveEntity += Bind<&SceneBase::RemoveSceneEntity>(this);
}

void SceneBase::DestroyScene() {
    EntityManager::Instance().ReleaseEntityManager();
    m_sceneEntities.clear();
    // In spite of its name, this only frees assets that aren't in use.
    EngineCore::EngineCoreEvents::ResourceEvent::RemoveAllAssetEvent();
    Retire();  // From now on, events and timers don't call this object.
}

void SceneBase::AddSceneEntity(const Weak<EntityBase>& entity) {
    if (std::find(m_sceneEntities.begin(), m_sceneEntities.end(), entity) != m_sceneEntities.end())
        return DebugUtil::LogWarning("add entity duple entity id:", entity->EntityId);
    m_sceneEntities.push_back(entity);
}
void SceneBase::RemoveSceneEntity(const Weak<EntityBase>& entity) {
    if (std::erase(m_sceneEntities, entity) == 0)
        DebugUtil::LogWarning("remove entity from scene error , scene not keep entity ", entity->EntityId);
}

// "Lazy": the effect only loads when the caller calls its Load().
Weak<EffectEntity> SceneBase::AddLazyEffect(const std::string& effectName) {
    auto entity = EntityManager::Instance().AllocEntity(EntityType::Effect, effectName);
    AddSceneEntity(entity);
    return static_cast<EffectEntity*>(entity.Get());
}

Weak<EffectEntity> SceneBase::AddEffect(const std::string& effectName, const Vec3& position,
                                        const Vec3& rotation, const Vec3& scale) {
    auto effect = AddLazyEffect(effectName);
    effect->SetEntityPosition(position);
    effect->SetEntityEulerRotation(rotation);
    effect->SetEntityScale(scale);
    effect->Load();
    return effect;
}
void SceneBase::DestoryEntityFromScene(const Weak<EntityBase>& entity) {
    RemoveSceneEntity(entity);
    EntityManager::Instance().DestroyEntity(entity);
}

void SceneBase::PlaySceneBGM(const std::string& key) {
    m_sceneBGMPath = key;  // In spite of its name, this isn't a path, but a key of the sound table.
    GlobalInfo::Instance().PlayMusic(key);
}
void SceneBase::PlaySceneBGM() {
    if (!m_sceneBGMPath.empty()) GlobalInfo::Instance().PlayMusic(m_sceneBGMPath);
}

}  // namespace QuarinGame
