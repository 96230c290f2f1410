#include "game/meta/signin/SignInManager.h"

#include <optional>

#include "client/GameHooks.h"
#include "client/player/GuidNewManager.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/services/LocalizeModule.h"
#include "client/session/LoginUtil.h"
#include "config/tables/PropTables.h"
#include "config/tables/ShopTables.h"
#include "engine/kernel/AudioModule.h"
#include "engine/kernel/TimeModule.h"
#include "events/AudioEvents.h"
#include "events/ResourceEvent.h"
#include "events/UIEvent.h"
#include "events/game/ActivityEvents.h"
#include "events/game/NetWorkEvents.h"
#include "game/common/GiftResult.h"
#include "game/guide/GuidTools.h"
#include "net/Replies.h"
#include "ui/windows/BasicWidgets.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/GameUIEffect.h"
#include "ui/windows/UIDefine.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;
using GameEvents::NetWorkEvents::SendMsg;
using GameEvents::UIEvents::UI_SignIn_Event::OnSignIn;
using Platform::Bind;

// "Sign-in" and "check-in" mean that the player claims the reward of the day, in a window with a calendar of
// seven days. They have nothing to do with the login.

// Values of SCPlayerCheckInInfoResp::status: today's reward can be claimed, or was claimed already.
constexpr int32_t unclaimed = 0, claimed = 1;

void SignInManager::OfferReward() {
    Instance().m_checkInInfo = nullptr;  // cancels an earlier Show() that still waits, since its data are old
    // The tutorial must have introduced all tabs of the main screen.
    if (!GuidNewManager::Instance().GetProgressByIndex(Lesson::AllTabs)) return;
    Replies::Listen<&SignInManager::OnResponse>(&Instance());
    SendMsg(std::make_shared<CSPlayerCheckInInfoReq>());
}
void SignInManager::OnResponse(const std::shared_ptr<const SCPlayerCheckInInfoResp>& reply) {
    Replies::StopListening<&SignInManager::OnResponse>(this);
    m_checkInInfo = reply;
    if (reply->status() == claimed) return;
    // This window opens by itself. So if its files can't be loaded, the player needn't see an error.
    ResourceEvent::PreloadAssetEvent(UIDefine::UI_SIGNIN, Bind(this, [this](bool isLoaded) {
                                         if (isLoaded) Show();
                                     }));
}
// Waits until no other window covers the main screen, such as the one for a new level. Then opens the window.
void SignInManager::Show() {
    if (LoginUtil::IsReturningToLogin() || !m_checkInInfo ||
        FrameMgr::Instance().IsOpenOrLoading(UIDefine::UI_SIGNIN))
        return;
    constexpr float retryDelay = 0.5f;  // in seconds
    if (!GuidTools::IsMainScreenFree())
        TimeModule::Instance().SetTimeout(Bind<&SignInManager::Show>(this), retryDelay);
    else
        UIEvent::ShowUIEventWithParam({.UIName = UIDefine::UI_SIGNIN, .Param = m_checkInInfo});
}

// If one of these requests was lost with the connection, the server is asked again after the reconnect.
static const AtStart subscribe([] {
    GameEvents::NetWorkEvents::OnReconnected += Bind([](const std::set<int32_t>& lostRequests) {
        if (Replies::HasAny<CSPlayerCheckInInfoReq, CSPlayerCheckInReq>(lostRequests))
            SignInManager::OfferReward();
    });
});

namespace {

using SignInItemTable = ItemCount;  // the reward of a day: a prop's id, and how many of it
constexpr int32_t MaxSize = 7;      // days in the calendar

// The data of the sign-in window, which creates this object in OnShow() and calls OnDispose() in OnHide().
// Raises OnSignIn when the data have arrived.
class SignInSystem final : public Platform::Object, public Hideable {
public:
    SignInSystem() {
        Replies::ListenWhileShown<&SignInSystem::InitSignSystem>(this);
        Replies::ListenWhileShown<&SignInSystem::OnClaimed>(this);
    }
    void OnDispose() { RunHideActions(); }  // stops listening

    // Requests the calendar. InitSignSystem() receives it.
    void GetSignInData() const { SendMsg(std::make_shared<CSPlayerCheckInInfoReq>()); }
    void InitSignSystem(const std::shared_ptr<const SCPlayerCheckInInfoResp>& data) {
        m_data = data;
        OnSignIn();
    }

    int32_t Day() const { return m_data->day(); }  // today's place in the calendar, from 1
    bool CanClaim() const { return m_data && m_data->status() == unclaimed; }
    bool IsClaimed() const { return m_data && m_data->status() == claimed; }
    const ConfCheckIn* Calendar() const { return m_data ? ConfCheckIn::Get(m_data->id()) : nullptr; }
    std::optional<SignInItemTable> GetCurrentReward() const {
        auto* row = Calendar();
        if (!row || Day() < 1 || Day() > MaxSize) return {};
        return row->Days()[Day() - 1];
    }

private:
    void OnClaimed(const std::shared_ptr<const SCPlayerCheckInResp>& reply) {
        auto reward = GetCurrentReward();
        constexpr int32_t granted = 1;
        if (reply->result() == granted && reward) AddToBagAndShow({{reward->id, reward->count}});
        UIEvent::HideUIEvent(UIDefine::UI_SIGNIN);
    }

    std::shared_ptr<const SCPlayerCheckInInfoResp> m_data;
};

// A day of the calendar, with its reward. The tag shows which day it is, such as "Day 1".
class SignInItem final : public GameUIComponent {
public:
    void SetData(const SignInItemTable& reward, bool isClaimed) {
        auto* prop = ConfProp::Get(reward.id);
        m_Icon_Img->SetSprite(prop ? prop->icon : "");
        m_Number_Lab->SetText("x" + std::to_string(reward.count));
        m_Choose_Img->SetVisible(isClaimed);
        m_mask_Img->SetVisible(isClaimed);
        SetAlpha(isClaimed ? 0.7f : 1.0f);
    }

private:
    void SetAlpha(float alpha) {
        auto fade = [alpha](auto& part) {
            auto colour = part->Color();
            colour.a = alpha;
            part->SetColor(colour);
        };
        fade(m_Icon_Img);
        fade(m_Tag_Img);
        fade(m_Tag_Lab);
        fade(m_Number_Lab);
    }

    Weak<GameImage> m_Icon_Img = Make<GameImage>("Image_icon"),
                    m_Choose_Img = Make<GameImage>("Image_received"), m_mask_Img = Make<GameImage>("Image"),
                    m_Tag_Img = Make<GameImage>("Image_lable");
    Weak<GameLabel> m_Number_Lab = Make<GameLabel>("Text_number"),
                    m_Tag_Lab = Make<GameLabel>("Image_lable:Text");
};

// The sign-in window.
class SignInUILogic final : public UILogicBase {
    void OnInit() override {
        for (int day = 1; day <= MaxSize; ++day)
            m_Items.push_back(Make<SignInItem>("Image_" + std::to_string(day)));
        m_BtnGet->ClickSound = "";  // OnReceive() plays the sound
        m_BtnGet->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) { OnReceive(); }));
    }
    void OnShow(const Value& param) override {
        WhileShown(OnSignIn, Bind<&SignInUILogic::SetData>(this));
        m_mainEffect->SetEffectPrefabName("UI_meirilingqu_03.prefab");
        m_SignInSystem = Platform::Make<SignInSystem>();
        if (auto data = param.Shared<SCPlayerCheckInInfoResp>())
            m_SignInSystem->InitSignSystem(data);
        else
            m_SignInSystem->GetSignInData();
    }
    void OnHide() override { m_SignInSystem->OnDispose(); }

    void SetData() {
        int32_t today = m_SignInSystem->Day();
        bool canClaim = m_SignInSystem->CanClaim(), isInCalendar = today >= 1 && today <= MaxSize;
        m_UIEffect->SetVisible(canClaim && isInCalendar);
        if (canClaim && isInCalendar) {  // mark today's reward
            auto marker = m_UIEffect->gameObject();
            marker->SetParent(m_Items[today - 1]->gameObject().Get());
            marker->SetSiblingIndex(0);
            m_UIEffect->SetX(0);
            m_UIEffect->SetY(0);
            m_UIEffect->SetEffectPrefabName(today < MaxSize ? "UI_meirilingqu_01.prefab"
                                                            : "UI_meirilingqu_02.prefab");
        }
        m_BtnGet->SetText(LocalizeModule::GetString(canClaim ? "signin.receive" : "signin.close"));
        auto* calendar = m_SignInSystem->Calendar();
        bool isTodayClaimed = m_SignInSystem->IsClaimed();
        for (int day = 1; day <= MaxSize; ++day) {
            auto& item = m_Items[day - 1];
            item->SetVisible(calendar != nullptr);
            if (calendar)
                item->SetData(calendar->Days()[day - 1], day < today || (day == today && isTodayClaimed));
        }
    }

    // The button claims the reward. If there is nothing to claim, it closes the window.
    void OnReceive() {
        if (!m_SignInSystem->CanClaim()) {
            AudioEvents::PlayEffectAudio(EngineCommonAudioKey::Close_Window, {});
            return CloseFrame();
        }
        AudioEvents::PlayEffectAudio(GameCustomAudioKey::qiandao_open, {});
        SendMsg(std::make_shared<CSPlayerCheckInReq>());
    }

    Platform::Ref<SignInSystem> m_SignInSystem;
    std::vector<Weak<SignInItem>> m_Items;
    Weak<GameButton> m_BtnGet = Make<GameButton>("btn_buy");
    // m_UIEffect marks the day whose reward can be claimed; m_mainEffect decorates the window.
    Weak<GameUIEffect> m_UIEffect = Make<GameUIEffect>("UI_meirilingqu"),
                       m_mainEffect = Make<GameUIEffect>("RawImage:UI_meirilingqu_03");
};
REGISTER_WINDOW(SignInUILogic, "UI_dailyattendance.prefab")

}  // namespace
}  // namespace QuarinGame
