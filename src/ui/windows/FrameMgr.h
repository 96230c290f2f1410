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

// Windows go by the names of their assets.
struct OpenUIParams {
    std::string UIName;  // ".prefab" may be left out
    Value Param;
    bool IsBlur = false;  // of the scene behind it
    SafeAction<Weak<UILogicBase>> OnShowFinishCallback;
};
struct HideUIParams {
    std::string UIName;                // in full
    bool DestroyFrame = false;         // even one that would stay
    float DestoryFrameDelayTime = 30;  // seconds
};

// One window: its objects, and the logic that drives them. A hidden one keeps its state, on a layer that no
// camera draws.
class Frame final : public Platform::Object {
public:
    explicit Frame(std::string name) : ResName(std::move(name)) {}

    const std::string ResName;
    Weak<SceneObject> Root() const { return m_root; }  // none while it loads
    Weak<UILogicBase> LogicHandler() const { return m_logic; }
    bool Visible() const;                         // also while it goes
    bool IsClosing() const { return m_closing; }  // asked to go, and not gone yet
    bool IsOpen() const { return Visible() && !m_closing; }

private:
    friend class FrameMgr;

    void OnLoadRes(const Platform::Ref<Platform::Object>& asset, SceneObject& uiRoot,
                   const Weak<Platform::Camera>& camera);
    void Show(const Value& param);
    void Hide();
    bool Blurs() const { return m_blurs && IsOpen(); }
    void setClose();
    void SetListening(bool listening);
    void Dispose();

    Platform::Ref<SceneObject> m_root;
    Platform::Ref<UILogicBase> m_logic;
    OpenUIParams m_asked;        // until it is shown
    std::vector<Value> m_later;  // the parameters of others who asked for it while it loaded
    bool m_closing = false, m_blurs = false;
    SafeAction<> waitForDestory;  // while it is planned
};

// Opens and closes the windows. Of two with the same sorting order one is open at a time. A closed window
// comes back as it was, until it is destroyed after a while.
class FrameMgr final : public SingletonModule<FrameMgr> {
public:
    using OpenUIParams = EngineCore::OpenUIParams;
    using HideUIParams = EngineCore::HideUIParams;

    void Start() override;
    void Update() override;
    void LateUpdate() override;

    void HideAllFrames(const std::vector<std::string>& excludes = {});
    Weak<Frame> GetFrame(const std::string& name) const;  // also one that loads or is hidden
    bool IsOpen(const std::string& name) const;           // or will be as soon as it has loaded
    bool IsAnyOnItsWay() const;                           // asked for, and its file hasn't come yet
    static std::vector<std::string> VisibleFrames();      // back to front; none before the start

    // The step runs once inside the call, then once a frame, for as long as it returns true, whatever is
    // open.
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
    void Present(const Platform::Ref<Frame>& frame);
    void Blur();
    void CloseOtherOfSameOrder(const Frame& frame);
    void PlanDestruction(Frame& frame, float delay);
    void removeDestoryAction(Frame& frame);
    void destoryFrame(Frame& frame);

    Weak<SceneObject> m_uiRootObject;
    Weak<Platform::Camera> m_uiCamera;
    std::vector<Platform::Ref<Frame>> mFrames;
    std::vector<std::string> m_open;  // in the order of opening, also while they load
    bool m_isBlurred = false;
};

}  // namespace EngineCore
