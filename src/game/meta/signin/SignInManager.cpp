#include "game/meta/signin/SignInManager.h"

#include "client/Above.h"
#include "client/player/GuidNewManager.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/services/LocalizeModule.h"
#include "client/session/LoginUtil.h"
#include "config/tables/PropTables.h"
#include "config/tables/ShopTables.h"
#include "engine/kernel/AudioModule.h"
#include "engine/kernel/TimeModule.h"
#include "events/AudioEvents.h"
#include "events/UIEvent.h"
#include "events/game/ActivityEvents.h"
#include "events/game/NetWorkEvents.h"
#include "game/common/GiftResult.h"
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

namespace {

constexpr int32_t taken = 1;  // today's reward

class Question final : public Platform::Object {
public:
    void OnResponse(const std::shared_ptr<const SCPlayerCheckInInfoResp>& reply) {
        Replies::Ignore<&Question::OnResponse>(this);
        m_today = reply;
        if (reply->status() != taken) Show();
    }

private:
    void Show() {
        if (LoginUtil::IsLeaving()) return;
        constexpr float patience = 0.5f;  // seconds; a new level is celebrated first
        if (FrameMgr::Instance().IsOpen(UIDefine::UI_LEVEL_UP))
            TimeModule::Instance().SetTimeout(Bind<&Question::Show>(this), patience);
        else
            UIEvent::ShowUIEventWithParam({.UIName = UIDefine::UI_SIGNIN, .Param = m_today});
    }

    std::shared_ptr<const SCPlayerCheckInInfoResp> m_today;
};

}  // namespace

void SignInManager::Check() {
    if (!GuidNewManager::Instance().GetProgressByIndex(Lesson::AllTabs)) return;
    static auto question = Platform::Make<Question>();
    Replies::Listen<&Question::OnResponse>(question.Get());
    SendMsg(std::make_shared<CSPlayerCheckInInfoReq>());
}

static const AtStart serve([] {
    GameEvents::NetWorkEvents::OnReconnected += Bind(nullptr, [](const std::set<int32_t>& lost) {
        if (Replies::HasAny<CSPlayerCheckInInfoReq, CSPlayerCheckInReq>(lost)) SignInManager::Check();
    });
});

namespace {

using SignInItemTable = ItemCount;

class SignInItem final : public GameUIComponent {
public:
    void SetData(const SignInItemTable& reward, bool isTaken) {
        auto* prop = ConfProp::Get(reward.id);
        m_icon->SetSprite(prop ? prop->icon : "EmptySprite");
        m_number->SetText("x" + std::to_string(reward.count));
        m_received->SetVisible(isTaken);
        m_veil->SetVisible(isTaken);
        float alpha = isTaken ? 0.7f : 1.0f;
        auto fade = [alpha](auto& part) {
            auto colour = part->Color();
            colour.a = alpha;
            part->SetColor(colour);
        };
        fade(m_icon);
        fade(m_tag);
        fade(m_tagText);
        fade(m_number);
    }

private:
    Weak<GameImage> m_icon = Make<GameImage>("Image_icon"), m_received = Make<GameImage>("Image_received"),
                    m_veil = Make<GameImage>("Image"), m_tag = Make<GameImage>("Image_lable");
    Weak<GameLabel> m_number = Make<GameLabel>("Text_number"),
                    m_tagText = Make<GameLabel>("Image_lable:Text");
};

// Seven days, and something for each of them.
class SignInUILogic final : public UILogicBase {
    void OnInit() override {
        for (int day = 1; day <= 7; ++day)
            m_items.push_back(Make<SignInItem>("Image_" + std::to_string(day)));
        m_button->ClickSound = "";
        m_button->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) { OnReceive(); }));
    }
    void OnShow(const Value& param) override {
        WhileShown(OnSignIn, Bind<&SignInUILogic::SetData>(this));
        Replies::Listen<&SignInUILogic::Take>(this);
        Replies::Listen<&SignInUILogic::OnClaimed>(this);
        m_mainEffect->SetEffectPrefabName("UI_meirilingqu_03.prefab");
        if (auto data = param.Shared<SCPlayerCheckInInfoResp>())
            Take(data);
        else
            SendMsg(std::make_shared<CSPlayerCheckInInfoReq>());
    }
    void OnHide() override {
        Replies::Ignore<&SignInUILogic::Take>(this);
        Replies::Ignore<&SignInUILogic::OnClaimed>(this);
    }

    void Take(const std::shared_ptr<const SCPlayerCheckInInfoResp>& data) {
        m_data = data;
        OnSignIn();
    }
    void SetData() {
        auto& data = m_data;
        bool isOpen = data->status() == 0, isKnown = data->day() >= 1 && data->day() <= 7;
        m_marker->SetVisible(isOpen && isKnown);
        if (isOpen && isKnown) {
            auto marker = m_marker->gameObject();
            marker->SetParent(m_items[data->day() - 1]->gameObject().Get());
            marker->SetSiblingIndex(0);
            m_marker->SetX(0);
            m_marker->SetY(0);
            m_marker->SetEffectPrefabName(data->day() < 7 ? "UI_meirilingqu_01.prefab"
                                                          : "UI_meirilingqu_02.prefab");
        }
        m_button->SetText(LocalizeModule::GetString(isOpen ? "signin.receive" : "signin.close"));
        auto* row = ConfCheckIn::Get(data->id());
        for (int i = 0; i < 7; ++i) {
            m_items[i]->SetVisible(row != nullptr);
            if (row)
                m_items[i]->SetData(row->Days()[i], i + 1 < data->day() || (i + 1 == data->day() && !isOpen));
        }
    }

    void OnReceive() {
        if (!m_data || m_data->status() != 0) {
            AudioEvents::PlayEffectAudio(EngineCommonAudioKey::Close_Window, {});
            return CloseFrame();
        }
        AudioEvents::PlayEffectAudio(GameCustomAudioKey::qiandao_open, {});
        SendMsg(std::make_shared<CSPlayerCheckInReq>());
    }

    void OnClaimed(const std::shared_ptr<const SCPlayerCheckInResp>& reply) {
        auto* row = m_data ? ConfCheckIn::Get(m_data->id()) : nullptr;
        if (reply->result() == 1 && row && m_data->day() >= 1 && m_data->day() <= 7) {
            auto [prop, count] = row->Days()[m_data->day() - 1];
            TakeGifts({{prop, count}});
        }
        CloseFrame();
    }

    std::vector<Weak<SignInItem>> m_items;
    Weak<GameButton> m_button = Make<GameButton>("btn_buy");
    Weak<GameUIEffect> m_marker = Make<GameUIEffect>("UI_meirilingqu"),
                       m_mainEffect = Make<GameUIEffect>("RawImage:UI_meirilingqu_03");
    std::shared_ptr<const SCPlayerCheckInInfoResp> m_data;
};
REGISTER_WINDOW(SignInUILogic, "UI_dailyattendance.prefab")

}  // namespace
}  // namespace QuarinGame
