#pragma once
#include <optional>
#include <vector>

#include "game/sidegames/jigsaw/JigsawItem.h"
#include "ui/windows/GameUIContainer.h"

namespace QuarinGame {

// The pieces of a jigsaw. A group of pieces that is dropped near its place beside another group joins it. The
// jigsaw is complete when one group is left.
class JigsawBoard final : public EngineCore::GameUIContainer {
public:
    SafeAction<> OnComplete;

    void RefreshJigsaws(int32_t jigsaw);
    float FlyCard(const Vec3& pile);  // from all sides; returns the seconds until the last piece has arrived
    void PlayWinEffect(const SafeAction<>& onFinished);  // The picture grows.
    void StopAllShine();                                 // Also stops the win effect.

private:
    void PickUpJigsaw(Weak<SceneObject> piece);
    void PutDownJigsaw(Weak<SceneObject> piece);
    bool JoinNeighbour(const Weak<JigsawItem>& moved);
    static void MoveToBack(const JigsawItem& group);
    Weak<JigsawItem> GroupOf(const Weak<SceneObject>& piece) const;
    std::optional<Vec3> IsNear(const JigsawItem::Cell& moved, const JigsawItem::Cell& neighbour) const;
    void MoveAndCombine(const Weak<JigsawItem>& moved, const Weak<JigsawItem>& other, const Vec3& offset);

    std::vector<Weak<JigsawItem>> m_drag_able_parents_list;  // all groups, row by row of their first piece
    bool m_isDragging = false;
    const Vec2 m_logic_rect_size = GetTemplate()->GetRect()->Size();
    Weak<KXGUI::TweenScale> m_ts;
};

}  // namespace QuarinGame
