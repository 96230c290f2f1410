#pragma once
#include <string>
#include <vector>

#include "config/data/PlayMode.h"
#include "game/scenes/Entities.h"

namespace QuarinGame {

// Base class of all scenes: lists the scene's entities and plays its music.
class SceneBase : public Platform::Object {
public:
    explicit SceneBase(SceneMode mode);
    const SceneMode mode;
    bool IsSearchOrTalk() const { return mode != SceneMode::NORMALSCENE; }  // false in the city

    virtual void Update() {}
    // Ends the scene: releases all entities and assets, and stops the callbacks of this object.
    virtual void DestroyScene();

    // Loads and shows an effect, given by the name of its prefab. The rotation is in degrees.
    Platform::Weak<EffectEntity> AddEffect(const std::string& effectName, const Platform::Vec3& position,
                                           const Platform::Vec3& rotation = Platform::Vec3(0),
                                           const Platform::Vec3& scale = Platform::Vec3(1));
    void DestoryEntityFromScene(const Platform::Weak<EntityBase>& entity);

    // These two only change the list: they neither load nor destroy the entity.
    void AddSceneEntity(const Platform::Weak<EntityBase>& entity);
    void RemoveSceneEntity(const Platform::Weak<EntityBase>& entity);
    const std::vector<Platform::Weak<EntityBase>>& AllSceneEntities() const { return m_sceneEntities; }

    // BGM: background music, given by a key of the sound table. Without a key, plays the last music again.
    void PlaySceneBGM(const std::string& key);
    void PlaySceneBGM();

private:
    // Adds an effect without loading it: the caller calls Load() when the effect is needed.
    Platform::Weak<EffectEntity> AddLazyEffect(const std::string& effectName);

    std::vector<Platform::Weak<EntityBase>> m_sceneEntities;
    std::string m_sceneBGMPath;  // the last key given to PlaySceneBGM, not a path
};

// The current scene while the player is in the city. It doesn't load the city: BigWorldManager does.
class NormalScene final : public SceneBase {
public:
    NormalScene() : SceneBase(SceneMode::NORMALSCENE) {}
};

}  // namespace QuarinGame
