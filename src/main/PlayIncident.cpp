#include "main/PlayIncident.h"

#include <algorithm>

#include "main/AutoPlayer.h"
#include "platform/pointer/Controls.h"

namespace QuarinGame {

bool PlayIncident(AutoPlayer& player) {
    constexpr const char* window = "UI_event_ingame_1";
    if (!player.CanTap(window, "Button_pause")) return false;
    std::string bestOfficer;
    long bestCount = -1;
    // Select each officer, and count the keywords of the incident that light up.
    for (int i = 0;; ++i) {
        auto officer = "Image:Panel:grid[" + std::to_string(i) + "]";
        if (!player.TryTap(window, officer)) break;
        auto keywords =
            player.Find(window, "Panel_left:Panel_keywords")->GetAllBelow<Platform::Toggle>(false);
        auto count = std::count_if(keywords.begin(), keywords.end(), [](auto& word) { return word->IsOn(); });
        if (count > bestCount) {
            bestCount = count;
            bestOfficer = officer;
        }
    }
    player.TryTap(window, bestOfficer);
    player.TryTap(window, "Panel_left:btn_ok");
    return true;
}

}  // namespace QuarinGame
