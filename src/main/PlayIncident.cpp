#include "main/PlayIncident.h"

#include <algorithm>

#include "main/AutoPlayer.h"
#include "platform/pointer/Controls.h"

namespace QuarinGame {

bool PlayIncident(AutoPlayer& player) {
    constexpr const char* window = "UI_event_ingame_1";
    if (!player.CanTap(window, "Button_pause")) return false;
    std::string best;
    long most = -1;
    for (int i = 0;; ++i) {
        auto officer = "Image:Panel:grid[" + std::to_string(i) + "]";
        if (!player.TryTap(window, officer)) break;
        auto traits = player.Find(window, "Panel_left:Panel_keywords")->GetAllBelow<Platform::Toggle>(false);
        auto lit = std::count_if(traits.begin(), traits.end(), [](auto& trait) { return trait->IsOn(); });
        if (lit > most) std::tie(most, best) = std::pair(lit, officer);
    }
    player.TryTap(window, best);
    player.TryTap(window, "Panel_left:btn_ok");
    return true;
}

}  // namespace QuarinGame
