#pragma once
#include "ui/windows/ControlWidgets.h"
#include "ui/windows/GameUIContainer.h"

namespace QuarinGame {

// The main screen's list of tasks. A tap starts the task, or shows its rewards if it is completed.
class PlayerTaskComponent final : public EngineCore::GameUIComponent {
    void OnInit() override;
    void OnShow(const Platform::Value&) override;

    void Refresh();
    void ScrollToTop() { m_scrollView->ScrollToTop(); }

    class TaskItemComponent;
    class TaskRewardComponent;
    class CollectionTaskDetailComponent;

    EngineCore::Weak<EngineCore::GameScrollView> m_scrollView =
        Make<EngineCore::GameScrollView>("ScrollView");
    EngineCore::Weak<EngineCore::GameUIContainer> m_taskItemContainer =
        Make<EngineCore::GameUIContainer>("ScrollView:Viewport:Content");
    EngineCore::Weak<TaskRewardComponent> taskRewardComponent;
    EngineCore::Weak<CollectionTaskDetailComponent> m_collectionTaskDetailComponent;
};

}  // namespace QuarinGame
