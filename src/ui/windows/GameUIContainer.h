#pragma once
#include <algorithm>

#include "ui/windows/GameUIComponent.h"

namespace EngineCore {

// A list whose rows are copies of its first child. That child must be named "Template" and is always hidden.
class GameUIContainer : public GameUIComponent {
public:
    GameUIContainer();

    // Adds or removes rows, each with a widget of class T. Rows are removed from the front, so fill all of
    // them again. Plays the show tweens if the list is visible.
    template <class T>
    void EnsureSize(int count) {
        while (ChildCount() > std::max(count, 0)) RemoveChildByIndex(0);
        while (ChildCount() < count) AddChild<T>();
        if (Visible()) SetVisible(true);
    }
    // Null if there is no such row, or if its widget has another class.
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
    Weak<SceneObject> AddChild();
    Weak<SceneObject> GetChildByIndex(int idx) const;
    int ChildCount() const;
    void RemoveChildByIndex(int idx);
    void Clear();
    Weak<SceneObject> GetTemplate() const { return m_template; }

private:
    static void MakeFindable(const Weak<GameUIComponent>& row);  // by ToGameUIComponent()

    static constexpr const char* TEMPLATE = "Template";

    Weak<SceneObject> m_template;
    bool m_templateVisiable = false;  // whether the template was active in the prefab; new rows are the same
};

}  // namespace EngineCore
