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

// A search: the player looks for items that are hidden among the decorations of a scene. The HUD, the window
// of the search, lists a few items at a time, and the others wait. Only listed items can be found, except in
// scenes where all items look the same.
//
// InitScene() loads the scene, StartGame() starts the clock, and DestroyScene() ends the search. The HUD and
// the skills of tools and officers call this class through MainGameEvents.
class GameSceneBase : public SceneBase {
public:
    using Items = std::vector<Platform::Weak<SceneItemEntity>>;

    GameSceneBase(SceneMode mode, int32_t sceneId) : SceneBase(mode), m_sceneId(sceneId) {}

    // Starts loading. `content` lists the items and decorations that the server has chosen.
    void InitScene(const ConfScene& sceneData, const SCSceneEnterResponse& content);
    void StartGame();  // Starts the clock as soon as the scene and the HUD have loaded.
    void Update() override;
    void DestroyScene() override;

    int32_t SceneId() const { return m_sceneId; }
    int32_t TotalTime() const { return m_gameTotalTime; }      // in seconds
    GameStatus CurGameStatus() const { return m_gameStatus; }  // stays GAMING during a pause
    bool IsPaused() const { return !m_pauseReasons.empty(); }
    Platform::Weak<GameSceneTime> GameTimer() const { return m_gameTimer; }
    // The props, such as tools, that the player gets for each found item. Null if there are none.
    const RandomOutputCalculator* RandomOutput() const { return m_randomOutputCalculator.get(); }

    // Call when a click has found an item or opened a door. If it is the first of a double click, the second
    // one is no miss, and opens no door.
    void ExpectDoubleClick(const Platform::Vec2& at);
    bool IsSecondClick(const Platform::Vec2& at) const;

protected:
    virtual void OnLoadedScene();

private:
    // Prepares RandomOutput(). dropItems: the ids of the props. totalCount: the number of items to find.
    void InitRandomOutput(int32_t totalCount, const std::vector<int64_t>& dropItems);

    // Creates the items and decorations, called entities, while the scene loads. An exhibit id stands for a
    // kind of entity, such as "cup".
    void LoadSceneObjects(const std::vector<int64_t>& decorations, const std::vector<int64_t>& itemsToFind);
    void AddEntities(EntityType type, const std::vector<int64_t>& exhibitIds,
                     const Platform::Ref<Platform::Texture>& lightMap);
    void InitFindingEntityItems();  // puts all items into m_waitingEntityQueue
    void ActiveSceneEntities();     // "activate": loads the models, once the scene and the entities exist

    void RegisterMainGameEvents();
    void ExitGameScene();

    void SetPaused(PauseReason reason, bool add);  // adds or removes a reason to pause
    void OnGamePauseResponse(const std::shared_ptr<const SCSceneSuspendResponse>& reply);
    void OnReconnectResponse(const std::shared_ptr<const SCSceneReconnectResponse>& reply);

    void OnTouchScreen(const Platform::Gesture& gesture);
    bool AreAllItemsAlike() const;  // If so, the player can also find waiting items.
    // Call when an item was picked. If it was waiting, it changes places with the last listed item.
    void ListIfWaiting(const Platform::Weak<SceneItemEntity>& item);
    void OnPickedSceneItemEntity(Platform::Weak<SceneItemEntity> entity);

    Items PushSceneItemList(int32_t num);  // Lists the next waiting items and returns them.
    Items GetNotFoundSceneItemEntities() const;
    Items HintSceneItemEntities(int32_t hintNum) const;  // Returns some items that aren't found yet.
    // Marks some items that aren't found yet. turnsView: whether the camera turns to the first of them.
    void OnRequestHintSceneItemEntityList(int32_t hintNum, bool turnsView);
    void AutoPickSceneItem(int32_t num);  // Finds items for the player.
    bool IsEntityFound(const std::string& entityId) const;
    bool CheckAllEntityFound() const {
        return !m_items.empty() && m_foundItemEntityList.size() == m_items.size();
    }

    int32_t m_sceneId;
    const ConfScene* m_sceneData = nullptr;
    int32_t m_gameTotalTime = GameConst::TOTAL_TIME;  // in seconds
    SceneItemJson m_sceneInfo;                        // the possible positions of all entities
    bool m_isLightMapReady = false;                   // LoadSceneObjects() has created the entities.
    bool m_isSceneReady = false;                      // ActiveSceneEntities() is done: the game can start.
    GameStatus m_gameStatus = GameStatus::NONE;
    std::set<PauseReason> m_pauseReasons;
    Platform::Vec2 m_firstClickPosition{0};  // on the screen; see ExpectDoubleClick()
    double m_firstClickTime = -1;
    Platform::Ref<GameSceneTime> m_gameTimer;
    std::unique_ptr<RandomOutputCalculator> m_randomOutputCalculator;
    std::vector<int64_t> m_heroList;  // the officers who help the player: ids in the player's data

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
