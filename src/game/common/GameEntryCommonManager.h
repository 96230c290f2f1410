#pragma once
#include <set>
#include <string>

#include "engine/kernel/Singleton.h"
#include "events/SafeAction.h"

namespace QuarinGame {

// State of the main screen that other features need. The main screen and the banner above it slide in when
// they first open, but not later. The tutorial waits until both animations ("tweeners" in names) are over.
class GameEntryCommonManager final : public EngineCore::Singleton<GameEntryCommonManager> {
public:
    // Runs startAnimation if this is the first call since the start of the client. The first function is for
    // the main screen, the second one for the banner ("top area").
    void SetMainUITweener(const SafeAction<>& startAnimation) {
        RunOnce(m_needMainUITweener, startAnimation);
    }
    void SetNeedTopareaUITweener(const SafeAction<>& startAnimation) {
        RunOnce(m_needTopareaUITweener, startAnimation);
    }

    // Call these when the animations have ended.
    void MainUITweenerOver() { Complete(m_mainUITweenerComplete); }
    void TopareaTweenerOver() { Complete(m_toPareaTweenerComplete); }
    bool TweenerOver() const { return m_mainUITweenerComplete && m_toPareaTweenerComplete; }

    // The windows that are tabs of the main screen.
    void AddTab(const std::string& window) { m_tabs.insert(window); }
    bool IsTab(const std::string& window) const { return m_tabs.contains(window); }

private:
    static void RunOnce(bool& isNeeded, const SafeAction<>& startAnimation);
    static void Complete(bool& isComplete);

    bool m_needMainUITweener = true, m_needTopareaUITweener = true;
    bool m_mainUITweenerComplete = false, m_toPareaTweenerComplete = false;
    std::set<std::string> m_tabs;
};

}  // namespace QuarinGame
