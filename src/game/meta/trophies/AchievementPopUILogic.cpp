#include "client/player/PlayerInfo.h"
#include "client/services/Analytics.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/services/LocalizeModule.h"
#include "client/session/GlobalInfo.h"
#include "engine/kernel/AudioModule.h"
#include "events/AudioEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/PlayerEvents.h"
#include "events/game/ProfileEvents.h"
#include "game/common/PlayerAchievementComponent.h"
#include "net/Replies.h"
#include "platform/system/Format.h"
#include "protocol/StatusCodes.h"
#include "ui/windows/GameUIEffect.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;
using namespace GameEvents::UIEvents;
using Platform::Bind;
using Platform::Colour;

namespace {

enum class StageState { NotReached, CanBeClaimed, Claimed };

// One of the three stages of an achievement, with its condition and rewards.
class AchievementPopItem final : public GameUIComponent {
public:
    void SetData(const AchievementMsg& achievement, const ConfAchievement& row, int stage) {
        m_Id = achievement.id();
        m_Stage = stage;
        m_data = row.Stages()[stage];
        m_hasReceive = false;  // no reply is pending
        m_Icon_img->SetSprite(m_data.icon);
        m_Time_lab->SetText(CommonTools::MillisToDay(FinishTime(achievement, stage)));
        m_Term_lab->SetText(LocalizeModule::GetString("Achievement_" + std::to_string(row.type)));
        m_Achieve_lab->SetText(m_data.points);
        m_Cash_lab->SetText(m_data.cash);
        m_lockEffect->SetEffectPrefabName("UI_chengjiu0" + std::to_string(stage + 1) + ".prefab");

        bool isReached = achievement.progress() >= m_data.requiredProgress;
        m_Percent01_lab->SetText(isReached ? m_data.requiredProgress : achievement.progress());
        m_Percent02_lab->SetText("/" + std::to_string(m_data.requiredProgress));
        SetState(!isReached                                ? StageState::NotReached
                 : achievement.submitstatus() & StageBit() ? StageState::Claimed
                                                           : StageState::CanBeClaimed);
    }

private:
    void OnInit() override {
        m_Receive_btn->ClickSound = GameCustomAudioKey::achievement_get;
        m_Receive_btn->AddClickCallBack(Bind<&AchievementPopItem::OnGetAchieve>(this));
    }
    void OnShow(const Value&) override { Replies::ListenWhileShown<&AchievementPopItem::OnResponse>(this); }

    // AchievementMsg::submitstatus() has this bit if the reward of the stage was claimed. The lowest bit
    // isn't used.
    int32_t StageBit() const { return 2 << m_Stage; }
    // m_SmallLock_img shows a lock or a gift box, and m_lockEffect marks a reward that can be claimed.
    void SetState(StageState state) {
        bool isLocked = state == StageState::NotReached, canBeClaimed = state == StageState::CanBeClaimed,
             isClaimed = state == StageState::Claimed;
        constexpr Colour white;
        m_Icon_img->SetColor(isLocked ? Colour{0.494f, 0.494f, 0.494f, 0.549f} : white);
        m_SmallLock_img->SetColor(canBeClaimed ? white : m_SmallLockColor_color);
        m_RewardBG_img->SetColor(canBeClaimed ? m_NormalRewardBG_color : m_GrayColor_color);
        m_Achieve_lab->SetColor(isClaimed ? m_CashGray_color : m_NormalReward01_color);
        m_Cash_lab->SetColor(isClaimed      ? m_CashGray_color
                             : canBeClaimed ? m_NormalReward02_color
                                            : m_NormalReward01_color);
        m_Percent01_lab->SetColor(isClaimed      ? m_NormalText_color
                                  : canBeClaimed ? m_NumberGreenColor
                                                 : m_NumberRedColor);
        m_Percent02_lab->SetColor(isClaimed ? m_NormalText_color : m_NumberGreenColor);
        m_SmallLock_img->SetSprite(isLocked ? "icon_lock_2.png" : "icon_giftbox_1.png");
        m_BigLock_img->SetVisible(isLocked);
        m_Time_lab->SetVisible(!isLocked);
        m_Receive_btn->SetVisible(canBeClaimed);
        m_lockEffect->SetVisible(canBeClaimed);
        m_Receive_img->SetVisible(isClaimed);
    }

    // Claims the reward.
    void OnGetAchieve(const Weak<SceneObject>&) {
        m_hasReceive = true;  // The reply is pending.
        auto request = std::make_shared<CSAchievementSubmitRequest>();
        request->set_id(m_Id);
        request->set_stage(m_Stage + 1);
        GameEvents::NetWorkEvents::SendMsg(request);
    }
    void OnResponse(const std::shared_ptr<const SCAchievementSubmitResponse>& reply) {
        // Each reply reaches all three stages, and several taps lead to several replies. A stage only
        // handles the first reply after its own request.
        if (!std::exchange(m_hasReceive, false)) return;
        // Whether an earlier request has claimed the reward, but its reply got lost.
        bool wasClaimedBefore =
            reply->has_status() && reply->status().code() == MsgStatusCodeUtil::ACHIEVEMENT_SUBMITTED;
        if (reply->has_status() && !wasClaimedBefore) return;  // an error
        SetState(StageState::Claimed);
        UI_Achievement_Event::OnReceiveData(m_Id, StageBit());  // updates the list behind this window
        // The server has already added the cash: request its player info instead of adding the cash here.
        if (wasClaimedBefore) return GameEvents::PlayerEvents::RequestLatestPlayerInfo();
        // ContentType is the stage, counted from 0.
        LogEvent(
            UBSEventKeyName::achievement_get, 1.f,
            UBSParams{{UBSParamKeyName::ContentID, m_Id}, {UBSParamKeyName::ContentType, int64_t{m_Stage}}});
        if (auto player = GlobalInfo::MY_PLAYER_INFO()) player->ChangeCash(m_data.cash);
    }

    static constexpr Colour m_NormalRewardBG_color{0.149f, 0.556f, 1, 1},
        m_GrayColor_color{0.541f, 0.611f, 0.686f, 1}, m_SmallLockColor_color{0.827f, 0.827f, 0.905f, 1},
        m_CashGray_color{0.494f, 0.494f, 0.494f, 1}, m_NormalReward01_color{0.615f, 0.29f, 0, 1},
        m_NormalReward02_color{0.109f, 0.474f, 0, 1}, m_NormalText_color{0.074f, 0.258f, 0.396f, 1},
        m_NumberGreenColor{0.078f, 0.474f, 0, 1}, m_NumberRedColor{0.788f, 0.196f, 0.196f, 1};

    Weak<GameImage> m_Icon_img = Make<GameImage>("RawImage"), m_BigLock_img = Make<GameImage>("Image_lock"),
                    m_SmallLock_img = Make<GameImage>("Image:Image"),
                    m_RewardBG_img = Make<GameImage>("Image"),
                    m_Receive_img = Make<GameImage>("Image_received");
    // m_Term_lab: the condition. m_Percent..: the progress and the goal, "3" and "/10". m_Achieve_lab: the
    // points for the stage.
    Weak<GameLabel> m_Time_lab = Make<GameLabel>("Text_time"), m_Term_lab = Make<GameLabel>("Text_1"),
                    m_Percent01_lab = Make<GameLabel>("Text_2"), m_Percent02_lab = Make<GameLabel>("Text_3"),
                    m_Achieve_lab = Make<GameLabel>("Image:Image_1:Text"),
                    m_Cash_lab = Make<GameLabel>("Image:Image_2:Text");
    Weak<GameButton> m_Receive_btn = Make<GameButton>("btn_1");
    Weak<GameUIEffect> m_lockEffect = Make<GameUIEffect>("UI_chengjiu");
    int64_t m_Id = 0;
    int m_Stage = 0;  // 0 to 2
    ConfAchievement::Stage m_data;
    bool m_hasReceive = false;  // a reply to OnGetAchieve() is pending
};

// Shows an achievement with its stages.
class AchievementPopUILogic final : public UILogicBase {
    void OnInit() override {
        StaysOpenAfterOutage = false;  // closes if the connection was lost
        for (auto* closing : {"Button_close", /*the background*/ "Image"})
            Make<GameUIComponent>(closing)->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) {
                AudioEvents::PlayEffectAudio(EngineCommonAudioKey::Close_Window, {});
                CloseFrame();
            }));
    }
    void OnShow(const Value& param) override {
        auto achievement = param.Shared<AchievementMsg>();
        auto* row = achievement ? ConfAchievement::Get(achievement->id()) : nullptr;
        if (!row) return;
        m_Name_lab->SetText(LocalizeModule::GetString(row->name));
        m_Desc_lab->SetText(LocalizeModule::GetString(row->info));
        // `nobility` is the id of a title that the player gets, too; -1 if there is none.
        auto* title = ConfTitle::Get(Platform::ParseIntegerOrZero(row->nobility));
        m_Title_lab->SetVisible(title != nullptr);
        if (title) m_Title_lab->SetText(LocalizeModule::GetString(title->name));
        for (int stage = 0; stage < 3; ++stage) m_stages[stage]->SetData(*achievement, *row, stage);
    }

    Weak<GameLabel> m_Name_lab = Make<GameLabel>("name"), m_Desc_lab = Make<GameLabel>("desc"),
                    m_Title_lab = Make<GameLabel>("title");
    Weak<AchievementPopItem> m_stages[3] = {Make<AchievementPopItem>("Image_1"),
                                            Make<AchievementPopItem>("Image_2"),
                                            Make<AchievementPopItem>("Image_3")};
};
// The last argument creates sample data for a test that opens every window.
REGISTER_WINDOW(AchievementPopUILogic, "UI_achievement_2.prefab", [] {
    auto achievement = std::make_shared<AchievementMsg>();
    achievement->set_id(1);
    achievement->set_progress(40);
    achievement->set_submitstatus(2);  // the reward of the first stage was claimed
    achievement->set_finishtime1(1'800'000'000'000);
    achievement->set_finishtime2(1'800'500'000'000);
    return Value(std::shared_ptr<const AchievementMsg>(achievement));
})

}  // namespace
}  // namespace QuarinGame
