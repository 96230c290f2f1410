#include <gtest/gtest.h>

#include "platform/pointer/PointerScene.h"
#include "support/ErrorLines.h"

using namespace Platform;

namespace {

// Destroys its own object in one of its hooks, and then throws.
struct SelfDestroyer : Component, PointerDownHandler {
    std::string chosenHook;
    void DestroyIn(const char* hook) {
        if (chosenHook != hook) return;
        DestroyNow(Owner().Get());
        throw std::runtime_error("bang");
    }
    void Awake() override { DestroyIn("awake"); }
    void OnEnable() override { DestroyIn("enable"); }
    void Start() override { DestroyIn("start"); }
    void Update() override { DestroyIn("update"); }
    void LateUpdate() override { DestroyIn("late"); }
    void OnDisable() override { DestroyIn("disable"); }
    void OnDestroy() override { DestroyIn("destroy"); }
    void OnPause(bool) override { DestroyIn("pause"); }
    void OnQuit() override { DestroyIn("quit"); }
    void OnRectChanged() override { DestroyIn("rect"); }
    void OnParentChanged() override { DestroyIn("parent"); }
    void OnPointerDown(const PointerRecord&) override { DestroyIn("down"); }
};

TEST(Hooks, CanDestroyTheirObjectAndThrow) {
    for (auto* hook : {"awake", "enable", "start", "update", "late", "disable", "destroy", "rect", "parent",
                       "routine", "down", "pause", "quit"}) {
        PointerScene scene;
        // Memory checkers only notice the use of a destroyed object's name if it is long enough for the heap.
        Weak<SceneObject> object =
            &scene.AddObject("an object with a name that is allocated on the heap", {0, 0, 50, 50});
        object->SetActive(false);
        object->Add<Image>();
        auto destroyer = Make<SelfDestroyer>();
        destroyer->chosenHook = hook;
        object->Add(destroyer);
        Weak<SelfDestroyer> weak = destroyer;
        destroyer = nullptr;
        ExpectErrorLine("allocated on the heap: bang");
        object->SetActive(true);
        if (object && weak && weak->chosenHook == "routine")
            weak->StartRoutine([weak, first = true]() mutable {
                if (std::exchange(first, false)) return true;
                weak->DestroyIn("routine");
                return false;
            });
        PointerScene::Frame();
        if (object) PointerScene::Press(0, 0);
        if (object) object->GetRect()->SetSizeDelta({60, 60});
        if (object) object->SetParent(nullptr);
        if (object) FrameLoop::Pause(true);
        if (object && weak->chosenHook != std::string("quit")) DestroyNow(object.Get());
        FrameLoop::Quit();
        EXPECT_FALSE(object) << hook;
    }
}

}  // namespace
