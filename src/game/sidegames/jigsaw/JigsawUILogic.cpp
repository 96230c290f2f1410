#include <algorithm>
#include <array>
#include <cstdlib>

#include "client/player/PlayerInfo.h"
#include "client/services/Analytics.h"
#include "client/services/CommonHelper.h"
#include "client/services/CommonTools.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/session/GlobalInfo.h"
#include "client/session/LoadingManager.h"
#include "config/tables/SceneTables.h"
#include "engine/kernel/AudioModule.h"
#include "engine/kernel/StringUtils.h"
#include "engine/kernel/TimeModule.h"
#include "events/AudioEvents.h"
#include "events/SystemEvents.h"
#include "events/UIEvent.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/PauseEvents.h"
#include "game/search/GameResult.h"
#include "game/sidegames/jigsaw/JigsawDataManager.h"
#include "game/sidegames/jigsaw/JigsawItem.h"
#include "net/Replies.h"
#include "platform/Log.h"
#include "platform/system/Random.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace Platform;
using namespace EngineCore;
using namespace EngineCoreEvents;
using namespace GameEvents;

namespace {

constexpr int m_mx_size = 4;  // rows, and columns

template <class Request>
void SendOfPlayer() {
    auto request = std::make_shared<Request>();
    request->set_playerid(GlobalInfo::MY_PLAYER_ID);
    NetWorkEvents::SendMsg(request);
}

// The board of a jigsaw: its pieces, the clock, and what there is to win on its dial.
class JigsawUILogic final : public UILogicBase {
public:
    JigsawUILogic() { NeedUpdateByFrame = true; }

private:
    void OnInit() override;
    void OnShow(const Value& param) override;
    void OnHide() override;
    void Update() override;

    void RefreshJigsaws();
    void RefreshSeparatorLine();
    std::string GetRewardIcon(size_t idx) const;
    void FlyCard();
    void BeginPlay();
    void ShowTime();

    void PickUpJigsaw(Weak<SceneObject> piece);
    void PutDownJigsaw(Weak<SceneObject> piece);
    static void LayDown(const JigsawItem& group);
    Weak<JigsawItem> GroupOf(const Weak<SceneObject>& piece) const;
    std::optional<Vec3> IsNear(const JigsawItem::Cell& moved, const JigsawItem::Cell& neighbour) const;
    void MoveAndCombine(const Weak<JigsawItem>& moved, const Weak<JigsawItem>& other, const Vec3& offset);

    void OnBtnGamePauseClick();
    void SendFinish();
    void Win(const std::shared_ptr<const SCFinishResponse>& reply);
    void Lose(SCFinishResponse reply);
    void ShowResult(const std::shared_ptr<const SCFinishResponse>& reply);
    void LogFinish(int64_t contentType, int64_t success) const;

    void OnStarted(const std::shared_ptr<const SCStartResponse>& reply);
    void OnSuspended(const std::shared_ptr<const SCSuspendResponse>& reply);
    void OnResumed(const std::shared_ptr<const SCResumeResponse>& reply);
    void OnReconnected(const std::shared_ptr<const SCJigsawReconnectResponse>& reply);
    void OnQuit(const std::shared_ptr<const SCQuitResponse>& reply);
    void OnFinished(const std::shared_ptr<const SCFinishResponse>& reply);

    template <class T>
    std::array<Weak<T>, 4> MakeFour(const std::string& before, int first, const std::string& after = "") {
        std::array<Weak<T>, 4> all;
        for (int i = 0; i < 4; ++i) all[i] = Make<T>(before + std::to_string(first + i) + after);
        return all;
    }

    Weak<GameUIComponent> m_fly_end_point = Make<GameUIComponent>("EndPoint"),
                          m_block_ray_panel = Make<GameUIComponent>("Panel_Ray_Block");
    Weak<GameUIContainer> m_jigsaw_item_container = Make<GameUIContainer>("Panel");
    std::array<Weak<GameUIComponent>, 4> m_reward_icon_anchors =
                                             MakeFour<GameUIComponent>("Panel_down:Panel_2:Panel", 0),
                                         m_reward_icon_anchor_pos_list = MakeFour<GameUIComponent>(
                                             "Panel_down:Panel_2:Panel", 0, ":Anchor"),
                                         m_separator_lines =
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
    std::vector<Weak<JigsawItem>> m_drag_able_parents_list;  // row by row; without those that were joined
    Vec2 m_logic_rect_size{0};

    // What is asked of the server holds for both sides: it has a clock of its own.
    enum class Stage { FlyIn, Playing, Complete, Over } m_stage = Stage::Over;
    bool m_isPaused = false, m_isStartKnown = false;
    float m_total_time = 0, m_cur_time = 0;  // seconds; the second one is what is left
    Weak<KXGUI::TweenScale> m_ts;
};
REGISTER_WINDOW(JigsawUILogic, "UI_jigsaws_1.prefab", [] { return Value(std::vector<int64_t>{20001, 1}); })

void JigsawUILogic::OnInit() {
    m_logic_rect_size = m_jigsaw_item_container->GetTemplate()->GetRect()->Size();
    m_btnPause->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) { OnBtnGamePauseClick(); }));
}

void JigsawUILogic::OnShow(const Value& param) {
    if (auto ids = param.Integers(); ids.size() >= 2) {
        m_cur_scene_id = ids[0];
        m_cur_jigsaw_id = static_cast<int32_t>(ids[1]);
    }
    LoadingManager::Instance().SCENE_ID = m_cur_scene_id;
    m_scene_data = ConfJigsawScene::Get(m_cur_scene_id);
    if (!m_scene_data) return Log::Error("no such jigsaw scene: ", m_cur_scene_id);
    m_stage = Stage::FlyIn;
    m_isPaused = m_isStartKnown = false;
    m_total_time = m_cur_time = static_cast<float>(m_scene_data->percent4);
    m_jigsaw_item_container->SetScale(Vec3(1));
    m_btnPause->SetVisible(true);
    RefreshJigsaws();
    FlyCard();

    Replies::ListenWhileShown<&JigsawUILogic::OnStarted>(this);
    Replies::ListenWhileShown<&JigsawUILogic::OnSuspended>(this);
    Replies::ListenWhileShown<&JigsawUILogic::OnResumed>(this);
    Replies::ListenWhileShown<&JigsawUILogic::OnReconnected>(this);
    Replies::ListenWhileShown<&JigsawUILogic::OnQuit>(this);
    Replies::ListenWhileShown<&JigsawUILogic::OnFinished>(this);
    WhileShown(UIEvents::UI_Jigsaw_Event::OnPause, Bind(this, [this](bool paused) { m_isPaused = paused; }));
    // Whoever leaves the game for a moment shall not lose by it.
    WhileShown(SystemEvents::OnApplicationPause, Bind(this, [this](bool paused) {
                   if (paused && m_stage == Stage::Playing && !m_isPaused) OnBtnGamePauseClick();
               }));
}

void JigsawUILogic::OnHide() {
    LoadingManager::Instance().SCENE_ID = 0;
    TimeModule::Instance().RemoveTimeaction(Bind<&JigsawUILogic::BeginPlay>(this));
    m_stage = Stage::Over;
    for (auto& group : m_drag_able_parents_list) group->StopShine();
}

void JigsawUILogic::RefreshJigsaws() {
    RefreshSeparatorLine();
    ShowTime();
    m_jigsaw_item_container->Clear();
    m_drag_able_parents_list.clear();
    m_block_ray_panel->SetActive(true);
    auto jigsaw = JigsawDataManager::Instance().GetJigsaw(m_cur_jigsaw_id);
    if (!jigsaw) return Log::Error("no such jigsaw: ", m_cur_jigsaw_id);
    for (int row = 0; row < m_mx_size; ++row)
        for (int column = 0; column < m_mx_size; ++column) {
            auto* chip = jigsaw->GetChip(row, column);
            if (!chip) continue;
            auto piece = m_jigsaw_item_container->AddChild<JigsawItem>();
            piece->gameObject()->SetName(Join(row, column));
            piece->SetChip(row, column, *chip);
            piece->SetVisible(true);
            piece->FirstIcon()->RegisterMoveBegin(Bind<&JigsawUILogic::PickUpJigsaw>(this));
            piece->FirstIcon()->ReisterMoveEnd(Bind<&JigsawUILogic::PutDownJigsaw>(this));
            m_drag_able_parents_list.push_back(piece);
        }
}

// Each reward stands in the middle of its part of the dial, which runs clockwise.
void JigsawUILogic::RefreshSeparatorLine() {
    const std::array seconds{m_scene_data->percent1, m_scene_data->percent2, m_scene_data->percent3,
                             m_scene_data->percent4};
    const std::array amounts{m_scene_data->num1, m_scene_data->num2, m_scene_data->num3, m_scene_data->num4};
    auto turn = [](const Weak<GameUIComponent>& part, float degrees) {
        part->gameObject()->GetTransform()->SetLocalEuler({0, 0, -degrees});
    };
    float begin = 0;
    for (size_t i = 0; i < 4; ++i) {
        float end = static_cast<float>(seconds[i]) / m_total_time * 360;
        if (i + 1 < 4) turn(m_separator_lines[i + 1], end);
        turn(m_reward_icon_anchors[i], (begin + end) / 2);
        m_reward_icons[i]->SetPosition(m_reward_icon_anchor_pos_list[i]->Position());
        m_reward_icons[i]->SetSprite(GetRewardIcon(i));
        m_texts[i]->SetText(amounts[i]);
        begin = end;
    }
}

std::string JigsawUILogic::GetRewardIcon(size_t idx) const {
    const std::array kinds{m_scene_data->type1, m_scene_data->type2, m_scene_data->type3,
                           m_scene_data->type4};
    auto icon = CommonHelper::GetOutputIconName(static_cast<EUNM_BASE_REWARD>(kinds[idx]));
    if (!icon.empty()) return icon;
    Log::Error("jigsaw reward ", idx, " type ", kinds[idx], " is error");
    return "label_mail_unread_1.png";
}

// From all sides onto one pile, one after the other.
void JigsawUILogic::FlyCard() {
    const float far = 0.8f * RectTransform::canvasSize.x;
    float duration = 0;
    auto order = GetRandomList(static_cast<int>(m_drag_able_parents_list.size()));
    for (size_t i = 0; i < order.size(); ++i) {
        auto piece = m_drag_able_parents_list[static_cast<size_t>(order[i])];
        auto object = piece->gameObject();
        duration = 1 + 0.1f * static_cast<float>(i);
        auto fly = KXGUI::UITweener::Begin<KXGUI::TweenPosition>(object, duration);
        fly->worldSpace = true;
        fly->easeType = KXGUI::EaseType::easeInOutQuad;
        fly->to = m_fly_end_point->Position() - (piece->FirstIcon()->Position() - piece->Position());
        object->GetRect()->SetAnchoredPosition(far * Random::Direction());
        fly->from = fly->Read();
        object->SetSiblingIndex(static_cast<int>(object->Parent()->ChildCount()));
        object->GetTransform()->SetLocalEuler({0, 0, Random::Float(0, 360)});
        KXGUI::CustomTweenRotation::Begin(object, duration, Vec3(0))->easeType =
            KXGUI::EaseType::easeInOutQuad;
    }
    TimeModule::Instance().SetTimeout(Bind<&JigsawUILogic::BeginPlay>(this), duration);
}

void JigsawUILogic::BeginPlay() {
    m_stage = Stage::Playing;
    m_block_ray_panel->SetActive(false);
    SendOfPlayer<CSStartRequest>();
}

void JigsawUILogic::Update() {
    if (m_stage != Stage::Playing || m_isPaused) return;
    m_cur_time -= TimeModule::DeltaTime();
    if (m_cur_time > 0) return ShowTime();
    LogFinish(4, 1);
    Lose({});
}

void JigsawUILogic::ShowTime() {
    float share = m_cur_time / m_total_time;
    for (auto& image : m_time_progress_list) image->SetFillAmmount(share);
    m_hand_of_clock->gameObject()->GetTransform()->SetLocalEuler({0, 0, share * 360});
    m_count_down_time_label->SetText(CommonTools::SecondToStringMMSS(m_cur_time));
}

Weak<JigsawItem> JigsawUILogic::GroupOf(const Weak<SceneObject>& piece) const {
    auto found = std::find_if(m_drag_able_parents_list.begin(), m_drag_able_parents_list.end(),
                              [&](auto& group) { return group->gameObject() == piece; });
    return found == m_drag_able_parents_list.end() ? Weak<JigsawItem>() : *found;
}

void JigsawUILogic::PickUpJigsaw(Weak<SceneObject> piece) {
    AudioEvents::PlayEffectAudio("jigsaw_click", {});
    if (auto moved = GroupOf(piece)) moved->Shadow(true);
}

void JigsawUILogic::PutDownJigsaw(Weak<SceneObject> piece) {
    auto moved = GroupOf(piece);
    if (!moved) return;
    moved->Shadow(false);
    for (auto& cell : moved->Cells())
        for (auto& group : m_drag_able_parents_list) {
            if (group == moved) continue;
            for (auto& neighbour : group->Cells())
                if (auto offset = IsNear(cell, neighbour)) {
                    AudioEvents::PlayEffectAudio("jigsaw_putdone", {});
                    return MoveAndCombine(moved, group, *offset);
                }
        }
    AudioEvents::PlayEffectAudio("jigsaw_put", {});
    LayDown(*moved);
}
// No loose piece gets lost under those that are joined.
void JigsawUILogic::LayDown(const JigsawItem& group) {
    constexpr int afterTemplate = 1;
    if (group.Cells().size() > 1) group.gameObject()->SetSiblingIndex(afterTemplate);
}

// How far a cell is from its place beside a neighbour; none when that is too far, or they are no neighbours.
std::optional<Vec3> JigsawUILogic::IsNear(const JigsawItem::Cell& moved,
                                          const JigsawItem::Cell& neighbour) const {
    constexpr float m_straight_near_dis = 16, m_oblique_near_dis = 10;  // canvas units
    int right = moved.column - neighbour.column, down = moved.row - neighbour.row;
    if (std::abs(right) > 1 || std::abs(down) > 1) return {};
    auto place = neighbour.rect->GetTransform()->Position() + Vec3(m_logic_rect_size * Vec2(right, -down), 0);
    auto offset = place - moved.rect->GetTransform()->Position();
    float reach = right != 0 && down != 0 ? m_oblique_near_dis : m_straight_near_dis;
    if (glm::dot(Vec2(offset), Vec2(offset)) > reach * reach) return {};
    return offset;
}

void JigsawUILogic::MoveAndCombine(const Weak<JigsawItem>& moved, const Weak<JigsawItem>& other,
                                   const Vec3& offset) {
    moved->SetPosition(moved->Position() + offset);
    moved->Combine(*other);
    std::erase(m_drag_able_parents_list, Weak<JigsawItem>(other));
    moved->Shine();
    LayDown(*moved);
    if (m_drag_able_parents_list.size() == 1 && m_stage == Stage::Playing) SendFinish();
}

void JigsawUILogic::OnBtnGamePauseClick() {
    AudioEvents::PlayEffectAudio(EngineCommonAudioKey::Button_Click_Common, {});
    m_isPaused = true;
    SendOfPlayer<CSSuspendRequest>();
    UIEvent::ShowUIEventWithParam(
        {.UIName = UIDefine::UI_GAME_MAIN_SETTING,
         .Param = std::make_shared<PauseData>(ENUM_SEARCH_MODE::E_JIGSAW, m_cur_scene_id)});
}

void JigsawUILogic::SendFinish() {
    m_stage = Stage::Complete;
    auto request = std::make_shared<CSFinishRequest>();
    request->set_sceneid(m_cur_scene_id);
    request->set_result(1);
    NetWorkEvents::SendMsg(request);
}

void JigsawUILogic::OnStarted(const std::shared_ptr<const SCStartResponse>& reply) {
    m_isStartKnown = !MsgStatusCodeUtil::OnError(reply->result());
}
void JigsawUILogic::OnSuspended(const std::shared_ptr<const SCSuspendResponse>& reply) {
    MsgStatusCodeUtil::OnError(reply->result());
}
void JigsawUILogic::OnResumed(const std::shared_ptr<const SCResumeResponse>& reply) {
    if (!MsgStatusCodeUtil::OnError(reply->result())) m_isPaused = false;
}
void JigsawUILogic::OnReconnected(const std::shared_ptr<const SCJigsawReconnectResponse>& reply) {
    if (MsgStatusCodeUtil::OnError(*reply)) return;
    m_isPaused = false;
    // What was lost with the connection is said again.
    if (m_stage != Stage::FlyIn && !m_isStartKnown) SendOfPlayer<CSStartRequest>();
    if (m_stage == Stage::Complete) SendFinish();
}
void JigsawUILogic::OnQuit(const std::shared_ptr<const SCQuitResponse>& reply) {
    MsgStatusCodeUtil::OnError(reply->result());
    CloseFrame();
}

void JigsawUILogic::OnFinished(const std::shared_ptr<const SCFinishResponse>& reply) {
    if (m_stage != Stage::Complete) return;  // the answer to a question that was asked twice
    if (MsgStatusCodeUtil::OnError(reply->result())) return Lose(*reply);
    Win(reply);
}

void JigsawUILogic::Win(const std::shared_ptr<const SCFinishResponse>& reply) {
    m_stage = Stage::Over;
    m_btnPause->SetVisible(false);
    m_block_ray_panel->SetActive(true);
    constexpr float duration = 1.5f;
    m_ts = KXGUI::TweenScale::Begin(m_jigsaw_item_container->gameObject(), duration, Vec3(1.15f), m_ts);
    m_ts->SetOnFinished(Bind(this, [this, reply] { ShowResult(reply); }));

    // The picture comes to the middle, so that all of it is seen.
    if (!m_drag_able_parents_list.empty()) {
        auto picture = m_drag_able_parents_list.front();
        Vec3 sum(0);
        for (auto& cell : picture->Cells()) sum += cell.rect->GetTransform()->Position();
        auto off = sum / static_cast<float>(picture->Cells().size()) - m_jigsaw_item_container->Position();
        auto place = picture->Widget()->AnchoredPosition3() - Vec3(Vec2(off), 0);
        auto slide = KXGUI::UITweener::Begin<KXGUI::TweenPosition>(picture->gameObject(), duration / 2);
        slide->worldSpace = false;
        slide->from = slide->Read();
        slide->to = place;
    }

    if (auto player = GlobalInfo::MY_PLAYER_INFO(); player && reply->propid() != 0)
        player->AddSingleBagInfo(reply->propid(), 1);
    LogFinish(reply->rewards().empty() ? 0 : reply->rewards().rbegin()->percent(), reply->result());
}

void JigsawUILogic::Lose(SCFinishResponse reply) {
    m_stage = Stage::Over;
    reply.set_result(1);
    ShowResult(std::make_shared<const SCFinishResponse>(reply));
}

void JigsawUILogic::ShowResult(const std::shared_ptr<const SCFinishResponse>& reply) {
    UIEvent::ShowUIEventWithParam(
        {.UIName = UIDefine::UI_WIN,
         .Param = std::make_shared<WinFailData>(ENUM_SEARCH_MODE::E_JIGSAW, reply)});
}

void JigsawUILogic::LogFinish(int64_t contentType, int64_t success) const {
    LogEvent(UBSEventKeyName::Pintu_finish, {},
             UBSParams{{UBSParamKeyName::ContentID, int64_t{m_cur_jigsaw_id}},
                       {UBSParamKeyName::ContentType, contentType},
                       {UBSParamKeyName::Success, success}});
}

}  // namespace
}  // namespace QuarinGame
