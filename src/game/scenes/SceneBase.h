#pragma once
#include <string>
#include <vector>

#include "config/data/PlayMode.h"
#include "game/scenes/Entities.h"

namespace QuarinGame {

// Base class of all scenes: keeps the scene's entities and plays its music.
class SceneBase : public Platform::Object {
public:
    explicit SceneBase(SceneMode mode);
    const SceneMode mode;
    bool IsSearchOrTalk() const { return mode != SceneMode::NORMALSCENE; }

    virtual void Update() {}
    virtual void DestroyScene();  // also retires this object, so that its callbacks no longer run

    // Loads and shows an effect. The rotation is in degrees.
    Platform::Weak<EffectEntity> AddEffect(const std::string& effectName, const Platform::Vec3& position,
                                           const Platform::Vec3& rotation = Platform::Vec3(0),
                                           const Platform::Vec3& scale = Platform::Vec3(1));
    void DestoryEntityFromScene(const Platform::Weak<EntityBase>& entity);

    void AddSceneEntity(const Platform::Weak<EntityBase>& entity);
    void RemoveSceneEntity(const Platform::Weak<EntityBase>& entity);
    const std::vector<Platform::Weak<EntityBase>>& AllSceneEntities() const { return m_sceneEntities; }

    void PlaySceneBGM(const std::string& key);  // a key of the sound table
    void PlaySceneBGM();                        // repeats the last music

private:
    Platform::Weak<EffectEntity> AddLazyEffect(const std::string& effectName);  // The caller loads it.

    std::vector<Platform::Weak<EntityBase>> m_sceneEntities;
    std::string m_sceneBGMPath;
};

// The main scene, which lies behind the city map.
class NormalScene final : public SceneBase {
public:
    NormalScene() : SceneBase(SceneMode::NORMALSCENE) {}
};

}  // namespace QuarinGame
