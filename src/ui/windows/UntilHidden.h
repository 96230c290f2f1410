#pragma once
#include <functional>
#include <utility>
#include <vector>

#include "events/SafeAction.h"

namespace EngineCore {

// Base of windows and widgets. Lets them start something that ends automatically when they are hidden.
class UntilHidden {
public:
    void AtHide(std::function<void()> undo) { m_undo.push_back(std::move(undo)); }

    // Adds a handler and removes it when this is hidden.
    template <class... A>
    void WhileShown(SafeAction<A...>& event, const std::type_identity_t<SafeAction<A...>>& handler) {
        event += handler;
        AtHide([&event, handler] { event -= handler; });
    }

protected:
    void UndoAll() {  // runs the actions of AtHide()
        for (auto& undo : std::exchange(m_undo, {})) undo();
    }

private:
    std::vector<std::function<void()>> m_undo;
};

}  // namespace EngineCore
