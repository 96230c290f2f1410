#include "ui/WindowStage.h"

#include "engine/kernel/TimeModule.h"
#include "events/AudioEvents.h"
#include "platform/render/Device.h"
#include "platform/system/Workers.h"

using namespace Platform;
using namespace EngineCore;
using namespace EngineCoreEvents;

// Ticks them before all else, as the game's root does.
namespace {

class Modules final : public Component {
public:
    Ref<TimeModule> time = Platform::Make<TimeModule>();
    Ref<FrameMgr> windows = Platform::Make<FrameMgr>();

protected:
    void Update() override {
        time->Update();
        windows->Update();
    }
    bool TicksFirst() const override { return true; }
};

}  // namespace

WindowStage::WindowStage() {
    if (!Device::Exists()) Device::Create(Device::Kind::Counting);
    auto root = SceneObject::CreateRect("UIRoot");
    auto eye = SceneObject::Create("UICamera", root.Get());
    eye->GetTransform()->SetLocalPosition({0, 0, -100});
    auto camera = eye->Add<Camera>();
    camera->orthographic = true;
    camera->mask = {1u << Layers::ui | 1u << Layers::world3DUI};
    root->SetLayer(Layers::ui);
    root->Add<Canvas>()->camera = camera;
    root->Add<CanvasScaler>();

    auto answer = [this](const std::string& name, const ResourceEvent::AssetCallback& callback,
                         LoadPriority) { GetAsset(name, callback); };
    auto takeBack = [this](const std::string&, const Ref<Platform::Object>& asset) {
        if (asset) --uses;
    };
    auto sound = [this](const std::string& name, Weak<SceneObject>) {
        lastSound = name;
        return Weak<AudioSource>();
    };
    ResourceEvent::GetAssetEvent += Bind(nullptr, answer);
    ResourceEvent::ReleaseAssetEvent += Bind(nullptr, takeBack);
    AudioEvents::PlayEffectAudio += Bind(nullptr, sound);

    auto modules = SceneObject::Create("GameRoot")->Add<Modules>();
    modules->windows->Start();
    Frame();
}

void WindowStage::GetAsset(const std::string& name, const ResourceEvent::AssetCallback& callback) {
    MainThread::Post([this, name, callback, keep = callback.Receiver()] {
        auto found = m_assets.find(name);
        if (found == m_assets.end()) return callback(name, {});
        ++uses;
        auto* prefab = dynamic_cast<SceneObject*>(found->second.Get());
        callback(name, prefab ? Ref<Platform::Object>(Instantiate(*prefab)) : found->second);
    });
}

Ref<SceneObject> WindowStage::Window(const std::string& name, int order) {
    auto window = SceneObject::CreateTemplate(name, true);
    window->GetRect()->SetSizeDelta({1136, 640});
    auto canvas = window->Add<Canvas>();
    canvas->SetOverrideSorting(true);
    canvas->SetSortingOrder(order);
    window->Add<Raycaster>();
    Serve(name, window);
    return window;
}
