#pragma once
#include <optional>
#include <vector>

#include "game/sidegames/jigsaw/JigsawItem.h"
#include "ui/windows/GameUIContainer.h"

namespace QuarinGame {

// The board of a jigsaw. Its pieces are joined to groups: when the player drops a group close to where it
// belongs next to another group, the two become one. The jigsaw is complete when only one group is left.
class JigsawBoard final : public EngineCore::GameUIContainer {
public:
    SafeAction<> OnComplete;

    void RefreshJigsaws(int32_t jigsawId);  // creates the pieces
    // Lets the pieces fly from outside the screen to a pile. Returns the seconds until the last one arrives.
    float FlyCard(const Vec3& pilePosition);
    void PlayWinEffect(const SafeAction<>& onFinished);  // enlarges the picture
    void StopAllShine();                                 // stops all effects, also that of PlayWinEffect()

private:
    // The parameters are the root objects of groups.
    void PickUpJigsaw(Weak<SceneObject> groupObject);
    void PutDownJigsaw(Weak<SceneObject> groupObject);
    Weak<JigsawItem> FindGroup(const Weak<SceneObject>& groupObject) const;

    bool LooksComplete() const;
    // Returns false if no group is near enough.
    bool JoinNeighbour(const Weak<JigsawItem>& moved, bool atAnyDistance = false);
    std::optional<Vec3> IsNear(const JigsawItem::Piece& moved, const JigsawItem::Piece& neighbour,
                               bool atAnyDistance = false) const;
    void MoveAndCombine(const Weak<JigsawItem>& moved, const Weak<JigsawItem>& other, const Vec3& offset);

    std::vector<Weak<JigsawItem>> m_drag_able_parents_list;           // all groups
    const Vec2 m_logic_rect_size = GetTemplate()->GetRect()->Size();  // distance between neighbouring pieces
    Weak<KXGUI::TweenScale> m_ts;                                     // the win effect
};

}  // namespace QuarinGame
