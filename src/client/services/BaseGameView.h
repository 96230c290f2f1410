#pragma once
#include "client/services/BaseViewComponet.h"

namespace QuarinGame {

// What the player sees of a window that is cut in two. It has the widgets; the window's logic, of class T,
// listens, asks and decides.
template <class T>
class BaseGameView : public Platform::Object {
public:
    explicit BaseGameView(T& logic) : m_cur_ui_logic(&logic) {}

    virtual void PreLoadView() {}  // once, when the widgets are there
    virtual void ShowView(const EngineCore::Value& param) = 0;
    virtual void HideView() {}

protected:
    EngineCore::Weak<T> CurViewLogic() const { return m_cur_ui_logic; }
    template <class Widget>
    EngineCore::Weak<Widget> MakeView(const std::string& path) {
        return m_cur_ui_logic->template Make<Widget>(path);
    }

private:
    EngineCore::Weak<T> m_cur_ui_logic;
};

// The other half. A class that has more to do when it is shown or hidden calls the one here, too.
template <class T>
class BaseGameViewLogic : public BaseViewComponetLogic {
protected:
    // In OnInit.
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
