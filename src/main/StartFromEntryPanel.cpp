#include "main/StartFromEntryPanel.h"

#include "main/AutoPlayer.h"
#include "main/MainScreenActions.h"
#include "main/MainScreenNavigator.h"
#include "platform/canvas/Canvas.h"
#include "platform/pointer/Controls.h"

namespace QuarinGame {

using namespace Platform;

namespace {

constexpr const char* search = "UI_start_1";

// Aims at two officers while there is much energy, and at one when there is little, as a single officer can
// always go. True if this changed the team.
bool ChangeTeam(AutoPlayer& player) {
    std::vector<std::string> sent, free;
    for (int i = 1; i <= 4; ++i) {
        auto place = "Panel_down:Panel_role_" + std::to_string(i);
        (player.Find(search, place + ":RawImage_2")->IsActive() ? sent : free).push_back(place);
    }
    int cost = player.Number(search, "Image_sence:Panel_cost:Text_1"), energy = Energy(player);
    if (sent.empty() || (sent.size() == 1 && cost * 4 <= energy))
        return player.TryTap(search, free.front() + ":RawImage_1");
    return sent.size() > 1 && cost > energy && player.TryTap(search, sent.back() + ":RawImage_2:Button");
}

// Sends the officer in front, or brings the next one there if that one is in the team already.
bool ChooseOfficer(AutoPlayer& player) {
    constexpr const char *window = "UI_select_police2", *send = "Button_Send_Root:Button_send";
    if (!player.CanTap(window, "Panel_Curve")) return false;
    auto button = player.Find(window, send);
    bool isShown = button->IsActive();  // not while the cards stand between two officers
    if (isShown && button->Get<Button>()->IsInteractable()) return player.TryTap(window, send);
    auto numbers = player.Numbers(window, "Text_number");  // position of the officer in front, and count
    if (isShown && numbers[0] == numbers[1]) return false;
    constexpr float step = 180;  // distance between cards, in canvas units
    Vec2 toNext(isShown ? step * Canvas::ScaleFactor() : 0, 0);
    player.TapAt(AutoPlayer::CentreOf(*player.Find(window, "Panel_Curve")) + toNext);
    player.Run(1);
    return true;
}

bool Begin(AutoPlayer& player, const char* window, const char* button) {
    if (!player.TryTap(window, button)) return false;
    constexpr float answer = 5;  // in seconds
    auto isRefused = [&] { return player.IsShown("UI_popup_0"); };
    player.Until([&] { return isRefused() || !player.IsShown(window); }, answer);
    if (isRefused() && player.IsShown(window)) ReturnToMainScreen(player);
    return true;
}

// The label shows how many photographs the player has, and how many the jigsaw needs.
bool LacksPhotograph(const AutoPlayer& player) {
    auto numbers = player.Numbers("UI_jigsaws_start", "Panel_cost:Image:Text");
    return numbers.size() == 2 && numbers[0] < numbers[1];
}

}  // namespace

bool StartFromEntryPanel(AutoPlayer& player) {
    if (player.CanTap("UI_jigsaws_start", "btn_action") && LacksPhotograph(player)) {
        ReturnToMainScreen(player);
        BuyGood(player, "prop_torn_photo.png");
        return true;
    }
    return ChooseOfficer(player) ||
           (player.CanTap(search, "Panel_down:Button_action") && ChangeTeam(player)) ||
           Begin(player, search, "Panel_down:Button_action") ||
           Begin(player, "UI_jigsaws_start", "btn_action") ||
           Begin(player, "UI_event_start", "Button_action");
}

}  // namespace QuarinGame
