#include "game/search/GameSceneBase.h"

#include <algorithm>

#include "client/services/GameCustomAudioKey.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/session/OfPlayer.h"
#include "config/data/SceneCameraParams.h"
#include "engine/kernel/CommonUtils.h"
#include "engine/kernel/InputModule.h"
#include "engine/kernel/LoadPriority.h"
#include "engine/kernel/StringUtils.h"
#include "engine/kernel/TimeModule.h"
#include "events/AudioEvents.h"
#include "events/InputEvent.h"
#include "events/ResourceEvent.h"
#include "events/UIEvent.h"
#include "events/game/LoadingEvents.h"
#include "events/game/MainGameEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/SceneEvents.h"
#include "game/scenes/CameraManager.h"
#include "game/search/GameSkillManager.h"
#include "net/Replies.h"
#include "platform/Clock.h"
#include "platform/Log.h"
#include "platform/pointer/Gestures.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using namespace Platform;
using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;
using namespace GameEvents;
using UIEvents::UI_Loading_Event::OnLoadingState;

// In a search, the player looks for hidden items. The HUD lists some of them (m_currentFindingEntityList),
// and the others wait (m_waitingEntityQueue). Only listed items can be found. But if all items look alike, a
// tap on a waiting item first puts it on the list.

constexpr float nextFrame = 0.001f;  // a time-out that ends in the next frame

template <class Numbers>
static std::vector<int64_t> ToVector(const Numbers& numbers) {
    return {numbers.begin(), numbers.end()};
}

void GameSceneBase::InitScene(const ConfScene& sceneData, const SCSceneEnterResponse& content) {
    m_sceneData = &sceneData;
    m_heroList = ToVector(content.officerids());  // "heroes" or "police": the player's officers
    m_gameTotalTime = content.seconds();
    if (content.isdropscene()) {  // Finding items (taskexhibits) gives the player these props.
        std::vector<int64_t> drops;
        for (auto& item : content.dropitems())
            drops.insert(drops.end(), std::max(item.num(), 0), item.itemid());
        InitRandomOutput(content.taskexhibits_size(), drops);
    }
    // Request the scene first: this leaves the previous scene, which cancels all pending asset requests.
    ResourceEvent::LoadAdditiveScene(sceneData.sceneInfo, Bind<&GameSceneBase::OnLoadedScene>(this));
    LoadSceneObjects(ToVector(content.sceneexhibits()), ToVector(content.taskexhibits()));
    GameSkillManager::Instance().CreatePoliceSkill(m_heroList);
    RegisterMainGameEvents();
}

// Distributes the props randomly over the items to find, of which there are totalCount.
void GameSceneBase::InitRandomOutput(int32_t totalCount, const std::vector<int64_t>& dropItems) {
    m_randomOutputCalculator = std::make_unique<RandomOutputCalculator>(totalCount, dropItems);
}

// Both lists have exhibit ids: an exhibit is a kind of item or decoration, such as "cup". exhibitGroupId is
// the name of the file with the possible positions of each exhibit.
void GameSceneBase::LoadSceneObjects(const std::vector<int64_t>& decorations,
                                     const std::vector<int64_t>& itemsToFind) {
    auto addEntities = [=, this](const Ref<Object>& lightMap) {
        auto light = Ref<Texture>(dynamic_cast<Texture*>(lightMap.Raw()));
        if (!light) DebugUtil::LogWarning("can't find lightmap in  ", m_sceneData->exhibitGroupId);
        // Entities choose their positions when they load, in this order: decorations keep clear of the items.
        AddEntities(EntityType::Scene_Object, itemsToFind, light);
        AddEntities(EntityType::Scene_Decoration, decorations, light);
        InitFindingEntityItems();
        m_isLightMapReady = true;
    };
    auto readPositions = [=, this](const std::string& name, const Ref<Object>& asset) {
        // Without the file the scene still opens, without items.
        if (auto* text = dynamic_cast<TextAsset*>(asset.Get()))
            m_sceneInfo = SceneItemJson::Read(name, text->text);
        else
            DebugUtil::LogError("no item placement: ", name);
        if (StringUtils::IsNullEmptyOrWhiteSpace(m_sceneInfo.lightMapName)) return addEntities({});
        ResourceEvent::GetAssetEvent(
            m_sceneInfo.lightMapName,
            Bind(this, [=](const std::string&, const Ref<Object>& lightMap) { addEntities(lightMap); }),
            LoadPriority::Default);
    };
    ResourceEvent::GetAssetEvent(m_sceneData->exhibitGroupId, Bind(this, readPositions), LoadPriority::Prior);
}

// Creates an entity, an object in the scene, for each exhibit id. Scene_Object is the type of items to find.
void GameSceneBase::AddEntities(EntityType type, const std::vector<int64_t>& exhibitIds,
                                const Ref<Texture>& lightMap) {
    for (int64_t id : exhibitIds) {
        auto positions = m_sceneInfo.items.find(id);
        auto* exhibit = Confexhibit::Get(id);
        if (positions == m_sceneInfo.items.end()) {
            DebugUtil::LogError("no item :", id, " in ", m_sceneData->exhibitGroupId);
        } else if (!exhibit || exhibit->assetName.empty()) {
            DebugUtil::LogError("can't find item:", id);
        } else {
            auto entity = EntityManager::Instance().AllocEntity(type);
            entity->AssetName = exhibit->assetName;
            entity->EntityData = positions->second;
            entity->LightTexture = lightMap;
            entity->PreloadAsset();
            AddSceneEntity(entity);
            if (type == EntityType::Scene_Object)
                m_items.emplace_back(static_cast<SceneItemEntity*>(entity.Raw()));
        }
    }
}

void GameSceneBase::InitFindingEntityItems() {
    m_waitingEntityQueue = m_items;
    if (AreAllItemsAlike())  // Otherwise taps hit only listed items: see PushSceneItemList().
        for (auto& item : m_items) item->SetCanBePicked(true);
}

// Answers the requests of the HUD and of skills.
void GameSceneBase::RegisterMainGameEvents() {
    using namespace MainGameEvents;
    GetSceneTaskItemEntityList =
        Bind(this, [this] { return std::vector<Weak<EntityBase>>(m_items.begin(), m_items.end()); });
    GetFoundTaskItemEntityList = Bind(this, [this] { return m_foundItemEntityList; });
    GetCurrentFindingEntities = Bind(this, [this] { return m_currentFindingEntityList; });
    GetSceneItemEntityList = Bind<&GameSceneBase::HintSceneItemEntities>(this);  // only a few, for hints
    RequestNextFindingTaskEntities = Bind<&GameSceneBase::PushSceneItemList>(this);
    AutoPickSceneItems = Bind<&GameSceneBase::AutoPickSceneItem>(this);
    RequestHintSceneItemList = Bind<&GameSceneBase::OnRequestHintSceneItemEntityList>(this);
    IsSceneItemFound = Bind<&GameSceneBase::IsEntityFound>(this);
    RequestHeroList = Bind(this, [this] { return m_heroList; });
    SetSearchPaused = Bind<&GameSceneBase::SetPaused>(this);
    Replies::Listen<&GameSceneBase::OnGamePauseResponse>(this);
    Replies::Listen<&GameSceneBase::OnReconnectResponse>(this);
}

void GameSceneBase::OnLoadedScene() {
    OnLoadingState(/*stage=*/1, /*isDone=*/true);  // the loading of the scene
    CameraManager::ResetMainCamera();
    SceneEvents::OnEnterScene();
    InputModule::Instance().SetEnable(true);
    // OnTouchScreen() needs the object that a tap hits.
    if (auto recogniser = GestureRecogniser::Current()) recogniser->picksObjects = true;
    InputEvent::OnOneFingerTouchup += Bind<&GameSceneBase::OnTouchScreen>(this);
    ActiveSceneEntities();
}

void GameSceneBase::ActiveSceneEntities() {
    if (!m_isLightMapReady)  // The entities don't exist yet: try again in the next frame.
        return void(
            TimeModule::Instance().SetTimeout(Bind<&GameSceneBase::ActiveSceneEntities>(this), nextFrame));
    // Iterates over a copy, because callbacks of Load() may change the list.
    for (auto& entity : std::vector(AllSceneEntities())) entity->Load();
    m_isSceneReady = true;
    OnLoadingState(/*stage=*/2, /*isDone=*/true);  // the preparation of its content
}

// On a slow machine the HUD can load later than the scene.
static bool IsHudOpen() {
    auto hud = FrameMgr::Instance().GetFrame(UIDefine::UI_GAME_MAIN);
    return hud && hud->IsOpen();
}
void GameSceneBase::StartGame() {
    if (!m_isSceneReady || !IsHudOpen())
        return void(TimeModule::Instance().SetTimeout(Bind<&GameSceneBase::StartGame>(this), nextFrame));
    // Shows the time at once. The tutorial can pause the search before the countdown's first tick.
    MainGameEvents::OnGameTimeTick(m_gameTotalTime);
    GameSkillManager::Instance().Start();
    m_gameTimer = Make<GameSceneTime>(static_cast<float>(m_gameTotalTime));
    m_gameStatus = GameStatus::GAMING;
    MainGameEvents::OnGameStatusChange(GameStatus::GAMING);
    MainGameEvents::OnStartGame();
    NetWorkEvents::SendAsyncMsg(MakePlayerRequest<CSSceneStartRequest>());
    // SetPaused() may have been called before the start.
    if (IsPaused()) MainGameEvents::OnGameStatusChange(GameStatus::PAUSE);
}

// m_gameStatus stays GAMING in a pause. Taps don't reach the scene then, because a window covers it.
void GameSceneBase::SetPaused(PauseReason reason, bool add) {
    bool wasPaused = IsPaused();
    if (add)
        m_pauseReasons.insert(reason);
    else
        m_pauseReasons.erase(reason);
    if (m_gameStatus == GameStatus::GAMING && IsPaused() != wasPaused)
        MainGameEvents::OnGameStatusChange(IsPaused() ? GameStatus::PAUSE : GameStatus::GAMING);
}
void GameSceneBase::OnGamePauseResponse(const std::shared_ptr<const SCSceneSuspendResponse>& reply) {
    if (reply->result() == 0) return;  // The server has paused its clock.
    // The server has refused: its clock is still running. So end all pauses, except that of a lost
    // connection. OFFER is the pause in which the player can buy a prop that has run out.
    for (auto reason : {PauseReason::PLAYER, PauseReason::OFFER, PauseReason::GUIDE})
        SetPaused(reason, /*add=*/false);
}
void GameSceneBase::OnReconnectResponse(const std::shared_ptr<const SCSceneReconnectResponse>& reply) {
    if (MsgStatusCodeUtil::OnError(*reply)) return;
    SetPaused(PauseReason::CONNECTION_LOST, /*add=*/false);
    // The pause request may have been lost with the connection.
    if (IsPaused()) NetWorkEvents::SendAsyncMsg(MakePlayerRequest<CSSceneSuspendRequest>());
}

void GameSceneBase::Update() {
    if (m_gameTimer) m_gameTimer->Tick(TimeModule::PlayedFrameTime());  // The timer ignores this in a pause.
}

void GameSceneBase::ExitGameScene() {
    if (m_gameTimer) m_gameTimer->Dispose();
    GameSkillManager::Instance().OnDestory();
    InputModule::Instance().SetEnable(false);
    for (auto* window : {UIDefine::UI_GAME_MAIN_SETTING, UIDefine::UI_GAME_MAIN})
        UIEvent::HideUIEvent(window);
}
void GameSceneBase::DestroyScene() {
    ExitGameScene();
    InputEvent::OnOneFingerTouchup -= Bind<&GameSceneBase::OnTouchScreen>(this);
    SceneBase::DestroyScene();
}

void GameSceneBase::ExpectDoubleClick(const Vec2& at) {
    m_firstClickPosition = at;
    m_firstClickTime = Clock::UnscaledTime();
}
bool GameSceneBase::IsSecondClick(const Vec2& at) const {
    constexpr float tolerance = 15;          // pixels
    constexpr double doubleClickTime = 0.6;  // seconds from one release to the next
    return glm::distance(m_firstClickPosition, at) < tolerance &&
           Clock::UnscaledTime() - m_firstClickTime < doubleClickTime;
}

void GameSceneBase::OnTouchScreen(const Gesture& gesture) {
    if (m_gameStatus != GameStatus::GAMING) return;
    auto touched = gesture.pickedObject;
    if (touched && touched->Layer() == LayerDefine::SceneTargetObjectLayer) {
        AudioEvents::PlayEffectAudio(GameCustomAudioKey::game_exhibit, {});
        ExpectDoubleClick(gesture.position);
        // An entity can consist of several nested objects. The outermost one is named after the entity's id.
        auto entity = EntityManager::Instance().GetEntityByEntityId(touched->Topmost()->Name());
        return OnPickedSceneItemEntity(dynamic_cast<SceneItemEntity*>(entity.Get()));
    }
    bool opensDoor = touched && touched->Get<SceneDoorCamera>();  // The HUD then switches to another camera.
    if (opensDoor || IsSecondClick(gesture.position)) return;
    AudioEvents::PlayEffectAudio(GameCustomAudioKey::game_error, {});
    MainGameEvents::OnErrorTouch(TimeModule::GameRealTime().RealTime(), gesture.position);
}

bool GameSceneBase::AreAllItemsAlike() const {
    return PlayMode(m_sceneData->playMode).ItemFindingMode == SceneItemFindingMode::OneItemMultipleTime;
}
// If the item is waiting, puts it on the HUD's list. The last listed item, if any, then waits instead.
void GameSceneBase::ListIfWaiting(const Weak<SceneItemEntity>& item) {
    auto waiting = std::find(m_waitingEntityQueue.begin(), m_waitingEntityQueue.end(), item);
    if (waiting == m_waitingEntityQueue.end()) return;
    if (!m_currentFindingEntityList.empty()) return std::swap(*waiting, m_currentFindingEntityList.back());
    m_waitingEntityQueue.erase(waiting);
    m_currentFindingEntityList.push_back(item);
}

void GameSceneBase::OnPickedSceneItemEntity(Weak<SceneItemEntity> entity) {
    if (AreAllItemsAlike()) ListIfWaiting(entity);
    if (!entity || std::erase(m_currentFindingEntityList, entity) == 0) return;
    m_foundItemEntityList.push_back(entity);
    entity->SetVisible(false);
    MainGameEvents::OnPickedSceneObject(entity);
    if (!CheckAllEntityFound()) return;
    m_gameStatus = GameStatus::GAMEOVER;
    MainGameEvents::OnGameStatusChange(GameStatus::GAMEOVER);
    MainGameEvents::OnGameOver(GameResult::ALL_ITEM_FOUND);
}

// Moves the next waiting items to the HUD's list, and returns them.
GameSceneBase::Items GameSceneBase::PushSceneItemList(int32_t num) {
    auto count = std::clamp<ptrdiff_t>(num, 0, static_cast<ptrdiff_t>(m_waitingEntityQueue.size()));
    Items next(m_waitingEntityQueue.begin(), m_waitingEntityQueue.begin() + count);
    m_waitingEntityQueue.erase(m_waitingEntityQueue.begin(), m_waitingEntityQueue.begin() + count);
    m_currentFindingEntityList.insert(m_currentFindingEntityList.end(), next.begin(), next.end());
    for (auto& item : next) item->SetCanBePicked(true);
    return next;
}

GameSceneBase::Items GameSceneBase::GetNotFoundSceneItemEntities() const {
    Items notFound;
    for (auto& item : m_items)
        if (!IsEntityFound(item->EntityId)) notFound.push_back(item);
    return notFound;
}
// Returns items that haven't been found yet, shuffled: the first ones, which are usually on the HUD's list.
GameSceneBase::Items GameSceneBase::HintSceneItemEntities(int32_t hintNum) const {
    auto notFound = GetNotFoundSceneItemEntities();
    auto count = std::min({hintNum, static_cast<int32_t>(notFound.size()), GameConst::MAX_HINT_ITEM_COUNT});
    Items hints;
    for (int i : CommonUtils::GetRandomList(count)) hints.push_back(notFound[static_cast<size_t>(i)]);
    return hints;
}
// Marks items as hints. turnsView: whether the camera turns to the first of them.
void GameSceneBase::OnRequestHintSceneItemEntityList(int32_t hintNum, bool turnsView) {
    MainGameEvents::NotifyHintSceneItemEntityList(HintSceneItemEntities(hintNum), turnsView);
}

// Finds items for the player, instead of only marking them as hints do.
void GameSceneBase::AutoPickSceneItem(int32_t num) {
    for (auto& item : HintSceneItemEntities(num)) OnPickedSceneItemEntity(item);
}

bool GameSceneBase::IsEntityFound(const std::string& entityId) const {
    return std::any_of(m_foundItemEntityList.begin(), m_foundItemEntityList.end(),
                       [&](auto& item) { return item->EntityId == entityId; });
}

void NormalGame::OnLoadedScene() {
    GameSceneBase::OnLoadedScene();
    CameraManager::EnableGameCameraController(true);
}

}  // namespace QuarinGame
