#include "client/session/LoginUtil.h"

#include "client/GameHooks.h"
#include "client/player/PlayerInfoManager.h"
#include "client/services/Analytics.h"
#include "client/services/CommonHelper.h"
#include "client/services/PopUpManager.h"
#include "client/session/GameRoot.h"
#include "client/session/GlobalInfo.h"
#include "client/session/HttpPingModule.h"
#include "client/session/LoadingManager.h"
#include "client/session/LoadingProgressManager.h"
#include "client/session/LoginProcess.h"
#include "config/local/PlayerPrefTool.h"
#include "engine/kernel/TimeModule.h"
#include "events/ResourceEvent.h"
#include "events/game/NetWorkEvents.h"
#include "platform/Log.h"
#include "platform/system/Device.h"
#include "platform/system/Services.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame::LoginUtil {

using namespace Platform;
using EngineCore::TimeModule;
using GameEvents::NetWorkEvents::SendAsyncMsg;

static LoginProcess& Process() { return LoginProcess::Instance(); }
static void BeginLogin() { Process().BeginStep(LoginProcess::Step::ACCOUNT); }

void EndLogin() {
    Process().End();
    CommonHelper::ShowLoading(false);
}

void RequestRegisterGuest() {
    // Lets RecordGuestIdytifier() notice if another instance of the game stores a guest meanwhile.
    Process().FormerGuest = PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_GUEST);
    BeginLogin();
    auto request = std::make_shared<CSRegGuestRequest>();
    request->set_deviceid(DeviceInfo::Id());
    request->set_ostype("ANDROID");
    SendAsyncMsg(request);
}

static void FailWithoutDiskSpace() {
    EndLogin();
    PopUpManager::OpenNormalOnePop("login.no_room");
}

// An identity is the secret that the client logs in with. In names, it is also an "idytifier" or "username".
std::optional<std::string> RecordGuestIdytifier(const std::string& identity) {
    // If another instance of the game has stored a new guest meanwhile, use that one.
    auto stored = PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_GUEST);
    if (stored && stored != Process().FormerGuest) return stored;
    if (!PlayerPrefTool::ReplaceGuest(stored, identity)) {
        // Either the disk is full, or the other instance has stored its guest since the check above.
        auto latest = PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_GUEST);
        if (latest && latest != stored) return latest;
        FailWithoutDiskSpace();
        return {};
    }
    PlayerPrefTool::SetUsername("", ENUM_LOGIN_TYPE::E_THIRD);  // third party: the social network
    PlayerPrefTool::ClearBadges();  // These badges announce news to the previous player.
    return identity;
}

void RequestCheckToken(const std::string& identity) {
    auto request = std::make_shared<CSIdentifyCheckRequest>();
    request->set_identify(identity);
    // False if the player has linked a social account during the game.
    bool isLoggingIn = Process().CurrentStep() != LoginProcess::Step::NONE;
    if (isLoggingIn) BeginLogin();  // restarts the time limit
    SendAsyncMsg(request);          // The reply has the token for RecordToken().
}

void RecordToken(const std::string& token) {
    GlobalInfo::SetAccountToken(token);
    PlayerPrefTool::SetToken(token);
}

void RemoveGuestIdytifier() { PlayerPrefTool::SetUsername("", ENUM_LOGIN_TYPE::E_GUEST); }

void UseThirdAccount(const std::string& identity) {
    if (!PlayerPrefTool::SetUsername(identity, ENUM_LOGIN_TYPE::E_THIRD)) return FailWithoutDiskSpace();
    RemoveGuestIdytifier();
    RequestCheckToken(identity);
}

// Returns false if there is no guest account or no token of the social network.
static bool BindGuestToFacebook() {
    auto guest = PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_GUEST);
    auto token = SocialService::Get().CurrentToken();
    if (!guest || !token) return false;
    auto request = std::make_shared<CSFBBindRequest>();
    request->set_identify(*guest);
    request->set_accesstoken(token->text);
    request->set_fbid(token->userId);
    request->set_expiresin(token->expiryMillis / 1000);
    if (GameRoot::Instance()->IsLoginState()) BeginLogin();
    SendAsyncMsg(request);
    DebugUtil::Log("send CSFBBindRequest");
    return true;
}

// A "native" login uses the token that the player already has from the social network.
void NativeFaceBookLogin() {
    auto token = SocialService::Get().CurrentToken();
    if (!token) {
        DebugUtil::Log("FACEBOOK : logged in but no token");
        return EndLogin();
    }
    BeginLogin();
    auto request = std::make_shared<CSFBLoginRequest>();
    request->set_accesstoken(token->text);
    request->set_fbid(token->userId);
    request->set_expiresin(token->expiryMillis / 1000);
    request->set_deviceid(DeviceInfo::Id());
    request->set_ostype(andorid);  // (sic) an enumerator of the protocol
    SendAsyncMsg(request);
    DebugUtil::Log("send CSFBLoginRequest");
}

// Called when the player has logged in to the social network, or has closed its window. The network's
// answer isn't logged, because it can contain the player's token.
static void HandleResult(const SocialService::LoginResult& result) {
    if (!result.error.empty() || result.cancelled || result.answer.empty()) {
        DebugUtil::Log("FACEBOOK : ", !result.error.empty() ? result.error
                                      : result.cancelled    ? "Cancelled"
                                                            : "Empty Response");
        BackToLogin(ENUM_ACCOUNT_TYPE::E_INVALID);  // shows the login screen
        return;
    }
    if (BindGuestToFacebook()) return;
    HttpPingModule::Instance()->SetEnable(false);
    bool logsInLater = BackToLogin(ENUM_ACCOUNT_TYPE::E_FACEBOOK);  // when the login screen opens
    if (!logsInLater) NativeFaceBookLogin();
}

// Lets the player log in to the social network.
static void CallFBLogin() {
    LogEvent(UBSEventKeyName::Login_SDK);
    Process().StopTimeout();  // The player may need any time to type a password.
    SocialService::Get().LogIn({"public_profile", "email"}, HandleResult);
}

static void OnInitComplete() {
    auto& social = SocialService::Get();
    if (!social.IsInitialised())
        EndLogin();
    else if (!social.IsLoggedIn())
        CallFBLogin();
    else if (!BindGuestToFacebook())
        NativeFaceBookLogin();
}
void OnFaceBookStart() {
    auto& social = SocialService::Get();
    if (!social.IsAvailable()) {
        EndLogin();
        PopUpManager::OpenNormalOnePop("facebook.none");
    } else if (social.IsInitialised()) {
        OnInitComplete();
    } else {
        social.Init(OnInitComplete, /*onVisibilityChange=*/[](bool) {});
    }
}

// The identity of the old guest stays stored until the new account exists.
void OnAccountChangeToGuest() { RequestRegisterGuest(); }

constexpr float loadingScreenDelay = 1;  // in seconds; until the loading screen covers the game

// Called when the player changes to another social account in the settings.
void OnAccountChangeToThird(ENUM_ACCOUNT_TYPE type) {
    if (type != ENUM_ACCOUNT_TYPE::E_FACEBOOK) return;
    CommonHelper::FBLogout();
    LoadingProgressManager::LoadFacebook();  // opens the loading screen for account changes
    TimeModule::Instance().SetTimeout(Bind<&OnFaceBookStart>(), loadingScreenDelay);
}
// Called when the login screen opens, with the type that BackToLogin() got.
void OnAccountNativeLogin(ENUM_ACCOUNT_TYPE type) {
    if (type == ENUM_ACCOUNT_TYPE::E_FACEBOOK) NativeFaceBookLogin();
}

// Ends the player's session and closes its windows. LeaveGame() calls this, and ForgetSession() again one
// second later: a window that was still loading can open in between.
static void CloseSession() {
    PlayerInfoManager::Instance().EndSession();
    GameHooks::CityMap::Clear();
    EngineCore::FrameMgr::Instance().HideAllFrames(
        /*excludes=*/{UIDefine::UI_GUEST_LOGIN, UIDefine::UI_FB_Loading, UIDefine::UI_GUID});
}

static void LeaveGame(ENUM_ACCOUNT_TYPE nextAccount) {
    EngineCore::EngineCoreEvents::ResourceEvent::LeaveScene();
    CloseSession();
    Process().EnterLoginSoon(nextAccount);
}
static void LeaveGameForNewGuest() { LeaveGame(ENUM_ACCOUNT_TYPE::E_GUEST); }

bool IsReturningToLogin() {
    bool isTimerRunning = TimeModule::Instance().GetDuplicate(Bind<&LeaveGameForNewGuest>()) != nullptr;
    return isTimerRunning || Process().IsReturningToLogin();
}

bool BackToLogin(ENUM_ACCOUNT_TYPE nextAccount) {
    EndLogin();
    if (GameRoot::Instance()->IsLoginState()) return false;
    HttpPingModule::Instance()->SetEnable(false);
    LeaveGame(nextAccount);
    return true;
}

void StartOverAsGuest() {
    LoadingProgressManager::LoadFacebook();
    HttpPingModule::Instance()->SetEnable(false);
    TimeModule::Instance().SetTimeout(Bind<&LeaveGameForNewGuest>(), loadingScreenDelay);
}

// Called when the client enters the login state.
void ForgetSession() {
    EndLogin();
    LoadingManager::Instance().ForgetOutage();  // after a connection error, cancels the offline dialog
    CloseSession();
}

}  // namespace QuarinGame::LoginUtil
