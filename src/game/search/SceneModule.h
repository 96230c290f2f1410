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

// Owns the current scene: a search, a dialogue ("talk") or, in the city, the "main scene", which is empty:
// the city map is loaded separately. Starts a search when the server allows it, and requests its reward.
class SceneModule final : public EngineCore::AbstractModule {
public:
    static Platform::Weak<SceneModule> Instance();

    void Start() override;
    void Update() override;
    void Dispose() override;

    Platform::Weak<SceneBase> CurrentScene() const { return m_currentScene; }
    Platform::Weak<GameSceneBase> CurrentGameScene() const;  // null if the scene isn't a search
    // The next two functions don't call DestroyScene() of the previous scene.
    void SetCurrentScene(const Platform::Ref<SceneBase>& scene) { m_currentScene = scene; }
    // Makes the main scene current. Doesn't load the city map.
    void CreateScene() { SetCurrentScene(Platform::Make<NormalScene>()); }
    // Ends a search or a talk, if there is one, and makes the main scene current, without loading the city.
    void EndSearchOrTalk();

    // Selects the scene of the next search. Call before asking the server to let the player enter. False if
    // the table has no such scene.
    bool TryCreateGameScene(int64_t sceneId);
    const ConfScene* SceneData() const { return m_sceneData; }  // of the last requested search; can be null
    void StartGame();                                           // starts the search in the current scene
    // Loads the city, then opens `window`, a tab of the main screen. Empty: the city tab.
    void EnterMainScene(const std::string& window = "");

private:
    void OnEnterSceneResponse(const std::shared_ptr<const SCSceneEnterResponse>& reply);
    void OnEnterScene();                                  // A search or a talk has loaded.
    void OnLeaveScene();                                  // Like EndSearchOrTalk(), but sets no new scene.
    void OnEnterTalkScene(const std::string& sceneName);  // Starts to load a talk.
    void OnLeaveTalkScene();                              // Ends the talk and returns to the city.

    void OnGameOverHandler(GameResult result);
    void RequestReward();
    void OnPing(const std::shared_ptr<const SCPingResponse>& reply);  // The request may be lost: repeats it.
    void OnSCGameCurrencyResponse(const std::shared_ptr<const SCSceneRewardResponse>& reply);  // the reward
    void StopAwaitingReward();

    Platform::Ref<SceneBase> m_currentScene;
    const ConfScene* m_sceneData = nullptr;
    bool m_awaitsReward = false;  // The reply to RequestReward() is pending.
};

}  // namespace QuarinGame
