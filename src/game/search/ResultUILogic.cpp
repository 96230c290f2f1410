#include <array>

#include "client/player/GuidNewManager.h"
#include "client/services/BaseViewComponet.h"
#include "client/services/CommonHelper.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/services/LocalizeModule.h"
#include "config/tables/PropTables.h"
#include "config/tables/SceneTables.h"
#include "engine/kernel/AudioModule.h"
#include "engine/kernel/InputModule.h"
#include "engine/kernel/StringUtils.h"
#include "engine/kernel/TimeModule.h"
#include "events/AudioEvents.h"
#include "events/UIEvent.h"
#include "events/game/GameEntryEvents.h"
#include "events/game/GuidEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/PlayerEvents.h"
#include "events/game/SceneEvents.h"
#include "game/common/DropItemIcon.h"
#include "game/common/GuidNewNodeManager.h"
#include "game/common/TimedGames.h"
#include "game/common/UpgradeTipsItem.h"
#include "game/search/SceneModule.h"
#include "game/story/TaskSystem.h"
#include "platform/Log.h"
#include "ui/windows/GameUIContainer.h"
#include "ui/windows/GameUIEffect.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;
using namespace GameEvents;
using Platform::Bind;

namespace {

// The window with the result of a search, a jigsaw, an incident ("event" in names) or a comic puzzle
// ("cartoon"). It shows the rewards of a won game, or tips after a lost one, and then leads to the main
// screen, a window with tabs. A search closes the main screen; the other games are played above it.
class ResultUILogic;

using Mode = ENUM_SEARCH_MODE;

void PlayClickSound() { AudioEvents::PlayEffectAudio(EngineCommonAudioKey::Button_Click_Common, {}); }

// The rewards of a won game, from the server's reply. exp: experience, vit: energy, cash: diamonds.
struct Rewards {
    int32_t exp = 0, vit = 0, coin = 0, cash = 0;
    std::vector<OutPutData> props;

    explicit Rewards(const WinFailData& data);
};

// The server's reply as the given type; null if it has another. Each kind of game has its own type.
template <class Reply>
std::shared_ptr<const Reply> ReplyAs(const WinFailData& data) {
    return std::dynamic_pointer_cast<const Reply>(data.m_msg);
}

// The values of SCEventRewardResponse::valuation for a won incident. Any other means that it was lost.
constexpr int32_t normalWin = 1, perfectWin = 2;

Rewards::Rewards(const WinFailData& data) {
    if (auto search = ReplyAs<SCSceneRewardResponse>(data)) {
        exp = search->outputexp();
        vit = search->outputvit();
        coin = search->outputcoin();
        cash = search->outputcash();
        for (auto& item : search->giftitems()) props.push_back({item.itemid(), item.num()});
    } else if (auto jigsaw = ReplyAs<SCFinishResponse>(data)) {
        int32_t* amountsByType[] = {&coin, &cash, &exp, &vit};
        for (auto& reward : jigsaw->rewards())
            if (reward.type() >= 0 && reward.type() < 4) *amountsByType[reward.type()] = reward.num();
        if (ConfProp::Get(jigsaw->propid())) props.push_back({jigsaw->propid(), 0});  // 0 hides the number
    } else if (auto incident = ReplyAs<SCEventRewardResponse>(data)) {
        exp = incident->exp();
        vit = incident->vit();
        coin = incident->coin();
        cash = incident->cash();
        for (auto& reward : incident->rewards()) props.push_back({reward.propid(), reward.num()});
    } else if (auto comic = ReplyAs<SCCartoonRewardReqsponse>(data)) {
        exp = comic->exp();
        vit = comic->vit();
        coin = comic->coin();
        cash = comic->cash();
    }
}

// One reward with its icon.
class WinOutputItem final : public GameUIComponent {
public:
    void Refresh(EUNM_BASE_REWARD kind, int32_t amount) {
        m_icon->SetSprite(CommonHelper::GetOutputIconName(kind));
        m_num->SetText(CommonHelper::GetOutputColorNum(kind, amount));
        m_effect->SetVisible(false);
        SetVisible(true);
    }
    void ShowEffectDelay(float seconds) {
        TimeModule::Instance().SetTimeout(Bind<&WinOutputItem::ShowEffect>(this), seconds);
    }

private:
    void OnInit() override { m_effect->SetEffectPrefabName("UI_chanchuneirong.prefab"); }
    void ShowEffect() { m_effect->SetVisible(true); }

    Weak<GameImage> m_icon = Make<GameImage>("Image");
    Weak<GameLabel> m_num = Make<GameLabel>("Text_1");
    Weak<GameUIEffect> m_effect = Make<GameUIEffect>("UI_chanchuneirong");
};

// Base of the window's two views, for won and for lost games. After an incident, the view first shows a page
// with the closing text of its story, and then the main page.
class ResultView : public BaseViewComponet<ResultUILogic> {
public:
    void Refresh(const std::shared_ptr<const WinFailData>& data) { m_data = data; }

protected:
    explicit ResultView(const char* effectPath, const char* effectPrefab)
        : m_title_effect(Make<GameUIEffect>(effectPath)) {
        m_title_effect->SetEffectPrefabName(effectPrefab);
    }
    virtual void FillMainPage() = 0;
    void Quit(const std::string& tab);  // see ResultUILogic::Quit()

    void OnInit() override {
        m_continue_btn->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) {
            if (m_main_page->Visible()) return Quit("");
            // Otherwise, the second click of a double click would close the main page unread.
            KXGUI::EventTriggerListener::ResetForReuse(*gameObject());
            ShowPage(m_main_page);
            FillMainPage();
        }));
    }
    void OnShow(const Value&) override {
        m_title_effect->SetVisible(false);  // restarts the effect
        m_title_effect->SetVisible(true);
        m_score_title->SetVisible(false);
        if (m_data->m_mode != Mode::E_EVENTGAME) {
            ShowPage(m_main_page);
            return FillMainPage();
        }
        ShowPage(m_conclusion_page);
        m_conclusion_text->SetText(StringUtils::IsNullEmptyOrWhiteSpace(m_data->m_conclusion)
                                       ? ""
                                       : LocalizeModule::GetString(m_data->m_conclusion));
    }

    std::shared_ptr<const WinFailData> m_data;
    Weak<GameLabel> m_title = Make<GameLabel>("Text_win"), m_score_title = Make<GameLabel>("Text_score"),
                    m_score_num = Make<GameLabel>("Text_score:Text_1");

private:
    void ShowPage(const Weak<GameUIComponent>& shownPage) {
        for (auto& page : {m_conclusion_page, m_main_page}) page->SetVisible(page == shownPage);
    }

    Weak<GameUIEffect> m_title_effect;
    Weak<GameUIComponent> m_conclusion_page = Make<GameUIComponent>("Panel_1"),
                          m_main_page = Make<GameUIComponent>("Panel_2");
    Weak<GameLabel> m_conclusion_text = Make<GameLabel>("Panel_1:Text");
    Weak<GameButton> m_continue_btn = Make<GameButton>("Button_continue");
};

class WinView final : public ResultView {
public:
    WinView() : ResultView("Image_title:UI_chujing_chenggong", "UI_chujing_chenggong.prefab") {}

    // Hides what would distract the player while the tutorial ("guid") explains something.
    void OnGuidHide() { m_drop_grid->SetVisible(false); }
    void UndoGuidHide() { m_drop_grid->SetVisible(true); }

private:
    void OnShow(const Value& param) override {
        ResultView::OnShow(param);
        auto incident = ReplyAs<SCEventRewardResponse>(*m_data);
        bool isPerfect = incident && incident->valuation() == perfectWin;
        m_title->SetText(
            LocalizeModule::GetString(isPerfect ? "UI_sence_win.perfectwin" : "UI_sence_win.normalwin"));
        if (!incident) return;
        m_score_title->SetText(LocalizeModule::GetString(
            "UI_sence_win.score", {LocalizeModule::GetString("ui.eventIngame1.score")}));
        m_score_title->SetVisible(true);
        m_score_num->SetText(incident->score());
    }

    void ShowOutput(const Rewards& rewards) {
        AddExp(rewards.exp);
        for (auto& cell : m_outputs) cell->SetVisible(false);
        size_t filled = 0;
        for (auto [kind, amount] : {std::pair(EUNM_BASE_REWARD::E_EXP, rewards.exp),
                                    std::pair(EUNM_BASE_REWARD::E_VIT, rewards.vit),
                                    std::pair(EUNM_BASE_REWARD::E_COIN, rewards.coin),
                                    std::pair(EUNM_BASE_REWARD::E_CASH, rewards.cash)}) {
            if (amount == 0) continue;
            auto& cell = m_outputs[m_show_output_sort[filled++]];
            cell->Refresh(kind, amount);
            cell->ShowEffectDelay(0.1f * static_cast<float>(filled));
        }
        for (auto [id, count] : rewards.props) AddExp(CommonHelper::GetPropExp(id, count));
        ShowDrops(m_drop_grid, rewards.props);
    }
    void FillMainPage() override { ShowOutput(Rewards(*m_data)); }
    void AddExp(int32_t exp);

    static constexpr size_t m_show_output_sort[] = {2, 1, 3, 0};  // fills the cells from the centre outwards
    std::vector<Weak<WinOutputItem>> m_outputs{
        Make<WinOutputItem>("Panel_2:rewards:Image_1"), Make<WinOutputItem>("Panel_2:rewards:Image_2"),
        Make<WinOutputItem>("Panel_2:rewards:Image_3"), Make<WinOutputItem>("Panel_2:rewards:Image_4")};
    Weak<GameUIContainer> m_drop_grid = Make<GameUIContainer>("Panel_2:Scroll View:Viewport");
};

// Tips on how to do better, for each kind of game: ids in the table Conffailtips.
const std::vector<int64_t> C_SEEK_FAIL_TIPS{1, 2, 3}, C_JIGSAW_FAIL_TIPS{3}, C_EVENT_FAIL_TIPS{1, 2, 4};

class LoseView final : public ResultView {
public:
    LoseView() : ResultView("Text_win:UI_chujing_shibai", "UI_chujing_shibai.prefab") {}

    void OnGuidHide() { m_tips_grid->SetVisible(false); }  // as in WinView

private:
    void OnShow(const Value& param) override {
        ResultView::OnShow(param);
        m_title->SetText(LocalizeModule::GetString("UI_sence_fail"));
        // A tip opens a tab of the main screen. Until the tutorial has unlocked all tabs, hide the tips.
        m_tips_grid->SetVisible(GuidNewManager::Instance().GetProgressByIndex(Lesson::AllTabs));
        // The time can run out while the player is tapping quickly. Ignore taps that were meant for the game:
        // one on a tip would close the window unread.
        constexpr double ignoreTapsFor = 0.7;  // in seconds
        KXGUI::EventTriggerListener::ResetForReuse(*gameObject(), ignoreTapsFor);
    }

    void FillMainPage() override {
        struct Advice {
            const char* text = "";
            std::vector<int64_t> tips;
        };
        Advice advice = m_data->m_mode == Mode::E_SEARCH_ROOM ? Advice{"over_lucky_1", C_SEEK_FAIL_TIPS}
                        : m_data->m_mode == Mode::E_JIGSAW
                            ? Advice{"pintu_fail", C_JIGSAW_FAIL_TIPS}
                            : Advice{"ui.UI_event_ingame_2.fail", C_EVENT_FAIL_TIPS};
        m_fail_info_text->SetText(LocalizeModule::GetString(advice.text));
        m_tips_grid->EnsureSize<UpgradeTipsItem>(static_cast<int>(advice.tips.size()));
        for (size_t i = 0; i < advice.tips.size(); ++i) {
            auto* tip = Conffailtips::Get(advice.tips[i]);
            auto row = m_tips_grid->GetChild<UpgradeTipsItem>(static_cast<int>(i));
            row->SetVisible(tip != nullptr);
            if (tip)
                row->Refresh(tip->icon, StringUtils::TrimFull(tip->desc), tip->ui,
                             Bind(this, [this](const std::string& tab) {
                                 PlayClickSound();
                                 Quit(tab);
                             }));
        }
    }

    Weak<GameUIContainer> m_tips_grid = Make<GameUIContainer>("Panel_2:Scroll View:Viewport");
    Weak<GameLabel> m_fail_info_text = Make<GameLabel>("Panel_2:Text");
};

class ResultUILogic final : public BaseViewComponetLogic {
public:
    void AddExp(int32_t exp) { m_add_exp += exp; }
    // Closes the window and returns to the main screen. tab: the tab of the tapped tip, or "" for the city's.
    void Quit(const std::string& tab) {
        CloseFrame();
        // If the player has reached a new level, OnExpChanged() opens the level-up window and returns true.
        // That window runs the continuation when it closes.
        if (m_data->m_mode == Mode::E_SEARCH_ROOM) {
            auto leave = SafeAction<>(Bind([tab] {
                SceneEvents::OnLeaveScene();
                SceneModule::Instance()->EnterMainScene(tab);  // opens the main screen on this tab
            }));
            if (!PlayerEvents::OnExpChanged(/*continuation=*/leave, m_add_exp)) leave();
        } else {
            PlayerEvents::OnExpChanged(/*continuation=*/{}, m_add_exp);
        }
        // If the main screen is still open, choose the city's tab. A tip's button chooses its own tab there.
        if (tab.empty()) UIEvents::UI_GameEntry_Event::OnOpenPanel(UIDefine::UI_CITY);
    }

private:
    // Null if the game was lost, which each kind of reply expresses in its own way.
    static const char* WinSound(const WinFailData& data) {
        if (auto search = ReplyAs<SCSceneRewardResponse>(data))
            return search->sceneid() > 0 ? GameCustomAudioKey::sucess : nullptr;
        if (auto jigsaw = ReplyAs<SCFinishResponse>(data))
            return jigsaw->result() == 0 ? GameCustomAudioKey::jigsaw_done : nullptr;
        if (auto incident = ReplyAs<SCEventRewardResponse>(data))
            return incident->valuation() == normalWin || incident->valuation() == perfectWin
                       ? GameCustomAudioKey::sucess
                       : nullptr;
        return GameCustomAudioKey::sucess;  // Comic puzzles can't be lost.
    }

    void OnShow(const Value& param) override {
        UIEvent::HideUIEvent(UIDefine::UI_GAME_MAIN_SETTING);
        m_win->UndoGuidHide();
        m_data = param.Shared<WinFailData>();
        m_add_exp = 0;
        if (!m_data || !m_data->m_msg || m_data->m_mode == Mode::E_INVALID) return;
        auto* winSound = WinSound(*m_data);
        bool isWon = winSound != nullptr;
        Weak<ResultView> view = m_fail;
        if (isWon) view = m_win;
        view->Refresh(m_data);
        if (m_data->m_mode == Mode::E_SEARCH_ROOM) {
            InputModule::Instance().SetEnable(false);  // The scene ignores taps, but windows still get them.
            UI_Guid_Event::OnFindSceneResult(isWon);
        }
        AudioEvents::PlayEffectAudio(isWon ? winSound : GameCustomAudioKey::fail, {});
        // In a search that belongs to the tutorial, it can hold the rewards back: sceneShowResult is false
        // until it raises OnSceneShowResult.
        auto& tutorial = GuidNewNodeManager::Instance();
        bool isHeldBack = isWon && tutorial.guidedSearch && !tutorial.sceneShowResult;
        if (!isHeldBack) return view->SetVisible(true);
        WhileShown(UI_Guid_Event::OnSceneShowResult, Bind(this, [this] { m_win->SetVisible(true); }));
    }

    void OnHide() override {
        m_win->SetVisible(false);
        m_fail->SetVisible(false);
        // No game is open now, so the main screen shows the tutorial's icons for new tabs again.
        UI_Guid_Event::OnSeekOpenClose(/*isOpen=*/false);
        if (m_data && m_data->m_mode == Mode::E_EVENTGAME)
            UIEvent::HideUIEvent(UIDefine::UI_EVENT_INGAME_SCORE);
        if (m_data && m_data->m_mode == Mode::E_JIGSAW)
            UIEvent::HideUIWithParamEvent(
                {.UIName = UIDefine::UI_JIGSAW, .DestroyFrame = true, .DestoryFrameDelayTime = 0});
        // Requests what the game has changed: the player's data, the tasks and the bag.
        PlayerEvents::RequestLatestPlayerInfo();
        if (auto tasks = TaskSystem::Mine())
            tasks->SyncTaskDetailInfo(TaskSystem::otherOccasion);  // The server ignores the occasion.
        NetWorkEvents::SendAsyncMsg(std::make_shared<CSPlayerPropRequest>());
    }
    // Called when the tutorial starts to explain something.
    void OnGuidShow(int) override {
        m_fail->OnGuidHide();
        m_win->OnGuidHide();
    }

    Weak<WinView> m_win = Make<WinView>("Panel_win");
    Weak<LoseView> m_fail = Make<LoseView>("Panel_lose");
    std::shared_ptr<const WinFailData> m_data;
    int32_t m_add_exp = 0;  // experience gained; it may raise the player's level
};
void ResultView::Quit(const std::string& tab) { CurViewLogic()->Quit(tab); }
void WinView::AddExp(int32_t exp) { CurViewLogic()->AddExp(exp); }

// An example of the window's parameter, for tests.
Value SampleResult() {
    auto reply = std::make_shared<SCSceneRewardResponse>();
    reply->set_sceneid(10101);
    reply->set_outputcoin(60);
    reply->set_outputexp(40);
    return std::make_shared<WinFailData>(Mode::E_SEARCH_ROOM, reply);
}
REGISTER_WINDOW(ResultUILogic, "UI_sence_win.prefab", SampleResult)

}  // namespace
}  // namespace QuarinGame
