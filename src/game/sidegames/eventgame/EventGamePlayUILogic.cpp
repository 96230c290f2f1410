#include <algorithm>

#include "client/player/PlayerInfo.h"
#include "client/services/Analytics.h"
#include "client/services/BaseGameView.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/services/LocalizeModule.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/session/GlobalInfo.h"
#include "config/tables/CityTables.h"
#include "config/tables/OfficerTables.h"
#include "engine/kernel/AudioModule.h"
#include "events/AudioEvents.h"
#include "events/UIEvent.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/PauseEvents.h"
#include "events/game/PlayerEvents.h"
#include "game/common/ListItems.h"
#include "game/common/PoliceUILogicAssist.h"
#include "game/sidegames/eventgame/EventGameManager.h"
#include "game/sidegames/eventgame/EventGameScoreBar.h"
#include "net/Replies.h"
#include "platform/Log.h"
#include "ui/windows/GameUIContainer.h"
#include "ui/windows/GameUIEffect.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;
using namespace GameEvents;
using Platform::Bind;
using PoliceUILogicAssist::KeyWord;

namespace {

const Platform::Colour MATCH_WORD_COLOR{40 / 255.0f, 178 / 255.0f, 1, 1}, plainColour{1, 1, 1, 1};

// A trait ("key word") that the current phase of an incident ("event") asks for. It is highlighted if it is
// one of the chosen officer's traits ("features"): such an officer gets a higher score.
class KeyWordSlot final : public GameUIComponent {
public:
    void Refresh(const KeyWord& word) {
        m_id = word.id;
        m_label->SetText(word.word);
    }
    void HighlightIfIn(const std::vector<int32_t>& traits) {
        bool isHighlighted = std::find(traits.begin(), traits.end(), m_id) != traits.end();
        m_toggle->SetChecked(isHighlighted);
        m_label->SetColor(isHighlighted ? MATCH_WORD_COLOR : plainColour);
        m_effect->SetVisible(isHighlighted);
    }

private:
    void OnInit() override { m_effect->SetEffectPrefabName("UI_dengpao.prefab"); }

    int32_t m_id = 0;
    Weak<GameCheckBox> m_toggle = Make<GameCheckBox>(gameObject());
    Weak<GameLabel> m_label = Make<GameLabel>("Label");
    Weak<GameUIEffect> m_effect = Make<GameUIEffect>("Background:UI_dengpao");
};

// Sends the chosen officer to the current phase, then opens the score window.
class EventGamePlayUILogic final : public BaseGameViewLogic<EventGamePlayUILogic> {
public:
    void DispathPolice(int64_t officer_id) {  // a key of ConfOfficer
        auto& game = EventGameManager::Instance();
        auto player = GlobalInfo::MY_PLAYER_INFO();
        auto officer = player ? player->GetOfficerInfo(officer_id) : nullptr;
        // "Incident: the selected officer doesn't exist"
        if (!officer) return DebugUtil::LogError("事件玩法，选择的警员不存在");
        // "Sending an incident's phase: there are no phases left"
        if (!game.FetchCurPhaseID()) return DebugUtil::LogError("发送事件阶段结果， 阶段到了结尾");
        game.Will_del_officer_id = officer_id;  // After the phase, this officer can't be sent again.
        auto request = std::make_shared<CSEventPhaseFeedbackRequest>();
        request->set_eventid(game.Event_id);
        request->set_phaseid(game.FetchCurPhaseID());
        request->set_playerofficerid(officer->playerofficerid());  // the server's id of the officer
        OnScRequest(request);
    }

private:
    void OnInit() override;
    void OnShow(const Value& param) override {
        WhileShown(UIEvents::UI_Pause_Event::OnQuit, Bind<&EventGamePlayUILogic::CloseFrame>(this));
        Replies::ListenWhileShown<&EventGamePlayUILogic::OnScResponse>(this);
        // After a reconnect, repeats a lost request with the same officer: if the server has already executed
        // it, it replies to an exact repetition, but rejects another officer.
        WhileShown(NetWorkEvents::OnReconnected, Bind(this, [this](const std::set<int32_t>& lostRequests) {
                       if (Replies::HasAny<CSEventPhaseFeedbackRequest>(lostRequests))
                           DispathPolice(EventGameManager::Instance().Will_del_officer_id);
                   }));
        PlayerEvents::RequestLatestPlayerInfo();
        BaseGameViewLogic::OnShow(param);
    }
    void OnScResponse(const std::shared_ptr<const SCEventPhaseFeedbackResponse>& reply) {
        if (MsgStatusCodeUtil::OnError(reply->result())) return;
        auto& game = EventGameManager::Instance();
        auto finishedPhase = game.PhaseFinished();  // ends the phase and returns its id
        game.Score = reply->score();
        // The valuation of a phase is 1 if it was perfect, or else 0.
        UIEvent::ShowUIEventWithParam(
            {.UIName = UIDefine::UI_EVENT_INGAME_SCORE,
             .Param = std::vector<int64_t>{finishedPhase, reply->phasescore(), reply->valuation()}});
        CloseFrame();
        LogEvent(UBSEventKeyName::event_Phase, {},
                 UBSParams{{UBSParamKeyName::ContentID, finishedPhase},
                           {UBSParamKeyName::OfficerID, game.Will_del_officer_id},
                           {UBSParamKeyName::Success, reply->valuation()}});
    }
};

// Shows the phase, the traits that it asks for, and the officers whom the player can send.
class EventGamePlayUIView final : public BaseGameView<EventGamePlayUILogic> {
public:
    using BaseGameView::BaseGameView;

private:
    void PreLoadView() override {
        for (auto* number : {"", " (1)", " (2)", " (3)", " (4)"})
            m_keyWordSlots.push_back(
                MakeView<KeyWordSlot>(std::string("Panel_left:Panel_keywords:Toggle") + number));
        m_btnPause->AddClickCallBack(Bind(&EventGameUIAssist::OnBtnGamePauseClick));
        m_ok_btn->ClickSound = GameCustomAudioKey::event_choice;
        m_ok_btn->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) {
            auto* officer = OfficerAt(m_cur_choose_index);
            CurViewLogic()->DispathPolice(officer ? officer->id : 0);
        }));
    }
    void ShowView(const Value& param) override {
        auto numbers = param.Integers();  // event id, phase id, score so far
        auto* phase = numbers.size() == 3 ? ConfEventPhase::Get(numbers[1]) : nullptr;
        if (!phase) return;
        m_score_bar->Show(static_cast<int32_t>(numbers[2]));
        m_desc->SetText(LocalizeModule::GetString(phase->descs));
        m_phase_key_words = phase->keyWords;
        auto words = PoliceUILogicAssist::GetKeyWords(phase->keyWords);
        for (size_t i = 0; i < m_keyWordSlots.size(); ++i) {
            m_keyWordSlots[i]->SetVisible(i < words.size());
            if (i < words.size()) m_keyWordSlots[i]->Refresh(words[i]);
        }
        ListOfficers();
        OnPoliceItemClicked(-1);  // chooses no officer
        m_tip_root->SetVisible(false);
    }

    // Null for an invalid index in the grid.
    static const ConfOfficer* OfficerAt(int32_t index) {
        return ConfOfficer::Get(EventGameManager::Instance().GetOfficerIdByIndex(index));
    }

    void ListOfficers() {
        auto clicked = Bind(this, [this](bool, int32_t index) {
            AudioEvents::PlayEffectAudio(EngineCommonAudioKey::table_change, {});
            if (index != m_cur_choose_index) OnPoliceItemClicked(index);
        });
        auto pressed = Bind<&EventGamePlayUIView::OnPoliceItemPressed>(this);
        auto& officerIds = EventGameManager::Instance().GetRetainOfficers();
        int officerCount = static_cast<int>(officerIds.size());
        m_officer_grid->EnsureSize<ButtonIconItem>(officerCount);
        for (int i = 0; i < officerCount; ++i) {
            auto* officer = OfficerAt(i);
            auto cell = m_officer_grid->GetChild<ButtonIconItem>(i);
            cell->gameObject()->SetName(std::to_string(officerIds[i]));  // Tests find the cell by this name.
            cell->Refresh(i, officer ? officer->icon : "", /*info=*/"", /*checked=*/false, clicked, pressed);
            cell->SetVisible(officer != nullptr);
        }
    }

    void OnPoliceItemClicked(int32_t index) {
        m_cur_choose_index = index;
        RefreshSelectedIcon(index);
        auto* officer = OfficerAt(index);
        RefreshKeyWordToggle(officer);
        RefreshPortrait(officer);
        m_ok_btn->SetVisible(officer != nullptr);
    }
    void RefreshSelectedIcon(int32_t index) {  // unchecks the other officers
        for (int i = 0; i < m_officer_grid->ChildCount(); ++i)
            if (i != index) m_officer_grid->GetChild<ButtonIconItem>(i)->UnChecked();
    }
    void RefreshKeyWordToggle(const ConfOfficer* officer) {
        for (auto& slot : m_keyWordSlots)
            slot->HighlightIfIn(officer ? officer->features : std::vector<int32_t>());
    }
    void RefreshPortrait(const ConfOfficer* officer) {
        m_emptyPhoto->SetVisible(!officer);
        m_portrait_tex->SetVisible(officer != nullptr);
        if (officer) m_portrait_tex->SetTextureName(officer->portrait);
    }

    // Called at the start and the end of a long press. Meanwhile, a tool tip shows all traits of the officer.
    void OnPoliceItemPressed(bool show, int32_t index) {
        auto* officer = OfficerAt(index);
        m_tip_root->SetVisible(show && officer);
        if (!show || !officer) return;
        auto words = PoliceUILogicAssist::GetKeyWords(officer->features);
        m_tip_grid->EnsureSize<GameLabel>(static_cast<int>(words.size()));
        for (size_t i = 0; i < words.size(); ++i) {
            auto label = m_tip_grid->GetChild<GameLabel>(static_cast<int>(i));
            bool isWanted = std::find(m_phase_key_words.begin(), m_phase_key_words.end(), words[i].id) !=
                            m_phase_key_words.end();
            label->SetText(words[i].word);
            label->SetColor(isWanted ? MATCH_WORD_COLOR : plainColour);
            label->SetVisible(true);
        }
        m_tip_root->SetPosition(m_officer_grid->GetChild<ButtonIconItem>(index)->Position());
    }

    Weak<GameButton> m_btnPause = MakeView<GameButton>("Button_pause"),
                     m_ok_btn = MakeView<GameButton>("Panel_left:btn_ok");
    Weak<EventGameScoreBar> m_score_bar = MakeView<EventGameScoreBar>("Panel_top");
    std::vector<Weak<KeyWordSlot>> m_keyWordSlots;
    std::vector<int32_t> m_phase_key_words;  // ids of all traits that the phase asks for
    Weak<GameTexture> m_portrait_tex = MakeView<GameTexture>("Panel_left:Image:RawImage");
    Weak<GameImage> m_emptyPhoto = MakeView<GameImage>("Panel_left:Image:photo:nobody");
    Weak<GameLabel> m_desc = MakeView<GameLabel>("Panel_left:Image:Text");
    Weak<GameUIContainer> m_officer_grid = MakeView<GameUIContainer>("Image:Panel:grid"),
                          m_tip_grid = MakeView<GameUIContainer>("Image_keywords:grid");
    Weak<GameImage> m_tip_root = MakeView<GameImage>("Image_keywords");
    int32_t m_cur_choose_index = -1;  // index in the grid; -1 if no officer is chosen
};
void EventGamePlayUILogic::OnInit() { SetView(Platform::Make<EventGamePlayUIView>(*this)); }
// The last argument creates a sample parameter, for the test that opens every window.
REGISTER_WINDOW(EventGamePlayUILogic, "UI_event_ingame_1.prefab", [] {
    auto& game = EventGameManager::Instance();
    game.Event_id = 1;
    game.Init(/*officers=*/{1, 2, 3, 4, 5, 6});
    return Value(std::vector<int64_t>{/*event id*/ 1, /*phase id*/ 1, /*score*/ 60});
})

}  // namespace
}  // namespace QuarinGame
