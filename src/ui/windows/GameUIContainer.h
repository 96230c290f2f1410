#pragma once
#include <algorithm>

#include "ui/windows/GameUIComponent.h"

namespace EngineCore {

// A list: copies of its first child, which is named "Template" and never seen itself.
class GameUIContainer : public GameUIComponent {
public:
    GameUIContainer();

    // As many rows as asked for, each with a widget of the class. Surplus ones go from the front, so fill all
    // of them again. Plays the list's show tweens when it is visible.
    template <class T>
    void EnsureSize(int count) {
        while (ChildCount() > std::max(count, 0)) RemoveChildByIndex(0);
        while (ChildCount() < count) AddChild<T>();
        if (Visible()) SetVisible(true);
    }
    // None past the end, and for a row of another class.
    template <class T>
    Weak<T> GetChild(int idx) const {
        return KXEGuiExtensions::ToGameUIComponent<T>(GetChildByIndex(idx));
    }
    template <class T>
    Weak<T> AddChild() {
        auto row = Make<T>(AddChild());
        Claim(row);
        return row;
    }
    Weak<SceneObject> AddChild();
    Weak<SceneObject> GetChildByIndex(int idx) const;
    int ChildCount() const;
    void RemoveChildByIndex(int idx);
    void Clear();
    Weak<SceneObject> GetTemplate() const { return m_template; }

private:
    static void Claim(const Weak<GameUIComponent>& row);  // so that its object leads back to it

    static constexpr const char* TEMPLATE = "Template";

    Weak<SceneObject> m_template;
    bool m_templateVisiable = false;
};

}  // namespace EngineCore
