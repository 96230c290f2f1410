#include <algorithm>

#include "client/GameHooks.h"
#include "client/player/PlayerInfo.h"
#include "client/services/Analytics.h"
#include "client/services/BaseGameView.h"
#include "client/services/CommonHelper.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/services/LocalizeModule.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/session/GlobalInfo.h"
#include "config/data/NumberTexts.h"
#include "config/tables/CityTables.h"
#include "config/tables/PropTables.h"
#include "config/tables/SceneTables.h"
#include "events/UIEvent.h"
#include "events/game/GameEntryEvents.h"
#include "events/game/GuidEvents.h"
#include "game/common/DropItemIcon.h"
#include "game/sidegames/eventgame/EventGameManager.h"
#include "game/story/TaskSystem.h"
#include "net/Replies.h"
#include "ui/windows/GameUIContainer.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;
using namespace GameEvents;
using Platform::Bind;
using UIEvents::UI_RIGHT_UP_BTN_Event::OnToQuit;

namespace {

// The start panel of an incident ("event" in names) or a comic puzzle ("cartoon"), with its story and its
// rewards. An incident has phases, and the player sends an officer to each.
class EventGameEntryUILogic final : public BaseGameViewLogic<EventGameEntryUILogic> {
public:
    const ConfCartoonScene* Comic() const { return m_comic; }  // null for an incident
    // A comic is only rewarded if it completes a task. After that, the player can repeat it without a reward.
    static bool GivesReward(const ConfCartoonScene& comic) {
        auto tasks = TaskSystem::Mine();
        return tasks && std::ranges::any_of(tasks->CurrentTaskList(), [&](auto& task) {
                   return task->TaskData().conditionSceneId == comic.id &&
                          task->TaskCurrentStatus == TaskStatus::PROGRESSING;
               });
    }

    void OnStartGameClicked() {
        // OnScRequest() creates a request, sets this one field, and sends it.
        if (m_comic) return OnScRequest(&CSCartoonEnterRequest::set_sceneid, m_comic->id);
        auto* event = ConfEvent::Get(EventGameManager::Instance().Event_id);
        if (!event) return;
        // With too few officers, nothing happens, but event_begin is logged. In spite of its name, it is only
        // for this failure: all other attempts are logged as event_start.
        if (OfficerIds().size() < event->phases.size())
            return LogEvent(UBSEventKeyName::event_begin, {},
                            UBSParams{{UBSParamKeyName::Success, 0},
                                      {UBSParamKeyName::Description, UBSDescription::NOT_ENOUGH_OFFICER}});
        OnScRequest(&CSEventEnterRequest::set_eventid, event->id);
    }

private:
    void OnInit() override;
    void OnShow(const Value& param) override {
        UI_Guid_Event::OnSeekOpenClose(/*isOpen=*/true);  // hides icons of the main screen
        AtHide([] { UI_Guid_Event::OnSeekOpenClose(/*isOpen=*/false); });
        OnToQuit(true);  // shows the quit button in the banner
        AtHide([] { OnToQuit(false); });
        Replies::ListenWhileShown<&EventGameEntryUILogic::OnScResponse>(this);
        Replies::ListenWhileShown<&EventGameEntryUILogic::OnComicEntered>(this);
        auto comicData = param.Shared<CartoonGameEntryData>();
        m_comic = comicData ? ConfCartoonScene::Get(comicData->M_cartoon_id) : nullptr;
        BaseGameViewLogic::OnShow(param);
    }

    void OnComicEntered(const std::shared_ptr<const SCCartoonEnterResponse>& reply) {
        if (!m_comic || MsgStatusCodeUtil::OnError(reply->result())) return;
        UIEvent::ShowUIEventWithParam({.UIName = UIDefine::UI_CARTOON, .Param = m_comic->id});
        CloseFrame();
    }
    void OnScResponse(const std::shared_ptr<const SCEventEnterResponse>& reply) {
        bool isRejected = MsgStatusCodeUtil::OnError(reply->result());
        UBSParams logParams{{UBSParamKeyName::Success, isRejected ? 0 : 1}};
        if (isRejected && reply->result() == MsgStatusCodeUtil::VIT_OUT)
            logParams[UBSParamKeyName::Description] = UBSDescription::NOT_ENOUGH_VIT;
        LogEvent(UBSEventKeyName::event_start, {}, logParams);
        if (isRejected) return;
        EventGameManager::Instance().Init(OfficerIds());
        EventGameUIAssist::GoToNextPhase();
        CloseFrame();
    }

    static std::vector<int64_t> OfficerIds() {
        std::vector<int64_t> ids;
        if (auto player = GlobalInfo::MY_PLAYER_INFO())
            for (auto& officer : player->Officer_infos()) ids.push_back(officer->officerid());
        return ids;
    }

    const ConfCartoonScene* m_comic = nullptr;  // null for an incident
};

// The widgets of the start panel.
class EventGameEntryUIView final : public BaseGameView<EventGameEntryUILogic> {
public:
    using BaseGameView::BaseGameView;

private:
    void PreLoadView() override {
        for (int i = 1; i <= 4; ++i) {
            auto icon = "Panel_down:Image_left:Panel_output:Image_" + std::to_string(i);
            m_outputs.push_back({MakeView<GameImage>(icon), MakeView<GameLabel>(icon + ":Text_1")});
        }
        for (auto* name :
             {"Panel_full", "Panel_pass", "Panel_cost", "below_marks", "Panel_drop1", "Panel_drop2"})
            m_incidentWidgets.push_back(
                MakeView<GameUIComponent>(std::string("Panel_down:Image_left:") + name));
        m_ok_btn->ClickSound = GameCustomAudioKey::game_star;
        m_ok_btn->AddClickCallBack(
            Bind(this, [this](const Weak<SceneObject>&) { CurViewLogic()->OnStartGameClicked(); }));
    }
    void ShowView(const Value& param) override {
        auto* comic = CurViewLogic()->Comic();
        for (auto& widget : m_incidentWidgets) widget->SetVisible(!comic);
        m_comic_info->SetVisible(comic != nullptr);
        bool givesReward = !comic || CurViewLogic()->GivesReward(*comic);
        m_reward->SetVisible(givesReward);
        m_no_reward->SetVisible(!givesReward);
        m_ok_btn->SetText(LocalizeModule::GetString(comic ? "comic.puzzle.begin" : "start.action"));
        if (comic) return Refresh(*comic);
        auto data = param.Shared<EventGameEntryData>();
        if (auto* event = data ? ConfEvent::Get(data->M_event_id) : nullptr) Refresh(*event);
    }

    void Refresh(const ConfCartoonScene& comic) {
        CommonHelper::ShowOutput(m_outputs, comic.rewardExp, comic.rewardCoin, comic.rewardCash,
                                 comic.rewardVit);
        m_event_name->SetText(LocalizeModule::GetString(comic.name));
        m_event_desc->SetText(LocalizeModule::GetString(comic.name + ".story"));
        m_case_tex->SetTextureName(comic.thumbnail);
        m_event_icon->SetSprite("task_gulls.png");  // the same for all comic puzzles
        m_case_name->SetText(LocalizeModule::GetString("comic.puzzle"));
    }

    void Refresh(const ConfEvent& event) {
        m_full_score_num->SetText(event.perfectMark);
        m_pass_score_num->SetText(event.passMark);
        m_cost_num->SetText(event.vitConsume);  // in energy
        CommonHelper::ShowOutput(m_outputs, event.expGain, event.coinGain, event.cashGain, event.vitGain);
        RefreshDropIcons(m_common_drop_grid, event.normalDropId);  // props that the player can win
        RefreshDropIcons(m_full_score_drop_grid, event.perfectDropId);
        m_event_name->SetText(LocalizeModule::GetString(event.name));
        m_event_desc->SetText(LocalizeModule::GetString(event.descs));
        m_case_tex->SetTextureName(event.sceneInfo);
        if (auto* kind = ConfEventAttribute::Get(event.type)) {
            m_event_icon->SetSprite(kind->icon);
            m_case_name->SetText(LocalizeModule::GetString(kind->name));
        }
    }
    static void RefreshDropIcons(const Weak<GameUIContainer>& grid, int64_t dropId) {
        ShowDrops(grid, dropId > 0 ? CommonHelper::GetDropOuts(dropId) : std::vector<int64_t>());
    }

    Weak<GameLabel> m_full_score_num = MakeView<GameLabel>("Panel_down:Image_left:Panel_full:Text_1"),
                    m_pass_score_num = MakeView<GameLabel>("Panel_down:Image_left:Panel_pass:Text_1"),
                    m_cost_num = MakeView<GameLabel>("Panel_down:Image_left:Panel_cost:Text_1"),
                    m_event_name = MakeView<GameLabel>("Panel_down:Image_event:Image_title:Text"),
                    m_event_desc = MakeView<GameLabel>("Panel_down:Image_event:Text");
    std::vector<OutPutItemView> m_outputs;  // rewards: experience, coins, cash and energy ("vit")
    Weak<GameUIContainer> m_common_drop_grid = MakeView<GameUIContainer>(
                              "Panel_down:Image_left:Panel_drop1:Scroll View:Viewport:Grid"),
                          m_full_score_drop_grid = MakeView<GameUIContainer>(
                              "Panel_down:Image_left:Panel_drop2:Scroll View:Viewport:Grid");
    Weak<GameImage> m_event_icon = MakeView<GameImage>("Panel_down:Image_event:Image_title:Image");
    // A picture of the incident or comic, and what it is: a type of incident, or the words "comic puzzle".
    Weak<GameTexture> m_case_tex = MakeView<GameTexture>("Panel_down:Image_event:RawImage");
    Weak<GameLabel> m_case_name = MakeView<GameLabel>("Panel_down:Image_event:RawImage:Text");
    Weak<GameButton> m_ok_btn = MakeView<GameButton>("Panel_down:Button_action");
    std::vector<Weak<GameUIComponent>> m_incidentWidgets;  // only visible for incidents
    Weak<GameUIComponent> m_comic_info = MakeView<GameUIComponent>("Panel_down:Image_left:Panel_comic"),
                          m_reward = MakeView<GameUIComponent>("Panel_down:Image_left:Panel_output"),
                          m_no_reward = MakeView<GameUIComponent>("Panel_down:Image_left:no_reward");
};
void EventGameEntryUILogic::OnInit() { SetView(Platform::Make<EventGameEntryUIView>(*this)); }
// The last argument creates a sample parameter, for the test that opens every window.
REGISTER_WINDOW(EventGameEntryUILogic, UIDefine::UI_EVENT_INGAME_ENTRY, [] {
    EventGameManager::Instance().Event_id = 1;
    return Value(std::make_shared<EventGameEntryData>(1));
})

const AtStart setHooks([] {
    GameHooks::Story::OpenComicPuzzle = Bind([](int64_t comicId) {
        UIEvent::ShowUIEventWithParam({.UIName = UIDefine::UI_EVENT_INGAME_ENTRY,
                                       .Param = std::make_shared<CartoonGameEntryData>(comicId)});
    });
});

}  // namespace
}  // namespace QuarinGame
