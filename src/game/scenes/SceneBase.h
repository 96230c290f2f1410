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
    bool IsSearchOrTalk() const { return mode != SceneMode::NORMALSCENE; }

    virtual void Update() {}
    virtual void DestroyScene();  // also retires this object, so that its callbacks no longer run

    // Loads and shows an effect, given by the name of its prefab. The rotation is in degrees.
    Platform::Weak<EffectEntity> AddEffect(const std::string& effectName, const Platform::Vec3& position,
                                           const Platform::Vec3& rotation = Platform::Vec3(0),
                                           const Platform::Vec3& scale = Platform::Vec3(1));
    void DestoryEntityFromScene(const Platform::Weak<EntityBase>& entity);

    // These two only change the list: they neither load nor destroy the entity.
    void AddSceneEntity(const Platform::Weak<EntityBase>& entity);
    void RemoveSceneEntity(const Platform::Weak<EntityBase>& entity);
    const std::vector<Platform::Weak<EntityBase>>& AllSceneEntities() const { return m_sceneEntities; }

    void PlaySceneBGM(const std::string& key);  // a key of the sound table
    void PlaySceneBGM();                        // plays the last music again, if there was any

private:
    // Adds an effect without loading it: the caller calls Load() when it is needed.
    Platform::Weak<EffectEntity> AddLazyEffect(const std::string& effectName);

    std::vector<Platform::Weak<EntityBase>> m_sceneEntities;
    std::string m_sceneBGMPath;  // the last key given to PlaySceneBGM, not a path
};

// The current scene while the player is in the city. BigWorldManager loads the city itself.
class NormalScene final : public SceneBase {
public:
    NormalScene() : SceneBase(SceneMode::NORMALSCENE) {}
};

}  // namespace QuarinGame
