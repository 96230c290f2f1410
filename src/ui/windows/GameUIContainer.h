#pragma once
#include <algorithm>

#include "ui/windows/GameUIComponent.h"

namespace EngineCore {

// A list whose rows are copies of a template: its first child, which must be named "Template". The template
// itself is hidden and doesn't count as a row.
class GameUIContainer : public GameUIComponent {
public:
    GameUIContainer();

    // Adds or removes rows until there are `count`. New rows get a widget of class T. Since rows are removed
    // from the front, the caller must fill all rows again. A visible list restarts its tweens for showing.
    template <class T>
    void EnsureSize(int count) {
        while (ChildCount() > std::max(count, 0)) RemoveChildByIndex(0);
        while (ChildCount() < count) AddChild<T>();
        if (Visible()) SetVisible(true);
    }
    // The widget of a row. Null if there is no such row, or if its widget has another class.
    template <class T>
    Weak<T> GetChild(int idx) const {
        return KXEGuiExtensions::ToGameUIComponent<T>(GetChildByIndex(idx));
    }
    template <class T>
    Weak<T> AddChild() {
        auto row = Make<T>(AddChild());
        MakeFindable(row);
        return row;
    }
    Weak<SceneObject> AddChild();  // adds a row without a widget
    Weak<SceneObject> GetChildByIndex(int idx) const;
    int ChildCount() const;  // number of rows
    void RemoveChildByIndex(int idx);
    void Clear();
    Weak<SceneObject> GetTemplate() const { return m_template; }

private:
    static void MakeFindable(const Weak<GameUIComponent>& row);  // so that ToGameUIComponent() returns it

    static constexpr const char* TEMPLATE = "Template";

    Weak<SceneObject> m_template;     // null if the first child has another name
    bool m_templateVisiable = false;  // whether the template is active in the prefab, and so new rows
};

}  // namespace EngineCore
