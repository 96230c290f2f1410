#include "game/search/SceneModule.h"

#include "client/GameHooks.h"
#include "client/player/PlayerInfoManager.h"
#include "client/player/VitManager.h"
#include "client/services/Analytics.h"
#include "client/services/AskToRetryReward.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/session/LoadingProgressManager.h"
#include "client/session/OfPlayer.h"
#include "config/local/LocalDataManager.h"
#include "engine/kernel/InputModule.h"
#include "engine/kernel/TimeModule.h"
#include "events/AudioEvents.h"
#include "events/ResourceEvent.h"
#include "events/UIEvent.h"
#include "events/game/MainGameEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/SceneEvents.h"
#include "game/common/TimedGames.h"
#include "game/search/DarkerGame.h"
#include "game/search/FoggyGame.h"
#include "game/search/GameSceneBase.h"
#include "game/story/TalkUIHelper.h"
#include "net/Replies.h"
#include "platform/Log.h"
#include "platform/system/Format.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using namespace Platform;
using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;
using namespace GameEvents;

static Weak<SceneModule> instance;
Weak<SceneModule> SceneModule::Instance() { return instance; }

static void SendRewardRequest(int64_t scene) {
    auto request = MakePlayerRequest<CSSceneRewardRequest>();
    request->set_sceneid(scene);
    request->set_result(1);  // won
    NetWorkEvents::SendAsyncMsg(request);
}

// If the connection is lost when the player wins a search or solves a jigsaw, they may quit or log in again
// before the server gets the request for the reward. So the scene is stored until the server replies, and the
// next session claims the reward.
constexpr const char *unclaimedSearch = "unclaimedScene", *unclaimedJigsaw = "unclaimedJigsaw";
static void StoreUnclaimed(const char* key, int64_t scene) {  // 0 deletes it
    LocalDataManager::SetPlayerPrefs(key, scene ? std::to_string(scene) : "");
}
void SceneModule::StoreUnclaimedJigsaw(int64_t scene) { StoreUnclaimed(unclaimedJigsaw, scene); }
static void ClaimRewardsOfLastSession() {
    auto stored = [](const char* key) { return ParseIntegerOrZero(LocalDataManager::GetPlayerPrefs(key)); };
    if (auto search = stored(unclaimedSearch)) SendRewardRequest(search);
    if (auto jigsaw = stored(unclaimedJigsaw)) {
        auto request = std::make_shared<CSFinishRequest>();
        request->set_sceneid(jigsaw);
        request->set_result(1);  // solved
        NetWorkEvents::SendAsyncMsg(request);
    }
}

// The current scene is a search ("game" in names), a talk, or an empty placeholder while the player is in the
// city. In a search, the player looks for hidden items; a talk is a dialogue of the story. The steps of a
// search: TryCreateGameScene() selects its scene, OnEnterSceneResponse() loads it, OnEnterScene() opens its
// windows, StartGame() starts it after a countdown, and ShowResult() opens the result window at the end.
void SceneModule::Start() {
    AbstractModule::Start();
    instance = this;
    SceneEvents::OnEnterScene += Bind<&SceneModule::OnEnterScene>(this);
    SceneEvents::OnLeaveScene += Bind<&SceneModule::OnLeaveScene>(this);
    SceneEvents::OnEnterTalkScene += Bind<&SceneModule::OnEnterTalkScene>(this);
    SceneEvents::OnLeaveTalkScene += Bind<&SceneModule::OnLeaveTalkScene>(this);
    Replies::Listen<&SceneModule::OnEnterSceneResponse>(this);
    Replies::Listen<&SceneModule::OnSCGameCurrencyResponse>(this);
    Replies::Listen<&SceneModule::OnJigsawReward>(this);
    NetWorkEvents::OnReconnected += Bind<&SceneModule::OnReconnected>(this);
    GameHooks::Scenes::CreateEmptyScene = Bind<&SceneModule::CreateScene>(this);
    GameHooks::Scenes::ClaimRewardsOfLastSession = Bind<&ClaimRewardsOfLastSession>();
    GameHooks::Scenes::IsPlaying =
        Bind(this, [this] { return m_currentScene && m_currentScene->IsSearchOrTalk(); });
    GameHooks::Scenes::LeaveIfPlaying = Bind<&SceneModule::EndSearchOrTalk>(this);
    GameHooks::Scenes::IsSearching = Bind(this, [this] { return bool(CurrentGameScene()); });
    GameHooks::Scenes::SearchStatus = Bind(this, [this] { return CurrentGameScene()->CurGameStatus(); });
}
void SceneModule::Dispose() {
    SceneEvents::OnEnterScene -= Bind<&SceneModule::OnEnterScene>(this);
    SceneEvents::OnLeaveScene -= Bind<&SceneModule::OnLeaveScene>(this);
    SceneEvents::OnEnterTalkScene -= Bind<&SceneModule::OnEnterTalkScene>(this);
    SceneEvents::OnLeaveTalkScene -= Bind<&SceneModule::OnLeaveTalkScene>(this);
    Replies::StopListening<&SceneModule::OnEnterSceneResponse>(this);
    Replies::StopListening<&SceneModule::OnSCGameCurrencyResponse>(this);
    Replies::StopListening<&SceneModule::OnJigsawReward>(this);
    NetWorkEvents::OnReconnected -= Bind<&SceneModule::OnReconnected>(this);
}

void SceneModule::Update() {
    // DestroyScene() retires a scene, but it stays current until another one is set.
    if (m_currentScene && !m_currentScene->IsRetired()) m_currentScene->Update();
    VitManager::Instance().Tick();  // refills the player's energy
}

Weak<GameSceneBase> SceneModule::CurrentGameScene() const {
    auto* search = dynamic_cast<GameSceneBase*>(m_currentScene.Get());
    return search && !search->IsRetired() ? search : nullptr;
}

bool SceneModule::TryCreateGameScene(int64_t sceneId) {
    m_sceneData = ConfScene::Get(sceneId);
    return m_sceneData;
}

namespace SceneFactory {
// Creates a search. SceneModule::CreateScene() creates the placeholder.
static Ref<GameSceneBase> CreateScene(const ConfScene& scene) {
    auto id = static_cast<int32_t>(scene.id);
    switch (PlayMode(scene.playMode).scene) {
        case SceneMode::NORMALGAME:
            return Make<NormalGame>(id);
        case SceneMode::FOGGY:
            return Make<FoggyGame>(id);
        case SceneMode::DARKER:
            return Make<DarkerGame>(id);
        default:
            return {};
    }
}
}  // namespace SceneFactory

void SceneModule::OnEnterSceneResponse(const std::shared_ptr<const SCSceneEnterResponse>& reply) {
    if (!m_sceneData || MsgStatusCodeUtil::OnError(*reply)) return;
    StoreUnclaimed(unclaimedSearch, 0);  // The server only remembers the last search.
    auto scene = SceneFactory::CreateScene(*m_sceneData);
    if (!scene)
        return DebugUtil::LogError("scene ", m_sceneData->id, " has the invalid play mode ",
                                   m_sceneData->playMode);
    if (m_currentScene) m_currentScene->DestroyScene();
    GameHooks::CityMap::Clear();
    LoadingProgressManager::LoadProgressScene();
    InputModule::Instance().SetEnable(false);  // No taps and swipes in the scene until it has loaded.
    ResourceEvent::PreloadAssetEvent(AudioEvents::FetchAudioPathByKey(GameCustomeMusicKey::Game_01), {});
    SetCurrentScene(scene);
    scene->InitScene(*m_sceneData, *reply);
}

void SceneModule::OnEnterScene() {
    if (!m_currentScene || !m_currentScene->IsSearchOrTalk()) return;
    // Hides all windows except loading screens, dialogs, the tutorial (UI_GUID) and the talk.
    FrameMgr::Instance().HideAllFrames({UIDefine::UI_Loading, UIDefine::UI_SYNC_LOADING, UIDefine::UI_POPUP,
                                        UIDefine::UI_GUID, UIDefine::UI_SCENETALK});
    if (!CurrentGameScene()) return;
    UIEvent::ShowUIEvent(UIDefine::UI_GAME_READY);
    UIEvent::ShowUIEventWithParam({.UIName = UIDefine::UI_GAME_MAIN, .Param = m_sceneData->id});
}

void SceneModule::StartGame() {
    auto search = CurrentGameScene();
    if (!search) return;
    search->StartGame();
    MainGameEvents::OnGameOver += Bind<&SceneModule::OnGameOverHandler>(this);
}

static void ShowResult(const std::shared_ptr<const SCSceneRewardResponse>& reply) {
    bool isWon = reply->sceneid() > 0;  // ShowLostSearch() sets it to -1.
    auto hideHud = Bind([] { UIEvent::HideUIEvent(UIDefine::UI_GAME_MAIN); });
    TimeModule::Instance().SetTimeout(hideHud, isWon ? 0.5f : 0.1f);
    auto result = std::make_shared<WinFailData>(ENUM_SEARCH_MODE::E_SEARCH_ROOM, reply);
    UIEvent::ShowUIEventWithParam({.UIName = UIDefine::UI_WIN, .Param = result});
}
// The result window expects the server's reply with the reward. A lost search has none, so this creates one.
static void ShowLostSearch() {
    auto reply = std::make_shared<SCSceneRewardResponse>();
    reply->set_sceneid(-1);
    ShowResult(reply);
}

void SceneModule::OnGameOverHandler(GameResult result) {
    MainGameEvents::OnGameOver -= Bind<&SceneModule::OnGameOverHandler>(this);
    bool won = result == GameResult::ALL_ITEM_FOUND;
    if (won) {
        StoreUnclaimed(unclaimedSearch, m_sceneData->id);
        RequestReward();
    } else {
        ShowLostSearch();
    }
    LogEvent(UBSEventKeyName::game_finish, won ? 1.f : 0.f);
}

void SceneModule::RequestReward() {
    m_awaitsReward = true;
    // The request or its reply can get lost. The server answers repeated requests with the same reward.
    constexpr float secondsUntilRetry = 20;  // Requests time out after 15 s.
    TimeModule::Instance().SetTimeout(Bind<&SceneModule::RequestReward>(this), secondsUntilRetry);
    Replies::Listen<&SceneModule::OnPing>(this);
    SendRewardRequest(m_sceneData->id);
}
// A ping reply proves that the connection works: stop the retry timer, and repeat the request now.
void SceneModule::OnPing(const std::shared_ptr<const SCPingResponse>&) {
    StopAwaitingReward();
    RequestReward();
}
void SceneModule::StopAwaitingReward() {
    m_awaitsReward = false;
    TimeModule::Instance().RemoveTimeaction(Bind<&SceneModule::RequestReward>(this));
    Replies::StopListening<&SceneModule::OnPing>(this);
}

// The reply to RequestReward().
void SceneModule::OnSCGameCurrencyResponse(const std::shared_ptr<const SCSceneRewardResponse>& reply) {
    if (reply->responsestatus().code() != MsgStatusCodeUtil::CANNOT_WRITE) StoreUnclaimed(unclaimedSearch, 0);
    // A second reply, or one to ClaimRewardsOfLastSession(): only update the bag and the player's data.
    if (!m_awaitsReward) return PlayerInfoManager::Instance().RefreshSoon();
    StopAwaitingReward();
    auto* search = CurrentGameScene().Get();
    // If the server couldn't save the reward, AskToRetryReward() returns true, and a dialog lets the player
    // retry or give up. If they have left `search` by then, neither callback runs.
    if (AskToRetryReward(reply->responsestatus().code(), Bind(search, [this] { RequestReward(); }),
                         Bind(search, [] { ShowLostSearch(); })))
        return;
    // Without its reward, even a search in which all items were found is shown as lost.
    auto show = [reply] { MsgStatusCodeUtil::OnError(*reply) ? ShowLostSearch() : ShowResult(reply); };
    constexpr float secondsUntilResult = 2.5f;
    TimeModule::Instance().SetTimeout(Bind(search, show), secondsUntilResult);
}

// While a jigsaw is open, its window handles this reply, too. Then the result window requests the new data.
void SceneModule::OnJigsawReward(const std::shared_ptr<const SCFinishResponse>& reply) {
    if (reply->result() != MsgStatusCodeUtil::CANNOT_WRITE) StoreUnclaimedJigsaw(0);
    if (!FrameMgr::Instance().IsOpenOrLoading(UIDefine::UI_JIGSAW))
        PlayerInfoManager::Instance().RefreshSoon();
}

// Another outage can lose the requests of ClaimRewardsOfLastSession(). If a search or a jigsaw is open, the
// lost request was its own, and it sends that again itself.
void SceneModule::OnReconnected(const std::set<int32_t>& lostRequests) {
    bool isGameOpen = CurrentGameScene() || FrameMgr::Instance().IsOpenOrLoading(UIDefine::UI_JIGSAW);
    if (!isGameOpen && Replies::HasAny<CSSceneRewardRequest, CSFinishRequest>(lostRequests))
        ClaimRewardsOfLastSession();
}

void SceneModule::EndSearchOrTalk() {
    if (!m_currentScene || !m_currentScene->IsSearchOrTalk()) return;
    OnLeaveScene();
    CreateScene();  // the placeholder
}

void SceneModule::OnLeaveScene() {
    // In the city there is nothing to leave, and the input must stay enabled.
    if (!m_currentScene || !m_currentScene->IsSearchOrTalk()) return;
    m_currentScene->DestroyScene();
    m_sceneData = nullptr;
    StopAwaitingReward();
    MainGameEvents::OnGameOver -= Bind<&SceneModule::OnGameOverHandler>(this);
    InputModule::Instance().SetEnable(false);  // until the city or a search has loaded
    ResourceEvent::LeaveScene();
}

void SceneModule::OnEnterTalkScene(const std::string& sceneName) {
    if (m_currentScene) m_currentScene->DestroyScene();
    GameHooks::CityMap::Clear();  // Otherwise the loading screen would let the city request its buildings.
    LoadingProgressManager::LoadProgressTalkScene();
    InputModule::Instance().SetEnable(false);  // Only windows take input during a talk, not the scene.
    auto scene = Make<NormalTalkScene>();
    SetCurrentScene(scene);
    scene->LoadScene(sceneName);
}
void SceneModule::OnLeaveTalkScene() {
    if (m_currentScene && m_currentScene->mode == SceneMode::NORMALTALK) OnLeaveScene();
    EnterMainScene();
}

// Loads the city, then opens the main screen, a window with tabs, on `tab` (empty: on the city's tab).
void SceneModule::EnterMainScene(const std::string& tab) {
    CreateScene();                        // the placeholder
    constexpr int64_t policeStation = 1;  // id of the building that the camera shows first
    GameHooks::CityMap::Load(tab, /*showsMainScreen=*/true, policeStation);
    UIEvent::HideUIEvent(UIDefine::UI_GUEST_LOGIN);
}

}  // namespace QuarinGame
