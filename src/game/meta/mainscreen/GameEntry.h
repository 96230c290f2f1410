#pragma once
#include <string>

namespace QuarinGame {

// Which way the window of a chosen tab slides in.
enum class ENUM_UI_TWEEN_DIR { E_LEFT, E_RIGHT };

// Leads from a chosen tab to its window: at once, or by way of the server.
namespace GameEntryHelper {
inline ENUM_UI_TWEEN_DIR S_TWEEN_DIR = ENUM_UI_TWEEN_DIR::E_LEFT;
inline std::string m_CurrentBtn;  // the window of the last chosen tab
inline bool m_IsFirst = true;     // the city was not chosen yet since the screen is there

void btnTransPanel(const std::string& name);
void Listen();  // to the replies that open a window; while the main screen is shown
void Ignore();
}  // namespace GameEntryHelper

}  // namespace QuarinGame
