#include <gtest/gtest.h>

#include "platform/pointer/PointerScene.h"
#include "support/ErrorLines.h"

using namespace Platform;

namespace {

// Destroys its own object in one chosen hook, and then throws.
struct SelfDestroyer : Component, PointerDownHandler {
    std::string chosenHook;
    void DestroyIfChosen(const char* hook) {
        if (chosenHook != hook) return;
        DestroyNow(Owner().Get());
        throw std::runtime_error("bang");
    }
    void Awake() override { DestroyIfChosen("awake"); }
    void OnEnable() override { DestroyIfChosen("enable"); }
    void Start() override { DestroyIfChosen("start"); }
    void Update() override { DestroyIfChosen("update"); }
    void LateUpdate() override { DestroyIfChosen("late"); }
    void OnDisable() override { DestroyIfChosen("disable"); }
    void OnDestroy() override { DestroyIfChosen("destroy"); }
    void OnPause(bool) override { DestroyIfChosen("pause"); }
    void OnQuit() override { DestroyIfChosen("quit"); }
    void OnRectChanged() override { DestroyIfChosen("rect"); }
    void OnParentChanged() override { DestroyIfChosen("parent"); }
    void OnPointerDown(const PointerRecord&) override { DestroyIfChosen("down"); }
};

// For each hook: triggers all hooks of an object one after the other, until the chosen one destroys it. The
// comments at the ends of the lines name the hooks that they trigger.
TEST(Hooks, CanDestroyTheirObjectAndThrow) {
    for (auto* hook : {"awake", "enable", "start", "update", "late", "disable", "destroy", "rect", "parent",
                       "routine", "down", "pause", "quit"}) {
        PointerScene scene;
        // A long name is stored on the heap, where memory checkers notice if it is used after its object.
        Weak<SceneObject> object =
            &scene.AddObject("an object with a name that is allocated on the heap", {0, 0, 50, 50});
        object->SetActive(false);  // no hook runs before the test is ready
        object->Add<Image>();      // pointer input needs a graphic
        auto destroyer = Make<SelfDestroyer>();
        destroyer->chosenHook = hook;
        object->Add(destroyer);
        Weak<SelfDestroyer> weak = destroyer;
        destroyer = nullptr;                             // only the object may keep it alive
        ExpectErrorLine("allocated on the heap: bang");  // the object's name and the exception
        object->SetActive(true);                         // awake, enable
        if (object && weak && weak->chosenHook == "routine")
            weak->StartRoutine([weak, isFirstStep = true]() mutable {
                if (std::exchange(isFirstStep, false)) return true;  // StartRoutine calls it at once
                weak->DestroyIfChosen("routine");
                return false;
            });
        PointerScene::Frame();                                               // start, update, late, routine
        if (object) PointerScene::Press(0, 0);                               // down
        if (object) object->GetRect()->SetSizeDelta({60, 60});               // rect
        if (object) object->SetParent(nullptr);                              // parent
        if (object) FrameLoop::Pause(true);                                  // pause
        if (object && weak->chosenHook != "quit") DestroyNow(object.Get());  // disable, destroy
        FrameLoop::Quit();                                                   // quit
        EXPECT_FALSE(object) << "must be destroyed by the hook: " << hook;
    }
}

}  // namespace
