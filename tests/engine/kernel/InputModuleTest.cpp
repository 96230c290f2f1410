#include "engine/kernel/InputModule.h"

#include <gtest/gtest.h>

#include "events/BridgeEvent.h"
#include "events/InputEvent.h"
#include "platform/pointer/PointerScene.h"

using namespace Platform;
using namespace EngineCore;
using namespace EngineCoreEvents;

namespace {

TEST(InputModule, HandsGesturesOnWhileItIsSwitchedOn) {
    PointerScene scene;
    auto root = SceneObject::Create("GameRoot");
    BridgeEvent::GetGameRootObject = Bind(nullptr, [&] { return Weak<SceneObject>(root); });
    int taps = 0;
    InputEvent::OnOneFingerTouchup += Bind(nullptr, [&] { ++taps; });
    auto module = Make<InputModule>();
    module->Start();
    PointerScene::Tap(0, 0);
    EXPECT_EQ(taps, 0);

    auto putCamera = [](const char* name) {
        auto eye = SceneObject::Create(name);
        eye->SetTag("MainCamera");
        return eye->Add<Camera>();
    };
    auto street = putCamera("street");
    module->SetEnable(true);
    PointerScene::Tap(0, 0);
    EXPECT_EQ(taps, 1);

    // Each scene brings its own camera.
    module->SetEnable(false);
    DestroyNow(street->Owner().Get());
    auto pier = putCamera("pier");
    module->SetEnable(true);
    auto& cameras = GestureRecogniser::Current()->cameras;
    ASSERT_EQ(cameras.size(), 1u);
    EXPECT_EQ(cameras[0].camera, pier);
}

}  // namespace
