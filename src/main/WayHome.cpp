#include "main/WayHome.h"

#include <algorithm>
#include <stdexcept>

#include "main/AutoPlayer.h"

namespace QuarinGame {

// What leads on from each window. The first that can be tapped is.
constexpr struct {
    const char *window, *button;
} ways[] = {
    {"UI_popup_0", "Panel_use:one:btn0"},
    {"UI_popup_0", "Panel_use:two:btn1"},
    {"UI_levelup", "btnSure"},
    {"UI_GiftResult", "BG:btnSure"},
    {"UI_castchat_2", "Button"},
    {"UI_sence_win", "Panel_win:Button_continue"},
    {"UI_sence_win", "Panel_lose:Button_continue"},
    {"UI_dailyattendance", "btn_buy"},
    {"UI_activities_1", "Button_close"},
    {"UI_activities_2", "Button_close"},
    {"UI_login_1", "btn_play"},
    {"UI_castchat_1", "Panel_right:Image:Panel_text:Toggle_0"},
    {"UI_castchat_1", "Button_skip"},
    {"UI_comics_1", "Button_next"},
    {"UI_Cartoon", "Button_close"},
    {"UI_event_ingame_2", "btnSale"},
    {"UI_event_ingame_1", "Button_pause"},
    {"UI_sence_1", "btn_quit"},
    {"UI_sence_pause", "Button_quit"},
    {"UI_unlockbuilding_animate", "Button_close"},
    {"UI_friend_1", "card:Button_close"},
    {"UI_friend_1", "table:Button_close"},
    {"UI_achievement_2", "Button_close"},
    {"UI_playerdetail_1", "Panel_exchangetitle:Panel:Button_close"},
    {"UI_playerdetail_1", "Panel_main:Panel_right:Panel_creatID:Panel:Button"},
    {"UI_playerdetail_1", "Panel_main:Button_close"},
    {"UI_mainpanel_1", "Panel_TaskReward:page:Button"},
    {"UI_mainpanel_1", "Panel_Taskdetail:page:Button_close"},
    {"UI_mainpanel_toparea", "Panel_top:Button_quit"},
    {"UI_mainpanel_1", "Panel_down:grid:Toggle_0"},  // which can always be tapped
};

void GoHome(AutoPlayer& player) {
    const std::vector<std::string> home{"UI_build_top", "UI_mainpanel_1", "UI_mainpanel_toparea"};
    // Whatever is still to come, such as a new level, comes with the next ping.
    constexpr int longEnough = 5, patience = 180;
    int quiet = 0;
    for (int seconds = 0; seconds < patience && quiet < longEnough; ++seconds) {
        player.Run(1);
        auto windows = player.Windows();
        std::erase(windows, "UI_Guid");  // the guide leads on from there
        bool isHome = windows == home;
        auto way = std::find_if(std::begin(ways), std::end(ways) - isHome,
                                [&](auto& way) { return player.CanTap(way.window, way.button); });
        bool isFree = way == std::end(ways) - isHome;
        quiet = isHome && isFree ? quiet + 1 : 0;
        if (isFree) continue;
        try {
            player.Tap(way->window, way->button);
        } catch (const std::runtime_error&) {
            // Something came over it meanwhile, and is next.
        }
    }
    if (quiet < longEnough) throw std::runtime_error("there is no way home");
}

}  // namespace QuarinGame
