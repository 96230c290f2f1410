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

// A search scene: loads the scene and its items, and handles taps, finds, hints and pauses. It serves the
// requests of MainGameEvents.
class GameSceneBase : public SceneBase {
public:
    using Items = std::vector<Platform::Weak<SceneItemEntity>>;

    GameSceneBase(SceneMode mode, int32_t sceneId) : SceneBase(mode), m_sceneId(sceneId) {}

    // Starts loading. The reply lists the items and decorations that the server has chosen.
    void InitScene(const ConfScene& sceneData, const SCSceneEnterResponse& content);
    void StartGame();  // Waits until the scene and the HUD have loaded.
    void Update() override;
    void DestroyScene() override;

    int32_t SceneId() const { return m_sceneId; }
    int32_t TotalTime() const { return m_gameTotalTime; }      // in seconds
    GameStatus CurGameStatus() const { return m_gameStatus; }  // stays GAMING during a pause
    bool IsPaused() const { return !m_pauseReasons.empty(); }
    Platform::Weak<GameSceneTime> GameTimer() const { return m_gameTimer; }
    // The props that found items drop; null if the scene drops nothing.
    const RandomOutputCalculator* RandomOutput() const { return m_randomOutputCalculator.get(); }

protected:
    virtual void OnLoadedScene();

private:
    // Distributes the props that the scene drops over its items to find. totalCount is the number of items.
    void InitRandomOutput(int32_t totalCount, const std::vector<int64_t>& dropItems);
    void LoadSceneObjects(const std::vector<int64_t>& decorations, const std::vector<int64_t>& itemsToFind);
    void AddEntities(EntityType type, const std::vector<int64_t>& exhibits,
                     const Platform::Ref<Platform::Texture>& lightMap);
    void InitFindingEntityItems();
    void RegisterMainGameEvents();
    void ActiveSceneEntities();
    void ExitGameScene();

    void SetPaused(PauseReason reason, bool isPaused);
    void OnGamePauseResponse(const std::shared_ptr<const SCSceneSuspendResponse>& reply);
    void OnReconnectResponse(const std::shared_ptr<const SCSceneReconnectResponse>& reply);

    bool IsSecondClickOnFind(const Platform::Vec2& at) const;
    void OnTouchScreen(const Platform::Gesture& gesture);
    // In this mode all items look the same, so the player can also find items that aren't listed yet.
    bool IsOneItemMultipleTime() const;
    // Puts a waiting item on the HUD's list. If other items are listed, the last of them waits instead.
    void AddToList(const Platform::Weak<SceneItemEntity>& item);
    void OnPickedSceneItemEntity(Platform::Weak<SceneItemEntity> entity);

    Items PushSceneItemList(int32_t num);  // Lists the next waiting items and returns them.
    Items GetNotFoundSceneItemEntities() const;
    Items HintSceneItemEntities(int32_t hintNum) const;  // the first ones not found yet, in random order
    void OnRequestHintSceneItemEntityList(int32_t hintNum, bool turnsView);  // shows hints on such items
    void AutoPickSceneItem(int32_t num);                                     // Finds items for the player.
    bool IsEntityFound(const std::string& entityId) const;
    bool CheckAllEntityFound() const {
        return !m_items.empty() && m_foundItemEntityList.size() == m_items.size();
    }

    int32_t m_sceneId;
    const ConfScene* m_sceneData = nullptr;
    int32_t m_gameTotalTime = GameConst::TOTAL_TIME;  // in seconds
    SceneItemJson m_sceneInfo;                        // the possible positions of all items
    bool m_isLightMapReady = false;  // The entities were created, with the light map if there is one.
    bool m_isSceneReady = false;     // The entities have started to load.
    GameStatus m_gameStatus = GameStatus::NONE;
    std::set<PauseReason> m_pauseReasons;
    Platform::Vec2 m_lastFindPosition{0};  // on the screen
    double m_lastFindTime = -1;
    Platform::Ref<GameSceneTime> m_gameTimer;
    std::unique_ptr<RandomOutputCalculator> m_randomOutputCalculator;
    std::vector<int64_t> m_heroList;  // officers, by their ids in the player's data

    // m_items has all items to find, in the server's order. Each item is also in one of the other lists:
    // m_waitingEntityQueue until the HUD lists it, then m_currentFindingEntityList until it is found.
    Items m_items, m_waitingEntityQueue, m_currentFindingEntityList, m_foundItemEntityList;
};

// A search without fog or darkness, in which the player turns and zooms the camera.
class NormalGame final : public GameSceneBase {
public:
    explicit NormalGame(int32_t sceneId) : GameSceneBase(SceneMode::NORMALGAME, sceneId) {}

private:
    void OnLoadedScene() override;
};

}  // namespace QuarinGame
