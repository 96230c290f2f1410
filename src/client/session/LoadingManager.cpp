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

// The course of an outage:
// 1. A request fails. Soon after, the offline dialog opens. It stops the regular pings to the server and
//    pauses the running game, which is a search for hidden objects or a jigsaw.
// 2. The player retries. During a game this calls SendNeedMoreTime(), otherwise it sends a single ping.
// 3. The response ends the outage in OnReconnectResponse(). If the retry fails, the dialog opens again.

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

// Called when a synchronous request is sent: one for which the player has to wait.
void LoadingManager::OnSendingSyncMessage(int messageId) {
    m_pendingRequests.insert(messageId);  // the type of the request
    CommonHelper::ShowLoading(true);      // shows the overlay
}

// The overlay also stays while a window is loading, which can take seconds on a slow disk. Otherwise the
// player could open other windows meanwhile.
void LoadingManager::HideOverlayIfIdle() {
    if (!m_pendingRequests.empty()) return;  // The end of each request calls this function again.
    // A timer opens the dialog. GetDuplicate() returns this timer while it is running.
    bool isOfflineDialogPending =
        TimeModule::Instance().GetDuplicate(Bind<&LoadingManager::OfflineTips>(this)) != nullptr;
    if (isOfflineDialogPending || FrameMgr::Instance().IsAnyLoading())
        HideOverlaySoon();
    else
        UIEvent::HideUIEvent(overlay);
}
void LoadingManager::HideOverlaySoon() {
    constexpr float nextFrame = 0.001f;  // a time-out that ends in the next frame
    TimeModule::Instance().SetTimeout(Bind<&LoadingManager::HideOverlayIfIdle>(this), nextFrame);
}

// Called when a synchronous request has succeeded or failed, and when an asynchronous one has failed.
void LoadingManager::OnSendingSyncMessageCallback(int messageId, NetworkStatus status) {
    if (auto ended = m_pendingRequests.find(messageId); ended != m_pendingRequests.end())
        m_pendingRequests.erase(ended);
    HideOverlaySoon();  // The reply is handled later in this frame, and can open a window.
    if (status != NetworkStatus::TIMEOUT) return;  // TIMEOUT stands for any failure.
    m_lostRequests.insert(messageId);
    if (IsPingFromBeforeDialog(messageId)) return;
    UIEvent::ShowUIEvent(overlay);
    GameEvents::System_Events::SetLoadingTips(LocalizeModule::GetString("NETWORK_TIMEOUT"));
    if (!IsOffline()) m_offline_time = CommonTools::GetCurrentTimeSecond();  // the start of the outage
    constexpr float dialogDelay = 2.5f;  // in seconds; until then the overlay tells about the time-out
    TimeModule::Instance().SetTimeout(Bind<&LoadingManager::OfflineTips>(this), dialogDelay);
}

// A regular ping from before the last offline dialog can fail late, when the connection has already been
// restored. That must not open the dialog again.
bool LoadingManager::IsPingFromBeforeDialog(int failedMessageId) const {
    if (failedMessageId != MessageDefine::CSPingRequest) return false;
    if (m_isRetryingByPing) return false;  // It is the ping of the retry, which was sent after the dialog.
    return HttpPingModule::Instance()->LastPingTime() < m_lastDialogTime;  // None has been sent since then.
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
    // Usually the game server runs on the player's own computer, and can crash. If this function can't
    // restart it then, it returns the key of an error text.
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
    // IsSearching() stays true after the end of a search, until the player has closed the result.
    if (GameHooks::Scenes::IsSearching()) return GameHooks::Scenes::SearchStatus() != GameStatus::GAMEOVER;
    return SCENE_ID != 0;  // whether a jigsaw is running
}
void LoadingManager::Retry() { IsPlaying() ? SendNeedMoreTime() : SendPingAgain(); }

// Called when the window of a game opens. If that happens behind the offline dialog, the game must wait.
void LoadingManager::SetRunningGame(int64_t sceneId) {
    SCENE_ID = sceneId;
    // After a retry by ping, the pause would never end: only the response to SendNeedMoreTime() ends it.
    if (IsOffline() && !m_isRetryingByPing) PauseGame();
}
void LoadingManager::PauseGame() {
    if (SCENE_ID == 0) return;  // A search is still loading. SetRunningGame() will pause it.
    switch (KindOf(SCENE_ID)) {
        case SceneKind::Jigsaw:
            return GameEvents::UIEvents::UI_Jigsaw_Event::OnPause(true);
        case SceneKind::IntroComic:
            return;  // It has no time limit.
        case SceneKind::ComicPuzzle:
        case SceneKind::Search:
            break;
    }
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
    switch (KindOf(SCENE_ID)) {
        case SceneKind::Jigsaw:
            return ReportOutage<CSJigsawReconnectRequest>(SCENE_ID, m_offline_time);
        case SceneKind::IntroComic:
            return SendPingAgain();  // no time limit, so nothing to report
        case SceneKind::ComicPuzzle:
        case SceneKind::Search:
            break;
    }
    ReportOutage<CSSceneReconnectRequest>(SCENE_ID, m_offline_time);  // SCENE_ID is 0 while a search loads.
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
    bool isPingEnabled = ping->Enable();  // false from the offline dialog until the end of the outage
    if (isPingEnabled || IsSessionOver()) return;
    if (m_isRetryingByPing) {  // Otherwise this is a late response to a regular ping.
        OnReconnectResponse();
        // The tutorial needs the open windows until the player has finished its lesson AllTabs.
        if (GuidNewManager::Instance().GetProgressByIndex(Lesson::AllTabs)) {
            CloseOutdatedWindows();
            GameEvents::UIEvents::UI_GameEntry_Event::OnOpenPanel(UIDefine::UI_CITY);
        }
    }
    ping->HandlePushMessages(reply);  // The ping module was disabled, so it hasn't handled them itself.
}

// Ends the outage. Also called for the responses to SendNeedMoreTime().
void LoadingManager::OnReconnectResponse() {
    if (IsSessionOver()) return;
    auto lostRequests = m_lostRequests;
    ForgetOutage();
    HttpPingModule::Instance()->SetEnable(true);
    GameEvents::NetWorkEvents::OnReconnected(lostRequests);
}

void LoadingManager::BackToLogin() { LoginUtil::BackToLogin(ENUM_ACCOUNT_TYPE::E_INVALID); }

}  // namespace QuarinGame
