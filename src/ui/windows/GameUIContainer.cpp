#include "ui/windows/GameUIContainer.h"

namespace EngineCore {

using namespace Platform;

// The first child is the template of the rows. A list without a template can't add rows.
GameUIContainer::GameUIContainer() {
    auto first = gameObject()->Child(0);
    if (!first || first->Name() != TEMPLATE) return;
    m_template = first;
    m_templateVisiable = first->IsActiveSelf();
    first->SetActive(false);
}

// ToGameUIComponent() finds the widget of an object through its listener.
void GameUIContainer::MakeFindable(const Weak<GameUIComponent>& row) {
    KXGUI::EventTriggerListener::Get(row->gameObject())->parameter = row;
}

Weak<SceneObject> GameUIContainer::AddChild() {
    auto row = Instantiate(*m_template, gameObject().Get());
    row->SetActive(m_templateVisiable);
    return row;
}

int GameUIContainer::ChildCount() const {
    return static_cast<int>(gameObject()->ChildCount()) - (m_template ? 1 : 0);
}
Weak<SceneObject> GameUIContainer::GetChildByIndex(int idx) const {
    return idx < 0 ? Weak<SceneObject>() : gameObject()->Child(idx + (m_template ? 1 : 0));
}

void GameUIContainer::RemoveChildByIndex(int idx) {
    auto row = GetChildByIndex(idx);
    if (!row) return;
    if (auto widget = KXEGuiExtensions::ToGameUIComponent(row)) DisposeChild(widget);
    // Destroy() takes effect at the end of the frame. Remove the row from the list at once, so that it no
    // longer counts. Deactivate it, since without its parent a row of a hidden list would become visible.
    row->SetActive(false);
    row->SetParent(nullptr);
    Destroy(row);
}
void GameUIContainer::Clear() {
    while (ChildCount() > 0) RemoveChildByIndex(0);
}

}  // namespace EngineCore
