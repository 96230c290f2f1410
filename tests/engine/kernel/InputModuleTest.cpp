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
        BridgeEvent::GetGameRootObject = Bind(nullptr, [this] { return Weak<SceneObject>(root.Get()); });
    }
    PointerScene scene;
    Ref<SceneObject> root = SceneObject::Create("GameRoot");
    Ref<InputModule> module = Make<InputModule>();
};

TEST_F(InputModuleTest, ForwardsEachGestureToItsEvent) {
    auto dispatcher = SceneObject::Create("InputDispatcher", root.Get());
    module->Start();
    EXPECT_EQ(root->ChildCount(), 1u);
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
    std::vector<float> heard;
    for (auto& pair : pairs)
        pair.to += Bind(nullptr, [&heard, index = &pair - pairs](const Gesture& gesture) {
            heard.push_back(static_cast<float>(index) + gesture.deltaPinch);
        });
    for (auto& pair : pairs) {
        Gesture gesture;
        gesture.deltaPinch = 0.5f;
        pair.from(gesture);
    }
    EXPECT_EQ(heard, (std::vector{0.5f, 1.5f, 2.5f, 3.5f, 4.5f, 5.5f, 6.5f, 7.5f}));
}

TEST_F(InputModuleTest, ForwardsGesturesOnlyWhileEnabled) {
    int taps = 0;
    InputEvent::OnOneFingerTouchup += Bind(nullptr, [&] { ++taps; });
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

    // The next scene has another camera.
    module->SetEnable(false);
    DestroyNow(street->Owner().Get());
    auto pier = putCamera("pier");
    module->SetEnable(true);
    auto& cameras = GestureRecogniser::Current()->cameras;
    ASSERT_EQ(cameras.size(), 1u);
    EXPECT_EQ(cameras[0], pier);
}

}  // namespace
