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

// Logs in with a guest account or a social one ("third", as in third party), and changes between them. This
// file sends the requests; the login screen handles the replies. Each account has an identity, a secret that
// the client stores (in names also "username" or "idytifier") and exchanges for an access token at each
// login.
namespace QuarinGame::LoginUtil {

using namespace Platform;
using EngineCore::TimeModule;
using GameEvents::NetWorkEvents::SendAsyncMsg;

static void BeginLogin() { LoginProcess::Instance().BeginStep(LoginProcess::Step::ACCOUNT); }

void EndLogin() {
    LoginProcess::Instance().End();
    CommonHelper::ShowLoading(false);  // hides the waiting overlay
}

void RequestRegisterGuest() {
    // Lets RecordGuestIdentity() notice if another instance of the game stores a guest meanwhile.
    LoginProcess::Instance().FormerGuest = PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_GUEST);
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

// Stores the identity of a new guest. Returns the identity to log in with, or nothing if the disk is full.
std::optional<std::string> RecordGuestIdentity(const std::string& identity) {
    // If another instance of the game has stored a new guest meanwhile, use that one.
    auto stored = PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_GUEST);
    if (stored && stored != LoginProcess::Instance().FormerGuest) return stored;
    if (!PlayerPrefTool::ReplaceGuest(stored, identity)) {
        // Either the disk is full, or the other instance has stored its guest since the check above.
        auto latest = PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_GUEST);
        if (latest && latest != stored) return latest;
        FailWithoutDiskSpace();
        return {};
    }
    PlayerPrefTool::SetUsername("", ENUM_LOGIN_TYPE::E_THIRD);
    PlayerPrefTool::ClearBadges();  // These badges announce news to the previous player.
    return identity;
}

// Requests an access token. The handler of the reply passes it to RecordToken().
void RequestCheckToken(const std::string& identity) {
    auto request = std::make_shared<CSIdentifyCheckRequest>();
    request->set_identify(identity);
    // False if the player has linked a social account during the game.
    bool isLoggingIn = LoginProcess::Instance().CurrentStep() != LoginProcess::Step::NONE;
    if (isLoggingIn) BeginLogin();  // restarts the time limit
    SendAsyncMsg(request);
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

// Links the guest account to the social one. Returns false if there is no guest account or no social token.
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

// Logs in to the game with the token that the player already has from the social network ("native" login).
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
        BackToLogin(ENUM_ACCOUNT_TYPE::E_INVALID);
        return;
    }
    if (BindGuestToFacebook()) return;
    HttpPingModule::Instance()->SetEnable(false);
    bool willLogInLater = BackToLogin(ENUM_ACCOUNT_TYPE::E_FACEBOOK);
    if (!willLogInLater) NativeFaceBookLogin();  // The login screen is already open.
}

// Opens the social network's own login.
static void CallFBLogin() {
    LogEvent(UBSEventKeyName::Login_SDK);
    LoginProcess::Instance().StopTimeout();  // The player may need any time to type a password.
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
// Called when the player has chosen to log in through the social network.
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

static void CloseSession() {
    PlayerInfoManager::Instance().EndSession();
    GameHooks::CityMap::Clear();
    // The tutorial clears its overlay (UI_GUID) itself.
    EngineCore::FrameMgr::Instance().HideAllFrames(
        /*excludes=*/{UIDefine::UI_GUEST_LOGIN, UIDefine::UI_FB_Loading, UIDefine::UI_GUID});
}

// Ends the running game. One second later, the login screen opens and logs in to an account of this type.
// E_INVALID: waits for the player instead.
static void LeaveGame(ENUM_ACCOUNT_TYPE nextAccount) {
    EngineCore::EngineCoreEvents::ResourceEvent::LeaveScene();
    CloseSession();
    LoginProcess::Instance().EnterLoginSoon(nextAccount);
}

// Returns false, and only ends the current login, if the login screen is already open.
bool BackToLogin(ENUM_ACCOUNT_TYPE nextAccount) {
    EndLogin();
    if (GameRoot::Instance()->IsLoginState()) return false;
    HttpPingModule::Instance()->SetEnable(false);
    LeaveGame(nextAccount);
    return true;
}

// Called just before the login screen opens.
void OnLoginStateEntered() {
    EndLogin();
    LoadingManager::Instance().ForgetOutage();  // after a connection error, cancels the offline dialog
    CloseSession();  // again: a window that was still loading can have opened since LeaveGame()
}

// After LeaveGame(), the login screen calls one of these two to log in at once.
void OnAccountChangeToGuest() { RequestRegisterGuest(); }
void OnAccountNativeLogin(ENUM_ACCOUNT_TYPE type) {
    if (type == ENUM_ACCOUNT_TYPE::E_FACEBOOK) NativeFaceBookLogin();
}

constexpr float timeToCoverGame = 1;  // in seconds; until the loading screen for account changes is open

// Called when the player changes to another social account in the settings.
void OnAccountChangeToThird(ENUM_ACCOUNT_TYPE type) {
    if (type != ENUM_ACCOUNT_TYPE::E_FACEBOOK) return;
    CommonHelper::FBLogout();
    LoadingProgressManager::LoadFacebook();  // opens that loading screen
    TimeModule::Instance().SetTimeout(Bind<&OnFaceBookStart>(), timeToCoverGame);
}

static void LeaveGameForNewGuest() { LeaveGame(ENUM_ACCOUNT_TYPE::E_GUEST); }

// Called when the player changes to a new guest account in the settings.
void StartOverAsGuest() {
    LoadingProgressManager::LoadFacebook();
    HttpPingModule::Instance()->SetEnable(false);
    TimeModule::Instance().SetTimeout(Bind<&LeaveGameForNewGuest>(), timeToCoverGame);
}

bool IsReturningToLogin() {
    // StartOverAsGuest() sets this timer.
    bool willLeaveGame = TimeModule::Instance().GetDuplicate(Bind<&LeaveGameForNewGuest>()) != nullptr;
    return willLeaveGame || LoginProcess::Instance().IsReturningToLogin();
}

}  // namespace QuarinGame::LoginUtil
