#pragma once
#include <functional>
#include <utility>
#include <vector>

#include "events/SafeAction.h"

namespace EngineCore {

// Base of windows and widgets. Lets them start something that ends automatically when they are hidden, such
// as listening to an event.
class Hideable {
public:
    // Runs the action once, when this is hidden next.
    void AtHide(std::function<void()> action) { m_hideActions.push_back(std::move(action)); }

    // Adds a handler and removes it when this is hidden.
    template <class... A>
    void WhileShown(SafeAction<A...>& event, const std::type_identity_t<SafeAction<A...>>& handler) {
        event += handler;
        AtHide([&event, handler] { event -= handler; });
    }

protected:
    void RunHideActions() {
        for (auto& action : std::exchange(m_hideActions, {})) action();
    }

private:
    std::vector<std::function<void()>> m_hideActions;
};

}  // namespace EngineCore
