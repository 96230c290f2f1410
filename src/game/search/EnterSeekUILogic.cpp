#include "client/GameHooks.h"
#include "client/player/GuidNewManager.h"
#include "client/player/PlayerInfo.h"
#include "client/services/Analytics.h"
#include "client/services/CommonHelper.h"
#include "client/services/CommonTools.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/services/LocalizeModule.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/services/PopUpManager.h"
#include "client/session/GlobalInfo.h"
#include "client/session/OfPlayer.h"
#include "config/data/NumberTexts.h"
#include "config/data/PlayMode.h"
#include "config/tables/PropTables.h"
#include "config/tables/SceneTables.h"
#include "engine/kernel/AudioModule.h"
#include "events/AudioEvents.h"
#include "events/UIEvent.h"
#include "events/game/EnterEvents.h"
#include "events/game/GameEntryEvents.h"
#include "events/game/GuidEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/PlayerEvents.h"
#include "events/game/SkillEvents.h"
#include "game/common/DropItemIcon.h"
#include "game/common/PoliceDispatchManager.h"
#include "game/common/SkillUtil.h"
#include "game/search/SceneModule.h"
#include "game/story/ChapterSystem.h"
#include "net/Replies.h"
#include "platform/Log.h"
#include "ui/windows/GameUIContainer.h"
#include "ui/windows/GameUIEffect.h"
#include "ui/windows/UIDefine.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;
using namespace GameEvents;
using Platform::Bind;
// In names, "Police" is an officer, "Dispatch" the choice of the team, and "Vit" the player's energy.
using Team = PoliceDispatchManager;

namespace {

// Parameter of the window.
struct EnterSceneData {
    int64_t SceneID = 0;
    // The chapter whose case file opened this window; null if it wasn't opened from a case file.
    Weak<ChapterInfo> SceneBelongChapterInfo;
};

// One of the four slots of the team. Shows an officer with their skill, or that the slot is empty.
class OfficerSlot final : public GameUIComponent {
public:
    SafeAction<> OnPoliceTexClicked, OnRemovePoliceClicked;

    void ShowEmpty() { SwitchAddButton(/*isEmpty=*/true); }
    void ShowOfficer(const OfficerInfo& officer) {
        SwitchAddButton(/*isEmpty=*/false);
        if (auto* row = ConfOfficer::Get(officer.officerid())) m_portrait->SetTextureName(row->portrait);
        RefreshSkills(officer);
    }

private:
    void RefreshSkills(const OfficerInfo& officer) {
        std::string icon, description;
        bool hasSkill =
            SkillUtil::GetCurLevelSkillIconAndDesc(officer.officerid(), officer.level(), icon, description);
        m_skill->SetVisible(hasSkill);
        m_skillText->SetText(description);
        if (hasSkill) return m_skill->SetSprite(icon);
        // "Found no icon and description for the skill of officer ... at level ..."
        DebugUtil::LogError("警员", officer.officerid(), "，当前等级", officer.level(),
                            "，没有找到对应的技能icon名，和技能描述");
    }

    void OnInit() override {
        m_selected_role_effect->SetEffectPrefabName("UI_jingyuanpaiqian_Send.prefab");
        m_add->AddClickCallBack(Bind(this, [this] { OnPoliceTexClicked(); }));
        m_portrait->AddClickCallBack(Bind(this, [this] { OnPoliceTexClicked(); }));
        m_remove->AddClickCallBack(Bind(this, [this] { OnRemovePoliceClicked(); }));
    }
    void SwitchAddButton(bool isEmpty) {
        m_add->SetVisible(isEmpty);
        m_portrait->SetVisible(!isEmpty);
        m_detail->SetVisible(!isEmpty);
        m_selected_role_effect->SetVisible(false);
        if (!isEmpty) m_selected_role_effect->SetVisible(true);  // plays it from its start
    }

    Weak<GameImage> m_add = Make<GameImage>("RawImage_1"), m_remove = Make<GameImage>("RawImage_2:Button"),
                    m_detail = Make<GameImage>("Image"), m_skill = Make<GameImage>("Image:Image");
    Weak<GameTexture> m_portrait = Make<GameTexture>("RawImage_2");
    Weak<GameLabel> m_skillText = Make<GameLabel>("Image:Text");
    Weak<GameUIEffect> m_selected_role_effect = Make<GameUIEffect>("UI_jingyuanpaiqian_Send");
};

// Shows the search's time limit, or the energy that it costs, as a number and as two bars. When the value
// rises, both bars grow together. When it falls, the front bar drops at once, and the back bar follows in 1
// s.
class ValueWithBars final : public GameUIComponent {
public:
    void Reset() {
        MoveBar(m_back, 0, 0);
        MoveBar(m_front, 0, 0);
    }
    // `fill` is the length of the bars, from 0 to 1.
    void SetValue(const std::string& text, float fill) {
        m_text->SetText(text);
        m_effect->SetVisible(false);
        float shown = m_front->Value();
        // The bars are empty and stay so. Reset() also stops them if they have only just begun to grow.
        if (fill == 0 && shown <= 0.001f) return Reset();
        bool isFalling = fill < shown;
        MoveBar(m_back, fill, 1);
        MoveBar(m_front, fill, isFalling ? 0 : 1);
        // Shows the effect at the end of the back bar while the bar moves.
        CommonHelper::UpdateEffectPosByProgressbar(m_back, m_effect, /*interval=*/0.01f, /*duration=*/1.2f);
    }
    void SetEffect(const std::string& name) {
        m_effect = Make<GameUIEffect>("Slider:Fill Area:" + name);
        m_effect->SetEffectPrefabName(name + ".prefab");
        m_effect->SetVisible(false);
    }

private:
    static void MoveBar(const Weak<GameProgressBar>& bar, float fill, float seconds) {
        KXGUI::TweenProgressBarValue::Begin(bar->gameObject(), seconds, bar->Value(), fill);
    }

    Weak<GameLabel> m_text = Make<GameLabel>("Text_1");
    Weak<GameProgressBar> m_back = Make<GameProgressBar>("Slider"),
                          m_front = Make<GameProgressBar>("Slider_Front");
    Weak<GameUIEffect> m_effect;
};

// Window before a search: shows the scene and its rewards, and lets the player choose the team of officers.
class EnterSeekUILogic final : public UILogicBase {
    void OnInit() override {
        for (int32_t slot = 0; slot < 4; ++slot) {
            auto panel = Make<OfficerSlot>("Panel_down:Panel_role_" + std::to_string(slot + 1));
            panel->OnPoliceTexClicked = Bind(this, [this, slot] { OpenOfficerChoice(slot); });
            panel->OnRemovePoliceClicked = Bind(this, [this, slot] { RemoveOfficer(slot); });
            m_slots.push_back(panel);
        }
        for (int i = 1; i <= 5; ++i)
            m_case_star_imgs.push_back(
                Make<GameImage>("Image_sence:RawImage:Image_star_" + std::to_string(i) + ":Image"));
        for (int i = 1; i <= 4; ++i) {
            auto cell = "Panel_output:Image_" + std::to_string(i);
            m_outputs.push_back({Make<GameImage>(cell), Make<GameLabel>(cell + ":Text_1")});
        }
        m_time->SetEffect("UI_jingyuanpaiqian");
        m_energy->SetEffect("UI_jingyuanpaiqian02");
        m_action_btn->ClickSound = GameCustomAudioKey::game_star;
        m_action_btn->AddClickCallBack(Bind<&EnterSeekUILogic::OnBtnStartGameClick>(this));
    }

    void OnShow(const Value& param) override {
        if (auto data = param.Shared<EnterSceneData>()) m_data = *data;
        UI_Guid_Event::OnSeekOpenClose(/*isOpen=*/true);
        AtHide([] { UI_Guid_Event::OnSeekOpenClose(/*isOpen=*/false); });
        UIEvents::UI_RIGHT_UP_BTN_Event::OnToQuit(/*showQuit=*/true);  // the quit button in the top banner
        AtHide([] { UIEvents::UI_RIGHT_UP_BTN_Event::OnToQuit(/*showQuit=*/false); });
        ShowScene();
        SetEnterRequested(false);
        namespace Events = UIEvents::UI_Enter_Event;
        WhileShown(Events::EVT_SELECT_POLICE, Bind<&EnterSeekUILogic::Evt_Select_Police_Obersver>(this));
        WhileShown(Events::OnClearDispatchPoclie, Bind<&EnterSeekUILogic::RefreshSelectedUI>(this));
        WhileShown(Skill_Event::OnUnlimitedVitSkillStart, Bind<&EnterSeekUILogic::ClearVitProgress>(this));
        Replies::ListenWhileShown<&EnterSeekUILogic::OnTimeAndCostReply>(this);
        Replies::ListenWhileShown<&EnterSeekUILogic::OnEnterReply>(this);
        // The reply to a pending request may have been lost with the connection.
        WhileShown(NetWorkEvents::OnReconnected, Bind(this, [this] {
                       SetEnterRequested(false);
                       RequestCost();
                   }));
        // Until both lessons on choosing a team are completed, the window opens with an empty one.
        auto& guide = GuidNewManager::Instance();
        if (!guide.GetProgressByIndex(Lesson::FirstSearch) || !guide.GetProgressByIndex(Lesson::SecondSearch))
            Events::OnClearDispatchPoclie();  // PoliceDispatchManager then empties the team.
        RefreshSelectedUI();
        m_time->Reset();
        m_energy->Reset();
        RefreshTimeAndCost();  // shows the last reply until RequestCost() gets a new one
        RequestCost();
    }

    void ShowScene() {
        auto* scene = ConfScene::Get(m_data.SceneID);
        if (!scene) return;
        auto chapter = m_data.SceneBelongChapterInfo;
        auto* row = chapter ? chapter->ChapterConfData() : nullptr;
        m_lbChapterName->SetText(LocalizeModule::GetString(row ? row->name : scene->name));
        m_scene_name_label->SetText(LocalizeModule::GetString(scene->name));
        m_play_mode_img->SetSprite(PlayMode(scene->playMode).GetModeIconName());
        m_scene_tex->SetTextureName(scene->thumbnail);
        for (size_t i = 0; i < m_case_star_imgs.size(); ++i)
            m_case_star_imgs[i]->SetFillAmmount(static_cast<int32_t>(i) < scene->difficulty ? 1 : 0);
        CommonHelper::ShowOutput(m_outputs, scene->outputExp, scene->outputMoney, scene->outputCash,
                                 scene->outputVit);
        ShowDrops(m_drop_grid, CommonHelper::GetDropOuts(scene->dropId));
    }

    static PlayerInfo::Officer OfficerOf(int64_t officerId) {
        auto player = GlobalInfo::MY_PLAYER_INFO();
        return player ? player->GetOfficerInfo(officerId) : nullptr;
    }
    void RefreshSelectedUI() {
        auto team = Team::Instance().GetAll();  // officer ids by slot
        for (int32_t slot = 0; slot < static_cast<int32_t>(m_slots.size()); ++slot) {
            auto officer = team.contains(slot) ? OfficerOf(team[slot]) : nullptr;
            if (officer)
                m_slots[static_cast<size_t>(slot)]->ShowOfficer(*officer);
            else
                m_slots[static_cast<size_t>(slot)]->ShowEmpty();
        }
    }

    void OpenOfficerChoice(int32_t slot) {
        if (m_is_game_started) return;
        AudioEvents::PlayEffectAudio(EngineCommonAudioKey::Button_Click_Common, {});
        auto player = GlobalInfo::MY_PLAYER_INFO();
        if (!player || Team::Instance().GetAll().size() >= player->Officer_infos().size())
            return PopUpManager::OpenNormalOnePop("action_start_no_police");  // no officer left to choose
        m_cur_dispath_index = slot;
        UIEvent::ShowUIEvent(UIDefine::UI_SELECT_POLICE);
    }
    // Called when an officer was chosen. The index is that in the player's list of officers.
    void Evt_Select_Police_Obersver(int32_t index) {
        auto officers = GlobalInfo::MY_PLAYER_INFO()->Officer_infos();
        if (index < 0 || index >= static_cast<int32_t>(officers.size())) return;
        auto& officer = officers[static_cast<size_t>(index)];
        if (!Team::Instance().AddDispatch(m_cur_dispath_index, officer->officerid())) return;
        m_slots[static_cast<size_t>(m_cur_dispath_index)]->ShowOfficer(*officer);
        RequestCost();
    }
    void RemoveOfficer(int32_t slot) {
        AudioEvents::PlayEffectAudio(GameCustomAudioKey::task_policecancel, {});
        if (m_is_game_started) return;
        Team::Instance().RemoveDispath(slot);
        m_slots[static_cast<size_t>(slot)]->ShowEmpty();
        RequestCost();
    }

    // Requests need the playerofficerid, the officer's id in the player's data, not the id of the table row.
    template <class Request>
    static void AddTeam(Request& request) {
        for (int64_t id : Team::Instance().GetAllDispathOfficersID())
            if (auto officer = OfficerOf(id)) request.add_officerids(officer->playerofficerid());
    }
    void RequestCost() {
        auto request = std::make_shared<CSSearchSceneSelectOfficerReq>();
        AddTeam(*request);
        if (request->officerids_size() == 0) return SetTimeAndCost(0, 0);
        NetWorkEvents::SendAsyncMsg(request);
    }
    void OnTimeAndCostReply(const std::shared_ptr<const SCSearchSceneSelectOfficerResp>& reply) {
        if (Team::Instance().GetAll().empty()) return;  // The last officer was removed meanwhile.
        if (!MsgStatusCodeUtil::OnError(*reply)) SetTimeAndCost(reply->costseconds(), reply->vitconsume());
    }
    void SetTimeAndCost(int32_t seconds, int32_t energy) {
        Team::Instance().Total_time_s = seconds;
        Team::Instance().Total_vit_cost = energy;
        RefreshTimeAndCost();
    }
    void RefreshTimeAndCost() {
        RefreshTimeCost(Team::Instance().Total_time_s);
        RefreshVitCost(Team::Instance().Total_vit_cost);
    }
    void RefreshTimeCost(int32_t seconds) {
        constexpr float MAX_TIME = 600;  // fills the bar
        m_time->SetValue(CommonTools::SecondToStringMMSS(seconds), static_cast<float>(seconds) / MAX_TIME);
    }
    void RefreshVitCost(int32_t energy) {
        constexpr float MAX_VIT_COST = 40;  // fills the bar
        m_energy->SetValue(std::to_string(energy), static_cast<float>(energy) / MAX_VIT_COST);
    }
    // Searches cost no energy while the player has unlimited energy.
    void ClearVitProgress() { SetTimeAndCost(Team::Instance().Total_time_s, 0); }

    // After the request, the player can't change the team or press the start button.
    void SetEnterRequested(bool isRequested) {
        m_is_game_started = isRequested;
        m_action_btn->SetEnable(!isRequested);
    }
    void OnBtnStartGameClick() {
        auto request = MakePlayerRequest<CSSceneEnterRequest>();
        AddTeam(*request);
        if (request->officerids_size() == 0) {
            LogEvent(UBSEventKeyName::game_begin, {},
                     UBSParams{{UBSParamKeyName::Success, 0},
                               {UBSParamKeyName::Description, UBSDescription::NO_OFFICER_SELECTED}});
            return PopUpManager::OpenNormalOnePop("UI_ENTER_GAME_NO_OFFICE");
        }
        SendStarGame(request);
    }
    void SendStarGame(const std::shared_ptr<CSSceneEnterRequest>& request) {
        SetEnterRequested(true);
        SceneModule::Instance()->TryCreateGameScene(m_data.SceneID);  // loads after the server's reply
        request->set_sceneid(m_data.SceneID);
        for (int64_t id : Team::Instance().GetAllDispathOfficersID())
            LogEvent(UBSEventKeyName::game_policechoice, {}, UBSParams{{UBSParamKeyName::ContentID, id}});
        NetWorkEvents::SendMsg(request);
        PlayerEvents::RequestLatestPlayerInfo();
    }
    // SceneModule handles this reply, too: it shows errors, or loads the search and closes this window.
    void OnEnterReply(const std::shared_ptr<const SCSceneEnterResponse>& reply) {
        if (reply->responsestatus().code() != MsgStatusCodeUtil::SUCCESS) return SetEnterRequested(false);
        UIEvents::UI_RIGHT_UP_BTN_Event::OnToQuit(/*showQuit=*/false);
        PlayerEvents::RequestLatestPlayerInfo();
        UIEvent::HideUIEvent(UIDefine::UI_CHAPTER);
    }

    std::vector<Weak<OfficerSlot>> m_slots;
    Weak<GameImage> m_play_mode_img = Make<GameImage>("Image_sence:Image_mode");
    Weak<GameLabel> m_lbChapterName = Make<GameLabel>("Panel_down:Image_sence:Text"),
                    m_scene_name_label = Make<GameLabel>("Image_sence:RawImage:Text");
    Weak<GameTexture> m_scene_tex = Make<GameTexture>("Image_sence:RawImage");
    std::vector<Weak<GameImage>> m_case_star_imgs;
    Weak<ValueWithBars> m_time = Make<ValueWithBars>("Image_sence:Panel_time"),
                        m_energy = Make<ValueWithBars>("Image_sence:Panel_cost");
    std::vector<OutPutItemView> m_outputs;
    Weak<GameUIContainer> m_drop_grid = Make<GameUIContainer>("Panel_drop:Scroll View:Viewport:Grid");
    Weak<GameButton> m_action_btn = Make<GameButton>("Panel_down:Button_action");

    EnterSceneData m_data;
    int32_t m_cur_dispath_index = 0;  // slot for which the officers' window is open
    bool m_is_game_started = false;   // The request to enter the scene was sent.
};
// The last argument creates a sample parameter, for the test that opens every window.
REGISTER_WINDOW(EnterSeekUILogic, "UI_start_1.prefab",
                [] { return Value(std::make_shared<EnterSceneData>(/*SceneID=*/10101)); })

// Opens the window above, which is called UI_ENGER_GAME_UI in UIDefine.
const AtStart setHooks([] {
    GameHooks::Story::OpenSearchStart = Bind([](int64_t scene, const Weak<ChapterInfo>& chapter) {
        UIEvent::ShowUIEventWithParam({.UIName = UIDefine::UI_ENGER_GAME_UI,
                                       .Param = std::make_shared<EnterSceneData>(scene, chapter)});
    });
});

}  // namespace
}  // namespace QuarinGame
