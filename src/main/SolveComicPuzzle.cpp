#include "main/SolveComicPuzzle.h"

#include <algorithm>

#include "game/story/CartoonPanels.h"
#include "main/AutoPlayer.h"
#include "platform/canvas/ScreenPoints.h"
#include "ui/toolkit/LazyLoad.h"

namespace QuarinGame {

using namespace Platform;

namespace {

constexpr const char* window = "UI_Cartoon";

// Returns the panels of one type. Panels of all types have the component CartoonFixed.
std::vector<Weak<SceneObject>> Panels(const AutoPlayer& player, ENUM_CARTOON_ITEM_TYPE type) {
    std::vector<Weak<SceneObject>> panels;
    for (auto& panel : player.Find(window, "Comic")->GetAllBelow<CartoonFixed>(/*includeInactive=*/false))
        if (panel->m_item_type == type) panels.push_back(panel->Owner());
    return panels;
}

void Drag(AutoPlayer& player, const Vec2& from, const Vec2& to) {
    player.Press(from);
    player.Move(to, 0.3f);
    player.Release();
    player.WaitSeconds(0.6f);
}

// Swings a long panel about its pin until its picture is upright, that is until its free end is on the left.
void SwingUpright(AutoPlayer& player, const SceneObject& panel) {
    for (float y : {-1.f, 1.f}) {  // by way of the cell below the pin, or above it
        auto pin = WorldToScreen(panel.GetTransform()->Position(), KXGUI::KXGUITools::UICamera.Get());
        auto middle = AutoPlayer::CentreOf(panel);
        float distance = glm::distance(pin, middle);
        if (middle.x < pin.x - distance / 2) return;
        player.Press(middle);
        player.Move(pin + Vec2(0, y * distance), 0.3f);
        player.Move(pin - Vec2(distance, 0), 0.3f);
        player.Release();
        player.WaitSeconds(0.6f);
    }
}

// Drags the panels into the next permutation of their names, so that repeated calls try all orders.
void TryNextOrder(AutoPlayer& player) {
    auto panels = Panels(player, ENUM_CARTOON_ITEM_TYPE::E_SQUARE_DRAG);
    auto comesBefore = [](const Vec2& a, const Vec2& b) { return a.y != b.y ? a.y > b.y : a.x < b.x; };
    std::vector<Vec2> positions;  // in reading order, and rounded, so that they can be compared
    for (auto& panel : panels) positions.push_back(glm::round(AutoPlayer::CentreOf(*panel)));
    std::sort(positions.begin(), positions.end(), comesBefore);
    std::sort(panels.begin(), panels.end(), [&](auto& a, auto& b) {
        return comesBefore(glm::round(AutoPlayer::CentreOf(*a)), glm::round(AutoPlayer::CentreOf(*b)));
    });
    std::next_permutation(panels.begin(), panels.end(),
                          [](auto& a, auto& b) { return a->Name() < b->Name(); });
    // A dragged panel swaps places with each panel that it passes. So look up where the next one is now.
    for (size_t i = 0; i < panels.size(); ++i)
        if (Vec2 at = glm::round(AutoPlayer::CentreOf(*panels[i])); at != positions[i])
            Drag(player, at, positions[i]);
}

}  // namespace

// In a comic puzzle, a figure must be able to walk through all panels. Each call makes one attempt: turns the
// panels, starts the walk, and changes their order if the figure gets stuck. Returns false only if no comic
// puzzle is in front.
bool SolveComicPuzzle(AutoPlayer& player) {
    constexpr const char *startButton = "Button", *deadEndSign = "Comic:no_way";
    if (!player.CanTap(window, startButton)) return false;
    // A panel can only be turned if, after the turn, the walk leads from the previous panel into it. So try a
    // quarter turn anticlockwise and one clockwise: a wrong one has no effect.
    for (auto& panel : Panels(player, ENUM_CARTOON_ITEM_TYPE::E_SQUARE_ROTATE))
        for (float y : {40.f, -40.f}) {
            auto middle = AutoPlayer::CentreOf(*panel);
            Drag(player, middle + Vec2(40, 0), middle + Vec2(0, y));
        }
    for (auto& panel : Panels(player, ENUM_CARTOON_ITEM_TYPE::E_LONGRECT_ROTATE))
        SwingUpright(player, *panel);
    constexpr float longestWalk = 9;  // in seconds
    player.Tap(window, startButton);
    player.Until([&] { return !player.IsShown(window) || player.Find(window, deadEndSign)->IsActive(); },
                 longestWalk);
    if (player.IsShown(window)) TryNextOrder(player);  // The window closes when the puzzle is solved.
    return true;
}

}  // namespace QuarinGame
