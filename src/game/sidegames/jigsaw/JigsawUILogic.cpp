#include <array>

#include "client/player/PlayerInfo.h"
#include "client/services/Analytics.h"
#include "client/services/AskToRetryReward.h"
#include "client/services/CommonHelper.h"
#include "client/services/CommonTools.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/session/GlobalInfo.h"
#include "client/session/LoadingManager.h"
#include "client/session/OfPlayer.h"
#include "config/tables/SceneTables.h"
#include "engine/kernel/AudioModule.h"
#include "engine/kernel/TimeModule.h"
#include "events/AudioEvents.h"
#include "events/SystemEvents.h"
#include "events/UIEvent.h"
#include "events/game/GameEntryEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/PauseEvents.h"
#include "game/common/TimedGames.h"
#include "game/search/SceneModule.h"
#include "game/sidegames/jigsaw/JigsawBoard.h"
#include "net/Replies.h"
#include "platform/Log.h"
#include "ui/windows/UIDefine.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace Platform;
using namespace EngineCore;
using namespace EngineCoreEvents;
using namespace GameEvents;

namespace {

// Plays a jigsaw. There are four time limits, each with a reward: the faster the player, the better the
// reward. A dial shows the time left, with a section for each reward. OnShow() gets two ids: that of the
// scene, which has the time limits and rewards, and that of the jigsaw, which has the pieces.
class JigsawUILogic final : public UILogicBase {
public:
    JigsawUILogic() { NeedUpdateByFrame = true; }

private:
    void OnInit() override;
    void OnShow(const Value& param) override;
    void OnHide() override;
    void Update() override;

    void AddUILogic();  // starts a new game: lets the pieces fly to their pile
    void InitTime();
    void RefreshSeparatorLine();
    std::string GetRewardIcon(size_t idx) const;
    void SendStarTimer();  // when the pieces have arrived, starts the clock here and on the server
    void ShowTime();

    void OnBtnGamePauseClick();
    void SendFinish();
    void Win(const std::shared_ptr<const SCFinishResponse>& reply);
    void Lose(SCFinishResponse reply);
    void ShowResult(const std::shared_ptr<const SCFinishResponse>& reply);
    static constexpr int64_t timeIsOverCode = 4;
    // rewardTimeLimit: the time limit of the reward that the player got, in seconds; 0 for no reward, and
    // timeIsOverCode if the player was too slow. result: 0 if the jigsaw was solved.
    void LogFinish(int64_t rewardTimeLimit, int64_t result) const;

    void OnStarted(const std::shared_ptr<const SCStartResponse>& reply);
    void OnSuspended(const std::shared_ptr<const SCSuspendResponse>& reply);
    void OnResumed(const std::shared_ptr<const SCResumeResponse>& reply);
    void OnReconnected(const std::shared_ptr<const SCJigsawReconnectResponse>& reply);
    void OnQuit(const std::shared_ptr<const SCQuitResponse>& reply);
    void OnFinished(const std::shared_ptr<const SCFinishResponse>& reply);

    // Makes the widgets of the four rewards. Their names contain a number, from firstNumber on.
    template <class T>
    std::array<Weak<T>, 4> MakeFour(const std::string& prefix, int firstNumber,
                                    const std::string& suffix = "") {
        std::array<Weak<T>, 4> widgets;
        for (int i = 0; i < 4; ++i) widgets[i] = Make<T>(prefix + std::to_string(firstNumber + i) + suffix);
        return widgets;
    }

    Weak<GameUIComponent> m_fly_end_point = Make<GameUIComponent>("EndPoint"),  // the pile
        m_block_ray_panel = Make<GameUIComponent>("Panel_Ray_Block");           // blocks taps
    Weak<JigsawBoard> m_jigsaw_item_container = Make<JigsawBoard>("Panel");
    // One for each reward on the dial. They turn about its centre.
    std::array<Weak<GameUIComponent>, 4> m_reward_icon_anchors =
        MakeFour<GameUIComponent>("Panel_down:Panel_2:Panel", 0);
    // Children of these anchors. The icons of the rewards are moved to their positions.
    std::array<Weak<GameUIComponent>, 4> m_reward_icon_anchor_pos_list =
        MakeFour<GameUIComponent>("Panel_down:Panel_2:Panel", 0, ":Anchor");
    std::array<Weak<GameUIComponent>, 4> m_separator_lines =
        MakeFour<GameUIComponent>("Panel_down:Panel_1:Panel4_", 1);
    std::array<Weak<GameImage>, 4> m_reward_icons = MakeFour<GameImage>("Panel_down:Panel_2:Image_", 0);
    std::array<Weak<GameLabel>, 4> m_texts = MakeFour<GameLabel>("Panel_down:Panel_2:Image_", 0, ":Text");
    std::array<Weak<GameImage>, 2> m_time_progress_list{Make<GameImage>("Panel_down:Panel_1:Image_1"),
                                                        Make<GameImage>("Panel_down:Panel_1:image_2")};
    Weak<GameImage> m_hand_of_clock = Make<GameImage>("Panel_down:Panel_1:image_6");
    Weak<GameLabel> m_count_down_time_label = Make<GameLabel>("Panel_down:Panel_1:Text_time");
    Weak<GameButton> m_btnPause = Make<GameButton>("Button_pause");

    int64_t m_cur_scene_id = 0;
    int32_t m_cur_jigsaw_id = 0;
    const ConfJigsawScene* m_scene_data = nullptr;

    enum class Stage {
        FlyIn,
        Playing,
        Complete,  // All pieces are joined. Waits for the server's reply.
        Over
    } m_stage = Stage::Over;
    bool m_isPaused = false;  // by the player
    bool m_isConnectionLost = false;
    bool m_isStartConfirmed = false;  // The server has replied to CSStartRequest.
    float m_total_time = 0;           // the last time limit, in seconds
    float m_cur_time = 0;             // time left, in seconds
};
// The last argument creates a sample parameter, for the test that opens every window.
REGISTER_WINDOW(JigsawUILogic, "UI_jigsaws_1.prefab", [] {
    return Value(std::vector<int64_t>{/*scene*/ 20001, /*jigsaw*/ 1});
})

void JigsawUILogic::OnInit() {
    m_jigsaw_item_container->OnComplete = Bind(this, [this] {
        if (m_stage == Stage::Playing) SendFinish();
    });
    m_btnPause->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) { OnBtnGamePauseClick(); }));
}

void JigsawUILogic::OnShow(const Value& param) {
    if (auto ids = param.Integers(); ids.size() >= 2) {
        m_cur_scene_id = ids[0];
        m_cur_jigsaw_id = static_cast<int32_t>(ids[1]);
    }
    m_scene_data = ConfJigsawScene::Get(m_cur_scene_id);
    if (!m_scene_data) return DebugUtil::LogError("no such jigsaw scene: ", m_cur_scene_id);
    AddUILogic();

    Replies::ListenWhileShown<&JigsawUILogic::OnStarted>(this);
    Replies::ListenWhileShown<&JigsawUILogic::OnSuspended>(this);
    Replies::ListenWhileShown<&JigsawUILogic::OnResumed>(this);
    Replies::ListenWhileShown<&JigsawUILogic::OnReconnected>(this);
    Replies::ListenWhileShown<&JigsawUILogic::OnQuit>(this);
    Replies::ListenWhileShown<&JigsawUILogic::OnFinished>(this);
    // The LoadingManager calls this with true when the connection is lost. OnReconnected() ends the pause.
    WhileShown(UIEvents::UI_Jigsaw_Event::OnPause,
               Bind(this, [this](bool isConnectionLost) { m_isConnectionLost = isConnectionLost; }));
    WhileShown(SystemEvents::OnApplicationPause, Bind(this, [this](bool isInBackground) {
                   if (isInBackground && m_stage == Stage::Playing && !m_isPaused) OnBtnGamePauseClick();
               }));
    LoadingManager::Instance().SetRunningGame(m_cur_scene_id);
}

void JigsawUILogic::AddUILogic() {
    m_stage = Stage::FlyIn;
    InitTime();
    m_btnPause->SetVisible(true);
    m_block_ray_panel->SetActive(true);
    RefreshSeparatorLine();
    ShowTime();
    m_jigsaw_item_container->RefreshJigsaws(m_cur_jigsaw_id);
    float flight = m_jigsaw_item_container->FlyCard(m_fly_end_point->Position());
    TimeModule::Instance().SetTimeout(Bind<&JigsawUILogic::SendStarTimer>(this), flight);
}
void JigsawUILogic::InitTime() {
    m_isPaused = m_isConnectionLost = m_isStartConfirmed = false;
    m_total_time = m_cur_time = static_cast<float>(m_scene_data->TimedRewards().back().seconds);
}

void JigsawUILogic::OnHide() {
    m_jigsaw_item_container->StopAllShine();
    LoadingManager::Instance().SCENE_ID = 0;  // undoes SetRunningGame()
    TimeModule::Instance().RemoveTimeaction(Bind<&JigsawUILogic::SendStarTimer>(this));
    m_stage = Stage::Over;
}

// Places the separator lines and the rewards on the dial. The sections follow each other clockwise, and each
// reward is in the middle of its section.
void JigsawUILogic::RefreshSeparatorLine() {
    auto rewards = m_scene_data->TimedRewards();
    auto turn = [](const Weak<GameUIComponent>& widget, float degreesClockwise) {
        widget->gameObject()->GetTransform()->SetLocalEuler({0, 0, -degreesClockwise});
    };
    float begin = 0;
    for (size_t i = 0; i < 4; ++i) {
        float end = static_cast<float>(rewards[i].seconds) / m_total_time * 360;
        if (i + 1 < 4) turn(m_separator_lines[i + 1], end);  // The first line stays at the top.
        turn(m_reward_icon_anchors[i], (begin + end) / 2);
        m_reward_icons[i]->SetPosition(m_reward_icon_anchor_pos_list[i]->Position());
        m_reward_icons[i]->SetSprite(GetRewardIcon(i));
        m_texts[i]->SetText(rewards[i].amount);
        begin = end;
    }
}

std::string JigsawUILogic::GetRewardIcon(size_t idx) const {
    int32_t kind = m_scene_data->TimedRewards()[idx].kind;
    auto icon = CommonHelper::GetOutputIconName(static_cast<EUNM_BASE_REWARD>(kind));
    if (!icon.empty()) return icon;
    DebugUtil::LogError("jigsaw reward ", idx, " type ", kind, " is error");
    return "label_mail_unread_1.png";  // a neutral icon
}

void JigsawUILogic::SendStarTimer() {
    m_stage = Stage::Playing;
    m_block_ray_panel->SetActive(false);
    NetWorkEvents::SendMsg(MakePlayerRequest<CSStartRequest>());
}

void JigsawUILogic::Update() {
    if (m_stage != Stage::Playing || m_isPaused || m_isConnectionLost) return;
    m_cur_time -= TimeModule::PlayedFrameTime();  // leaves out the time while the window was minimised
    if (m_cur_time > 0) return ShowTime();
    LogFinish(timeIsOverCode, /*result=*/1);
    Lose(SCFinishResponse());
}

void JigsawUILogic::ShowTime() {
    float timeLeft = m_cur_time / m_total_time;  // from 0 to 1
    for (auto& image : m_time_progress_list) image->SetFillAmmount(timeLeft);
    // The hand runs clockwise: positive angles are counter-clockwise, and they decrease.
    m_hand_of_clock->gameObject()->GetTransform()->SetLocalEuler({0, 0, timeLeft * 360});
    m_count_down_time_label->SetText(CommonTools::SecondToStringMMSS(m_cur_time));
}

void JigsawUILogic::OnBtnGamePauseClick() {
    if (m_stage == Stage::Over) return;  // The result is loading, and the pause window would outlast it.
    m_isPaused = true;
    NetWorkEvents::SendMsg(MakePlayerRequest<CSSuspendRequest>());
    UIEvent::ShowUIEventWithParam(
        {.UIName = UIDefine::UI_GAME_MAIN_SETTING,
         .Param = std::make_shared<PauseData>(ENUM_SEARCH_MODE::E_JIGSAW, m_cur_scene_id)});
}

void JigsawUILogic::SendFinish() {
    m_stage = Stage::Complete;
    SceneModule::StoreUnclaimedJigsaw(m_cur_scene_id);
    auto request = std::make_shared<CSFinishRequest>();
    request->set_sceneid(m_cur_scene_id);
    request->set_result(1);  // solved; but in the reply, 0 means success
    NetWorkEvents::SendMsg(request);
}

void JigsawUILogic::OnStarted(const std::shared_ptr<const SCStartResponse>& reply) {
    m_isStartConfirmed = !MsgStatusCodeUtil::OnError(reply->result());
}
void JigsawUILogic::OnSuspended(const std::shared_ptr<const SCSuspendResponse>& reply) {
    MsgStatusCodeUtil::OnError(reply->result());  // only reports an error: the clock has stopped already
}
void JigsawUILogic::OnResumed(const std::shared_ptr<const SCResumeResponse>& reply) {
    if (!MsgStatusCodeUtil::OnError(reply->result())) m_isPaused = false;
}
void JigsawUILogic::OnReconnected(const std::shared_ptr<const SCJigsawReconnectResponse>& reply) {
    if (MsgStatusCodeUtil::OnError(*reply)) return;
    m_isConnectionLost = false;
    // Some requests may have been lost with the connection: send them again.
    if (m_isPaused) NetWorkEvents::SendMsg(MakePlayerRequest<CSSuspendRequest>());
    if (m_stage != Stage::FlyIn && !m_isStartConfirmed)
        NetWorkEvents::SendMsg(MakePlayerRequest<CSStartRequest>());
    if (m_stage == Stage::Complete) SendFinish();
}
void JigsawUILogic::OnQuit(const std::shared_ptr<const SCQuitResponse>& reply) {
    MsgStatusCodeUtil::OnError(reply->result());
    CloseFrame();
    // Show the city tab: if the jigsaw was started from another tab, the window of that tab has been closed.
    UIEvents::UI_GameEntry_Event::OnOpenPanel(UIDefine::UI_CITY);
}

void JigsawUILogic::OnFinished(const std::shared_ptr<const SCFinishResponse>& reply) {
    if (m_stage != Stage::Complete) return;  // This is the reply to a repeated request.
    if (AskToRetryReward(reply->result(), /*retry=*/Bind<&JigsawUILogic::SendFinish>(this),
                         /*giveUp=*/Bind(this, [this] { Lose(SCFinishResponse()); })))
        return;  // The server couldn't save the reward, and the player is being asked whether to retry.
    if (MsgStatusCodeUtil::OnError(reply->result())) return Lose(*reply);
    Win(reply);
}

void JigsawUILogic::Win(const std::shared_ptr<const SCFinishResponse>& reply) {
    m_stage = Stage::Over;
    m_btnPause->SetVisible(false);
    m_jigsaw_item_container->PlayWinEffect(Bind(this, [this, reply] {
        m_btnPause->SetVisible(true);
        ShowResult(reply);
    }));
    if (auto player = GlobalInfo::MY_PLAYER_INFO(); player && reply->propid() != 0)
        player->AddSingleBagInfo(reply->propid(), 1);
    // In a reward, percent() is the time limit in seconds.
    LogFinish(reply->rewards().empty() ? 0 : reply->rewards().rbegin()->percent(), reply->result());
}

void JigsawUILogic::Lose(SCFinishResponse reply) {
    m_stage = Stage::Over;
    reply.set_result(1);  // Any result other than 0 makes the result window show a loss.
    ShowResult(std::make_shared<const SCFinishResponse>(reply));
}

void JigsawUILogic::ShowResult(const std::shared_ptr<const SCFinishResponse>& reply) {
    UIEvent::ShowUIEventWithParam(
        {.UIName = UIDefine::UI_WIN,
         .Param = std::make_shared<WinFailData>(ENUM_SEARCH_MODE::E_JIGSAW, reply)});
}

void JigsawUILogic::LogFinish(int64_t rewardTimeLimit, int64_t result) const {
    LogEvent(UBSEventKeyName::Pintu_finish, {},
             UBSParams{{UBSParamKeyName::ContentID, int64_t{m_cur_jigsaw_id}},
                       {UBSParamKeyName::ContentType, rewardTimeLimit},
                       {UBSParamKeyName::Success, result}});
}

}  // namespace
}  // namespace QuarinGame
