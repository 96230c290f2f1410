#include "client/session/LoginUtil.h"

#include "client/Above.h"
#include "client/player/PlayerInfoManager.h"
#include "client/services/Analytics.h"
#include "client/services/CommonHelper.h"
#include "client/services/PopUpManager.h"
#include "client/session/GameRoot.h"
#include "client/session/GlobalInfo.h"
#include "client/session/HttpPingModule.h"
#include "client/session/LoadingManager.h"
#include "client/session/LoadingProgressManager.h"
#include "config/local/PlayerPrefTool.h"
#include "engine/kernel/TimeModule.h"
#include "events/ResourceEvent.h"
#include "events/SystemEvents.h"
#include "events/game/NetWorkEvents.h"
#include "net/NetworkStatus.h"
#include "platform/Log.h"
#include "platform/system/Device.h"
#include "platform/system/Services.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame::LoginUtil {

using namespace Platform;
using EngineCore::TimeModule;
using GameEvents::NetWorkEvents::SendAsyncMsg;

static Answer awaited = Answer::NONE;
static std::optional<std::string> formerGuest;  // who was stored when a new one was asked for

static void OnUnanswered() {
    EngineCore::EngineCoreEvents::SystemEvents::OnSendingSyncMsgCallback(0,
                                                                         EngineCore::NetworkStatus::TIMEOUT);
}

static bool isEndTold = false;
bool IsEndNews() { return !std::exchange(isEndTold, true); }

Answer Awaited() { return awaited; }
void Await(Answer next) {
    constexpr float patience = 20;  // seconds; a request gives up after 15
    End();
    awaited = next;
    if (next == Answer::ACCOUNT) isEndTold = false;
    TimeModule::Instance().SetTimeout(Bind<&OnUnanswered>(), patience);
}
void End() {
    awaited = Answer::NONE;
    TimeModule::Instance().RemoveTimeaction(Bind<&OnUnanswered>());
}
void GiveUp() {
    End();
    CommonHelper::ShowLoading(false);
}

void RequestRegisterGuest() {
    formerGuest = PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_GUEST);
    Await(Answer::ACCOUNT);
    auto request = std::make_shared<CSRegGuestRequest>();
    request->set_deviceid(DeviceInfo::Id());
    request->set_ostype("ANDROID");
    SendAsyncMsg(request);
}

static bool Keep(const std::string& identity, ENUM_LOGIN_TYPE type) {
    bool isKept = PlayerPrefTool::SetUsername(identity, type);
    if (!isKept) {
        GiveUp();
        PopUpManager::OpenNormalOnePop("login.no_room");
    }
    return isKept;
}

std::optional<std::string> RecordGuestIdytifier(const std::string& identity) {
    // Another window of the game was quicker: its player is the one who counts.
    auto stored = PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_GUEST);
    if (stored && stored != formerGuest) return stored;
    if (!Keep(identity, ENUM_LOGIN_TYPE::E_GUEST)) return {};
    PlayerPrefTool::SetUsername("", ENUM_LOGIN_TYPE::E_THIRD);
    return identity;
}

void RequestCheckToken(const std::string& identity) {
    auto request = std::make_shared<CSIdentifyCheckRequest>();
    request->set_identify(identity);
    if (awaited != Answer::NONE) Await(Answer::ACCOUNT);
    SendAsyncMsg(request);
}

void RecordToken(const std::string& token) {
    GlobalInfo::SetAccountToken(token);
    PlayerPrefTool::SetToken(token);
}

void RemoveGuestIdytifier() { PlayerPrefTool::SetUsername("", ENUM_LOGIN_TYPE::E_GUEST); }

void UseThirdAccount(const std::string& identity) {
    if (!Keep(identity, ENUM_LOGIN_TYPE::E_THIRD)) return;
    RemoveGuestIdytifier();
    RequestCheckToken(identity);
}

// False without a guest who could be bound, or without a token of the network.
static bool BindGuestToFacebook() {
    auto guest = PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_GUEST);
    auto token = SocialService::Get().CurrentToken();
    if (!guest || !token) return false;
    auto request = std::make_shared<CSFBBindRequest>();
    request->set_identify(*guest);
    request->set_accesstoken(token->text);
    request->set_fbid(token->userId);
    request->set_expiresin(token->expiryMillis / 1000);
    if (GameRoot::Instance()->IsLoginState()) Await(Answer::ACCOUNT);
    SendAsyncMsg(request);
    DebugUtil::Log("send CSFBBindRequest");
    return true;
}

void NativeFaceBookLogin() {
    auto token = SocialService::Get().CurrentToken();
    if (!token) {
        DebugUtil::Log("FACEBOOK : logged in but no token");
        return GiveUp();
    }
    Await(Answer::ACCOUNT);
    auto request = std::make_shared<CSFBLoginRequest>();
    request->set_accesstoken(token->text);
    request->set_fbid(token->userId);
    request->set_expiresin(token->expiryMillis / 1000);
    request->set_deviceid(DeviceInfo::Id());
    request->set_ostype(andorid);
    SendAsyncMsg(request);
    DebugUtil::Log("send CSFBLoginRequest");
}

// The answer can hold the player's token: it is never logged.
static void HandleResult(const SocialService::Login& result) {
    if (!result.error.empty() || result.cancelled || result.raw.empty()) {
        DebugUtil::Log("FACEBOOK : ", !result.error.empty() ? result.error
                                      : result.cancelled    ? "Cancelled"
                                                            : "Empty Response");
        BackToLogin(ENUM_ACCOUNT_TYPE::E_INVALID);
        return;
    }
    if (BindGuestToFacebook()) return;
    HttpPingModule::Instance()->SetEnable(false);
    if (!BackToLogin(ENUM_ACCOUNT_TYPE::E_FACEBOOK)) NativeFaceBookLogin();
}

static void CallFBLogin() {
    LogEvent(UBSEventKeyName::Login_SDK);
    // Now it is the player who takes his time.
    TimeModule::Instance().RemoveTimeaction(Bind<&OnUnanswered>());
    SocialService::Get().LogIn({"public_profile", "email"}, HandleResult);
}

static void OnInitComplete() {
    auto& social = SocialService::Get();
    if (!social.IsInitialised())
        GiveUp();
    else if (!social.IsLoggedIn())
        CallFBLogin();
    else if (!BindGuestToFacebook())
        NativeFaceBookLogin();
}
void OnFaceBookStart() {
    auto& social = SocialService::Get();
    if (!social.IsAvailable()) {
        GiveUp();
        PopUpManager::OpenNormalOnePop("facebook.none");
    } else if (social.IsInitialised()) {
        OnInitComplete();
    } else {
        social.Init(OnInitComplete, [](bool) {});
    }
}

// The old identity goes when the new one is there.
void OnAccountChangeToGuest() { RequestRegisterGuest(); }
void OnAccountChangeToThird(ENUM_ACCOUNT_TYPE type) {
    if (type != ENUM_ACCOUNT_TYPE::E_FACEBOOK) return;
    CommonHelper::FBLogout();
    LoadingProgressManager::LoadFacebook();
    TimeModule::Instance().SetTimeout(Bind<&OnFaceBookStart>(), 1);
}
void OnAccountNativeLogin(ENUM_ACCOUNT_TYPE type) {
    if (type == ENUM_ACCOUNT_TYPE::E_FACEBOOK) NativeFaceBookLogin();
}

// Twice: what was still asked for can open a window in between.
static void CloseGame() {
    PlayerInfoManager::Instance().ForgetGains();
    Above::CityMap::Clear();
    EngineCore::FrameMgr::Instance().HideAllFrames({UIDefine::UI_FB_Loading, UIDefine::UI_GUID});
}

static Value accountType;  // that logs in there; none: the player is asked
static void EnterLogin() {
    GameRoot::Instance()->GameFSM().GotoStateWithParam(ClientFSM::LOGIN, std::exchange(accountType, {}));
}
bool IsLeaving() { return TimeModule::Instance().GetDuplicate(Bind<&EnterLogin>()) != nullptr; }

bool BackToLogin(ENUM_ACCOUNT_TYPE type) {
    GiveUp();
    if (GameRoot::Instance()->IsLoginState()) return false;
    HttpPingModule::Instance()->SetEnable(false);
    EngineCore::EngineCoreEvents::ResourceEvent::LeaveScene();
    CloseGame();
    accountType = type == ENUM_ACCOUNT_TYPE::E_INVALID ? Value() : Value(static_cast<int>(type));
    TimeModule::Instance().SetTimeout(Bind<&EnterLogin>(), 1);
    return true;
}

void ForgetSession() {
    GiveUp();
    LoadingManager::Instance().ForgetOutage();
    CloseGame();
}

}  // namespace QuarinGame::LoginUtil
