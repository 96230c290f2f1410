#include <memory>

#include "client/GameHooks.h"
#include "client/player/GuidNewManager.h"
#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/player/VitManager.h"
#include "client/services/Analytics.h"
#include "client/services/CommonHelper.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/services/PopUpManager.h"
#include "client/session/GameRoot.h"
#include "client/session/GameSettingUIComponent.h"
#include "client/session/GameUpdateModule.h"
#include "client/session/GlobalInfo.h"
#include "client/session/LoginProcess.h"
#include "client/session/LoginUtil.h"
#include "config/local/LocalDataManager.h"
#include "config/local/PlayerPrefTool.h"
#include "engine/kernel/AudioModule.h"
#include "events/AudioEvents.h"
#include "events/SystemEvents.h"
#include "events/game/GuidEvents.h"
#include "events/game/NetWorkEvents.h"
#include "net/NetworkStatus.h"
#include "net/Replies.h"
#include "platform/Log.h"
#include "platform/system/Files.h"
#include "platform/system/Format.h"
#include "platform/system/Preferences.h"
#include "platform/system/Services.h"
#include "platform/system/Transfer.h"
#include "ui/windows/BasicWidgets.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace Platform;
using namespace EngineCore;
using GameEvents::NetWorkEvents::SendAsyncMsg;

namespace {

// Login screen. First checks that the server is reachable and has a compatible version. A login is a chain of
// requests: the handler of each reply sends the next one, and the last reply starts the game. Each account
// has an identity, a secret that the client exchanges for an access token at each login. In the texts for the
// player, an account is called a "badge".
class GuestLoginUILogic final : public UILogicBase {
public:
    GuestLoginUILogic() { NeedUpdateByFrame = true; }

private:
    template <class Reply>
    using ReplyPtr = const std::shared_ptr<const Reply>&;

    void OnInit() override {
        m_login_btn->ClickSound = "";
        m_login_btn->AddClickCallBack(Bind<&GuestLoginUILogic::OnLoginButtonClick>(this));
        m_fackbook_btn->ClickSound = "";
        m_fackbook_btn->AddClickCallBack(Bind<&GuestLoginUILogic::OnFaceBookButtonClick>(this));
        m_btnGameSetting->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) { OpenSettings(); }));
        m_twitter_btn->SetVisible(false);
        m_apple_btn->SetVisible(false);
        CheckServer();
    }

    // The parameter is empty, or the ENUM_ACCOUNT_TYPE of the account to log in to at once.
    void OnShow(const Value& param) override {
        Replies::ListenWhileShown<&GuestLoginUILogic::OnRegistered>(this);
        Replies::ListenWhileShown<&GuestLoginUILogic::OnIdentityChecked>(this);
        Replies::ListenWhileShown<&GuestLoginUILogic::OnPlayerInfo>(this);
        Replies::ListenWhileShown<&GuestLoginUILogic::OnTutorialProgress>(this);
        Replies::ListenWhileShown<&GuestLoginUILogic::OnBag>(this);
        Replies::ListenWhileShown<&GuestLoginUILogic::OnNotices>(this);
        Replies::ListenWhileShown<&GuestLoginUILogic::OnFBLogin>(this);
        Replies::ListenWhileShown<&GuestLoginUILogic::OnFBBind>(this);
        // Raised when a request has succeeded, failed or timed out.
        WhileShown(EngineCoreEvents::SystemEvents::OnSendingSyncMsgCallback,
                   Bind<&GuestLoginUILogic::OnRequestEnded>(this));
        // The settings are still open if the player has changed the account there.
        m_gameSettingPanelComponent->SetVisible(false);
        // If a social account is stored, the play button logs in with it, and the social network's button is
        // hidden. But during an account change, the stored account is still the previous one.
        bool hasSocialAccount = PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_THIRD).has_value();
        bool logsInAtOnce = !param.IsNone();
        ShowButtons(hasSocialAccount && !logsInAtOnce ? ENUM_BTN_TYPE::E_NO_THIRD : ENUM_BTN_TYPE::E_ALL);
        if (!logsInAtOnce) return;
        auto type = static_cast<ENUM_ACCOUNT_TYPE>(param.Integer());
        if (type == ENUM_ACCOUNT_TYPE::E_GUEST)
            LoginUtil::OnAccountChangeToGuest();
        else
            LoginUtil::OnAccountNativeLogin(type);  // with a social account
    }
    void OnDispose() override { Replies::StopListening<&GuestLoginUILogic::OnVersion>(this); }

    enum class ENUM_BTN_TYPE { E_ALL, E_NO_THIRD };  // E_NO_THIRD: without the social network's button
    void ShowButtons(ENUM_BTN_TYPE which) {
        m_fackbook_btn->SetVisible(which == ENUM_BTN_TYPE::E_ALL && SocialService::Get().IsAvailable());
    }

    void CheckServer() {
        constexpr size_t byteLimit = 1024;
        m_connectionTest =
            Transfer::Web(GlobalInfo::SERVER_ADDRESS + "/confirm/api", byteLimit, std::chrono::seconds(15));
    }
    void Update() override {
        if (!m_connectionTest || !m_connectionTest->IsDone()) return;
        auto test = std::exchange(m_connectionTest, nullptr);
        bool hasResponse = test->Status() != 0;
        if (!hasResponse) {
            DebugUtil::LogError("login: the server doesn't respond: ", test->Error());
            constexpr int noMessage = 0;
            // Opens the offline dialog, as if a request had timed out.
            return EngineCoreEvents::SystemEvents::OnSendingSyncMsgCallback(noMessage,
                                                                            NetworkStatus::TIMEOUT);
        }
        DebugUtil::Log("net work is ok");
        Replies::Listen<&GuestLoginUILogic::OnVersion>(this);
        auto request = std::make_shared<CSGetServiceConfigSingleRequest>();
        request->set_key("SYS_VERSION");
        // SendMsg() shows the waiting overlay, and hides it when the reply arrives. During a login, the
        // overlay is open already and must stay, so use SendStep() instead.
        if (!m_pendingLogin) return GameEvents::NetWorkEvents::SendMsg(request);
        SendStep(Step::ACCOUNT, request);  // This is still the first step. Its time limit starts again.
    }
    void OnVersion(ReplyPtr<SCGetServiceConfigSingleResponse> reply) {
        auto major = ParseInteger(reply->value().substr(0, reply->value().find('.')));
        if (!major) {
            DebugUtil::LogError("login: the server has sent the invalid version \"", reply->value(), "\"");
            return FailLogin("login.closed");  // asks the player to try again later
        }
        constexpr int64_t compatibleVersion = 1;
        m_isServerCompatible = *major == compatibleVersion;
        if (m_isServerCompatible)
            return std::exchange(m_pendingLogin, {})();  // does nothing if no login is pending
        UpdateTool::OpenAppStore();
        FailLogin("login.other_version", reply->value());
    }
    void FailLogin(const std::string& textKey, const std::string& param = "") {
        m_pendingLogin = {};
        LoginUtil::EndLogin();  // also hides the waiting overlay
        // Restarts the game server if it ran on this computer and has crashed. Returns the key of an error
        // text if the server can't start, or else an empty string.
        auto restartError = GameHooks::LocalServer::RestartIfCrashed();
        PopUpManager::OpenNormalOnePop(restartError.empty() ? textKey : restartError, param);
    }

    // Calls `login` as soon as the server is known to be compatible. Does nothing during another login.
    void StartLogin(const SafeAction<>& login) {
        if (LoginProcess::Instance().CurrentStep() != Step::NONE) return;
        EngineCoreEvents::AudioEvents::PlayEffectAudio(EngineCommonAudioKey::Button_Click_Common, {});
        // If the game server on this computer couldn't start before, the player may have solved the problem.
        auto restartError = GameHooks::LocalServer::RestartIfCrashed();
        if (!restartError.empty()) return PopUpManager::OpenNormalOnePop(restartError);
        LoginProcess::Instance().BeginStep(Step::ACCOUNT);
        CommonHelper::ShowLoading(true);
        LogEvent(UBSEventKeyName::Login_LOGO);
        if (m_isServerCompatible) return login();
        m_pendingLogin = login;
        if (!m_connectionTest) CheckServer();
    }
    void OnRequestEnded(int, NetworkStatus status) {
        if (status != NetworkStatus::TIMEOUT) return;
        m_pendingLogin = {};
        // Not LoginUtil::EndLogin(): the waiting overlay must stay until the offline dialog opens.
        LoginProcess::Instance().End();
    }

    void InitSocialNetworkAndLogIn() {
        // The callback can run after the window has been destroyed.
        auto logIn = [self = Weak<GuestLoginUILogic>(this)] {
            if (self) self->LogInOrRegister();
        };
        if (SocialService::Get().IsInitialised())
            logIn();
        else
            SocialService::Get().Init(logIn, /*onVisibilityChange=*/[](bool) {});
    }
    void LogInOrRegister() {
        auto identity = PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_THIRD);  // of the social account
        if (!identity) identity = PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_GUEST);
        if (!SocialService::Get().IsInitialised())  // Init() has failed. Then guests can't log in either.
            LoginUtil::EndLogin();
        else if (identity)
            LoginUtil::RequestCheckToken(*identity);
        else if (Secrets::AreUnreadable())
            OfferNewAccount("login.unreadable_badge", Folders::Data().Path());
        else
            LoginUtil::RequestRegisterGuest();
    }
    void OnLoginButtonClick() { StartLogin(Bind<&GuestLoginUILogic::InitSocialNetworkAndLogIn>(this)); }
    void OnFaceBookButtonClick() { StartLogin(Bind<&LoginUtil::OnFaceBookStart>()); }
    void OpenSettings() {
        // The same panel is a part of the player's profile. There, this is true.
        m_gameSettingPanelComponent->m_isPlayerInfo = false;
        m_gameSettingPanelComponent->SetVisible(true);
    }

    // The steps of the login, up to OnNotices(). Each handler ignores replies that don't belong to the
    // current step: other features send the same requests, and replies can arrive twice.
    using Step = LoginProcess::Step;
    static bool IsIn(Step step) { return LoginProcess::Instance().CurrentStep() == step; }
    template <class Request>
    void SendStep(Step step, const std::shared_ptr<Request>& request) {
        LoginProcess::Instance().BeginStep(step);
        SendAsyncMsg(request);
    }

    void OnRegistered(ReplyPtr<SCRegGuestResponse> reply) {
        if (!IsIn(Step::ACCOUNT)) return;
        if (MsgStatusCodeUtil::OnError(*reply)) return LoginUtil::EndLogin();
        // A newer server can refuse with a status code that this client doesn't know. Don't replace the
        // stored identity then: the player may still need it.
        if (reply->guest_identify().empty()) return FailLogin("login.closed");
        // Empty if the identity can't be stored. The function has ended the login then, and told the player.
        auto identity = LoginUtil::RecordGuestIdentity(reply->guest_identify());
        if (identity) LoginUtil::RequestCheckToken(*identity);  // leads to OnIdentityChecked()
    }
    void OnIdentityChecked(ReplyPtr<SCIdentifyCheckRepsonse> reply) {
        if (!IsIn(Step::ACCOUNT)) return;
        if (reply->status().code() == MsgStatusCodeUtil::NO_USER)
            return OfferNewAccount("login.unknown_badge");
        if (MsgStatusCodeUtil::OnError(*reply)) return LoginUtil::EndLogin();
        LoginUtil::RecordToken(reply->accesstoken());
        SendStep(Step::PLAYER, std::make_shared<CSPlayerInfoRequest>());
    }
    // Offers a new account if the server doesn't know the stored identity, or if it can't be read. The stored
    // identity is kept until the new account exists.
    void OfferNewAccount(const std::string& textKey, const std::string& param = "") {
        LoginUtil::EndLogin();
        PopUpManager::OpenPopUp(
            {.isOneBtn = false,
             .content = textKey,
             .content_param0 = param,
             .OneButtonText = "shop_no",  // the first button, which only closes the dialog
             .twoStr = "login.new_badge",
             .twoAction = Bind(this, [this] { StartLogin(Bind<&LoginUtil::RequestRegisterGuest>()); })});
    }
    void OnPlayerInfo(ReplyPtr<SCPlayerInfoResponse> reply) {
        if (!IsIn(Step::PLAYER)) return;
        // Remove what is left of the previous player's game.
        GameHooks::Officers::ClearDispatch();      // the team of officers for the next search
        GameEvents::UI_Guid_Event::OnClearGuid();  // what the tutorial shows; "Guid" stands for "guide"
        GlobalInfo::MY_PLAYER_ID = reply->playerid();
        DebugUtil::Log("PlayerId:", reply->playerid());
        auto player = Platform::Make<PlayerInfo>(reply->playerid());
        player->Apply(*reply);
        PlayerInfoManager::Instance().AddPlayerInfo(player);
        // "Vit" is the energy that searches cost. It recovers with time.
        VitManager::Instance().SetLastAddVitTime(reply->millisrecoveronevit(), reply->lastaddvittime());
        DebugUtil::Log("个人信息下载完成");  // "player info loaded"
        SendStep(Step::TUTORIAL, std::make_shared<CSPlayerGuildRequest>());
    }
    // In this message, "guild" is the progress in the tutorial: a bit mask as a decimal number.
    void OnTutorialProgress(ReplyPtr<SCPlayerGuildResponse> reply) {
        if (!IsIn(Step::TUTORIAL)) return;
        auto progress = reply->guild().empty() ? 0 : ParseInteger(reply->guild());
        if (!progress || *progress != static_cast<int32_t>(*progress)) {
            // Don't use 0 instead: the tutorial would start again and overwrite the player's progress.
            DebugUtil::LogError("login: the server has sent the invalid tutorial progress \"", reply->guild(),
                                "\"");
            return FailLogin("login.closed");
        }
        GuidNewManager::Instance().SyncProgress(static_cast<int32_t>(*progress));
        SendStep(Step::BAG, std::make_shared<CSPlayerPropRequest>());
    }
    // Only continues the login. PlayerInfoManager stores the bag.
    void OnBag(ReplyPtr<SCPlayerPropResponse>) {
        if (!IsIn(Step::BAG)) return;
        DebugUtil::Log("背包信息下载完成");  // "bag loaded"
        auto request = std::make_shared<CSNoticeListRequest>();
        constexpr int32_t textNotices = 2;
        request->set_type(textNotices);
        SendStep(Step::NOTICES, request);
    }
    void OnNotices(ReplyPtr<SCNoticeListResponse> reply) {
        if (!IsIn(Step::NOTICES)) return;
        std::vector<LocalDataManager::Notice> notices;
        for (auto& notice : reply->notices()) notices.push_back({notice.updatetime(), notice.levellimit()});
        LocalDataManager::Instance().HasNewNotic(notices);  // stores whether the player can read new ones
        LoginUtil::EndLogin();
        CloseFrame();
        GameRoot::Instance()->GameFSM().GotoState(ClientFSM::NORMAL);
    }

    // Reply to a login with a social account. UseThirdAccount() stores the account's identity and continues
    // with RequestCheckToken().
    void OnFBLogin(ReplyPtr<SCFBLoginResponse> reply) {
        if (!MsgStatusCodeUtil::OnError(*reply)) return LoginUtil::UseThirdAccount(reply->identify());
        TokenError(reply->status().code());
        LoginUtil::EndLogin();
    }
    // Reply to the request that links the guest account to a social one. Has a status only after a failure.
    void OnFBBind(ReplyPtr<SCFBBindResponse> reply) {
        if (!reply->has_status()) return LoginUtil::UseThirdAccount(reply->identify());
        if (reply->status().code() == MsgStatusCodeUtil::EXISTED_USER) return OfferSocialAccount();
        if (MsgStatusCodeUtil::OnError(*reply))
            TokenError(reply->status().code());
        else  // OnError() is also false for unknown codes.
            DebugUtil::LogError("bind facebook error code = ", reply->status().code());
        LoginUtil::EndLogin();
    }
    // The social account already has a player. The guest account is kept until the player has agreed to lose
    // it and the login with the social account has succeeded.
    void OfferSocialAccount() {
        LoginUtil::EndLogin();
        PopUpManager::OpenPopUp(
            {.isOneBtn = false,
             .content = "facebook.has_badge",
             .OneButtonText = "shop_no",  // the first button, which only closes the dialog
             .twoStr = "UI.OK",
             .twoAction = Bind(this, [this] { StartLogin(Bind<&LoginUtil::NativeFaceBookLogin>()); })});
    }
    // Handles the error codes of both replies.
    void TokenError(int32_t code) {
        using namespace MsgStatusCodeUtil;
        if (code == FS_ACCESSTOKEN_ERROR || code == FS_ACCESSTOKEN_TIMEOUT) {
            ShowButtons(ENUM_BTN_TYPE::E_ALL);
            CommonHelper::FBLogout();
        } else if (code == USER_BIND || code == EXISTED_USER) {
            // One of the two accounts is linked already. Without the guest account, the next attempt logs in
            // with the social account instead of linking them. After USER_BIND, the guest's progress is still
            // available through the social account that the guest is linked to.
            LoginUtil::RemoveGuestIdytifier();
        }
    }

    Weak<GameButton> m_login_btn = Make<GameButton>("btn_play"), m_twitter_btn = Make<GameButton>("btn_1"),
                     m_fackbook_btn = Make<GameButton>("btn_2"), m_apple_btn = Make<GameButton>("btn_3"),
                     m_btnGameSetting = Make<GameButton>("btn_set");
    Weak<GameSettingUIComponent> m_gameSettingPanelComponent = Make<GameSettingUIComponent>("Panel_set");

    std::shared_ptr<Transfer> m_connectionTest;  // null if none is running
    bool m_isServerCompatible = false;           // false also until the server has been checked
    SafeAction<> m_pendingLogin;                 // continues the login after that check
};
REGISTER_WINDOW(GuestLoginUILogic, "UI_login_1.prefab")

}  // namespace
}  // namespace QuarinGame
