#include "support/Stage.h"

#include "engine/kernel/ShaderModule.h"
#include "engine/kernel/TimeModule.h"
#include "engine/resources/ResourceModule.h"
#include "events/AudioEvents.h"
#include "platform/FrameLoop.h"
#include "platform/Window.h"
#include "platform/render/Device.h"
#include "platform/system/Workers.h"

using namespace Platform;
using namespace EngineCore;
using namespace EngineCoreEvents;

namespace {

// The modules of the client that the game's windows need. They are updated before all other components, as
// in the client.
class Modules final : public Component {
public:
    Ref<ResourceModule> resources = Platform::Make<ResourceModule>();
    Ref<ShaderModule> shaders = Platform::Make<ShaderModule>();
    Ref<TimeModule> time = Platform::Make<TimeModule>();
    Ref<FrameMgr> windows = Platform::Make<FrameMgr>();  // Its name for a window is "frame".

protected:
    void Update() override {
        resources->Update();
        time->Update();
        windows->Update();
    }
    void LateUpdate() override { windows->LateUpdate(); }
    bool UpdatesFirst() const override { return true; }
};

}  // namespace

Stage::Stage(bool draws) {
    if (draws) Platform::Window::Open("Stage");  // a window on the desktop, in which the game is drawn
    // The counting device records draw calls, but draws nothing.
    if (!Device::Exists()) Device::Create(draws ? Device::Kind::OpenGL : Device::Kind::Counting);

    auto root = SceneObject::CreateRect("UIRoot");
    auto cameraObject = SceneObject::Create("UICamera", root.Get());
    cameraObject->GetTransform()->SetLocalPosition({0, 0, -100});
    auto camera = cameraObject->Add<Camera>();
    camera->orthographic = true;
    camera->visibleLayers = {1u << LayerDefine::UIShowLayer | 1u << LayerDefine::world3DUI};
    root->SetLayer(LayerDefine::UIShowLayer);
    root->Add<Canvas>()->camera = camera;
    root->Add<CanvasScaler>();

    auto modules = SceneObject::Create("GameRoot")->Add<Modules>();
    modules->resources->Start();
    // Assets of the test take precedence over the game's own.
    ResourceEvent::GetAssetEvent =
        Bind([this](const std::string& name, const AssetCallback& callback, LoadPriority priority) {
            GetAsset(name, callback, priority);
        });
    ResourceEvent::ReleaseAssetEvent =
        Bind([this, modules](const std::string& name, const Ref<Object>& asset) {
            if (!m_testAssets.contains(name)) return modules->resources->ReleaseAsset(name, asset);
            if (!asset) return;
            --assetsInUse;
            if (dynamic_cast<SceneObject*>(asset.Get())) Destroy(asset);  // the copy that GetAsset() has made
        });
    ResourceEvent::ReleaseAndRemoveAssetEvent = ResourceEvent::ReleaseAssetEvent;
    AudioEvents::PlayEffectAudio = Bind([this](const std::string& name, Weak<SceneObject>) {
        lastSound = name;
        return Weak<AudioSource>();
    });
    modules->windows->Start();
    Frame();  // runs the game loop once
}

Stage::~Stage() {
    FrameLoop::Quit();
    Workers::Stop();
    if (Platform::Window::IsOpen()) {
        Device::Destroy();
        Platform::Window::Close();
    }
}

void Stage::GetAsset(const std::string& name, const AssetCallback& callback, LoadPriority priority) {
    if (!m_testAssets.contains(name)) return ResourceModule::Instance().GetAsset(name, callback, priority);
    // Like the game's own assets, the test's assets arrive later. Until then, `keep` holds the callback's
    // receiver in memory. The client can still call Destroy() for it, which makes it unusable.
    MainThread::Post([this, name, callback, keep = callback.Receiver()] {
        if (!callback.IsCallable()) return;  // The receiver was destroyed.
        auto& asset = m_testAssets[name];
        ++assetsInUse;
        auto* prefab = dynamic_cast<SceneObject*>(asset.Get());
        callback(name, prefab ? Ref<Object>(Instantiate(*prefab)) : asset);
    });
}

Ref<SceneObject> Stage::CreateWindowPrefab(const std::string& name, int order) {
    auto prefab = SceneObject::CreateTemplate(name, /*hasRect=*/true);
    prefab->GetRect()->SetSizeDelta({1136, 640});  // fills the screen
    auto canvas = prefab->Add<Canvas>();
    canvas->SetOverrideSorting(true);
    canvas->SetSortingOrder(order);
    prefab->Add<Raycaster>();
    AddAsset(name, prefab);  // The client creates the window from it.
    return prefab;
}
