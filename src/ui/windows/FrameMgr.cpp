#include "ui/windows/FrameMgr.h"

#include <algorithm>
#include <optional>

#include "engine/kernel/GameObjectUtil.h"
#include "engine/kernel/LoadPriority.h"
#include "engine/kernel/TimeModule.h"
#include "events/BridgeEvent.h"
#include "events/ResourceEvent.h"
#include "events/game/GuidWindowEvents.h"
#include "platform/Log.h"
#include "platform/Scene.h"
#include "platform/canvas/Canvas.h"
#include "platform/pointer/PointerEvent.h"
#include "ui/toolkit/EventTriggerListener.h"
#include "ui/toolkit/LazyLoad.h"
#include "ui/windows/ShowTweens.h"
#include "ui/windows/UILogicBase.h"

namespace EngineCore {

using namespace Platform;
using namespace EngineCoreEvents;
namespace Guid = QuarinGame::GameEvents::UI_Guid_Event;  // events for the guide, which runs the tutorial

// A Frame is a window of the game. Its logic is an object of the class that REGISTER_WINDOW binds to it.
// To close, a window first plays its tweens for hiding (m_closing). Closed windows stay in memory, on a layer
// that no camera draws, until they are opened again or destroyed.
//
// The code of a window can throw, so it is called by Guarded(), which logs exceptions. It can also open and
// close windows, so loops that call it iterate over a copy of mFrames.

static const std::string extension = ".prefab";

void Frame::OnLoadRes(const Ref<Object>& asset, SceneObject& uiRoot, const Weak<Camera>& camera) {
    m_root = dynamic_cast<SceneObject*>(asset.Get());
    if (!m_root) throw std::runtime_error("the window's asset is missing or damaged");
    m_root->SetName(ResName.substr(0, ResName.find(extension)));
    GameObjectUtil::SetLayer(m_root, LayerDefine::UIHideLayer);
    m_root->SetParent(&uiRoot);
    m_root->GetTransform()->SetLocalPosition(Vec3(0));
    m_root->GetTransform()->SetLocalRotation(noRotation);
    m_root->GetTransform()->SetLocalScale(Vec3(1));
    if (auto canvas = m_root->Get<Canvas>()) canvas->camera = camera;
    m_logic = UILogicMapper::MakeUILogic(ResName, m_root);
    m_logic->m_frame = this;
}

// Cameras draw both layers, although all windows use UIShowLayer.
bool Frame::Visible() const {
    return m_root && m_root->IsActive() &&
           (m_root->Layer() == LayerDefine::UIShowLayer || m_root->Layer() == LayerDefine::world3DUI);
}

void Frame::Show(const Value& param) {
    // If a button sends requests to the server, it ignores taps until they have ended. This scope excludes
    // the requests of a window that the button opens.
    KXGUI::UnattributedRequests scope;
    bool wasClosing = std::exchange(m_closing, false);
    TimeModule::Instance().RemoveTimeaction(Bind<&Frame::setClose>(this));
    if (Visible() && !wasClosing) {
        Guarded(ResName, [&] { m_logic->OnOpenedWhileOpen(param); });
        return;
    }
    m_root->SetActive(true);
    GameObjectUtil::SetLayer(m_root, LayerDefine::UIShowLayer);
    SetReactsToTaps(true);
    KXGUI::EventTriggerListener::ResetForReuse(*m_root);
    PlayShowTweens(*m_root);
    Guarded(ResName, [&] { m_logic->Show(param); });
}

void Frame::Hide() {
    KXGUI::UnattributedRequests scope;  // also excludes the requests of a closing window
    m_closing = true;
    Guarded(ResName, [&] { m_logic->Hide(); });
    if (!m_closing) return;  // A handler has opened the window again.
    SetReactsToTaps(false);
    float seconds = PlayHideTweens(*m_root);
    TimeModule::Instance().SetTimeout(Bind<&Frame::setClose>(this), seconds, /*loop=*/false,
                                      /*canPause=*/false);
}

// Called when the tweens for hiding have ended.
void Frame::setClose() {
    // A timer that has run out calls this a frame later. By then, the window may have been opened again.
    if (!std::exchange(m_closing, false)) return;
    if (m_root) GameObjectUtil::SetLayer(m_root, LayerDefine::UIHideLayer);
}

// While a window closes, it still catches taps but ignores them, so that a second tap on "buy" has no effect.
void Frame::SetReactsToTaps(bool reacts) {
    for (auto& raycaster : m_root->GetAllBelow<Raycaster>()) raycaster->sendsEvents = reacts;
    // Presses that have started already are ignored, too.
    for (auto& listener : m_root->GetAllBelow<KXGUI::PointerListener>()) listener->SetMuted(!reacts);
}

void Frame::Dispose() {
    if (m_logic) Guarded(ResName, [&] { m_logic->Dispose(); });
    m_logic = nullptr;
    if (m_root) {
        Destroy(m_root);  // The asset cache can't reuse it, since widgets have changed it.
        ResourceEvent::ReleaseAssetEvent(ResName, std::exchange(m_root, {}));
    }
    MarkDestroyed();
}

void FrameMgr::Start() {
    AbstractModule::Start();
    m_uiRootObject = Scenes::FindObject("UIRoot");
    Scenes::Keep(*m_uiRootObject);
    m_uiCamera = m_uiRootObject->GetBelow<Camera>(/*includeInactive=*/false);
    KXGUI::KXGUITools::UICamera = m_uiCamera;
    if (!m_uiRootObject->GetBelow<EventSystem>(/*includeInactive=*/false))
        SceneObject::Create("EventSystem", m_uiRootObject.Get())->Add<EventSystem>();

    UIEvent::ShowUIEvent += Bind<&FrameMgr::SimpleShowUI>(this);
    UIEvent::ShowUIEventWithParam += Bind<&FrameMgr::ShowFrameWithParams>(this);
    UIEvent::ShowUIAndGetFrameWithParam += Bind<&FrameMgr::ShowAndGetFrameWithParams>(this);
    UIEvent::GetFrameEvent += Bind<&FrameMgr::GetFrame>(this);
    UIEvent::HideUIWithParamEvent += Bind<&FrameMgr::HideFrameWithParam>(this);
    UIEvent::HideUIEvent += Bind<&FrameMgr::SimpleHideUI>(this);
    KXGUI::KXGUITools::GetAssetAction = ResourceEvent::GetAssetEvent;
    KXGUI::KXGUITools::ReleaseAssetAction = ResourceEvent::ReleaseAssetEvent;
}

// Coroutines belong to the canvas of the root, so they don't stop when a window is destroyed.
void FrameMgr::StartCoroutine(std::function<bool()> step) {
    m_uiRootObject->Get<Canvas>()->StartRoutine(std::move(step));
}

float FrameMgr::ScreenAspectRatio() const { return Camera::screenSize.x / Camera::screenSize.y; }

Weak<Frame> FrameMgr::GetFrame(const std::string& name) const {
    for (auto& frame : mFrames)
        if (frame->ResName == name) return frame;
    return {};
}

// If a window is closed while it loads, m_closing is true, and the window won't open when it has loaded.
bool FrameMgr::IsOpenOrLoading(const std::string& name) const {
    auto frame = GetFrame(name);
    return frame && (frame->Root() ? frame->IsOpen() : !frame->IsClosing());
}

bool FrameMgr::IsAnyLoading() const {
    return std::any_of(mFrames.begin(), mFrames.end(),
                       [](auto& frame) { return !frame->m_root && !frame->m_closing; });
}

std::vector<std::string> FrameMgr::VisibleFrames() {
    if (!Exists()) return {};
    std::vector<std::pair<int, std::string>> visible;
    for (auto& frame : Instance().mFrames) {
        auto canvas = frame->Visible() ? frame->Root()->Get<Canvas>() : Weak<Canvas>();
        if (canvas) visible.emplace_back(canvas->sortingOrder, frame->ResName);
    }
    std::stable_sort(visible.begin(), visible.end(), [](auto& a, auto& b) { return a.first < b.first; });
    std::vector<std::string> names;
    for (auto& [order, name] : visible) names.push_back(name);
    return names;
}

Weak<Frame> FrameMgr::ShowAndGetFrameWithParams(const OpenUIParams& request) {
    auto params = request;
    auto& name = params.UIName;
    if (name.find(extension) == name.npos) name += extension;  // optional only here, not when closing
    if (std::find(m_openOrLoading.begin(), m_openOrLoading.end(), name) == m_openOrLoading.end())
        m_openOrLoading.push_back(name);

    if (Ref<Frame> frame = GetFrame(name).Get()) {
        removeDestoryAction(*frame);
        bool isLoading = !frame->m_root;
        if (isLoading && !frame->m_closing) {
            // The window will open with the first request, and then get the parameters of the later ones.
            frame->m_laterParams.push_back(params.Param);
            return frame;
        }
        frame->m_request = params;
        if (isLoading)
            frame->m_closing = false;  // It was closed while loading, but shall open after all.
        else
            ShowLoaded(frame);
        return frame;
    }
    auto frame = Make<Frame>(name);
    frame->m_request = params;
    mFrames.push_back(frame);
    ResourceEvent::GetAssetEvent(
        name,
        Bind(this, [this, frame](const std::string&, const Ref<Object>& asset) { OnLoaded(frame, asset); }),
        LoadPriority::HighPrior);
    return frame;
}

void FrameMgr::OnLoaded(const Ref<Frame>& frame, const Ref<Object>& asset) {
    if (!Guarded(frame->ResName, [&] { frame->OnLoadRes(asset, *m_uiRootObject, m_uiCamera); })) {
        // If the window's asset is missing, the game can't continue: this event ends the session. Other
        // errors are only logged.
        if (!asset && !frame->m_closing) BridgeEvent::OnAssetBroken(frame->ResName);
        return destoryFrame(*frame);  // so that the next request loads it again
    }
    if (std::exchange(frame->m_closing, false)) {  // The window was closed while it was loading.
        if (frame->m_logic->AutoDestroy) ScheduleDestruction(*frame, HideUIParams().DestoryFrameDelayTime);
        return;
    }
    ShowLoaded(frame);
    for (auto& param : std::exchange(frame->m_laterParams, {}))
        if (frame->IsOpen()) frame->Show(param);
}

void FrameMgr::ShowLoaded(const Ref<Frame>& frame) {
    auto request = std::exchange(frame->m_request, {});
    frame->m_isBlurRequested = request.IsBlur;
    CloseOtherOfSameOrder(*frame);
    frame->Show(request.Param);
    UpdateBlur();
    request.OnShowFinishCallback(frame->m_logic);
    if (frame->IsOpen()) Guid::OnOpenUI(frame);  // The window can close itself in Show().
}

// Blurs the scene while any open window requests it.
void FrameMgr::UpdateBlur() {
    bool isBlurred =
        std::any_of(mFrames.begin(), mFrames.end(), [](auto& frame) { return frame->WantsBlur(); });
    if (std::exchange(m_isBlurred, isBlurred) != isBlurred) UIEvent::BlurUIBackground(isBlurred);
}

// Windows with the same sorting order replace each other.
void FrameMgr::CloseOtherOfSameOrder(const Frame& frame) {
    auto orderOf = [](const Frame& f) {
        auto canvas = f.m_root ? f.m_root->Get<Canvas>() : Weak<Canvas>();
        return canvas ? std::optional(canvas->sortingOrder) : std::nullopt;
    };
    auto order = orderOf(frame);
    if (!order) return;
    for (auto& name : std::vector(m_openOrLoading))
        if (auto other = GetFrame(name); other && other != &frame && orderOf(*other) == order)
            return HideFrameWithParam({name});
}

void FrameMgr::HideFrameWithParam(const HideUIParams& params) {
    Ref<Frame> frame = GetFrame(params.UIName).Get();
    if (!frame) return;
    Guid::OnCloseUI(frame);
    std::erase(m_openOrLoading, params.UIName);
    if (!frame->m_root) {
        frame->m_closing = true;  // prevents it from opening when it has loaded
        frame->m_laterParams.clear();
    } else if (frame->IsOpen()) {
        frame->Hide();
        UpdateBlur();
    }
    if (frame->m_logic && (frame->m_logic->AutoDestroy || params.DestroyFrame))
        ScheduleDestruction(*frame, params.DestoryFrameDelayTime);
}

void FrameMgr::ScheduleDestruction(Frame& frame, float delay) {
    removeDestoryAction(frame);
    frame.waitForDestory = Bind(&frame, [this, &frame] { destoryFrame(frame); });
    TimeModule::Instance().SetTimeout(frame.waitForDestory, delay);
}
void FrameMgr::removeDestoryAction(Frame& frame) {
    TimeModule::Instance().RemoveTimeaction(std::exchange(frame.waitForDestory, {}));
}

void FrameMgr::destoryFrame(Frame& frame) {
    // It was opened again after the timer had expired, or its tweens for hiding are still playing.
    if (frame.Visible()) return;
    Ref<Frame> keep(&frame);  // keeps it in memory until the end of this function
    std::erase(m_openOrLoading, frame.ResName);
    std::erase_if(mFrames, [&](auto& f) { return f.Raw() == &frame; });
    frame.Dispose();
}

void FrameMgr::HideAllFrames(const std::vector<std::string>& excludes) {
    for (auto& frame : std::vector(mFrames)) {
        if (!frame) continue;  // It was destroyed when another window closed.
        if (std::find(excludes.begin(), excludes.end(), frame->ResName) == excludes.end())
            HideFrameWithParam({frame->ResName});
    }
}

void FrameMgr::Update() {
    for (auto& frame : std::vector(mFrames))
        if (frame->m_logic && frame->m_logic->NeedUpdateByFrame)
            Guarded(frame->ResName, [&] { frame->m_logic->Tick(); });
}
void FrameMgr::LateUpdate() {
    for (auto& frame : std::vector(mFrames))
        if (frame->m_logic && frame->m_logic->NeedLateUpdateByFrame)
            Guarded(frame->ResName, [&] { frame->m_logic->LateTick(); });
}

}  // namespace EngineCore
