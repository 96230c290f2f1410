#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/kernel/AbstractModule.h"
#include "events/UIEvent.h"
#include "platform/SceneObject.h"
#include "platform/Value.h"
#include "platform/render/Camera.h"

namespace EngineCore {

using Platform::SceneObject;
using Platform::Value;
using Platform::Weak;

class UILogicBase;

// Request to open a window. Windows are named after their assets, such as "UI_mail_1.prefab".
struct OpenUIParams {
    std::string UIName;                                  // ".prefab" is only optional here
    Value Param;                                         // for the OnShow() of the window's logic
    bool IsBlur = false;                                 // whether to blur the scene behind the window
    SafeAction<Weak<UILogicBase>> OnShowFinishCallback;  // called when the window has loaded and opened
};
// Request to close a window.
struct HideUIParams {
    std::string UIName;
    bool DestroyFrame = false;  // destroys the window even if its logic has AutoDestroy = false
    // From closing to destruction, in seconds. If the tweens for hiding take longer, the window isn't
    // destroyed.
    float DestoryFrameDelayTime = 30;
};

// A window of the game: its objects and its logic, which controls them. To close, it first plays its tweens
// for hiding. A closed window keeps its state, on a layer that no camera draws, until it is destroyed.
class Frame final : public Platform::Object {
public:
    explicit Frame(std::string name) : ResName(std::move(name)) {}

    const std::string ResName;
    Weak<SceneObject> Root() const { return m_root; }           // null while it loads
    Weak<UILogicBase> LogicHandler() const { return m_logic; }  // null while it loads
    bool Visible() const;                                       // also true while it closes
    bool IsClosing() const { return m_closing; }
    bool IsOpen() const { return Visible() && !m_closing; }

private:
    friend class FrameMgr;

    void OnLoadRes(const Platform::Ref<Platform::Object>& asset, SceneObject& uiRoot,
                   const Weak<Platform::Camera>& camera);
    void Show(const Value& param);
    void Hide();      // plays the tweens for hiding, while IsClosing() is true
    void setClose();  // makes the window invisible after these tweens
    bool WantsBlur() const { return m_isBlurRequested && IsOpen(); }
    void SetReactsToTaps(bool reacts);
    void Dispose();

    Platform::Ref<SceneObject> m_root;
    Platform::Ref<UILogicBase> m_logic;
    OpenUIParams m_request;            // the request that opens the window, kept while the window loads
    std::vector<Value> m_laterParams;  // parameters of further requests that came while the window loads
    bool m_closing = false;  // the tweens for hiding are playing, or the window was closed while loading
    bool m_isBlurRequested = false;
    SafeAction<> waitForDestory;  // timer callback that will destroy the window; empty if none is scheduled
};

// Opens and closes windows. Opening a window closes any other one whose canvas has the same sorting order. A
// closed window is destroyed after a delay, unless its logic has AutoDestroy = false.
class FrameMgr final : public SingletonModule<FrameMgr> {
public:
    using OpenUIParams = EngineCore::OpenUIParams;  // also usable as FrameMgr::OpenUIParams
    using HideUIParams = EngineCore::HideUIParams;

    void Start() override;
    void Update() override;
    void LateUpdate() override;

    void HideAllFrames(const std::vector<std::string>& excludes = {});
    // Finds loading and closed windows, too. Null if the window was never opened or has been destroyed.
    Weak<Frame> GetFrame(const std::string& name) const;
    // Both ignore windows that were closed while loading, and so won't open.
    bool IsOpenOrLoading(const std::string& name) const;
    bool IsAnyLoading() const;
    static std::vector<std::string> VisibleFrames();  // names, back to front

    // Runs the step at once, then once per rendered frame as long as it returns true.
    void StartCoroutine(std::function<bool()> step);

    Weak<Platform::Camera> UICamera() const { return m_uiCamera; }
    float ScreenAspectRatio() const;

private:
    // Handlers of the events in UIEvent, by which other code opens and closes windows.
    void SimpleShowUI(const std::string& name) { ShowAndGetFrameWithParams({name}); }
    void ShowFrameWithParams(const OpenUIParams& params) { ShowAndGetFrameWithParams(params); }
    Weak<Frame> ShowAndGetFrameWithParams(const OpenUIParams& params);
    void HideFrameWithParam(const HideUIParams& params);
    void SimpleHideUI(const std::string& name) { HideFrameWithParam({name}); }

    void OnLoaded(const Platform::Ref<Frame>& frame, const Platform::Ref<Platform::Object>& asset);
    void ShowLoaded(const Platform::Ref<Frame>& frame);
    void UpdateBlur();
    void CloseOtherOfSameOrder(const Frame& frame);
    void ScheduleDestruction(Frame& frame, float delay);
    void removeDestoryAction(Frame& frame);  // cancels a scheduled destruction
    void destoryFrame(Frame& frame);

    Weak<SceneObject> m_uiRootObject;
    Weak<Platform::Camera> m_uiCamera;
    std::vector<Platform::Ref<Frame>> mFrames;  // all windows, including loading and closed ones
    std::vector<std::string> m_openOrLoading;   // names, in the order of opening
    bool m_isBlurred = false;                   // the scene behind the windows is blurred
};

}  // namespace EngineCore
