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

// A search: the player looks for hidden items in a scene. Its other objects are decorations. This class loads
// the scene, handles taps, found items, hints and pauses, and serves the requests of MainGameEvents.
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
    // The props, such as tools, that the player gets for each found item; null if there are none.
    const RandomOutputCalculator* RandomOutput() const { return m_randomOutputCalculator.get(); }

protected:
    virtual void OnLoadedScene();

private:
    // Distributes dropItems randomly over the totalCount items to find. They are props for the player.
    void InitRandomOutput(int32_t totalCount, const std::vector<int64_t>& dropItems);
    // Both lists have exhibit ids. An exhibit is a kind of item or decoration, such as "cup".
    void LoadSceneObjects(const std::vector<int64_t>& decorations, const std::vector<int64_t>& itemsToFind);
    // Creates an entity, which is an object in the scene, for each exhibit id.
    void AddEntities(EntityType type, const std::vector<int64_t>& exhibitIds,
                     const Platform::Ref<Platform::Texture>& lightMap);
    void InitFindingEntityItems();  // Puts all items to find into m_waitingEntityQueue.
    void RegisterMainGameEvents();
    void ActiveSceneEntities();  // loads the models of all entities, as soon as the entities exist
    void ExitGameScene();

    void SetPaused(PauseReason reason, bool isPaused);
    void OnGamePauseResponse(const std::shared_ptr<const SCSceneSuspendResponse>& reply);
    void OnReconnectResponse(const std::shared_ptr<const SCSceneReconnectResponse>& reply);

    bool IsDoubleClickOnFoundItem(const Platform::Vec2& at) const;
    void OnTouchScreen(const Platform::Gesture& gesture);
    // In this mode all items look the same, so the player can also find items that aren't listed yet.
    bool AreAllItemsAlike() const;
    // Lists a waiting item, so that it can be found. The last listed item, if any, then waits instead.
    void AddToList(const Platform::Weak<SceneItemEntity>& item);
    void OnPickedSceneItemEntity(Platform::Weak<SceneItemEntity> entity);

    Items PushSceneItemList(int32_t num);  // Lists the next waiting items and returns them.
    Items GetNotFoundSceneItemEntities() const;
    Items HintSceneItemEntities(int32_t hintNum) const;  // Returns some items that aren't found yet.
    // Marks such items. turnsView: whether the camera turns to the first of them.
    void OnRequestHintSceneItemEntityList(int32_t hintNum, bool turnsView);
    void AutoPickSceneItem(int32_t num);  // Finds items for the player.
    bool IsEntityFound(const std::string& entityId) const;
    bool CheckAllEntityFound() const {
        return !m_items.empty() && m_foundItemEntityList.size() == m_items.size();
    }

    int32_t m_sceneId;
    const ConfScene* m_sceneData = nullptr;
    int32_t m_gameTotalTime = GameConst::TOTAL_TIME;  // in seconds
    SceneItemJson m_sceneInfo;                        // the possible positions of all exhibits
    bool m_isLightMapReady = false;  // Step 1: the entities exist, with the light map if there is one.
    bool m_isSceneReady = false;     // Step 2: the scene has loaded, and the entities load their models.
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
