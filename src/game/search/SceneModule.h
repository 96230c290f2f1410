#pragma once
#include <memory>
#include <string>

#include "engine/kernel/AbstractModule.h"
#include "events/game/GameStatus.h"
#include "game/scenes/SceneBase.h"

class SCPingResponse;
class SCSceneEnterResponse;
class SCSceneRewardResponse;

namespace QuarinGame {

class GameSceneBase;
struct ConfScene;

// Knows the one scene that is current, and leads from one to the other: into a search when the server lets
// the player in, through it, to its result and back to the city.
class SceneModule final : public EngineCore::AbstractModule {
public:
    static Platform::Weak<SceneModule> Instance();

    void Start() override;
    void Update() override;
    void Dispose() override;

    Platform::Weak<SceneBase> CurrentScene() const { return m_currentScene; }
    Platform::Weak<GameSceneBase> CurrentGameScene() const;  // none while something else is current
    // The one before it is left as it is.
    void SetCurrentScene(const Platform::Ref<SceneBase>& scene) { m_currentScene = scene; }
    void CreateScene() { SetCurrentScene(Platform::Make<NormalScene>()); }
    void LeavePlayedScene();  // for the main scene, whatever it was; without one nothing happens

    // Before the server is asked to let the player in. False when there is no such scene.
    bool TryCreateGameScene(int64_t sceneId);
    const ConfScene* SceneData() const { return m_sceneData; }  // of the search that is entered or played
    void StartGame();
    // Returns to the city. Opens the main screen's tab of that window, or the city tab without one.
    void EnterMainScene(const std::string& window = "");

private:
    void OnEnterSceneResponse(const std::shared_ptr<const SCSceneEnterResponse>& reply);
    void OnEnterScene();
    void OnLeaveScene();
    void OnEnterTalkScene(const std::string& sceneName);
    void OnLeaveTalkScene();

    void OnGameOverHandler(GameResult result);
    void RequestReward();
    void OnPing(const std::shared_ptr<const SCPingResponse>& reply);
    void OnSCGameCurrencyResponse(const std::shared_ptr<const SCSceneRewardResponse>& reply);
    void ForgetReward();

    Platform::Ref<SceneBase> m_currentScene;
    const ConfScene* m_sceneData = nullptr;
    bool m_awaitsReward = false;
};

}  // namespace QuarinGame
