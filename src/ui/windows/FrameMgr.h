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

// Request to open a window. Windows are named after their assets.
struct OpenUIParams {
    std::string UIName;  // ".prefab" is optional
    Value Param;
    bool IsBlur = false;  // whether to blur the scene behind the window
    SafeAction<Weak<UILogicBase>> OnShowFinishCallback;
};
// Request to close a window.
struct HideUIParams {
    std::string UIName;                // with ".prefab"
    bool DestroyFrame = false;         // destroys the window even if its AutoDestroy is false
    float DestoryFrameDelayTime = 30;  // in seconds
};

// A window of the game: its objects and its logic. A hidden window keeps its state; its objects
// are on a layer that no camera draws.
class Frame final : public Platform::Object {
public:
    explicit Frame(std::string name) : ResName(std::move(name)) {}

    const std::string ResName;
    Weak<SceneObject> Root() const { return m_root; }           // null while it loads
    Weak<UILogicBase> LogicHandler() const { return m_logic; }  // null while it loads
    bool Visible() const;                                       // also while it closes
    bool IsClosing() const { return m_closing; }
    bool IsOpen() const { return Visible() && !m_closing; }

private:
    friend class FrameMgr;

    void OnLoadRes(const Platform::Ref<Platform::Object>& asset, SceneObject& uiRoot,
                   const Weak<Platform::Camera>& camera);
    void Show(const Value& param);
    void Hide();
    bool WantsBlur() const { return m_isBlurRequested && IsOpen(); }
    void setClose();  // hides the window after its tweens for hiding
    void SetReactsToTaps(bool reacts);
    void Dispose();

    Platform::Ref<SceneObject> m_root;
    Platform::Ref<UILogicBase> m_logic;
    OpenUIParams m_request;            // the request that will open the window when it has loaded
    std::vector<Value> m_laterParams;  // parameters of further requests while it loads
    bool m_closing = false;  // the tweens for hiding are playing, or the window was closed while loading
    bool m_isBlurRequested = false;
    SafeAction<> waitForDestory;  // timer callback that will destroy the window; empty if none is scheduled
};

// Opens and closes windows. Opening a window closes the one with the same sorting order. A closed window is
// destroyed after a delay. If it is opened again before that, it still has its state.
class FrameMgr final : public SingletonModule<FrameMgr> {
public:
    using OpenUIParams = EngineCore::OpenUIParams;
    using HideUIParams = EngineCore::HideUIParams;

    void Start() override;
    void Update() override;
    void LateUpdate() override;

    void HideAllFrames(const std::vector<std::string>& excludes = {});
    Weak<Frame> GetFrame(const std::string& name) const;  // also while it loads or is hidden
    bool IsOpen(const std::string& name) const;  // also while it loads, unless it has been closed meanwhile
    bool IsAnyLoading() const;                   // except for windows that have been closed meanwhile
    static std::vector<std::string> VisibleFrames();  // back to front

    // Runs the step at once, then once per frame as long as it returns true.
    void StartCoroutine(std::function<bool()> step);

    Weak<Platform::Camera> UICamera() const { return m_uiCamera; }
    float ScreenAspectRatio() const;

private:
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
    void removeDestoryAction(Frame& frame);
    void destoryFrame(Frame& frame);

    Weak<SceneObject> m_uiRootObject;
    Weak<Platform::Camera> m_uiCamera;
    std::vector<Platform::Ref<Frame>> mFrames;
    std::vector<std::string> m_open;  // in the order of opening; includes loading windows
    bool m_isBlurred = false;
};

}  // namespace EngineCore
