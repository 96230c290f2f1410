#include <gtest/gtest.h>

#include "platform/pointer/PointerScene.h"
#include "support/ErrorLines.h"

using namespace Platform;

namespace {

// Destroys its own object in one of its hooks, and then throws.
struct Firework : Component, PointerDownHandler {
    std::string when;
    void GoOff(const char* now) {
        if (when != now) return;
        DestroyNow(Owner().Get());
        throw std::runtime_error("bang");
    }
    void Awake() override { GoOff("awake"); }
    void OnEnable() override { GoOff("enable"); }
    void Start() override { GoOff("start"); }
    void Update() override { GoOff("update"); }
    void LateUpdate() override { GoOff("late"); }
    void OnDisable() override { GoOff("disable"); }
    void OnDestroy() override { GoOff("destroy"); }
    void OnPause(bool) override { GoOff("pause"); }
    void OnQuit() override { GoOff("quit"); }
    void OnRectChanged() override { GoOff("rect"); }
    void OnParentChanged() override { GoOff("parent"); }
    void OnPointerDown(const PointerRecord&) override { GoOff("down"); }
};

TEST(Hooks, MayEndTheirOwnObjectAndFail) {
    for (auto* when : {"awake", "enable", "start", "update", "late", "disable", "destroy", "rect", "parent",
                       "routine", "down", "pause", "quit"}) {
        PointerScene scene;
        Weak<SceneObject> object =
            &scene.Place("a firework with a name that needs memory of its own", {0, 0, 50, 50});
        object->SetActive(false);
        object->Add<Image>();
        auto firework = Make<Firework>();
        firework->when = when;
        object->Add(firework);
        Weak<Firework> weak = firework;
        firework = nullptr;
        ExpectErrorLine("memory of its own: bang");
        object->SetActive(true);
        if (object && weak && weak->when == "routine")
            weak->StartRoutine([weak, first = true]() mutable {
                if (std::exchange(first, false)) return true;
                weak->GoOff("routine");
                return false;
            });
        PointerScene::Frame();
        if (object) PointerScene::Press(0, 0);
        if (object) object->GetRect()->SetSizeDelta({60, 60});
        if (object) object->SetParent(nullptr);
        if (object) FrameLoop::Pause(true);
        if (object && weak->when != std::string("quit")) DestroyNow(object.Get());
        FrameLoop::Quit();
        EXPECT_FALSE(object) << when;
    }
}

}  // namespace
