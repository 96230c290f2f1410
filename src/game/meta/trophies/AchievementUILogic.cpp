#include <algorithm>

#include "client/services/Analytics.h"
#include "client/services/BasePageUILogic.h"
#include "client/services/CommonHelper.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/services/LocalizeModule.h"
#include "events/AudioEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/ProfileEvents.h"
#include "game/common/PlayerAchievementComponent.h"
#include "game/meta/trophies/AchievementTools.h"
#include "net/Replies.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;
using namespace GameEvents::UIEvents::UI_Achievement_Event;
using Platform::Bind;

namespace {

// An entry in the list: an achievement with its highest reached stage, and a mark for unclaimed rewards.
class AchievementItem final : public GameUIComponent {
public:
    // `achievement` is shared: this entry updates it when a reward is claimed, and passes it to the details
    // window, UI_ACHIEVEMENT_POP. `showLock` shows a lock if no stage is reached.
    void SetData(const std::shared_ptr<AchievementMsg>& achievement, bool showLock) {
        auto* row = ConfAchievement::Get(achievement->id());
        m_data = achievement;
        int reachedStages = AchievementTools::ReachedStages(*achievement);
        int shownStage = std::max(reachedStages - 1, 0);  // The highest reached stage, or else the first: 0.
        m_Name_lab->SetText(LocalizeModule::GetString(row->name));
        m_Icon_img->SetSprite(row->Stages()[shownStage].icon);
        m_Icon_img->SetColor({1, 1, 1, reachedStages || !showLock ? 1 : 0.6f});
        m_Lock_img->SetVisible(!reachedStages && showLock);
        m_Time_lab->SetVisible(reachedStages);
        m_Time_lab->SetText(CommonTools::MillisToDay(FinishTime(*achievement, shownStage)));
        ShowClaimMark();
    }
    // The player has claimed the reward of a stage. `stageBit` is its bit in submitstatus().
    void OnReceiveData(int64_t id, int32_t stageBit) {
        if (m_data->id() != id) return;
        m_data->set_submitstatus(m_data->submitstatus() | stageBit);
        ShowClaimMark();
    }

private:
    void OnInit() override {
        m_receiveEffect->SetEffectPrefabName("UI_zhuxianrenwu_liwu.prefab");
        AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) {
            AudioEvents::PlayEffectAudio(GameCustomAudioKey::achievement_detail, {});
            UIEvent::ShowUIEventWithParam({.UIName = UIDefine::UI_ACHIEVEMENT_POP, .Param = m_data});
        }));
    }
    void ShowClaimMark() {
        bool canClaim = AchievementTools::HasUnclaimedReward(*m_data);
        m_Tips_img->SetVisible(canClaim);
        m_receiveEffect->SetVisible(canClaim);
    }

    Weak<GameImage> m_Icon_img = Make<GameImage>("icon"), m_Lock_img = Make<GameImage>("Image_lock"),
                    m_Tips_img = Make<GameImage>("Image_tips");
    Weak<GameLabel> m_Name_lab = Make<GameLabel>("Text_name"), m_Time_lab = Make<GameLabel>("Text_time");
    Weak<GameUIEffect> m_receiveEffect = Make<GameUIEffect>("UI_zhuxianrenwu_liwu");
    std::shared_ptr<AchievementMsg> m_data;
};

// The achievements window. One tab lists all achievements, the other those without a reached stage.
class AchievementUILogic final : public BasePageTweenUILogic {
    void OnShow(const Value& param) override {
        Replies::ListenWhileShown<&AchievementUILogic::OnResponse>(this);
        // Raised when the player's coins or cash change, as after claiming a reward. Requests the list again,
        // because the reply also has the new total of achievement points.
        WhileShown(OnReflashAchievement, Bind<&AchievementUILogic::RequestAchievements>(this));
        // Raised by the details window when a reward was claimed.
        WhileShown(OnReceiveData, Bind(this, [this](int64_t id, int32_t stageBit) {
                       for (int i = 0; i < m_Grid_con->ChildCount(); ++i)
                           m_Grid_con->GetChild<AchievementItem>(i)->OnReceiveData(id, stageBit);
                   }));
        BasePageTweenUILogic::OnShow(param);
        LogEvent(UBSEventKeyName::achievement_in, 1.f);
        RequestAchievements();
        CommonHelper::UItween(m_tweenPos);  // slides the window in
        // The profile can lead here while one of these windows is open, which would cover the list.
        for (auto* window : {UIDefine::UI_ENTER_JIGSAW, UIDefine::UI_EVENT_INGAME_ENTRY,
                             UIDefine::UI_ENGER_GAME_UI, UIDefine::UI_MAIL})
            UIEvent::HideUIEvent(window);
    }
    void OnHide() override {
        BasePageTweenUILogic::OnHide();
        m_achieveMent_data.clear();
        UIEvent::HideUIEvent(UIDefine::UI_ACHIEVEMENT_POP);
    }

    void RequestAchievements() {
        GameEvents::NetWorkEvents::SendMsg(std::make_shared<CSAchievementRequest>());
    }
    void OnResponse(const std::shared_ptr<const SCAchievementResponse>& reply) {
        m_TotalLab->SetText(reply->totalcount());  // the player's achievement points
        m_achieveMent_data.clear();
        for (auto& achievement : reply->achievements())
            if (ConfAchievement::Get(achievement.id()))
                m_achieveMent_data.push_back(std::make_shared<AchievementMsg>(achievement));
        std::stable_sort(m_achieveMent_data.begin(), m_achieveMent_data.end(),
                         [](auto& a, auto& b) { return AchievementTools::CompareAchievement(*a, *b); });
        OnReflashPanel();
    }

    void OnPageChangeClick(int page) override {
        BasePageTweenUILogic::OnPageChangeClick(page);
        if (!m_achieveMent_data.empty()) OnReflashPanel();
    }
    // Returns the achievements of the selected tab.
    std::vector<std::shared_ptr<AchievementMsg>> OnFilter() const {
        auto shown = m_achieveMent_data;
        if (m_CurrntIndex == notReachedTab)
            std::erase_if(
                shown, [](auto& achievement) { return AchievementTools::ReachedStages(*achievement) > 0; });
        return shown;
    }
    void OnReflashPanel() {
        auto shown = OnFilter();
        m_emptyListText->SetVisible(shown.empty());
        m_Grid_con->EnsureSize<AchievementItem>(static_cast<int>(shown.size()));
        for (size_t i = 0; i < shown.size(); ++i)
            m_Grid_con->GetChild<AchievementItem>(static_cast<int>(i))
                ->SetData(shown[i], /*showLock=*/m_CurrntIndex != notReachedTab);
    }

    static constexpr int notReachedTab = 1;  // value of m_CurrntIndex, the selected tab
    Weak<KXGUI::TweenPosition> m_tweenPos =
        Make<GameUIComponent>("Panel_down")->gameObject()->Get<KXGUI::TweenPosition>();
    Weak<GameUIContainer> m_Grid_con = Make<GameUIContainer>("Panel_down:Panel:grid");
    Weak<GameUIComponent> m_emptyListText = Make<GameUIComponent>("Panel_down:nothingTips");
    Weak<GameLabel> m_TotalLab = Make<GameLabel>("Panel_down:totalAchievement:Text");
    std::vector<std::shared_ptr<AchievementMsg>> m_achieveMent_data;  // from the last reply
};
REGISTER_WINDOW(AchievementUILogic, "UI_achievement_1.prefab")

}  // namespace
}  // namespace QuarinGame
