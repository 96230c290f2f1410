#include "game/sidegames/jigsaw/JigsawBoard.h"

#include <algorithm>
#include <cstdlib>

#include "client/services/GameCustomAudioKey.h"
#include "engine/kernel/CommonUtils.h"
#include "events/AudioEvents.h"
#include "game/sidegames/jigsaw/JigsawDataManager.h"
#include "platform/Log.h"
#include "platform/system/Random.h"

namespace QuarinGame {

using namespace Platform;
using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;

// Joined pieces form a group (JigsawItem), which moves as a whole. At first, each piece is a group of its
// own. The object of a group has a child for the picture of each piece. When the player drags a picture, the
// whole group follows. m_drag_able_parents_list has all groups.

void JigsawBoard::RefreshJigsaws(int32_t jigsawId) {
    Clear();
    SetScale(Vec3(1));
    m_drag_able_parents_list.clear();
    auto jigsaw = JigsawDataManager::Instance().GetJigsaw(jigsawId);
    if (!jigsaw) return DebugUtil::LogError("no such jigsaw: ", jigsawId);
    constexpr int m_mx_size = 4;  // number of rows and of columns
    for (int row = 0; row < m_mx_size; ++row)
        for (int column = 0; column < m_mx_size; ++column) {
            auto* chip = jigsaw->GetChip(row, column);
            if (!chip) continue;  // The jigsaw has no piece at this position.
            auto group = AddChild<JigsawItem>();
            group->gameObject()->SetName(Join(row, column));  // such as "03"
            group->SetTex(row, column, *chip);
            group->SetVisible(true);
            auto picture = group->FirstPicture();
            // The callbacks for the begin and the end of a drag get the group's object.
            picture->RegisterMoveBegin(Bind<&JigsawBoard::PickUpJigsaw>(this));
            picture->ReisterMoveEnd(Bind<&JigsawBoard::PutDownJigsaw>(this));
            // A tap counts as a drop, too. At the end of a drag, this callback comes before the one above,
            // while IsDragging() is still true.
            picture->AddPressUpCallBack(Bind(this, [this, picture](const Weak<SceneObject>& pictureObject) {
                if (!picture->IsDragging()) PutDownJigsaw(/*groupObject=*/pictureObject->Parent());
            }));
            m_drag_able_parents_list.push_back(group);
        }
}
void JigsawBoard::StopAllShine() {
    for (auto& group : m_drag_able_parents_list) group->StopShine();
    if (m_ts) m_ts->SetEnabled(false);  // the effect of PlayWinEffect()
}

// Lets the pieces fly from all sides to a pile. Returns the seconds until the last one arrives.
float JigsawBoard::FlyCard(const Vec3& pilePosition) {
    const float startDistance = 0.8f * RectTransform::canvasSize.x;
    float duration = 0;
    auto order = CommonUtils::GetRandomList(static_cast<int>(m_drag_able_parents_list.size()));
    for (size_t i = 0; i < order.size(); ++i) {
        auto group = m_drag_able_parents_list[static_cast<size_t>(order[i])];
        auto object = group->gameObject();
        duration = 1 + 0.1f * static_cast<float>(i);
        auto flight = KXGUI::UITweener::Begin<KXGUI::TweenPosition>(object, duration);
        flight->worldSpace = true;
        flight->easeType = KXGUI::EaseType::easeInOutQuad;
        // The picture isn't at the position of the group's object. All pictures must end at the pile.
        flight->to = pilePosition - (group->FirstPicture()->Position() - group->Position());
        object->GetRect()->SetAnchoredPosition(startDistance * Random::Direction());
        flight->from = flight->CurrentValue();  // the same point in world coordinates
        object->SetSiblingIndex(static_cast<int>(object->Parent()->ChildCount()));  // to the front
        object->GetTransform()->SetLocalEuler({0, 0, Random::Float(0, 360)});
        KXGUI::CustomTweenRotation::Begin(object, duration, Vec3(0))->easeType =
            KXGUI::EaseType::easeInOutQuad;
    }
    return duration;
}

Weak<JigsawItem> JigsawBoard::FindGroup(const Weak<SceneObject>& groupObject) const {
    auto match = std::find_if(m_drag_able_parents_list.begin(), m_drag_able_parents_list.end(),
                              [&](auto& group) { return group->gameObject() == groupObject; });
    return match == m_drag_able_parents_list.end() ? Weak<JigsawItem>() : *match;
}

void JigsawBoard::PickUpJigsaw(Weak<SceneObject> groupObject) {
    AudioEvents::PlayEffectAudio(GameCustomAudioKey::jigsaw_click, {});
    if (auto flight = groupObject->Get<KXGUI::TweenPosition>()) flight->SetEnabled(false);
    if (auto group = FindGroup(groupObject)) group->Shadow(true);
}

void JigsawBoard::PutDownJigsaw(Weak<SceneObject> groupObject) {
    auto group = FindGroup(groupObject);
    if (!group) return;
    group->Shadow(false);
    bool lookedComplete = LooksComplete();
    bool hasJoined = JoinNeighbour(group);
    // The last groups join all at once. Otherwise the jigsaw wouldn't end, and players couldn't see why. The
    // second check is necessary because JoinNeighbour() has moved this group.
    if (lookedComplete || LooksComplete())
        while (JoinNeighbour(group, /*atAnyDistance=*/true)) hasJoined = true;
    AudioEvents::PlayEffectAudio(
        hasJoined ? GameCustomAudioKey::jigsaw_putdone : GameCustomAudioKey::jigsaw_put, {});
    if (hasJoined) group->Shine();
    // Draw joined pieces below all single ones, so that they don't hide any.
    constexpr int lowest = 1;  // Child 0 of the board is the hidden template that AddChild() copies.
    if (group->Pieces().size() > 1) group->gameObject()->SetSiblingIndex(lowest);
    if (hasJoined && m_drag_able_parents_list.size() == 1) OnComplete();
}

// True if each group lies near enough to where it belongs, so that only small gaps are left.
bool JigsawBoard::LooksComplete() const {
    auto areNear = [this](const JigsawItem& a, const JigsawItem& b) {
        for (auto& piece : a.Pieces())
            for (auto& neighbour : b.Pieces())
                if (IsNear(piece, neighbour)) return true;
        return false;
    };
    // Collects the groups that are connected with the first one, directly or through others.
    auto unconnected = m_drag_able_parents_list;
    std::vector<Weak<JigsawItem>> connected{unconnected.front()};
    unconnected.erase(unconnected.begin());
    for (size_t i = 0; i < connected.size(); ++i)
        std::erase_if(unconnected, [&](auto& group) {
            bool isNear = areNear(*connected[i], *group);
            if (isNear) connected.push_back(group);
            return isNear;
        });
    return unconnected.empty();
}

// Joins only one group, even if several are near enough.
bool JigsawBoard::JoinNeighbour(const Weak<JigsawItem>& moved, bool atAnyDistance) {
    for (auto& piece : moved->Pieces())
        for (auto& group : m_drag_able_parents_list) {
            if (group == moved) continue;
            for (auto& neighbour : group->Pieces())
                if (auto offset = IsNear(piece, neighbour, atAnyDistance)) {
                    MoveAndCombine(moved, group, *offset);
                    return true;
                }
        }
    return false;
}

// Returns the offset by which a piece must be moved to fit exactly to its neighbour. Empty if it is too far
// away, or if the two aren't neighbours in the solved jigsaw. Neighbours can be diagonal.
std::optional<Vec3> JigsawBoard::IsNear(const JigsawItem::Piece& moved, const JigsawItem::Piece& neighbour,
                                        bool atAnyDistance) const {
    constexpr float m_straight_near_dis = 16, m_oblique_near_dis = 10;  // in canvas units
    int right = moved.column - neighbour.column, down = moved.row - neighbour.row;
    if (std::abs(right) > 1 || std::abs(down) > 1) return {};
    // Where the moved piece belongs. m_logic_rect_size is the distance between neighbouring pieces.
    auto target =
        neighbour.rect->GetTransform()->Position() + Vec3(m_logic_rect_size * Vec2(right, -down), 0);
    auto offset = target - moved.rect->GetTransform()->Position();
    float maxDistance = right != 0 && down != 0 ? m_oblique_near_dis : m_straight_near_dis;
    bool isNear = glm::dot(Vec2(offset), Vec2(offset)) <= maxDistance * maxDistance;
    return isNear || atAnyDistance ? std::optional(offset) : std::nullopt;
}

void JigsawBoard::MoveAndCombine(const Weak<JigsawItem>& moved, const Weak<JigsawItem>& other,
                                 const Vec3& offset) {
    moved->SetPosition(moved->Position() + offset);
    moved->Combine(*other);
    // Needs a copy, because `other` refers to an element of the list.
    std::erase(m_drag_able_parents_list, Weak<JigsawItem>(other));
}

void JigsawBoard::PlayWinEffect(const SafeAction<>& onFinished) {
    constexpr float duration = 1.5f, C_WIN_SCALE = 1.15f;
    m_ts = KXGUI::TweenScale::Begin(gameObject(), duration, Vec3(C_WIN_SCALE), m_ts);
    m_ts->SetOnFinished(onFinished);
}

}  // namespace QuarinGame
