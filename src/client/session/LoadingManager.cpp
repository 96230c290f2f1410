#include "client/session/LoadingManager.h"

#include "client/GameHooks.h"
#include "client/player/GuidNewManager.h"
#include "client/services/CommonHelper.h"
#include "client/services/CommonTools.h"
#include "client/services/LocalizeModule.h"
#include "client/services/PopUpManager.h"
#include "client/session/GameRoot.h"
#include "client/session/HttpPingModule.h"
#include "client/session/LoginUtil.h"
#include "config/tables/SceneTables.h"
#include "engine/kernel/TimeModule.h"
#include "events/ResourceEvent.h"
#include "events/SystemEvents.h"
#include "events/UIEvent.h"
#include "events/game/GameEntryEvents.h"
#include "events/game/GameStatus.h"
#include "events/game/GameSystemEvents.h"
#include "events/game/MainGameEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/PauseEvents.h"
#include "net/NetworkStatus.h"
#include "net/Replies.h"
#include "platform/Clock.h"
#include "protocol/MessageCatalogue.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace Platform;
using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;

static const std::string overlay = UIDefine::UI_SYNC_LOADING;  // covers all windows and blocks input

void LoadingManager::Init() {
    ResourceEvent::PreloadAssetEvent(overlay, Bind<&LoadingManager::OnOverlayPreloaded>(this));
    Replies::Listen<&LoadingManager::OnSCPingResponse>(this);
    Replies::Listen<&LoadingManager::OnSceneReconnect>(this);
    Replies::Listen<&LoadingManager::OnJigsawReconnect>(this);
    SystemEvents::OnSendingSyncMsg += Bind<&LoadingManager::OnSendingSyncMessage>(this);
    SystemEvents::OnSendingSyncMsgCallback += Bind<&LoadingManager::OnSendingSyncMessageCallback>(this);
    SystemEvents::NetWorkError += Bind<&LoadingManager::OnNetWorkError>(this);
}

void LoadingManager::OnOverlayPreloaded(bool succeeded) {
    if (!succeeded) return;
    // Create the overlay now, so that it appears without delay later.
    UIEvent::ShowUIEventWithParam(
        {.UIName = overlay, .OnShowFinishCallback = Bind(this, [](const Weak<UILogicBase>&) {
                                UIEvent::HideUIEvent(overlay);
                            })});
}

void LoadingManager::OnSendingSyncMessage(int messageId) {
    m_pendingRequests.insert(messageId);
    CommonHelper::ShowLoading(true);  // shows the overlay
}

// Hides the overlay once no request is pending, no offline dialog is about to open, and no window is loading.
// With a slow disk, loading can take seconds: without the overlay, the player could open other windows.
void LoadingManager::HideOverlay() {
    if (!m_pendingRequests.empty()) return;
    // Whether the timer that opens the offline dialog is running.
    bool isOfflineDialogPending =
        TimeModule::Instance().GetDuplicate(Bind<&LoadingManager::OfflineTips>(this)) != nullptr;
    if (!isOfflineDialogPending && !FrameMgr::Instance().IsAnyLoading())
        UIEvent::HideUIEvent(overlay);
    else
        HideOverlaySoon();
}
void LoadingManager::HideOverlaySoon() {
    constexpr float nextFrame = 0.001f;  // a time-out that ends in the next frame
    TimeModule::Instance().SetTimeout(Bind<&LoadingManager::HideOverlay>(this), nextFrame);
}

void LoadingManager::OnSendingSyncMessageCallback(int messageId, NetworkStatus status) {
    if (auto ended = m_pendingRequests.find(messageId); ended != m_pendingRequests.end())
        m_pendingRequests.erase(ended);
    HideOverlaySoon();  // The reply is handled later in this frame, and can open a window.
    if (status != NetworkStatus::TIMEOUT) return;
    m_lostRequests.insert(messageId);
    if (IsOutdatedPing(messageId)) return;
    UIEvent::ShowUIEvent(overlay);
    GameEvents::System_Events::SetLoadingTips(LocalizeModule::GetString("NETWORK_TIMEOUT"));
    if (m_offline_time < 0) m_offline_time = CommonTools::GetCurrentTimeSecond();
    constexpr float dialogDelay = 2.5f;  // in seconds; until then the overlay tells about the time-out
    TimeModule::Instance().SetTimeout(Bind<&LoadingManager::OfflineTips>(this), dialogDelay);
}

// A ping from before the last offline dialog can still fail after the connection has been restored. That must
// not open the dialog again. But a failed retry must, and LastPingTime() doesn't include the retry's ping.
bool LoadingManager::IsOutdatedPing(int messageId) const {
    return messageId == MessageDefine::CSPingRequest && !m_isRetryingByPing &&
           HttpPingModule::Instance()->LastPingTime() < m_lastDialogTime;
}

void LoadingManager::OnNetWorkError(int code, const std::string&) {
    constexpr int insufficientStorage = 507;  // HTTP status
    if (code == insufficientStorage) m_isServerDiskFull = true;
}
// Opens the offline dialog.
void LoadingManager::OfflineTips() {
    m_lastDialogTime = Clock::UnscaledTime();
    m_isRetryingByPing = false;
    HttpPingModule::Instance()->SetEnable(false);
    UIEvent::HideUIEvent(overlay);
    // Restarts a crashed game server on this computer. If that fails, returns the key of an error text.
    std::string textKey = GameHooks::LocalServer::RestartIfCrashed();
    if (textKey.empty()) textKey = m_isServerDiskFull ? "line.no_room" : "systen_unusual";
    constexpr int aboveAllWindows = 13000;
    PopUpData dialog{.isOneBtn = false,
                     .title = m_isServerDiskFull ? "" : "NETWORK_TIME",
                     .content = textKey,
                     .twoStr = "close_button",
                     .twoAction = Bind<&LoadingManager::BackToLogin>(this),
                     .order_in_layer = aboveAllWindows};
    if (GameRoot::Instance()->IsLoginState()) {
        ForgetOutage();  // No retry is necessary: each tap on a login button sends new requests.
    } else {
        if (IsPlaying()) PauseGame();
        dialog.oneAction = Bind<&LoadingManager::Retry>(this);
    }
    PopUpManager::OpenPopUp(dialog);
}

void LoadingManager::ForgetOutage() {
    m_offline_time = -1;
    m_lostRequests.clear();
    m_isRetryingByPing = m_isServerDiskFull = false;
    TimeModule::Instance().RemoveTimeaction(Bind<&LoadingManager::OfflineTips>(this));
}

bool LoadingManager::IsPlaying() const {
    if (!GameHooks::Scenes::IsSearching()) return SCENE_ID != 0;  // another game, such as a jigsaw
    // The scene of a search for hidden objects exists until the player has closed the result.
    return GameHooks::Scenes::SearchStatus() != GameStatus::GAMEOVER;
}
// A reply from before the outage can open a search or jigsaw behind the offline dialog: pause it at once.
void LoadingManager::SetRunningGame(int64_t sceneId) {
    SCENE_ID = sceneId;
    if (IsOffline() && !m_isRetryingByPing) PauseGame();
}
// Called when the player chooses to retry.
void LoadingManager::Retry() { IsPlaying() ? SendNeedMoreTime() : SendPingAgain(); }

void LoadingManager::PauseGame() {
    auto kind = KindOf(SCENE_ID);
    if (SCENE_ID == 0 || kind == SceneKind::Intro) return;
    if (kind == SceneKind::Jigsaw)
        GameEvents::UIEvents::UI_Jigsaw_Event::OnPause(true);
    else
        GameEvents::MainGameEvents::SetSearchPaused(PauseReason::CONNECTION_LOST, true);
}

template <class Request>
static void ReportOutage(int64_t scene, int64_t startTime) {
    auto request = std::make_shared<Request>();
    request->set_sceneid(scene);
    request->set_starttime(startTime);
    request->set_endtime(CommonTools::GetCurrentTimeSecond());
    GameEvents::NetWorkEvents::SendMsg(request);
}
// Reports the length of the outage. The server excludes it from the game's time limit.
void LoadingManager::SendNeedMoreTime() {
    auto kind = KindOf(SCENE_ID);
    if (kind == SceneKind::Intro)
        SendPingAgain();  // An intro comic has no time limit.
    else if (kind == SceneKind::Jigsaw)
        ReportOutage<CSJigsawReconnectRequest>(SCENE_ID, m_offline_time);
    else
        ReportOutage<CSSceneReconnectRequest>(SCENE_ID, m_offline_time);
}
void LoadingManager::SendPingAgain() {
    m_isRetryingByPing = true;
    HttpPingModule::Instance()->SendSyncPing();
}

static bool IsSessionOver() {
    return GameRoot::Instance()->IsLoginState() || LoginUtil::IsReturningToLogin();
}

static void CloseOutdatedWindows() {
    for (auto& window : FrameMgr::VisibleFrames())
        if (!FrameMgr::Instance().GetFrame(window)->LogicHandler()->StaysOpenAfterOutage)
            UIEvent::HideUIEvent(window);
}

void LoadingManager::OnSCPingResponse(const std::shared_ptr<const SCPingResponse>& reply) {
    auto ping = HttpPingModule::Instance();
    bool isPingEnabled = ping->Enable();  // false from the offline dialog until the connection is restored
    if (isPingEnabled || IsSessionOver()) return;
    // Only the player's retry ends the outage, not the response to an older ping. During a search or jigsaw,
    // the retry is SendNeedMoreTime() instead of a ping, and its response calls OnReconnectResponse() itself.
    if (m_isRetryingByPing) {
        OnReconnectResponse();
        // Until the player has finished the lesson AllTabs, steps of the tutorial need the open windows.
        if (GuidNewManager::Instance().GetProgressByIndex(Lesson::AllTabs)) {
            CloseOutdatedWindows();
            GameEvents::UIEvents::UI_GameEntry_Event::OnOpenPanel(UIDefine::UI_CITY);
        }
    }
    ping->HandlePushMessages(reply);  // The ping module was disabled and hasn't handled it.
}

// Ends the outage. OnSceneReconnect() and OnJigsawReconnect() only call this.
void LoadingManager::OnReconnectResponse() {
    if (IsSessionOver()) return;
    auto lostRequests = m_lostRequests;
    ForgetOutage();
    HttpPingModule::Instance()->SetEnable(true);
    GameEvents::NetWorkEvents::OnReconnected(lostRequests);
}

void LoadingManager::BackToLogin() { LoginUtil::BackToLogin(ENUM_ACCOUNT_TYPE::E_INVALID); }

}  // namespace QuarinGame
