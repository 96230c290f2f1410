#include "main/MainScreenActions.h"

#include <algorithm>
#include <stdexcept>

#include "main/AutoPlayer.h"

namespace QuarinGame {

using Platform::SceneObject;

namespace {

constexpr const char *main = "UI_mainpanel_1", *banner = "UI_mainpanel_toparea";

// Opens a tab of the main screen, and waits until its window has slid in.
void Open(AutoPlayer& player, int tab, const char* window) {
    player.Tap(main, "Panel_down:grid:Toggle_" + std::to_string(tab));
    player.WaitFor(window, 10);
    player.Run(1);
}

bool HasMark(const SceneObject& part) {
    auto mark = part.Find("ImgWarn");
    return mark && mark->IsActive();
}

}  // namespace

int Energy(const AutoPlayer& player) { return player.Number(banner, "Panel_top:Image_energy:Text_number"); }
int Coins(const AutoPlayer& player) { return player.Number(banner, "Panel_top:Image_coin:Text_number"); }

void BuyGood(AutoPlayer& player, const std::string& picture) {
    Open(player, 5, "UI_store_1");
    player.Tap("UI_store_1", "Panel_prop:grid[" + picture + "]");
    player.Tap("UI_store_1", "btn_buy");
}

void HireOfficer(AutoPlayer& player) {
    Open(player, 2, "UI_Police");
    auto& officers = player.Find("UI_Police", "Panel_down:Panel:grid")->Children();
    auto marked = std::find_if(officers.begin(), officers.end(), [](auto& o) { return HasMark(*o); });
    if (marked == officers.end()) return;
    player.TapAt(AutoPlayer::CentreOf(**marked));
    player.Run(1);
    player.TryTap("UI_Police", "Upgrade:btnEmploy") || player.TryTap("UI_Police", "Upgrade:btnUpgrade");
    player.Run(2);
}

void RestoreEnergy(AutoPlayer& player) {
    player.Tap(banner, "Panel_top:Image_energy:Button_add");
    player.WaitFor("UI_store_energy", 10);
    player.Run(1);
    for (auto* button : {"btnUse", "btnbuy", "limitedbuy"})
        for (int meal = 0; meal < 4; ++meal)
            if (player.TryTap("UI_store_energy", "grid[" + std::to_string(meal) + "]:" + button)) return;
}

void RepeatSearch(AutoPlayer& player, int scene) {
    Open(player, 1, "UI_archives_1");
    auto photographs = player.Find("UI_archives_1", "SceneGrid")->Children();
    std::erase_if(photographs, [](auto& photograph) { return !photograph->IsActive(); });
    if (photographs.empty()) throw std::runtime_error("the case file has no scenes");
    player.TapAt(AutoPlayer::CentreOf(*photographs[static_cast<size_t>(scene) % photographs.size()]));
}

void WaitForAnHour(AutoPlayer& player) {
    player.Minimise(true);
    player.Run(3600);
    player.Minimise(false);
}

}  // namespace QuarinGame
