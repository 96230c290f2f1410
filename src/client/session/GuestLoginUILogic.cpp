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

// Login screen. Checks that the server is reachable and has a compatible version: when the window is created,
// and if necessary again when the player starts a login. Then each reply triggers the next request, and the
// last reply starts the game.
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
        if (!GlobalInfo::SERVER_ADDRESS.empty()) CheckServer();
    }

    void OnShow(const Value& param) override {
        Replies::ListenWhileShown<&GuestLoginUILogic::OnRegistered>(this);
        Replies::ListenWhileShown<&GuestLoginUILogic::OnChecked>(this);
        Replies::ListenWhileShown<&GuestLoginUILogic::OnPlayerInfo>(this);
        Replies::ListenWhileShown<&GuestLoginUILogic::OnGuide>(this);
        Replies::ListenWhileShown<&GuestLoginUILogic::OnProps>(this);
        Replies::ListenWhileShown<&GuestLoginUILogic::OnNotices>(this);
        Replies::ListenWhileShown<&GuestLoginUILogic::OnFBLogin>(this);
        Replies::ListenWhileShown<&GuestLoginUILogic::OnFBBind>(this);
        WhileShown(EngineCoreEvents::SystemEvents::OnSendingSyncMsgCallback,
                   Bind<&GuestLoginUILogic::OnRequestEnded>(this));
        m_gameSettingPanelComponent->SetVisible(false);  // A new guest login may have started there.
        bool hasThird = PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_THIRD).has_value();
        ShowButtons(hasThird && param.IsNone() ? ENUM_BTN_TYPE::E_NO_THIRD : ENUM_BTN_TYPE::E_ALL);
        if (param.IsNone()) return;
        auto type = static_cast<ENUM_ACCOUNT_TYPE>(param.Integer());
        if (type == ENUM_ACCOUNT_TYPE::E_GUEST)
            LoginUtil::OnAccountChangeToGuest();
        else
            LoginUtil::OnAccountNativeLogin(type);
    }
    void OnDispose() override { Replies::StopListening<&GuestLoginUILogic::OnVersion>(this); }

    enum class ENUM_BTN_TYPE { E_ALL, E_NO_THIRD };
    void ShowButtons(ENUM_BTN_TYPE which) {
        m_fackbook_btn->SetVisible(which == ENUM_BTN_TYPE::E_ALL && SocialService::Get().IsAvailable());
    }

    void CheckServer() {
        m_confirmation =
            Transfer::Web(GlobalInfo::SERVER_ADDRESS + "/confirm/api", 1024, std::chrono::seconds(15));
    }
    void Update() override {
        if (!m_confirmation || !m_confirmation->IsDone()) return;
        auto answer = std::exchange(m_confirmation, nullptr);
        if (answer->Status() == 0) {
            DebugUtil::LogError("login: no server answers: ", answer->Error());
            return EngineCoreEvents::SystemEvents::OnSendingSyncMsgCallback(0, NetworkStatus::TIMEOUT);
        }
        DebugUtil::Log("net work is ok");
        Replies::Listen<&GuestLoginUILogic::OnVersion>(this);
        auto request = std::make_shared<CSGetServiceConfigSingleRequest>();
        request->set_key("SYS_VERSION");
        if (!m_login) return GameEvents::NetWorkEvents::SendMsg(request);
        SendStep(Answer::ACCOUNT, request);  // The overlay stays for the whole login.
    }
    void OnVersion(ReplyPtr<SCGetServiceConfigSingleResponse> reply) {
        auto major = ParseInteger(reply->value().substr(0, reply->value().find('.')));
        if (!major) {
            DebugUtil::LogError("login: the server's version is \"", reply->value(), "\"");
            return FailLogin("login.closed");
        }
        m_isChecked = *major == 1;
        if (m_isChecked) return std::exchange(m_login, {})();
        UpdateTool::OpenAppStore();
        FailLogin("login.other_version", reply->value());
    }
    void FailLogin(const std::string& text, const std::string& param = "") {
        m_login = {};
        LoginUtil::EndLogin();
        auto whyMissing = GameHooks::OwnServer::WhyMissing();
        PopUpManager::OpenNormalOnePop(whyMissing.empty() ? text : whyMissing, param);
    }

    void StartLogin(const SafeAction<>& login) {
        if (LoginProcess::Instance().Awaited() != Answer::NONE) return;
        LoginProcess::Instance().Await(Answer::ACCOUNT);
        CommonHelper::ShowLoading(true);
        EngineCoreEvents::AudioEvents::PlayEffectAudio(EngineCommonAudioKey::Button_Click_Common, {});
        LogEvent(UBSEventKeyName::Login_LOGO);
        if (m_isChecked) return login();
        m_login = login;
        if (!m_confirmation) CheckServer();
    }
    void OnRequestEnded(int, NetworkStatus status) {
        if (status != NetworkStatus::TIMEOUT) return;
        m_login = {};
        LoginProcess::Instance().End();  // The offline dialog hides the overlay.
    }

    void Play() {
        // The callback can run after the window has been destroyed.
        auto go = [self = Weak<GuestLoginUILogic>(this)] {
            if (self) self->Login();
        };
        if (SocialService::Get().IsInitialised())
            go();
        else
            SocialService::Get().Init(go, [](bool) {});
    }
    void Login() {
        auto identity = PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_THIRD);
        if (!identity) identity = PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_GUEST);
        if (!SocialService::Get().IsInitialised())
            LoginUtil::EndLogin();
        else if (identity)
            LoginUtil::RequestCheckToken(*identity);
        else if (Secrets::AreUnreadable())
            OfferNewAccount("login.unreadable_badge", Folders::Data().Path());
        else
            LoginUtil::RequestRegisterGuest();
    }
    void OnLoginButtonClick() { StartLogin(Bind<&GuestLoginUILogic::Play>(this)); }
    void OnFaceBookButtonClick() { StartLogin(Bind<&LoginUtil::OnFaceBookStart>()); }
    void OpenSettings() {
        m_gameSettingPanelComponent->m_isPlayerInfo = false;
        m_gameSettingPanelComponent->SetVisible(true);
    }

    // Steps of the login. Replies other than the awaited one belong to other requests or are duplicates.
    using Answer = LoginProcess::Answer;
    template <class Request>
    void SendStep(Answer next, const std::shared_ptr<Request>& request) {
        LoginProcess::Instance().Await(next);
        SendAsyncMsg(request);
    }

    void OnRegistered(ReplyPtr<SCRegGuestResponse> reply) {
        if (LoginProcess::Instance().Awaited() != Answer::ACCOUNT) return;
        if (MsgStatusCodeUtil::OnError(*reply)) return LoginUtil::EndLogin();
        if (auto identity = LoginUtil::RecordGuestIdytifier(reply->guest_identify()))
            LoginUtil::RequestCheckToken(*identity);
    }
    void OnChecked(ReplyPtr<SCIdentifyCheckRepsonse> reply) {
        if (LoginProcess::Instance().Awaited() != Answer::ACCOUNT) return;
        if (reply->status().code() == MsgStatusCodeUtil::NO_USER)
            return OfferNewAccount("login.unknown_badge");
        if (MsgStatusCodeUtil::OnError(*reply)) return LoginUtil::EndLogin();
        LoginUtil::RecordToken(reply->accesstoken());
        SendStep(Answer::PLAYER, std::make_shared<CSPlayerInfoRequest>());
    }
    // Offers a new account if the server doesn't know the stored identity, or if it can't be read. The stored
    // identity is kept until the new account exists.
    void OfferNewAccount(const std::string& why, const std::string& param = "") {
        LoginUtil::EndLogin();
        PopUpManager::OpenPopUp(
            {.isOneBtn = false,
             .content = why,
             .content_param0 = param,
             .OneButtonText = "shop_no",
             .twoStr = "login.new_badge",
             .twoAction = Bind(this, [this] { StartLogin(Bind<&LoginUtil::RequestRegisterGuest>()); })});
    }
    void OnPlayerInfo(ReplyPtr<SCPlayerInfoResponse> reply) {
        if (LoginProcess::Instance().Awaited() != Answer::PLAYER) return;
        GameHooks::Officers::ClearDispatch();
        GameEvents::UI_Guid_Event::OnClearGuid();
        GlobalInfo::MY_PLAYER_ID = reply->playerid();
        DebugUtil::Log("PlayerId:", reply->playerid());
        auto player = Platform::Make<PlayerInfo>(reply->playerid());
        player->Apply(*reply);
        PlayerInfoManager::Instance().AddPlayerInfo(player);
        VitManager::Instance().SetLastAddVitTime(reply->millisrecoveronevit(), reply->lastaddvittime());
        DebugUtil::Log("个人信息下载完成");
        SendStep(Answer::GUIDE, std::make_shared<CSPlayerGuildRequest>());
    }
    void OnGuide(ReplyPtr<SCPlayerGuildResponse> reply) {
        if (LoginProcess::Instance().Awaited() != Answer::GUIDE) return;
        auto progress = reply->guild().empty() ? 0 : ParseInteger(reply->guild());
        if (!progress || *progress != static_cast<int32_t>(*progress)) {
            // With 0 instead, the tutorial would start again and overwrite the player's progress.
            DebugUtil::LogError("login: the guide's progress is \"", reply->guild(), "\"");
            return FailLogin("login.closed");
        }
        GuidNewManager::Instance().SyncProgress(static_cast<int32_t>(*progress));
        SendStep(Answer::BAG, std::make_shared<CSPlayerPropRequest>());
    }
    void OnProps(ReplyPtr<SCPlayerPropResponse>) {
        if (LoginProcess::Instance().Awaited() != Answer::BAG) return;
        DebugUtil::Log("背包信息下载完成");
        auto request = std::make_shared<CSNoticeListRequest>();
        request->set_type(2);
        SendStep(Answer::NOTICES, request);
    }
    void OnNotices(ReplyPtr<SCNoticeListResponse> reply) {
        if (LoginProcess::Instance().Awaited() != Answer::NOTICES) return;
        std::vector<LocalDataManager::Notice> notices;
        for (auto& notice : reply->notices()) notices.push_back({notice.updatetime(), notice.levellimit()});
        LocalDataManager::Instance().HasNewNotic(notices);
        LoginUtil::EndLogin();
        CloseFrame();
        GameRoot::Instance()->GameFSM().GotoState(ClientFSM::NORMAL);
    }

    void OnFBLogin(ReplyPtr<SCFBLoginResponse> reply) {
        if (!MsgStatusCodeUtil::OnError(*reply)) return LoginUtil::UseThirdAccount(reply->identify());
        TokenError(reply->status().code());
        LoginUtil::EndLogin();
    }
    void OnFBBind(ReplyPtr<SCFBBindResponse> reply) {
        if (!reply->has_status()) return LoginUtil::UseThirdAccount(reply->identify());
        if (MsgStatusCodeUtil::OnError(*reply))
            TokenError(reply->status().code());
        else
            DebugUtil::LogError("bind facebook error code = ", reply->status().code());
        LoginUtil::EndLogin();
    }
    void TokenError(int32_t code) {
        using namespace MsgStatusCodeUtil;
        if (code == FS_ACCESSTOKEN_ERROR || code == FS_ACCESSTOKEN_TIMEOUT) {
            ShowButtons(ENUM_BTN_TYPE::E_ALL);
            CommonHelper::FBLogout();
        } else if (code == USER_BIND || code == EXISTED_USER) {
            LoginUtil::RemoveGuestIdytifier();
        }
    }

    Weak<GameButton> m_login_btn = Make<GameButton>("btn_play"), m_twitter_btn = Make<GameButton>("btn_1"),
                     m_fackbook_btn = Make<GameButton>("btn_2"), m_apple_btn = Make<GameButton>("btn_3"),
                     m_btnGameSetting = Make<GameButton>("btn_set");
    Weak<GameSettingUIComponent> m_gameSettingPanelComponent = Make<GameSettingUIComponent>("Panel_set");

    std::shared_ptr<Transfer> m_confirmation;
    bool m_isChecked = false;  // whether the server has a compatible version
    SafeAction<> m_login;      // login that starts after that check
};
REGISTER_WINDOW(GuestLoginUILogic, "UI_login_1.prefab")

}  // namespace
}  // namespace QuarinGame
