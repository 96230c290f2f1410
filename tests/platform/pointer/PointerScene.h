#pragma once
#include "platform/Clock.h"
#include "platform/assets/Prefab.h"
#include "platform/canvas/CanvasScene.h"
#include "platform/pointer/PointerEvent.h"

// A canvas with simulated pointer input. Positions are in pixels, relative to the centre of the screen. Each
// input function runs a frame, in which the input is handled.
class PointerScene : public CanvasScene {
public:
    PointerScene() {
        Platform::Clock::UseManualTime(0);
        root->Add<Platform::EventSystem>();
        Frame();
    }
    static void Frame(double seconds = 0.02) {
        Platform::Clock::Advance(seconds);
        Platform::FrameLoop::RunFrame();
    }
    // Creates an object below the root from the text of a prefab.
    Platform::Weak<Platform::SceneObject> Build(const std::string& prefab) {
        auto file = Platform::ParseSourceJson("test.prefab", prefab);
        // The prefabs of tests refer to no assets.
        auto findNoAsset = [](auto&) { return Platform::Ref<Platform::Object>(); };
        return Platform::Instantiate(*Platform::BuildPrefab(*file, findNoAsset), root.Get());
    }
    // Converts a position to screen pixels from the bottom left.
    static Platform::Vec2 At(float x, float y) { return screenCentre + Platform::Vec2(x, y); }

    static void Press(float x, float y, int finger = 0) {
        Platform::PointerInput::Down(finger, At(x, y));
        Frame();
    }
    static void Move(float x, float y, int finger = 0) {
        Platform::PointerInput::Move(finger, At(x, y));
        Frame();
    }
    static void Release(float x, float y, int finger = 0) {
        Platform::PointerInput::Up(finger, At(x, y));
        Frame();
    }
    static void Tap(float x, float y) {
        Press(x, y);
        Release(x, y);
    }
    static void Wheel(float x, float y, const Platform::Vec2& notches) {
        Platform::PointerInput::Wheel(At(x, y), notches);
        Frame();
    }
};
