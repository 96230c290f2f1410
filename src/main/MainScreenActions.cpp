#include "main/MainScreenActions.h"

#include <algorithm>
#include <stdexcept>

#include "main/AutoPlayer.h"

namespace QuarinGame {

using Platform::SceneObject;

namespace {

constexpr const char *mainWindow = "UI_mainpanel_1", *topBar = "UI_mainpanel_toparea";

// Numbers in the names of the tab buttons.
enum Tab { CaseFileTab = 1, OfficersTab = 2, MarketTab = 5 };

// Opens a tab of the main screen, and waits until its window has slid in.
void Open(AutoPlayer& player, Tab tab, const char* window) {
    player.Tap(mainWindow, "Panel_down:grid:Toggle_" + std::to_string(tab));
    player.WaitFor(window, 10);
    player.WaitSeconds(1);
}

// The game marks such officers with a badge.
bool CanHireOrPromote(const SceneObject& officerCard) {
    auto badge = officerCard.Find("ImgWarn");
    return badge && badge->IsActive();
}

}  // namespace

int Energy(const AutoPlayer& player) { return player.Number(topBar, "Panel_top:Image_energy:Text_number"); }
int Coins(const AutoPlayer& player) { return player.Number(topBar, "Panel_top:Image_coin:Text_number"); }

void BuyProp(AutoPlayer& player, const std::string& propSprite) {
    Open(player, MarketTab, "UI_store_1");
    // In the path of a widget, brackets choose a row of a list: by a sprite or text in it, or by its index.
    player.Tap("UI_store_1", "Panel_prop:grid[" + propSprite + "]");
    player.Tap("UI_store_1", "btn_buy");
}

void HireOrPromoteOfficer(AutoPlayer& player) {
    Open(player, OfficersTab, "UI_Police");
    auto& officers = player.Find("UI_Police", "Panel_down:Panel:grid")->Children();
    auto officer =
        std::find_if(officers.begin(), officers.end(), [](auto& o) { return CanHireOrPromote(*o); });
    if (officer == officers.end()) return;
    player.TapAt(AutoPlayer::CentreOf(**officer));
    player.WaitSeconds(1);
    if (!player.TryTap("UI_Police", "Upgrade:btnEmploy")) player.TryTap("UI_Police", "Upgrade:btnUpgrade");
    player.WaitSeconds(2);
}

void RestoreEnergy(AutoPlayer& player) {
    player.Tap(topBar, "Panel_top:Image_energy:Button_add");
    player.WaitFor("UI_store_energy", 10);
    player.WaitSeconds(1);
    // Eats a meal that the player has, or else buys one.
    for (auto* button : {"btnUse", "btnbuy", "limitedbuy"})
        for (int meal = 0; meal < 4; ++meal)
            if (player.TryTap("UI_store_energy", "grid[" + std::to_string(meal) + "]:" + button)) return;
}

// The case file shows the searches and other games that the player has unlocked. After the last, starts over.
void OpenSceneFromCaseFile(AutoPlayer& player, int index) {
    Open(player, CaseFileTab, "UI_archives_1");
    auto scenes = player.Find("UI_archives_1", "SceneGrid")->Children();
    std::erase_if(scenes, [](auto& button) { return !button->IsActive(); });
    if (scenes.empty()) throw std::runtime_error("the case file has no scenes");
    player.TapAt(AutoPlayer::CentreOf(*scenes[static_cast<size_t>(index) % scenes.size()]));
}

void WaitForAnHour(AutoPlayer& player) {
    player.Minimise(true);  // Then WaitSeconds() only sets the clock forward, without running frames.
    player.WaitSeconds(3600);
    player.Minimise(false);
}

}  // namespace QuarinGame
