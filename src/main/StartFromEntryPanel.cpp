#include "main/StartFromEntryPanel.h"

#include "main/AutoPlayer.h"
#include "main/MainScreenActions.h"
#include "main/MainScreenNavigator.h"
#include "platform/canvas/Canvas.h"
#include "platform/pointer/Controls.h"

namespace QuarinGame {

using namespace Platform;

namespace {

// An entry panel is the window with the start button of a game. For a search, it also has four slots for the
// officers who help the player to find the hidden items. Each officer costs energy.
constexpr const char *searchPanel = "UI_start_1", *jigsawPanel = "UI_jigsaws_start",
                     *incidentPanel = "UI_event_start";  // also for comic puzzles

// Aims at two officers if the player has plenty of energy, or else one. Returns true if it has removed an
// officer, or has tapped a free slot, which opens the window of ChooseOfficer().
bool ChangeTeam(AutoPlayer& player) {
    std::vector<std::string> filledSlots, freeSlots;
    for (int i = 1; i <= 4; ++i) {
        auto slot = "Panel_down:Panel_role_" + std::to_string(i);
        bool isFilled = player.Find(searchPanel, slot + ":RawImage_2")->IsActive();  // the officer's portrait
        (isFilled ? filledSlots : freeSlots).push_back(slot);
    }
    int teamCost = player.Number(searchPanel, "Image_sence:Panel_cost:Text_1"), energy = Energy(player);
    constexpr int searchesAhead = 4;  // for which the energy must last before a second officer joins
    bool hasPlentyOfEnergy = teamCost * searchesAhead <= energy;
    if (filledSlots.empty() || (filledSlots.size() == 1 && hasPlentyOfEnergy))
        return player.TryTap(searchPanel, freeSlots.front() + ":RawImage_1");
    // A single officer stays even if the energy is too low: for a task, the server then lowers the cost.
    return filledSlots.size() > 1 && teamCost > energy &&
           player.TryTap(searchPanel, filledSlots.back() + ":RawImage_2:Button");
}

// Chooses an officer in the window that a free slot opens. Adds the one whose card is in front, or moves on
// to the next card if they are in the team already. False if the window isn't open or no card is left.
bool ChooseOfficer(AutoPlayer& player) {
    constexpr const char *window = "UI_select_police2", *addButton = "Button_Send_Root:Button_send";
    if (!player.CanTap(window, "Panel_Curve")) return false;
    auto button = player.Find(window, addButton);
    bool isCardInFront = button->IsActive();  // The button is hidden while the cards are between two places.
    if (isCardInFront && button->Get<Button>()->IsInteractable()) return player.TryTap(window, addButton);
    auto numbers = player.Numbers(window, "Text_number");  // position of the front card, and number of cards
    if (isCardInFront && numbers[0] == numbers[1]) return false;
    constexpr float step = 180;  // distance between cards, in canvas units
    // While the cards are between two places, a tap in the middle brings one to the front.
    Vec2 toNext(isCardInFront ? step * Canvas::ScaleFactor() : 0, 0);
    player.TapAt(AutoPlayer::CentreOf(*player.Find(window, "Panel_Curve")) + toNext);
    player.WaitSeconds(1);
    return true;
}

// Taps a start button; false if there is none. Returns to the main screen if the player can't start the game.
bool Start(AutoPlayer& player, const char* window, const char* button) {
    if (!player.TryTap(window, button)) return false;
    constexpr float timeout = 5;  // in seconds
    auto isMessageOpen = [&] { return player.IsShown("UI_popup_0"); };
    player.Until([&] { return isMessageOpen() || !player.IsShown(window); }, timeout);
    bool hasStarted = !player.IsShown(window);
    if (!hasStarted && isMessageOpen()) ReturnToMainScreen(player);
    return true;
}

// A jigsaw costs photographs. The label shows how many the player has, and how many are needed.
bool LacksPhotograph(const AutoPlayer& player) {
    auto numbers = player.Numbers(jigsawPanel, "Panel_cost:Image:Text");
    return numbers.size() == 2 && numbers[0] < numbers[1];
}

}  // namespace

bool StartFromEntryPanel(AutoPlayer& player) {
    if (player.CanTap(jigsawPanel, "btn_action") && LacksPhotograph(player)) {
        ReturnToMainScreen(player);
        BuyProp(player, "prop_torn_photo.png");
        return true;
    }
    // Does only the first step that is possible. The caller repeats this until the game has started.
    return ChooseOfficer(player) ||
           (player.CanTap(searchPanel, "Panel_down:Button_action") && ChangeTeam(player)) ||
           Start(player, searchPanel, "Panel_down:Button_action") ||
           Start(player, jigsawPanel, "btn_action") || Start(player, incidentPanel, "Button_action");
}

}  // namespace QuarinGame
