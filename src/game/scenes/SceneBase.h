#pragma once
#include <string>
#include <vector>

#include "config/data/PlayMode.h"
#include "game/scenes/Entities.h"

namespace QuarinGame {

// What is in place at a time: its entities and its music.
class SceneBase : public Platform::Object {
public:
    explicit SceneBase(SceneMode mode);
    const SceneMode mode;
    bool IsPlayed() const { return mode != SceneMode::NORMALSCENE; }

    virtual void Update() {}
    virtual void DestroyScene();  // it ends here, whoever still knows it

    // Plays an effect at a place of the scene.
    Platform::Weak<EffectEntity> AddEffect(const std::string& effectName, const Platform::Vec3& position,
                                           const Platform::Vec3& rotation = Platform::Vec3(0),
                                           const Platform::Vec3& scale = Platform::Vec3(1));
    void DestoryEntityFromScene(const Platform::Weak<EntityBase>& entity);

    void AddSceneEntity(const Platform::Weak<EntityBase>& entity);
    void RemoveSceneEntity(const Platform::Weak<EntityBase>& entity);
    const std::vector<Platform::Weak<EntityBase>>& AllSceneEntities() const { return m_sceneEntities; }

    void PlaySceneBGM(const std::string& key);  // by its key in the table of sounds
    void PlaySceneBGM();                        // the last one again

private:
    Platform::Weak<EffectEntity> AddLazyEffect(const std::string& effectName);  // still to be loaded

    std::vector<Platform::Weak<EntityBase>> m_sceneEntities;
    std::string m_sceneBGMPath;
};

// Under the city map.
class NormalScene final : public SceneBase {
public:
    NormalScene() : SceneBase(SceneMode::NORMALSCENE) {}
};

}  // namespace QuarinGame
