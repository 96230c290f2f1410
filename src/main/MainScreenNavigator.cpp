#include "main/MainScreenNavigator.h"

#include <algorithm>
#include <stdexcept>

#include "client/services/LocalizeModule.h"
#include "main/AutoPlayer.h"
#include "platform/Log.h"
#include "platform/pointer/PointerEvent.h"
#include "ui/toolkit/LazyLoad.h"

namespace QuarinGame {

using namespace Platform;

namespace {

struct Button {
    const char *window, *path;  // name of the window, and the button's path in it
};
// Buttons that close their window, or continue to the next step there. The first one that can be tapped is
// used. Windows named UI_castchat belong to dialogues, UI_sence to searches for hidden objects (the main
// game), and UI_event_ingame to incidents (a side game).
constexpr Button buttons[] = {
    {"UI_popup_0", "Panel_use:one:btn0"},
    {"UI_levelup", "btnSure"},
    {"UI_GiftResult", "BG:btnSure"},
    {"UI_castchat_2", "Button"},
    {"UI_sence_win", "Panel_win:Button_continue"},
    {"UI_sence_win", "Panel_lose:Button_continue"},
    {"UI_dailyattendance", "btn_buy"},  // collects the daily reward
    {"UI_login_1", "btn_play"},
    {"UI_castchat_1", "Button_skip"},
    {"UI_comics_1", "Panel_1:Button_next"},
    {"UI_comics_1", "Panel_2:Button_next"},
    {"UI_comics_1", "Panel_3:Button_next"},
    {"UI_comics_1", "Panel_4:Button_next"},
    {"UI_Cartoon", "Button_close"},
    {"UI_event_ingame_2", "btnSale"},       // continues the incident, despite its name
    {"UI_event_ingame_1", "Button_pause"},  // opens UI_sence_pause
    {"UI_sence_1", "btn_quit"},             // closes the panel that sells props, not the search
    {"UI_sence_pause", "Button_quit"},      // quits the paused search, incident or jigsaw
    {"UI_mainpanel_1", "Panel_TaskReward:page:Button"},
    {"UI_slots_1", "btnSure"},
    {"UI_playerdetail_1", "Panel_contactus_receipt:Panel:Button"},
    {"UI_login_1", "Panel_contactus_receipt:Panel:Button"},
    {"UI_slots_1", "Image_keywords"},  // the rules; a tap closes them
    {"UI_jigsaws_2", "Button_continue"},
    {"UI_jigsaws_1", "Button_pause"},  // opens UI_sence_pause
};

constexpr const char* tutorial = "UI_Guid";

// The main screen shows the city and a bar of tabs, which open other windows, such as the bag. These two
// buttons lead back from there. New players only have cityTab: quitButton appears after their first search.
constexpr Button quitButton{"UI_mainpanel_toparea", "Panel_top:Button_quit"};
constexpr Button cityTab{"UI_mainpanel_1", "Panel_down:grid:Toggle_0"};

}  // namespace

// Taps the close button (a cross) of any window, if it isn't covered.
static bool TapCloseButton(AutoPlayer& player) {
    constexpr float minWidth = 50;  // Smaller buttons with the same sprite deselect officers.
    for (auto& window : player.Windows())
        for (auto& image :
             player.Find(window, "")->GetAllBelow<KXGUI::LazyLoadImage>(/*includeInactive=*/false)) {
            if (image->SpriteName() != "btn_close.png" || image->GetRect()->Size().x < minWidth) continue;
            Vec2 at = AutoPlayer::CentreOf(*image->Owner());
            auto hits = EventSystem::HitsAt(at);
            if (hits.empty() || hits[0].object != image->Owner()) continue;
            player.TapAt(at);
            return true;
        }
    return false;
}

// Agrees to what a message with two buttons proposes, such as a purchase. The first button agrees if it says
// "OK". Otherwise it declines ("No, thank you"), and the second one agrees.
static bool AgreeToPopup(AutoPlayer& player) {
    constexpr Button first{"UI_popup_0", "Panel_use:two:btn0"}, second{"UI_popup_0", "Panel_use:two:btn1"};
    bool doesFirstAgree = player.CanTap(first.window, first.path) &&
                          player.Text(first.window, first.path) == LocalizeModule::GetString("UI.OK");
    auto& answer = doesFirstAgree ? first : second;
    return player.TryTap(answer.window, answer.path);
}

bool MainScreenNavigator::IsOnMainScreen() const {
    auto windows = m_player.Windows();
    std::erase(windows, tutorial);  // It can be in front of the main screen, too.
    return windows == std::vector<std::string>{"UI_build_top", "UI_mainpanel_1", "UI_mainpanel_toparea"};
}

// Answers a question in a dialogue. Gives another answer with each call, because a wrong one repeats the
// question.
bool MainScreenNavigator::AnswerTalk() {
    constexpr int maxAnswers = 4;
    for (int i = 0; i < maxAnswers; ++i)
        for (auto* panel : {"Panel_right:Image:Panel_text", "Panel_left:Image:Panel_text",
                            "Panel_right:Image:Panel_image", "Panel_left:Image:Panel_image"})
            if (m_player.TryTap("UI_castchat_1", Join(panel, ":Toggle_", (m_nextAnswer + i) % maxAnswers))) {
                ++m_nextAnswer;
                return true;
            }
    return false;
}

bool MainScreenNavigator::FollowTutorial() {
    // While the tutorial waits for a tap, one of its layers covers the whole screen.
    Vec2 middle = Camera::screenSize / 2.0f;
    auto hits = EventSystem::HitsAt(middle);
    if (hits.empty() || !m_player.IsShown(tutorial) ||
        !hits[0].object->IsPartOf(m_player.Find(tutorial, "").Get()))
        return false;
    auto targets = AutoPlayer::TutorialTargets();
    // If the tutorial points at nothing, a tap anywhere continues it.
    m_player.TapAt(targets.empty() ? middle : targets.front());
    return true;
}

bool MainScreenNavigator::TapTowardsMainScreen() {
    auto tap = [this](const Button& button) { return m_player.TryTap(button.window, button.path); };
    return AgreeToPopup(m_player) || AnswerTalk() ||
           std::any_of(std::begin(buttons), std::end(buttons), tap) || TapCloseButton(m_player) ||
           tap(quitButton) || (!IsOnMainScreen() && tap(cityTab));
}

void ReturnToMainScreen(AutoPlayer& player) {
    MainScreenNavigator navigator(player);
    // The client polls the server every 4 s, and a reply can open a window, for example for a new level. So
    // wait until nothing has opened for 5 s.
    constexpr int quietTime = 5;
    // `buttons` can't pause a running search, only quit a paused one. So wait until its time has run out.
    constexpr int timeout = 900;  // in seconds
    int quietSeconds = 0;
    for (int waited = 0; waited < timeout && quietSeconds < quietTime; ++waited) {
        player.WaitSeconds(1);
        bool isOnMainScreen = navigator.IsOnMainScreen();
        bool hasTapped = navigator.TapTowardsMainScreen() || (!isOnMainScreen && navigator.FollowTutorial());
        quietSeconds = isOnMainScreen && !hasTapped ? quietSeconds + 1 : 0;
    }
    if (quietSeconds < quietTime) throw std::runtime_error("no way leads to the main screen");
}

}  // namespace QuarinGame
