#pragma once
#include <array>
#include <string>

#include "platform/SceneObject.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

// The tabs of the main screen, in their order. Each goes by the window that it leads to.
struct GameEntryTab {
    const char *window, *sound;
};
inline constexpr std::array<GameEntryTab, 7> gameEntryTabs{{{UIDefine::UI_CITY, "table_change"},
                                                            {UIDefine::UI_CHAPTER, "file_open"},
                                                            {UIDefine::UI_POLICE, "policeman_open"},
                                                            {UIDefine::UI_BAG, "bag_open"},
                                                            {UIDefine::UI_ACHIEVEMENT, "achievement_open"},
                                                            {UIDefine::UI_SHOP, "shop_open"},
                                                            {UIDefine::UI_FRIEND, "friend_open"}}};

// From where the next tab's window slides in.
enum class ENUM_UI_TWEEN_DIR { E_LEFT, E_RIGHT };

// Leads from a chosen tab to its window: at once, or by way of the server.
namespace GameEntryHelper {
inline std::string m_CurrentBtn;  // the window of the last chosen tab
inline bool m_IsFirst = true;     // the city was not chosen yet since the screen is there
inline ENUM_UI_TWEEN_DIR S_TWEEN_DIR = ENUM_UI_TWEEN_DIR::E_LEFT;

bool HasWindow(const std::string& name);  // whether the game has that window yet
void btnTransPanel(const std::string& name);
void Listen();  // to the replies that open a window; while the main screen is shown
void Ignore();
}  // namespace GameEntryHelper

// The main screen and its banner slide in once in a run. The guide waits until both are there.
namespace GameEntryCommonManager {
struct Slide {
    bool isNeeded = true, isComplete = false;
    void Play(const Platform::Weak<Platform::SceneObject>& bar);  // the position tween of its object
};
inline Slide mainUI, topArea;
inline bool TweenerOver() { return mainUI.isComplete && topArea.isComplete; }
}  // namespace GameEntryCommonManager

}  // namespace QuarinGame
