#include "main/SolveJigsaw.h"

#include <algorithm>

#include "main/AutoPlayer.h"
#include "platform/canvas/Canvas.h"

namespace QuarinGame {

using namespace Platform;

// All groups of joined pieces, the front-most first. A single piece is a group, too.
static std::vector<Weak<SceneObject>> Groups(const AutoPlayer& player) {
    std::vector<Weak<SceneObject>> groups;
    for (auto& group : player.Find("UI_jigsaws_1", "Panel")->Children())
        if (group->Name() != "Template" && group->ChildCount() > 0) groups.insert(groups.begin(), group);
    return groups;
}

// The position of a group in the finished picture of 4 x 4 pieces, relative to its centre. A group is named
// after the row and the column of one of its pieces, such as "03".
static Vec2 TargetOf(const SceneObject& group) {
    constexpr float pieceSize = 120;  // in canvas units
    int rowAndColumn = std::stoi(group.Name());
    return Vec2(rowAndColumn % 10 - 1.5f, 1.5f - rowAndColumn / 10) * pieceSize;
}

void SolveJigsaw(AutoPlayer& player, int groupsLeft) {
    auto isDone = [&] { return static_cast<int>(Groups(player).size()) <= groupsLeft; };
    // A group that is covered by others can't be dragged until a later round.
    for (int round = 0; round < 16 && !isDone(); ++round)
        for (auto& group : Groups(player)) {
            if (isDone()) return;
            if (group->ChildCount() == 0) continue;  // It was joined to another group in this round.
            auto from = AutoPlayer::CentreOf(*group);
            auto to =
                from + (TargetOf(*group) - Vec2(group->GetTransform()->Position())) * Canvas::ScaleFactor();
            player.Press(from);
            player.Move(to + Vec2(60, 0));  // goes too far at first, as a player would
            player.Move(to);
            player.Release();
        }
}

}  // namespace QuarinGame
