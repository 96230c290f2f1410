#pragma once
#include <memory>
#include <set>
#include <string>

#include "engine/kernel/AbstractModule.h"
#include "events/game/GameStatus.h"
#include "game/scenes/SceneBase.h"

class SCFinishResponse;
class SCPingResponse;
class SCSceneEnterResponse;
class SCSceneRewardResponse;

namespace QuarinGame {

class GameSceneBase;
struct ConfScene;

// Owns the current scene. It is one of three:
// - a search, in which the player looks for hidden items
// - a talk, which is a dialogue of the story
// - an empty placeholder while the player is in the city. The city map is loaded separately.
// The module starts a search when the server allows it, and requests the reward when the player has won.
class SceneModule final : public EngineCore::AbstractModule {
public:
    static Platform::Weak<SceneModule> Instance();

    void Start() override;
    void Update() override;
    void Dispose() override;

    Platform::Weak<SceneBase> CurrentScene() const { return m_currentScene; }
    Platform::Weak<GameSceneBase> CurrentGameScene() const;  // null if the scene isn't a search
    // Doesn't end the previous scene: call its DestroyScene() before.
    void SetCurrentScene(const Platform::Ref<SceneBase>& scene) { m_currentScene = scene; }
    void CreateScene() { SetCurrentScene(Platform::Make<NormalScene>()); }  // the placeholder
    // If there is a search or a talk, ends it and makes the placeholder current. Doesn't load the city map.
    void EndSearchOrTalk();
    // Returns to the city: makes the placeholder current, loads the city map and opens the main screen on
    // this tab, by default the city's. Doesn't end a search: raise SceneEvents::OnLeaveScene before.
    void EnterMainScene(const std::string& tab = "");

    // Selects the scene of the next search. Call before asking the server to let the player enter. False if
    // the table has no such scene.
    bool TryCreateGameScene(int64_t sceneId);
    const ConfScene* SceneData() const { return m_sceneData; }  // the selected scene; can be null
    void StartGame();                                           // starts the search in the current scene

    // Call when the player has solved a jigsaw. If the server doesn't reply to the request for the reward,
    // the next session claims it. 0 cancels that.
    static void StoreUnclaimedJigsaw(int64_t scene);

private:
    void OnEnterSceneResponse(const std::shared_ptr<const SCSceneEnterResponse>& reply);
    void OnEnterScene();  // A search or a talk has loaded.
    void OnLeaveScene();  // Ends the search or talk, if there is one. The caller then sets another scene.
    void OnEnterTalkScene(const std::string& sceneName);  // Starts to load a talk.
    void OnLeaveTalkScene();                              // Ends the talk and calls EnterMainScene().

    void OnGameOverHandler(GameResult result);
    void RequestReward();
    // Repeats RequestReward() while its reply is pending, since the first request may be lost.
    void OnPing(const std::shared_ptr<const SCPingResponse>& reply);
    void OnSCGameCurrencyResponse(const std::shared_ptr<const SCSceneRewardResponse>& reply);  // the reward
    void StopAwaitingReward();
    void OnJigsawReward(const std::shared_ptr<const SCFinishResponse>& reply);
    void OnReconnected(const std::set<int32_t>& lostRequests);

    Platform::Ref<SceneBase> m_currentScene;
    const ConfScene* m_sceneData = nullptr;
    bool m_awaitsReward = false;  // The reply to RequestReward() is pending.
};

}  // namespace QuarinGame
