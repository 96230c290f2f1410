#pragma once
#include <string>
#include <vector>

#include "platform/SceneObject.h"
#include "platform/Value.h"
#include "ui/toolkit/Tweens.h"
#include "ui/windows/Hideable.h"
#include "ui/windows/TouchCallbacks.h"

namespace EngineCore {

class UILogicBase;  // the logic of a window: the object that controls it

using Platform::Value;
using Platform::Vec2;
using Platform::Vec3;

// Base of widgets. A widget controls one object of a window, such as a button or a row of a list. The object
// is known before the constructor of the derived class runs. So members can be initialised with widgets for
// objects below it:
//
//     class MailRow final : public GameUIComponent {
//     public:
//         void Show(const MailInfo& mail) { m_title->SetText(mail.title); }
//
//     private:
//         Weak<GameLabel> m_title = Make<GameLabel>("Panel:title");
//     };
class GameUIComponent : public TouchCallbacks, public Hideable {
public:
    GameUIComponent();

    Weak<SceneObject> gameObject() const { return m_object; }
    // The object's rectangle. Null outside the canvas.
    Weak<Platform::RectTransform> Widget() const { return m_object->GetRect(); }
    Weak<UILogicBase> LogicHandler() const { return m_logic; }  // of the widget's window

    // Creates a widget of class T for an object below this one. `id` is a path of object names, such as
    // "Panel:title", see GetUIObjectByID(). Logs an error and returns null if there is no such object.
    template <class T>
    Weak<T> Make(const std::string& id) {
        return Make<T>(Find(id));
    }
    template <class T>
    Weak<T> Make(const Weak<SceneObject>& object) {
        if (!object) return {};
        s_constructorArguments = {object, m_logic};
        auto widget = Platform::Make<T>();
        InitChild(widget);
        return widget;
    }
    // Searches the object, then its descendants.
    template <class T>
    Weak<T> GetComponent() const {
        return m_object->GetBelow<T>();
    }
    template <class T>
    std::vector<Weak<T>> GetComponents() const {
        return m_object->GetAllBelow<T>();
    }

    // Whether the widget's own object is active, even if a parent isn't.
    bool Visible() const { return m_object && m_object->IsActiveSelf(); }
    // Plays the tweens for showing or hiding. Showing a visible widget plays them again.
    void SetVisible(bool visible);
    bool CachedVisible() const { return cachedVisible; }          // as last set by SetVisible()
    void SetActive(bool active) { m_object->SetActive(active); }  // without tweens, OnShow() or OnHide()
    Value Parameter;  // for OnShow(), if the widget is shown while its window is already open

    void SetCloseBtnID(const std::string& id);  // binds a button or image that hides this widget
    void SetCloseImageID(const std::string& id) { SetCloseBtnID(id); }
    // Plays all tweens on the widget's own object. `onFinish` stays registered: it is called each time that
    // the last one of them, in the order of the components, ends.
    void PlayTweenFowrard(const SafeAction<>& onFinish = {});
    virtual void SetGray(bool gray) {}  // only images and buttons can be grey

    // The anchored position; for objects outside the canvas, the local position.
    float X() const { return PositionInParent().x; }
    float Y() const { return PositionInParent().y; }
    void SetX(float x) { SetPositionInParent({x, Y()}); }
    void SetY(float y) { SetPositionInParent({X(), y}); }
    Vec3 Position() const { return m_object->GetTransform()->Position(); }
    void SetPosition(const Vec3& position) { m_object->GetTransform()->SetPosition(position); }
    void SetScale(const Vec3& scale) { m_object->GetTransform()->SetLocalScale(scale); }

protected:
    friend class UILogicBase;

    virtual void OnInit() {}  // called once, after the constructor
    // Called in two cases, if the widget is visible:
    // - The window opens: gets the parameter of the window.
    // - The widget is created or shown while the window is open: gets `Parameter`.
    virtual void OnShow(const Value& param) {}
    virtual void OnHide() {}
    virtual void OnUpdate() {}      // each frame while visible, if the window has NeedUpdateByFrame
    virtual void ForceUpdate() {}   // like OnUpdate(), but also while the widget isn't visible
    virtual void OnLateUpdate() {}  // each frame while visible, if the window has NeedLateUpdateByFrame
    virtual void OnDispose() {}     // the widget is about to be removed, alone or with its window
    // Whether a press starts the press effect, a tween that scales the widget.
    virtual bool CanPlayPressEffect() const { return true; }

    // Removes a child widget and all widgets below it. Their objects stay.
    void DisposeChild(const Weak<GameUIComponent>& child);

private:
    Weak<SceneObject> Find(const std::string& id) const;
    void InitChild(const Platform::Ref<GameUIComponent>& widget);
    void Dispose();
    void CallOnShow(const Value& param);
    void CallOnShowIfVisible();
    void CallOnHide();               // runs the actions added by Hideable::AtHide(), then OnHide()
    void SkipTweensAndCallOnHide();  // ends the hiding at once if its tweens are still playing
    void SetActiveWithCallbacks(bool active);
    void setShowEffect();  // shows the widget, then plays its tweens for showing
    void checkPos();       // after these tweens: corrects positions where one was interrupted
    void setHideEffect();  // plays the tweens for hiding
    void setClose();       // after these tweens: hides the widget
    void onPressEffect();  // plays the press effect
    Vec2 PositionInParent() const;
    void SetPositionInParent(const Vec2& position);

    // Make() passes these to the constructor in a static variable. So derived classes needn't pass them on.
    struct ConstructorArguments {
        Weak<SceneObject> object;
        Weak<UILogicBase> logic;
    };
    static inline ConstructorArguments s_constructorArguments;

    Weak<UILogicBase> m_logic;
    std::vector<Weak<GameUIComponent>> children;
    Weak<KXGUI::TweenScale> pressEffect;  // null if it has none
    bool cachedVisible = false;
    bool isHiding = false;           // its tweens for hiding are playing
    bool m_wasOnShowCalled = false;  // OnShow() has been called since the window was opened
};

namespace KXEGuiExtensions {

// Returns the widget that is registered for an object, or null. Only check boxes, rows of a GameUIContainer,
// and widgets with a pointer handler or a press effect are registered.
Weak<GameUIComponent> ToGameUIComponent(const Weak<SceneObject>& object);
template <class T>
Weak<T> ToGameUIComponent(const Weak<SceneObject>& object) {
    return dynamic_cast<T*>(ToGameUIComponent(object).Get());
}

// Finds an object by its path, such as "Panel:title" for the child "title" of "Panel". The path can start at
// the root or any object below it. If several objects match, returns the first one, depth first.
Weak<SceneObject> GetUIObjectByID(const Weak<SceneObject>& root, const std::string& id);

}  // namespace KXEGuiExtensions

}  // namespace EngineCore
