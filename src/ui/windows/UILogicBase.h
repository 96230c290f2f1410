#pragma once
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "platform/canvas/Canvas.h"
#include "ui/windows/ControlWidgets.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/GameUIContainer.h"
#include "ui/windows/SpecialWidgets.h"

namespace EngineCore {

// Base of the logic of a window. Each window has its own logic class, which REGISTER_WINDOW binds to the
// window's asset. The logic controls the objects of the window through widgets, which it owns. The objects
// exist before its constructor runs, so members can be initialised with widgets:
//
//     class MailUILogic final : public UILogicBase {
//         Weak<GameLabel> m_title = Make<GameLabel>("Panel:title");
//         Weak<GameButton> m_collect = Make<GameButton>("Panel:btn_collect");
//
//         void OnInit() override {
//             SetCloseBtnID("Button_close");
//             m_collect->AddClickCallBack(Bind<&MailUILogic::Collect>(this));
//         }
//         void OnShow(const Value& param) override {
//             // Inherited from Hideable. Removes the handler when the window is hidden.
//             WhileShown(MailEvents::OnMailListChanged, Bind<&MailUILogic::Refresh>(this));
//             Refresh();
//         }
//         void Refresh();
//         void Collect();
//     };
//     REGISTER_WINDOW(MailUILogic, "UI_mail_1.prefab")
//
// The logic is destroyed with the window. Handlers needn't be removed from widgets when the window closes.
class UILogicBase : public Platform::Object, public Hideable {
public:
    UILogicBase();

    Weak<Frame> GetFrame() const { return m_frame; }  // the window; null until OnInit() has returned
    bool IsShown() const;                             // false while the window closes
    Weak<SceneObject> Root() const { return m_rootComponent->gameObject(); }
    Weak<Platform::RectTransform> Transform() const { return Root()->GetRect(); }
    Weak<Platform::Canvas> Canvas() const { return Root()->Get<Platform::Canvas>(); }

    // Creates a widget for an object of the window. `id` is the object's path, see GameUIComponent::Make().
    template <class T>
    Weak<T> Make(const std::string& id) {
        return m_rootComponent->Make<T>(id);
    }

    void CloseFrame();
    // Called by the tutorial to hide the parts of this window that would distract the player. `type` says
    // which parts; each window defines its own values.
    virtual void OnGuidShow(int type) {}

    bool AutoDestroy = true;  // whether the window is destroyed some time after it has closed
    // False: the window closes when a lost connection is restored, since its contents may be outdated.
    bool StaysOpenAfterOutage = true;
    SafeAction<> HideAction;  // called after OnHide()

protected:
    virtual void OnInit() {}                               // called once, after the constructor
    virtual void OnShow(const Value& param) {}             // must refresh everything that can be outdated
    virtual void OnOpenedWhileOpen(const Value& param) {}  // called instead of OnShow() if already open
    virtual void OnHide() {}
    virtual void OnDispose() {}
    // Called each frame if the flags below are set, even while the window is hidden.
    virtual void Update() {}
    virtual void LateUpdate() {}

    // Whether this class and its widgets get updates and late updates each frame.
    bool NeedUpdateByFrame = false, NeedLateUpdateByFrame = false;

    // Makes buttons close the window. `ids` has the path of each, separated by ";".
    void SetCloseBtnID(const std::string& ids);
    void onClickClose() { CloseFrame(); }

private:
    friend class Frame;
    friend class FrameMgr;
    friend class GameUIComponent;
    friend class UILogicMapper;

    void Show(const Value& param);
    void Hide();
    void Dispose();
    void Tick();      // calls the updates of the widgets, then Update()
    void LateTick();  // calls the late updates of the widgets, then LateUpdate()
    void AddComponent(const Platform::Ref<GameUIComponent>& widget) { components.push_back(widget); }
    void RemoveComponent(const GameUIComponent& widget);

    Weak<Frame> m_frame;
    std::vector<Platform::Ref<GameUIComponent>> components;
    Weak<GameUIComponent> m_rootComponent;  // the widget of the window's root object
};

// Registers the logic class of a window. Created by REGISTER_WINDOW.
struct UILogicHandlerAttribute {
    using Maker = Platform::Ref<UILogicBase> (*)();
    using MakeParameter = Value (*)();

    UILogicHandlerAttribute(const char* asset, Maker make, MakeParameter makeSampleParameter = nullptr);

    std::string PrefabName;
    Maker make;
    // Creates an example of the parameter that OnShow() needs, for tests. Null if it needs none.
    MakeParameter makeSampleParameter;
};

// Finds the logic class of a window.
class UILogicMapper {
public:
    // Creates the logic. Its constructor gets `root` in a static variable. Throws if the window has no class.
    static Platform::Ref<UILogicBase> MakeUILogic(const std::string& asset, const Weak<SceneObject>& root);
    static const std::map<std::string, UILogicHandlerAttribute>& AllWindows() { return m_uilogicTypeDict; }

private:
    friend UILogicHandlerAttribute;
    static inline std::map<std::string, UILogicHandlerAttribute> m_uilogicTypeDict;
};
// If the window needs a parameter, add a sample: REGISTER_WINDOW(Class, asset, [] { return Value(1); })
#define REGISTER_WINDOW(Class, asset, ...)                            \
    static const ::EngineCore::UILogicHandlerAttribute window##Class{ \
        asset, []() -> ::Platform::Ref<::EngineCore::UILogicBase> {   \
            return ::Platform::Make<Class>();                         \
        } __VA_OPT__(, ) __VA_ARGS__};

}  // namespace EngineCore
