#include "main/JoinPieces.h"

#include <algorithm>

#include "main/AutoPlayer.h"
#include "platform/canvas/Canvas.h"

namespace QuarinGame {

using namespace Platform;

// From the top down.
static std::vector<Weak<SceneObject>> Groups(const AutoPlayer& player) {
    std::vector<Weak<SceneObject>> groups;
    for (auto& piece : player.Find("UI_jigsaws_1", "Panel")->Children())
        if (piece->Name() != "Template" && piece->ChildCount() > 0) groups.insert(groups.begin(), piece);
    return groups;
}

// A group bears the row and the column of one of its cells, such as "03".
static Vec2 PlaceOf(const SceneObject& group) {
    int cell = std::stoi(group.Name());
    return Vec2(cell % 10 - 1.5f, 1.5f - cell / 10) * 120.0f;
}

void JoinPieces(AutoPlayer& player, int groupsLeft) {
    auto isDone = [&] { return static_cast<int>(Groups(player).size()) <= groupsLeft; };
    // What lay under others the first time is reached the next.
    for (int round = 0; round < 16 && !isDone(); ++round)
        for (auto& group : Groups(player)) {
            if (isDone()) return;
            if (group->ChildCount() == 0) continue;  // joined to another one by now
            auto from = AutoPlayer::CentreOf(*group);
            auto to =
                from + (PlaceOf(*group) - Vec2(group->GetTransform()->Position())) * Canvas::ScaleFactor();
            player.Press(from);
            player.Move(to + Vec2(60, 0));  // a hand that is not quite sure
            player.Move(to);
            player.Release();
        }
}

}  // namespace QuarinGame
