#include "client/Above.h"
#include "client/player/PlayerInfo.h"
#include "client/services/Analytics.h"
#include "client/services/CommonHelper.h"
#include "client/services/LocalizeModule.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/session/GlobalInfo.h"
#include "config/data/NumberTexts.h"
#include "config/tables/CityTables.h"
#include "config/tables/PropTables.h"
#include "config/tables/SceneTables.h"
#include "engine/kernel/AudioModule.h"
#include "events/AudioEvents.h"
#include "events/UIEvent.h"
#include "events/game/GameEntryEvents.h"
#include "events/game/GuidEvents.h"
#include "events/game/NetWorkEvents.h"
#include "game/common/DropItemIcon.h"
#include "game/sidegames/eventgame/EventGameManager.h"
#include "net/Replies.h"
#include "ui/windows/GameUIContainer.h"
#include "ui/windows/UIDefine.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;
using namespace GameEvents;
using Platform::Bind;
using UIEvents::UI_RIGHT_UP_BTN_Event::OnToQuit;

namespace {

// What an incident is about, what it takes and brings, and the way in. The same for a comic puzzle.
class EventGameEntryUILogic final : public UILogicBase {
    void OnInit() override {
        for (int i = 1; i <= 4; ++i) {
            auto icon = "Panel_down:Image_left:Panel_output:Image_" + std::to_string(i);
            m_outputs.push_back({Make<GameImage>(icon), Make<GameLabel>(icon + ":Text_1")});
        }
        for (auto* part :
             {"Panel_full", "Panel_pass", "Panel_cost", "below_marks", "Panel_drop1", "Panel_drop2"})
            m_incident_only.push_back(Make<GameUIComponent>(std::string("Panel_down:Image_left:") + part));
        m_ok_btn->ClickSound = "game_star";
        m_ok_btn->AddClickCallBack(
            Bind(this, [this](const Weak<SceneObject>&) { m_comic ? EnterComic() : OnStartGameClicked(); }));
    }
    void OnShow(const Value& param) override {
        UI_Guid_Event::OnSeekOpenClose(true);
        AtHide([] { UI_Guid_Event::OnSeekOpenClose(false); });
        OnToQuit(true);
        AtHide([] { OnToQuit(false); });
        Replies::ListenWhileShown<&EventGameEntryUILogic::OnEntered>(this);
        Replies::ListenWhileShown<&EventGameEntryUILogic::OnComicEntered>(this);
        auto comic = param.Shared<CartoonGameEntryData>();
        m_comic = comic ? ConfCartoonScene::Get(comic->M_cartoon_id) : nullptr;
        for (auto& part : m_incident_only) part->SetVisible(!m_comic);
        m_comic_info->SetVisible(m_comic != nullptr);
        m_ok_btn->SetText(LocalizeModule::GetString(m_comic ? "comic.puzzle.begin" : "start.action"));
        if (m_comic) return Refresh(*m_comic);
        auto data = param.Shared<EventGameEntryData>();
        if (auto* event = data ? ConfEvent::Get(data->M_event_id) : nullptr) Refresh(*event);
    }

    void Refresh(const ConfCartoonScene& comic) {
        CommonHelper::ShowOutput(m_outputs, comic.rewardExp, comic.rewardCoin, comic.rewardCash,
                                 comic.rewardVit);
        m_event_name->SetText(LocalizeModule::GetString(comic.name));
        m_event_desc->SetText(LocalizeModule::GetString("comic.puzzle.story"));
        m_case_tex->SetTextureName(comic.thumbnail);
        m_event_icon->SetSprite("task_gulls.png");
        m_case_name->SetText(LocalizeModule::GetString("comic.puzzle"));
        m_ok_btn->SetShowEnable(true);
    }
    void EnterComic() {
        auto request = std::make_shared<CSCartoonEnterRequest>();
        request->set_sceneid(m_comic->id);
        NetWorkEvents::SendMsg(request);
    }
    void OnComicEntered(const std::shared_ptr<const SCCartoonEnterResponse>& reply) {
        if (!m_comic || MsgStatusCodeUtil::OnError(reply->result())) return;
        UIEvent::ShowUIEventWithParam({.UIName = UIDefine::UI_CARTOON, .Param = m_comic->id});
        CloseFrame();
    }

    void Refresh(const ConfEvent& event) {
        m_full_score_num->SetText(event.perfectMark);
        m_pass_score_num->SetText(event.passMark);
        m_cost_num->SetText(event.vitConsume);
        CommonHelper::ShowOutput(m_outputs, event.expGain, event.coinGain, event.cashGain, event.vitGain);
        RefreshDropIcons(m_common_drop_grid, event.normalDropId);
        RefreshDropIcons(m_full_score_drop_grid, event.perfectDropId);
        m_event_name->SetText(LocalizeModule::GetString(event.name));
        m_event_desc->SetText(LocalizeModule::GetString(event.descs));
        m_case_tex->SetTextureName(event.sceneInfo);
        if (auto* kind = ConfEventAttribute::Get(event.type)) {
            m_event_icon->SetSprite(kind->icon);
            m_case_name->SetText(LocalizeModule::GetString(kind->name));
        }
        m_ok_btn->SetShowEnable(HasOfficersFor(event));
    }
    static void RefreshDropIcons(const Weak<GameUIContainer>& grid, int64_t dropId) {
        ShowDrops(grid, dropId > 0 ? GetDropOuts(dropId) : std::vector<int64_t>());
    }

    static std::vector<int64_t> Officers() {
        std::vector<int64_t> ids;
        if (auto player = GlobalInfo::MY_PLAYER_INFO())
            for (auto& officer : player->OfficerInfos()) ids.push_back(officer->officerid());
        return ids;
    }
    static bool HasOfficersFor(const ConfEvent& event) { return Officers().size() >= event.phases.size(); }

    void OnStartGameClicked() {
        auto* event = ConfEvent::Get(EventGameManager::Instance().Event_id);
        if (!event) return;
        if (!HasOfficersFor(*event))
            return LogEvent(UBSEventKeyName::event_begin, {},
                            UBSParams{{UBSParamKeyName::Success, 0},
                                      {UBSParamKeyName::Description, UBSDescription::NOT_ENOUGH_OFFICER}});
        auto request = std::make_shared<CSEventEnterRequest>();
        request->set_eventid(event->id);
        NetWorkEvents::SendMsg(request);
    }
    void OnEntered(const std::shared_ptr<const SCEventEnterResponse>& reply) {
        bool isRefused = MsgStatusCodeUtil::OnError(reply->result());
        UBSParams told{{UBSParamKeyName::Success, isRefused ? 0 : 1}};
        if (isRefused && reply->result() == MsgStatusCodeUtil::VIT_OUT)
            told[UBSParamKeyName::Description] = UBSDescription::NOT_ENOUGH_VIT;
        LogEvent(UBSEventKeyName::event_start, {}, told);
        if (isRefused) return;
        EventGameManager::Instance().Init(Officers());
        EventGameUIAssist::GoToNextPhase();
        CloseFrame();
    }

    Weak<GameLabel> m_full_score_num = Make<GameLabel>("Panel_down:Image_left:Panel_full:Text_1"),
                    m_pass_score_num = Make<GameLabel>("Panel_down:Image_left:Panel_pass:Text_1"),
                    m_cost_num = Make<GameLabel>("Panel_down:Image_left:Panel_cost:Text_1"),
                    m_event_name = Make<GameLabel>("Panel_down:Image_event:Image_title:Text"),
                    m_event_desc = Make<GameLabel>("Panel_down:Image_event:Text"),
                    m_case_name = Make<GameLabel>("Panel_down:Image_event:RawImage:Text");
    std::vector<OutPutItemView> m_outputs;
    Weak<GameUIContainer> m_common_drop_grid = Make<GameUIContainer>(
                              "Panel_down:Image_left:Panel_drop1:Scroll View:Viewport:Grid"),
                          m_full_score_drop_grid = Make<GameUIContainer>(
                              "Panel_down:Image_left:Panel_drop2:Scroll View:Viewport:Grid");
    Weak<GameImage> m_event_icon = Make<GameImage>("Panel_down:Image_event:Image_title:Image");
    Weak<GameTexture> m_case_tex = Make<GameTexture>("Panel_down:Image_event:RawImage");
    Weak<GameButton> m_ok_btn = Make<GameButton>("Panel_down:Button_action");
    std::vector<Weak<GameUIComponent>> m_incident_only;
    Weak<GameUIComponent> m_comic_info = Make<GameUIComponent>("Panel_down:Image_left:Panel_comic");
    const ConfCartoonScene* m_comic = nullptr;  // none: it is about an incident
};
REGISTER_WINDOW(EventGameEntryUILogic, "UI_event_start.prefab", [] {
    EventGameManager::Instance().Event_id = 1;
    return Value(std::make_shared<EventGameEntryData>(1));
})

const AtStart serve([] {
    Above::Story::OpenCartoonPuzzle = Bind(nullptr, [](int64_t comic) {
        UIEvent::ShowUIEventWithParam({.UIName = UIDefine::UI_EVENT_INGAME_ENTRY,
                                       .Param = std::make_shared<CartoonGameEntryData>(comic)});
    });
});

}  // namespace
}  // namespace QuarinGame
