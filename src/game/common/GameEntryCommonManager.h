#pragma once
#include <set>
#include <string>

#include "engine/kernel/Singleton.h"
#include "events/SafeAction.h"

namespace QuarinGame {

// What others know of the main screen. It and its banner slide in once in a run, and the guide waits until
// both are there.
class GameEntryCommonManager final : public EngineCore::Singleton<GameEntryCommonManager> {
public:
    // Run the slide the first time, and never again.
    void SetMainUITweener(const SafeAction<>& slide) { RunOnce(m_needMainUITweener, slide); }
    void SetNeedTopareaUITweener(const SafeAction<>& slide) { RunOnce(m_needTopareaUITweener, slide); }

    void MainUITweenerOver() { Complete(m_mainUITweenerComplete); }
    void TopareaTweenerOver() { Complete(m_toPareaTweenerComplete); }
    bool TweenerOver() const { return m_mainUITweenerComplete && m_toPareaTweenerComplete; }

    void AddTab(const std::string& window) { m_tabs.insert(window); }
    bool IsTab(const std::string& window) const {
        return m_tabs.contains(window);
    }  // whether one leads there

private:
    static void RunOnce(bool& isNeeded, const SafeAction<>& slide);
    static void Complete(bool& isComplete);

    bool m_needMainUITweener = true, m_needTopareaUITweener = true;
    bool m_mainUITweenerComplete = false, m_toPareaTweenerComplete = false;
    std::set<std::string> m_tabs;
};

}  // namespace QuarinGame
