#pragma once
#include <string>

#include "engine/kernel/Singleton.h"
#include "events/SafeAction.h"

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

// The main screen and its banner slide in once in a run. The guide waits until both are there.
class GameEntryCommonManager final : public EngineCore::Singleton<GameEntryCommonManager> {
public:
    // Run the slide the first time, and never again.
    void SetMainUITweener(const SafeAction<>& slide) { RunOnce(m_needMainUITweener, slide); }
    void SetNeedTopareaUITweener(const SafeAction<>& slide) { RunOnce(m_needTopareaUITweener, slide); }

    void MainUITweenerOver() { Complete(m_mainUITweenerComplete); }
    void TopareaTweenerOver() { Complete(m_toPareaTweenerComplete); }
    bool TweenerOver() const { return m_mainUITweenerComplete && m_toPareaTweenerComplete; }

private:
    static void RunOnce(bool& isNeeded, const SafeAction<>& slide);
    static void Complete(bool& isComplete);

    bool m_needMainUITweener = true, m_needTopareaUITweener = true;
    bool m_mainUITweenerComplete = false, m_toPareaTweenerComplete = false;
};

}  // namespace QuarinGame
