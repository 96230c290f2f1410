#include <set>

#include "client/services/Analytics.h"
#include "client/services/AskToRetryReward.h"
#include "client/services/BaseGameView.h"
#include "client/services/CommonHelper.h"
#include "client/services/LocalizeModule.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "config/tables/CityTables.h"
#include "config/tables/OfficerTables.h"
#include "engine/kernel/TimeModule.h"
#include "events/UIEvent.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/PauseEvents.h"
#include "game/common/TimedGames.h"
#include "game/sidegames/eventgame/EventGameManager.h"
#include "game/sidegames/eventgame/EventGameScoreBar.h"
#include "net/Replies.h"
#include "ui/windows/GameUIEffect.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;
using namespace GameEvents;
using Platform::Bind;

namespace {

constexpr float C_TWEEN_TIME = 2.5f;  // how long the scores take to count up or down, in seconds

// Shows the score of one phase of an incident ("event" in names). Its button opens the next phase. After the
// last one, it requests the reward, and the reply opens the result window.
class EventGameScoreUILogic final : public BaseGameViewLogic<EventGameScoreUILogic> {
public:
    void NextPhaseOnClicked() {
        if (m_is_game_end) return;  // The reward was requested less than 10 s ago.
        if (EventGameUIAssist::GoToNextPhase())
            CloseFrame();
        else
            RequestReward();
    }

private:
    void OnInit() override;
    void OnShow(const Value& param) override {
        WhileShown(UIEvents::UI_Pause_Event::OnQuit, Bind<&EventGameScoreUILogic::OnQuit>(this));
        Replies::ListenWhileShown<&EventGameScoreUILogic::OnScResponse>(this);
        // After a reconnect, repeats a lost request for the reward, or else enables the button at once. Both
        // are safe: the server gives the reward only once, but replies to each request.
        WhileShown(NetWorkEvents::OnReconnected, Bind(this, [this](const std::set<int32_t>& lostRequests) {
                       if (Replies::HasAny<CSEventRewardRequest>(lostRequests))
                           RequestReward();
                       else
                           AllowNextRequest();
                   }));
        m_is_game_end = false;
        AtHide([this] {
            TimeModule::Instance().RemoveTimeaction(Bind<&EventGameScoreUILogic::AllowNextRequest>(this));
        });
        BaseGameViewLogic::OnShow(param);
    }

    void OnQuit() {
        bool hasNextPhase = EventGameManager::Instance().FetchCurPhaseID() != 0;
        if (hasNextPhase) return CloseFrame();
        NextPhaseOnClicked();  // After the last phase, the player gets the reward even if they quit.
    }
    void RequestReward() {
        m_is_game_end = true;
        TimeModule::Instance().SetTimeout(Bind<&EventGameScoreUILogic::AllowNextRequest>(this),
                                          /*seconds=*/10);
        // Sends a request with this field.
        OnScRequest(&CSEventRewardRequest::set_eventid, EventGameManager::Instance().Event_id);
    }
    void AllowNextRequest() { m_is_game_end = false; }

    void OnScResponse(const std::shared_ptr<const SCEventRewardResponse>& reply) {
        // The player loses the incident if the server rejects the request, or if they give up the reward.
        SafeAction<> showLoss = Bind(this, [reply] {
            auto loss = std::make_shared<SCEventRewardResponse>(*reply);
            loss->set_valuation(0);
            loss->clear_rewards();
            ShowResult(loss);
        });
        if (AskToRetryReward(reply->responsestatus().code(),
                             Bind<&EventGameScoreUILogic::RequestReward>(this), /*giveUp=*/showLoss))
            return;  // The server couldn't save the reward, and the player is being asked whether to retry.
        if (MsgStatusCodeUtil::OnError(*reply)) return showLoss();
        ShowResult(reply);
        LogEvent(UBSEventKeyName::event_finish, {},
                 UBSParams{{UBSParamKeyName::ContentID, EventGameManager::Instance().Event_id},
                           {UBSParamKeyName::Success, reply->valuation()}});
    }
    static void ShowResult(const std::shared_ptr<const SCEventRewardResponse>& reply) {
        // The valuation of an incident is 1 if it was won, 2 if it was won with the full score.
        bool isWon = reply->valuation() == 1 || reply->valuation() == 2;
        auto* event = ConfEvent::Get(EventGameManager::Instance().Event_id);
        auto conclusion = !event ? "" : isWon ? event->conclusion : event->conclusionFail;
        UIEvent::ShowUIEventWithParam(
            {.UIName = UIDefine::UI_WIN,
             .Param = std::make_shared<WinFailData>(ENUM_SEARCH_MODE::E_EVENTGAME, reply, conclusion)});
    }

    bool m_is_game_end = false;  // true for 10 s after a request for the reward, while taps are ignored
};

// Shows the scores of the phase and of the incident so far, and what the officer reports.
class EventGameScoreUIView final : public BaseGameView<EventGameScoreUILogic> {
public:
    using BaseGameView::BaseGameView;

private:
    void PreLoadView() override {
        m_score_p_effect->SetEffectPrefabName("UI_fenshutiao.prefab");
        m_btnPause->AddClickCallBack(Bind(&EventGameUIAssist::OnBtnGamePauseClick));
        m_ok_btn->AddClickCallBack(
            Bind(this, [this](const Weak<SceneObject>&) { CurViewLogic()->NextPhaseOnClicked(); }));
    }
    void ShowView(const Value& param) override {
        auto& game = EventGameManager::Instance();
        m_score_bar->Animate(game.LastScore, game.Score, C_TWEEN_TIME);
        game.LastScore = game.Score;
        m_score_p_effect->SetVisible(false);
        constexpr float effectDelay = 0.25f;
        TimeModule::Instance().SetTimeout(Bind<&EventGameScoreUIView::ShowEffectOnBar>(this), effectDelay);

        auto numbers = param.Integers();  // phase id, score of the phase, 1 if it was perfect or else 0
        if (numbers.size() != 3) return;
        bool isPerfect = numbers[2] != 0;
        CountPhaseScoreDown(numbers[1]);
        m_valuation_text->SetText(LocalizeModule::GetString(isPerfect ? "ui.UI_event_ingame_2.perfect"
                                                                      : "ui.UI_event_ingame_2.normal"));
        const Platform::Colour teal{0.16f, 0.38f, 0.36f, 1}, brass{0.66f, 0.42f, 0.07f, 1};
        for (auto& label : {m_valuation_text, m_phase_add_score_num})
            label->SetColor(isPerfect ? teal : brass);
        m_valuation_effect->SetEffectPrefabName(isPerfect ? "UI_shijian_wanmei.prefab"
                                                          : "UI_shijian_zhengchang.prefab");
        m_valuation_effect->SetVisible(true);
        int64_t officerId = game.Will_del_officer_id;  // the officer who was sent to this phase
        auto texts = EventGameUIAssist::GetFeedBackAndDialogue(officerId, numbers[0], isPerfect);
        m_feedback_text->SetText(texts.feedback);
        m_dialogue_text->SetText(texts.dialogue);
        if (auto* officer = ConfOfficer::Get(officerId))
            m_police_tex->SetTextureName(officer->hollowPortrait);
    }
    void HideView() override {
        TimeModule::Instance().RemoveTimeaction(Bind<&EventGameScoreUIView::ShowEffectOnBar>(this));
        m_score_p_effect->SetVisible(false);
    }

    // Counts the phase's score down to 0, while the bar above counts the total up.
    void CountPhaseScoreDown(int64_t score) {
        m_phase_add_score_num->SetText(score);
        constexpr float startDelay = 0.1f;
        auto count = KXGUI::TweenText::Begin(m_phase_add_score_num->gameObject(), C_TWEEN_TIME, startDelay,
                                             static_cast<float>(score), 0);
        count->SetOnFinished(Bind(this, [this] { m_phase_add_score_num->SetText(""); }));
    }
    // Shows a particle effect at the end of the bar while the bar grows.
    void ShowEffectOnBar() {
        CommonHelper::UpdateEffectPosByProgressbar(m_score_bar->Bar(), m_score_p_effect, /*interval=*/0.01f,
                                                   C_TWEEN_TIME);
    }

    Weak<GameButton> m_btnPause = MakeView<GameButton>("Button_pause"),
                     m_ok_btn = MakeView<GameButton>("btnSale");
    Weak<EventGameScoreBar> m_score_bar = MakeView<EventGameScoreBar>("Panel_top");
    Weak<GameUIEffect> m_score_p_effect = MakeView<GameUIEffect>("Panel_top:Slider:UI_fenshutiao"),
                       m_valuation_effect = MakeView<GameUIEffect>("Image:UI_shijian");
    Weak<GameLabel> m_phase_add_score_num = MakeView<GameLabel>("Image:Text"),
                    m_valuation_text = MakeView<GameLabel>("Image:Text (1)"),
                    m_feedback_text = MakeView<GameLabel>("Text"),
                    m_dialogue_text = MakeView<GameLabel>("Image_Dig:Text (1)");
    Weak<GameTexture> m_police_tex = MakeView<GameTexture>("RawImage");
};
void EventGameScoreUILogic::OnInit() { SetView(Platform::Make<EventGameScoreUIView>(*this)); }
// The last argument creates a sample parameter, for the test that opens every window.
REGISTER_WINDOW(EventGameScoreUILogic, "UI_event_ingame_2.prefab", [] {
    auto& game = EventGameManager::Instance();
    game.Event_id = 1;
    game.Will_del_officer_id = 1;
    game.LastScore = 60;
    game.Score = 160;
    return Value(std::vector<int64_t>{/*phase id*/ 1, /*score*/ 100, /*is perfect*/ 1});
})

}  // namespace
}  // namespace QuarinGame
