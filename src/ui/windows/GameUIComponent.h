#pragma once
#include <string>
#include <vector>

#include "platform/SceneObject.h"
#include "platform/Value.h"
#include "ui/toolkit/Tweens.h"
#include "ui/windows/TouchCallbacks.h"
#include "ui/windows/UntilHidden.h"

namespace EngineCore {

class UILogicBase;

using Platform::Value;
using Platform::Vec2;
using Platform::Vec3;

// A part of a window, bound to one of its objects. It has that object from its first line on, so a class of
// its own names its parts where it declares them:
//
//     class MailRow final : public GameUIComponent {
//     public:
//         void Show(const MailInfo& mail) { m_title->SetText(mail.title); }
//
//     private:
//         Weak<GameLabel> m_title = Make<GameLabel>("Panel:title");
//     };
class GameUIComponent : public TouchCallbacks, public UntilHidden {
public:
    GameUIComponent();

    Weak<SceneObject> gameObject() const { return m_object; }
    Weak<Platform::RectTransform> Widget() const { return m_object->GetRect(); }
    Weak<UILogicBase> LogicHandler() const { return m_logic; }

    // Finds its object by a path of names, such as "Panel:title", anywhere below this one; none, after an
    // error line, when there is none.
    template <class T>
    Weak<T> Make(const std::string& id) {
        return Make<T>(Find(id));
    }
    template <class T>
    Weak<T> Make(const Weak<SceneObject>& object) {
        if (!object) return {};
        s_next = {object, m_logic};
        auto widget = Platform::Make<T>();
        Adopt(widget);
        return widget;
    }
    // On the object, or else below it.
    template <class T>
    Weak<T> GetComponent() const {
        return m_object->GetBelow<T>();
    }
    template <class T>
    std::vector<Weak<T>> GetComponents() const {
        return m_object->GetAllBelow<T>();
    }

    // Whether it is switched on by itself. Shows and hides with the tweens that are made for it; showing what
    // is shown plays them again.
    bool Visible() const { return m_object && m_object->IsSwitchedOn(); }
    void SetVisible(bool visible);
    bool CachedVisible() const { return cachedVisible; }          // as it was last asked to be
    void SetActive(bool active) { m_object->SetActive(active); }  // at once, and nobody hears of it
    Value Parameter;  // what OnShow gets when it is shown by itself

    void SetCloseBtnID(const std::string& id);  // a button or image that hides this widget
    void SetCloseImageID(const std::string& id) { SetCloseBtnID(id); }
    // Plays all tweens of the object itself; the callback stays with the one that runs longest.
    void PlayTweenFowrard(const SafeAction<>& onFinish = {});
    virtual void SetGray(bool gray) {}

    // The anchored position; outside the canvas the local one.
    float X() const { return Place().x; }
    float Y() const { return Place().y; }
    void SetX(float x) { SetPlace({x, Y()}); }
    void SetY(float y) { SetPlace({X(), y}); }
    Vec3 Position() const { return m_object->GetTransform()->Position(); }
    void SetPosition(const Vec3& position) { m_object->GetTransform()->SetPosition(position); }
    void SetScale(const Vec3& scale) { m_object->GetTransform()->SetLocalScale(scale); }

protected:
    friend class UILogicBase;

    virtual void OnInit() {}  // once, when it is made
    // When the window is shown, everybody in it who is switched on hears this, with the window's parameter.
    // In a window that is shown already a widget hears it when it is switched on, or made so, with its own.
    virtual void OnShow(const Value& param) {}
    virtual void OnHide() {}
    virtual void OnUpdate() {}      // every frame while it is visible, in a window that ticks
    virtual void ForceUpdate() {}   // the same, visible or not
    virtual void OnLateUpdate() {}  // while it is visible, in a window that ticks late
    virtual void OnDispose() {}
    virtual bool PlaysPressEffect() const { return true; }

    // Hides one that this widget made, and ends it with all that it made itself.
    void End(const Weak<GameUIComponent>& child);

private:
    Weak<SceneObject> Find(const std::string& id) const;
    void Adopt(const Platform::Ref<GameUIComponent>& widget);
    void Dispose();
    void TellShown(const Value& param);
    void TellShownByItself();
    void TellHidden();
    void Hide();
    void Switch(bool visible);
    void setShowEffect();
    void setHideEffect();
    void setClose();
    void checkPos();
    void onPressEffect();
    Vec2 Place() const;
    void SetPlace(const Vec2& place);

    // For whom the next widget is made.
    struct Binding {
        Weak<SceneObject> object;
        Weak<UILogicBase> logic;
    };
    static inline Binding s_next;

    Weak<UILogicBase> m_logic;
    std::vector<Weak<GameUIComponent>> children;
    Weak<KXGUI::TweenScale> pressEffect;
    bool cachedVisible = false, isHiding = false, m_knowsItIsShown = false;
};

namespace KXEGuiExtensions {

// The widget that an object was given to: by a handler, a press effect or a container.
Weak<GameUIComponent> ToGameUIComponent(const Weak<SceneObject>& object);
template <class T>
Weak<T> ToGameUIComponent(const Weak<SceneObject>& object) {
    return dynamic_cast<T*>(ToGameUIComponent(object).Get());
}

// Finds an object by a path of names parted by ":" anywhere below the root, depth first. A path that begins
// with the root's own name counts from there.
Weak<SceneObject> GetUIObjectByID(const Weak<SceneObject>& root, const std::string& id);

}  // namespace KXEGuiExtensions

}  // namespace EngineCore
