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

// What a window does. One class for each, bound beside it to the window's asset. Its objects are there from
// its first line on; it owns its widgets and ends with its window, 30 s after that was closed.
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
//             WhileShown(MailEvents::OnReadMail, Bind<&MailUILogic::Refresh>(this));
//             Refresh();
//         }
//         void Refresh();
//         void Collect();
//     };
//     REGISTER_WINDOW(MailUILogic, "UI_mail_1.prefab")
//
// The player can't reach a closed window, so handlers of its widgets stay where they are.
class UILogicBase : public Platform::Object, public UntilHidden {
public:
    UILogicBase();

    Weak<Frame> GetFrame() const { return m_frame; }  // none until it is shown
    bool IsShown() const;                             // and not on its way out
    Weak<SceneObject> Root() const { return m_rootComponent->gameObject(); }
    Weak<Platform::RectTransform> Transform() const { return m_rootComponent->Widget(); }
    Weak<Platform::Canvas> Canvas() const { return Root()->Get<Platform::Canvas>(); }

    // See GameUIComponent.
    template <class T>
    Weak<T> Make(const std::string& id) {
        return m_rootComponent->Make<T>(id);
    }

    void CloseFrame();
    virtual void OnGuidShow(int type) {}  // the guide covers a part of this window

    bool AutoDestroy = true;     // false: it stays when it is closed
    bool OutlivesOutage = true;  // false: what it sells, uses or lists may have changed meanwhile
    SafeAction<> HideAction;     // it has heard OnHide; may open it again

protected:
    virtual void OnInit() {}                           // once
    virtual void OnShow(const Value& param) {}         // sets whatever may be stale
    virtual void OnOpenedAgain(const Value& param) {}  // somebody opens it while it is open
    virtual void OnHide() {}
    virtual void OnDispose() {}
    // Every frame, also while it is hidden; the second one after whatever else the frame brings.
    virtual void Update() {}
    virtual void LateUpdate() {}

    bool NeedUpdateByFrame = false, NeedLateUpdateByFrame = false;  // whether it and its widgets tick

    void SetCloseBtnID(const std::string& ids);  // several are parted by ";"
    void onClickClose() { CloseFrame(); }

private:
    friend class Frame;
    friend class FrameMgr;
    friend class GameUIComponent;
    friend class UILogicMapper;

    void Show(const Value& param);
    void Hide();
    void Dispose();
    void Tick();
    void LateTick();
    void AddComponent(const Platform::Ref<GameUIComponent>& widget) { components.push_back(widget); }
    void RemoveComponent(const GameUIComponent& widget);

    Weak<Frame> m_frame;
    std::vector<Platform::Ref<GameUIComponent>> components;
    Weak<GameUIComponent> m_rootComponent;
};

// Binds a class to the window that it drives.
struct UILogicHandlerAttribute {
    using Maker = Platform::Ref<UILogicBase> (*)();
    using Sample = Value (*)();

    UILogicHandlerAttribute(const char* asset, Maker make, Sample sample = nullptr);

    std::string PrefabName;
    Maker make;
    Sample sample;  // a parameter to open it with, for the test that opens every window
};

// Which class drives which window.
class UILogicMapper {
public:
    // Throws for a window without a class.
    static Platform::Ref<UILogicBase> MakeUILogic(const std::string& asset, const Weak<SceneObject>& root);
    static const std::map<std::string, UILogicHandlerAttribute>& AllWindows() { return m_uilogicTypeDict; }

private:
    friend UILogicHandlerAttribute;
    static inline std::map<std::string, UILogicHandlerAttribute> m_uilogicTypeDict;
};
// With a sample for a window that wants a parameter: REGISTER_WINDOW(Class, asset, [] { return Value(1); })
#define REGISTER_WINDOW(Class, asset, ...)                            \
    static const ::EngineCore::UILogicHandlerAttribute window##Class{ \
        asset, []() -> ::Platform::Ref<::EngineCore::UILogicBase> {   \
            return ::Platform::Make<Class>();                         \
        } __VA_OPT__(, ) __VA_ARGS__};

}  // namespace EngineCore
