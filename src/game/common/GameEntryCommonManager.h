#pragma once
#include <set>
#include <string>

#include "engine/kernel/Singleton.h"
#include "events/SafeAction.h"

namespace QuarinGame {

// State of the main screen that other features need.
//
// The main screen and the banner above it ("top area" in names) slide in, but only when they open for the
// first time. The tutorial waits until both animations ("tweeners") have ended.
class GameEntryCommonManager final : public EngineCore::Singleton<GameEntryCommonManager> {
public:
    // Call these whenever the main screen or the banner opens. Each runs startAnimation only the first time.
    void SetMainUITweener(const SafeAction<>& startAnimation) {
        RunOnce(m_needMainUITweener, startAnimation);
    }
    void SetNeedTopareaUITweener(const SafeAction<>& startAnimation) {
        RunOnce(m_needTopareaUITweener, startAnimation);
    }

    // Call these when the animation of the main screen or of the banner has ended.
    void MainUITweenerOver() { Complete(m_mainUITweenerComplete); }
    void TopareaTweenerOver() { Complete(m_toPareaTweenerComplete); }
    // Whether both animations have ended.
    bool TweenerOver() const { return m_mainUITweenerComplete && m_toPareaTweenerComplete; }

    // Names of the windows that are tabs of the main screen.
    void AddTab(const std::string& window) { m_tabs.insert(window); }
    bool IsTab(const std::string& window) const { return m_tabs.contains(window); }

private:
    static void RunOnce(bool& isNeeded, const SafeAction<>& startAnimation);
    static void Complete(bool& isComplete);  // also lets the tutorial check whether it can go on

    bool m_needMainUITweener = true, m_needTopareaUITweener = true;
    bool m_mainUITweenerComplete = false, m_toPareaTweenerComplete = false;
    std::set<std::string> m_tabs;
};

}  // namespace QuarinGame
