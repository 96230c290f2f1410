#pragma once
#include <set>
#include <string>

#include "engine/kernel/Singleton.h"
#include "events/SafeAction.h"

namespace QuarinGame {

// Information on the main screen for other features. The main screen and its banner slide in only the first
// time, and the tutorial waits until both have arrived.
class GameEntryCommonManager final : public EngineCore::Singleton<GameEntryCommonManager> {
public:
    // Run the animation on the first call since the start of the client, and do nothing later.
    void SetMainUITweener(const SafeAction<>& slide) { RunOnce(m_needMainUITweener, slide); }
    void SetNeedTopareaUITweener(const SafeAction<>& slide) { RunOnce(m_needTopareaUITweener, slide); }

    void MainUITweenerOver() { Complete(m_mainUITweenerComplete); }
    void TopareaTweenerOver() { Complete(m_toPareaTweenerComplete); }
    bool TweenerOver() const { return m_mainUITweenerComplete && m_toPareaTweenerComplete; }

    void AddTab(const std::string& window) { m_tabs.insert(window); }
    // Whether a tab opens the window.
    bool IsTab(const std::string& window) const { return m_tabs.contains(window); }

private:
    static void RunOnce(bool& isNeeded, const SafeAction<>& slide);
    static void Complete(bool& isComplete);

    bool m_needMainUITweener = true, m_needTopareaUITweener = true;
    bool m_mainUITweenerComplete = false, m_toPareaTweenerComplete = false;
    std::set<std::string> m_tabs;
};

}  // namespace QuarinGame
