#include "engine/kernel/InputModule.h"

#include <gtest/gtest.h>

#include "events/BridgeEvent.h"
#include "events/InputEvent.h"
#include "platform/pointer/PointerScene.h"

using namespace Platform;
using namespace EngineCore;
using namespace EngineCoreEvents;

namespace {

struct InputModuleTest : testing::Test {
    InputModuleTest() {
        BridgeEvent::GetGameRootObject = Bind([this] { return Weak<SceneObject>(root.Get()); });
    }
    PointerScene scene;
    Ref<SceneObject> root = SceneObject::Create("GameRoot");
    Ref<InputModule> module = Make<InputModule>();
};

TEST_F(InputModuleTest, ForwardsEachGestureToItsEvent) {
    auto dispatcher = SceneObject::Create("InputDispatcher", root.Get());
    module->Start();
    EXPECT_EQ(root->ChildCount(), 1u) << "the existing dispatcher must be used";
    auto recogniser = dispatcher->Get<GestureRecogniser>();
    struct {
        GestureRecogniser::GestureCallback& from;
        InputEvent::GestureAction& to;
    } const pairs[]{{recogniser->onTouchDown, InputEvent::OnTouchDown},
                    {recogniser->onSimpleTap, InputEvent::OnOneFingerTouchup},
                    {recogniser->onPinchOut, InputEvent::OnPinOut},
                    {recogniser->onPinchIn, InputEvent::OnPinIn},
                    {recogniser->onSwipe, InputEvent::OnSwipe},
                    {recogniser->onSwipeStart, InputEvent::OnSwipeBegin},
                    {recogniser->onSwipeEnd, InputEvent::OnSwipeEnd},
                    {recogniser->onTouchUp, InputEvent::OnTouchup}};
    // Each gesture carries the index of its pair, and must be received only by the event of that pair.
    std::vector<std::pair<int, float>> received;
    constexpr int pairCount = std::size(pairs);
    for (int i = 0; i < pairCount; ++i)
        pairs[i].to += Bind([&received, i](const Gesture& gesture) {
            received.push_back({i, gesture.deltaPinch});
        });
    // Calls the recogniser's callbacks directly. It recognises no real touches yet, since the module is
    // disabled.
    for (int i = 0; i < pairCount; ++i) {
        Gesture gesture;
        gesture.deltaPinch = static_cast<float>(i);
        pairs[i].from(gesture);
    }
    ASSERT_EQ(received.size(), std::size(pairs));
    for (int i = 0; i < pairCount; ++i) EXPECT_EQ(received[i], std::pair(i, static_cast<float>(i)));
}

TEST_F(InputModuleTest, RecognisesTouchesOnlyWhileEnabled) {
    int taps = 0;
    InputEvent::OnOneFingerTouchup += Bind([&] { ++taps; });
    module->Start();
    PointerScene::Tap(0, 0);
    EXPECT_EQ(taps, 0) << "the module must be disabled at first";

    auto createMainCamera = [](const char* name) {
        auto object = SceneObject::Create(name);
        object->SetTag("MainCamera");
        return object->Add<Camera>();
    };
    auto firstCamera = createMainCamera("first");
    module->SetEnable(true);
    PointerScene::Tap(0, 0);
    EXPECT_EQ(taps, 1);

    // The recogniser uses the main camera to find the touched object. The next scene has another one.
    module->SetEnable(false);
    DestroyNow(firstCamera->Owner().Get());
    auto secondCamera = createMainCamera("second");
    module->SetEnable(true);
    auto& cameras = GestureRecogniser::Current()->cameras;
    ASSERT_EQ(cameras.size(), 1u);
    EXPECT_EQ(cameras[0], secondCamera);
}

}  // namespace
