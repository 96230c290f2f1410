#include "ui/WindowStage.h"

#include "events/AudioEvents.h"
#include "platform/pointer/PointerEvent.h"
#include "platform/render/Device.h"

using namespace Platform;
using namespace EngineCore;
using namespace EngineCoreEvents;

// Ticks them before all else, as the game's root does.
class WindowStage::Modules final : public Component {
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

WindowStage::WindowStage() {
    if (!Device::Exists()) Device::Create(Device::Kind::Counting);
    Clock::TurnByHand(0);
    auto root = SceneObject::CreateRect("UIRoot");
    auto eye = SceneObject::Create("UICamera", root.Get());
    eye->GetTransform()->SetLocalPosition({0, 0, -100});
    m_camera = eye->Add<Camera>();
    m_camera->orthographic = true;
    m_camera->mask = {1u << Layers::ui | 1u << Layers::world3DUI};
    root->SetLayer(Layers::ui);
    root->Add<Canvas>()->camera = m_camera;
    root->Add<CanvasScaler>();

    auto answer = [this](const std::string& name, const ResourceEvent::AssetCallback& callback,
                         LoadPriority) { GetAsset(name, callback); };
    auto takeBack = [this](const std::string&, const Ref<Platform::Object>& asset) {
        if (asset) --uses;
    };
    auto sound = [this](const std::string& name, Platform::Weak<SceneObject>) {
        lastSound = name;
        return Platform::Weak<AudioSource>();
    };
    ResourceEvent::GetAssetEvent += Bind(nullptr, answer);
    ResourceEvent::ReleaseAssetEvent += Bind(nullptr, takeBack);
    AudioEvents::PlayEffectAudio += Bind(nullptr, sound);

    auto modules = SceneObject::Create("GameRoot")->Add<Modules>();
    modules->windows->Start();
    Frame();
}

void WindowStage::GetAsset(const std::string& name, const ResourceEvent::AssetCallback& callback) {
    auto answer = [this, name, callback, keep = callback.Receiver()] {
        auto found = m_assets.find(name);
        if (found == m_assets.end()) return callback(name, {});
        ++uses;
        auto* prefab = dynamic_cast<SceneObject*>(found->second.Get());
        callback(name, prefab ? Ref<Platform::Object>(Instantiate(*prefab)) : found->second);
    };
    if (answersAtOnce)
        answer();
    else
        m_answers.push_back(answer);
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

void WindowStage::Frame(float seconds) {
    Clock::Advance(seconds);
    for (auto& answer : std::exchange(m_answers, {})) answer();
    FrameLoop::RunFrame();
}
void WindowStage::Run(float seconds) {
    for (int frames = static_cast<int>(std::lround(seconds * 60)); frames > 0; --frames) Frame();
}

void WindowStage::Press(const Weak<Object>& object, int finger) {
    m_fingers[finger] = Vec2(m_camera->WorldToScreen(
        Vec3(object->GetTransform()->LocalToWorld() * Vec4(object->GetRect()->Rect().Centre(), 0, 1))));
    PointerInput::Down(finger, m_fingers[finger]);
    Frame();
}
void WindowStage::Move(const Vec2& pixels, int finger) {
    PointerInput::Move(finger, m_fingers[finger] += pixels);
    Frame();
}
void WindowStage::Release(int finger) {
    PointerInput::Up(finger, m_fingers[finger]);
    Frame();
}
void WindowStage::Tap(const Weak<Object>& object) {
    Press(object);
    Release();
}
