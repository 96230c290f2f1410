#pragma once
#include <string>

#include "config/data/PlayMode.h"
#include "engine/kernel/AbstractModule.h"

namespace QuarinGame {

class SceneBase : public Platform::Object {
public:
    explicit SceneBase(SceneMode mode) : mode(mode) {}
    const SceneMode mode;
    bool IsPlayed() const { return static_cast<int>(mode) < 10; }

    virtual void Update() {}
    virtual void DestroyScene() {}
};

// Under the city map.
class NormalScene final : public SceneBase {
public:
    NormalScene() : SceneBase(SceneMode::NORMALSCENE) {}
};

// Knows the one scene that is current, and leads from one to the other.
class SceneModule final : public EngineCore::AbstractModule {
public:
    static Platform::Weak<SceneModule> Instance();

    void Start() override;
    void Update() override;
    void Dispose() override;

    Platform::Weak<SceneBase> CurrentScene() const { return m_currentScene; }
    void SetCurrentScene(const Platform::Ref<SceneBase>& scene) { m_currentScene = scene; }
    // Makes the main scene the current one.
    void CreateScene() { m_currentScene = Platform::Make<NormalScene>(); }
    // Back to the city, and to a window if one is named.
    void EnterMainScene(const std::string& window = "");

private:
    void OnLeaveScene();

    Platform::Ref<SceneBase> m_currentScene;
};

}  // namespace QuarinGame
