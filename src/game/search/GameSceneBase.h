#pragma once
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "config/data/SceneItemJson.h"
#include "config/local/GameConst.h"
#include "config/tables/SceneTables.h"
#include "events/game/GameStatus.h"
#include "game/scenes/SceneBase.h"
#include "game/search/GameSceneTime.h"
#include "game/search/RandomOutputCalculator.h"

class SCSceneEnterResponse;
class SCSceneReconnectResponse;
class SCSceneSuspendResponse;

namespace Platform {
struct Gesture;
}

namespace QuarinGame {

// A search: its room, the things that lie in it, and what the player has found of them. It answers the
// search's hub until the next one begins.
class GameSceneBase : public SceneBase {
public:
    using Items = std::vector<Platform::Weak<SceneItemEntity>>;

    GameSceneBase(SceneMode mode, int32_t sceneId) : SceneBase(mode), m_sceneId(sceneId) {}

    // What the server has hidden in the room. The room loads by itself from here on.
    void InitScene(const ConfScene& sceneData, const SCSceneEnterResponse& content);
    void StartGame();  // as soon as everything is told to load
    void Update() override;
    void DestroyScene() override;

    int32_t SceneId() const { return m_sceneId; }
    int32_t TotalTime() const { return m_gameTotalTime; }      // seconds, as it began
    GameStatus CurGameStatus() const { return m_gameStatus; }  // a pause is no state of the scene
    bool Rests() const { return !m_restReasons.empty(); }
    Platform::Weak<GameSceneTime> GameTimer() const { return m_gameTimer; }
    const RandomOutputCalculator* RandomOutput() const { return m_randomOutputCalculator.get(); }

protected:
    virtual void OnLoadedScene();

private:
    void InitRandomOutput(int32_t totalCount, const std::vector<int64_t>& dropItems);
    void LoadSceneObjects(const std::vector<int64_t>& decorations, const std::vector<int64_t>& toFind);
    void PutIntoScene(EntityType type, const std::vector<int64_t>& exhibits,
                      const Platform::Ref<Platform::Texture>& lightMap);
    void InitFindingEntityItems();
    void RegisterMainGameEvents();
    void ActiveSceneEntities();
    void ExitGameScene();

    void LetRest(RestReason reason, bool rests);
    void OnGamePauseResponse(const std::shared_ptr<const SCSceneSuspendResponse>& reply);
    void OnReconnectResponse(const std::shared_ptr<const SCSceneReconnectResponse>& reply);

    bool IsSecondClickOnFind(const Platform::Vec2& at) const;
    void OnTouchScreen(const Platform::Gesture& gesture);
    // Where many of one thing are sought, each counts: one that waits takes the place of one that is listed.
    bool CountsEach() const;
    void PutOnList(const Platform::Weak<SceneItemEntity>& item);
    void OnPickedSceneItemEntity(Platform::Weak<SceneItemEntity> entity);

    Items PushSceneItemList(int32_t num);
    Items GetNotFoundSceneItemEntities() const;
    Items HintSceneItemEntities(int32_t hintNum) const;
    void OnRequestHintSceneItemEntityList(int32_t hintNum, bool turnsView);
    void AutoPickSceneItem(int32_t num);
    bool IsEntityFound(const std::string& entityId) const;
    bool CheckAllEntityFound() const {
        return !m_items.empty() && m_foundItemEntityList.size() == m_items.size();
    }

    int32_t m_sceneId;
    const ConfScene* m_sceneData = nullptr;
    int32_t m_gameTotalTime = GameConst::TOTAL_TIME;  // seconds
    SceneItemJson m_sceneInfo;
    bool m_isSceneReady = false, m_isLightMapReady = false;
    GameStatus m_gameStatus = GameStatus::NONE;
    std::set<RestReason> m_restReasons;
    Platform::Vec2 m_lastFindPosition{0};  // on the screen
    double m_lastFindTime = -1;
    Platform::Ref<GameSceneTime> m_gameTimer;
    std::unique_ptr<RandomOutputCalculator> m_randomOutputCalculator;  // none: nothing drops
    std::vector<int64_t> m_heroList;

    // All that is to be found, in the server's order. An item waits, is listed, and is found.
    Items m_items, m_waitingEntityQueue, m_currentFindingEntityList, m_foundItemEntityList;
};

// The plain search: the player looks around and comes closer.
class NormalGame final : public GameSceneBase {
public:
    explicit NormalGame(int32_t sceneId) : GameSceneBase(SceneMode::NORMALGAME, sceneId) {}

private:
    void OnLoadedScene() override;
};

}  // namespace QuarinGame
