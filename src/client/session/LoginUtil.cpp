#include "client/session/LoginUtil.h"

#include "client/Above.h"
#include "client/services/Analytics.h"
#include "client/services/CommonHelper.h"
#include "client/session/GameRoot.h"
#include "client/session/GlobalInfo.h"
#include "client/session/HttpPingModule.h"
#include "client/session/LoadingProgressManager.h"
#include "config/local/PlayerPrefTool.h"
#include "engine/kernel/TimeModule.h"
#include "events/ResourceEvent.h"
#include "events/game/NetWorkEvents.h"
#include "platform/Log.h"
#include "platform/system/Device.h"
#include "platform/system/Services.h"

namespace QuarinGame::LoginUtil {

using namespace Platform;
using EngineCore::TimeModule;
using GameEvents::NetWorkEvents::SendAsyncMsg;

void GiveUp() {
    isUnderWay = false;
    CommonHelper::ShowLoading(false);
}

void RequestRegisterGuest() {
    isUnderWay = true;
    auto request = std::make_shared<CSRegGuestRequest>();
    request->set_deviceid(DeviceInfo::Id());
    request->set_ostype("ANDROID");
    SendAsyncMsg(request);
}

void RequestCheckToken(const std::string& identity) {
    auto request = std::make_shared<CSIdentifyCheckRequest>();
    request->set_identify(identity);
    SendAsyncMsg(request);
}

void RecordToken(const std::string& token) {
    GlobalInfo::SetAccountToken(token);
    PlayerPrefTool::SetToken(token);
}

void RemoveGuestIdytifier() { PlayerPrefTool::SetUsername("", ENUM_LOGIN_TYPE::E_GUEST); }

void UseThirdAccount(const std::string& identity) {
    RemoveGuestIdytifier();
    PlayerPrefTool::SetUsername(identity, ENUM_LOGIN_TYPE::E_THIRD);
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
    SendAsyncMsg(request);
    Log::Info("send CSFBBindRequest");
    return true;
}

void NativeFaceBookLogin() {
    auto token = SocialService::Get().CurrentToken();
    if (!token) {
        Log::Info("FACEBOOK : logged in but no token");
        return GiveUp();
    }
    isUnderWay = true;
    auto request = std::make_shared<CSFBLoginRequest>();
    request->set_accesstoken(token->text);
    request->set_fbid(token->userId);
    request->set_expiresin(token->expiryMillis / 1000);
    request->set_deviceid(DeviceInfo::Id());
    request->set_ostype(andorid);
    SendAsyncMsg(request);
    Log::Info("send CSFBLoginRequest");
}

// The answer can hold the player's token: it is never logged.
static void HandleResult(const SocialService::Login& result) {
    if (!result.error.empty() || result.cancelled || result.raw.empty()) {
        Log::Info("FACEBOOK : ", !result.error.empty() ? result.error
                                 : result.cancelled    ? "Cancelled"
                                                       : "Empty Response");
        BackToLogin(ENUM_ACCOUNT_TYPE::E_INVALID);
        return;
    }
    if (BindGuestToFacebook()) return;
    HttpPingModule::Instance()->SetEnable(false);
    if (!BackToLogin(ENUM_ACCOUNT_TYPE::E_FACEBOOK)) NativeFaceBookLogin();
}

static void OnInitComplete() {
    auto& social = SocialService::Get();
    if (!social.IsInitialised()) return GiveUp();
    if (social.IsLoggedIn()) {
        if (!BindGuestToFacebook()) NativeFaceBookLogin();
        return;
    }
    LogEvent(UBSEventKeyName::Login_SDK);
    social.LogIn({"public_profile", "email"}, HandleResult);
}
void OnFaceBookStart() {
    if (SocialService::Get().IsInitialised())
        OnInitComplete();
    else
        SocialService::Get().Init(OnInitComplete, [](bool) {});
}

void OnAccountChangeToGuest() {
    RemoveGuestIdytifier();
    PlayerPrefTool::SetUsername("", ENUM_LOGIN_TYPE::E_THIRD);
    RequestRegisterGuest();
}
void OnAccountChangeToThird(ENUM_ACCOUNT_TYPE type) {
    if (type != ENUM_ACCOUNT_TYPE::E_FACEBOOK) return;
    CommonHelper::FBLogout();
    LoadingProgressManager::LoadFacebook();
    TimeModule::Instance().SetTimeout(Bind<&OnFaceBookStart>(), 1);
}
void OnAccountNativeLogin(ENUM_ACCOUNT_TYPE type) {
    if (type == ENUM_ACCOUNT_TYPE::E_FACEBOOK) NativeFaceBookLogin();
}

bool BackToLogin(ENUM_ACCOUNT_TYPE type) {
    if (GameRoot::Instance()->IsLoginState()) {
        GiveUp();
        return false;
    }
    Above::CityMap::Clear();
    EngineCore::EngineCoreEvents::ResourceEvent::LeaveScene();
    Value param = type == ENUM_ACCOUNT_TYPE::E_INVALID ? Value() : Value(static_cast<int>(type));
    TimeModule::Instance().SetTimeout(
        Bind(nullptr, [param] { GameRoot::Instance()->GameFSM().GotoState(ClientFSM::LOGIN, param); }), 1);
    return true;
}

}  // namespace QuarinGame::LoginUtil
