#pragma once
#include "client/services/BaseViewComponet.h"

namespace QuarinGame {

// View of a window whose code is split into view and logic. The view has the widgets; the logic handles
// events and requests. T is the class of the logic, which derives from BaseGameViewLogic<T>.
template <class T>
class BaseGameView : public Platform::Object {
public:
    explicit BaseGameView(T& logic) : m_cur_ui_logic(&logic) {}

    virtual void PreLoadView() {}  // called once, after the widgets have been created
    virtual void ShowView(const EngineCore::Value& param) = 0;  // param: from the code that opens the window
    virtual void HideView() {}

protected:
    EngineCore::Weak<T> CurViewLogic() const { return m_cur_ui_logic; }
    // Creates a widget for the object with this path in the window.
    template <class Widget>
    EngineCore::Weak<Widget> MakeView(const std::string& path) {
        return m_cur_ui_logic->template Make<Widget>(path);
    }

private:
    EngineCore::Weak<T> m_cur_ui_logic;
};

// Base of the logic of a window with a BaseGameView. Classes that override OnShow or OnHide must call the
// base implementation.
template <class T>
class BaseGameViewLogic : public BaseViewComponetLogic {
protected:
    // Call in OnInit(), when the window's widgets can be created.
    void SetView(const Platform::Ref<BaseGameView<T>>& view) {
        m_view = view;
        m_view->PreLoadView();
    }
    void OnShow(const EngineCore::Value& param) override { m_view->ShowView(param); }
    void OnHide() override { m_view->HideView(); }

private:
    Platform::Ref<BaseGameView<T>> m_view;
};

}  // namespace QuarinGame
