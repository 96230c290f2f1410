#include "engine/kernel/ModuleMgr.h"

#include <gtest/gtest.h>

#include "events/BridgeEvent.h"
#include "events/SystemEvents.h"
#include "platform/FrameLoop.h"
#include "platform/Scene.h"
#include "support/ErrorLines.h"

using namespace Platform;
using namespace EngineCore;
using namespace EngineCoreEvents;

namespace {

std::string log;

struct Worker : AbstractModule {
    explicit Worker(char name, bool slow = false) : name(name), slow(slow) {}
    void Start() override { m_isStarted = !slow; }
    void Update() override {
        log += name;
        if (breaks) throw std::runtime_error(std::string("module ") + name + " is broken");
        if (onUpdate) std::exchange(onUpdate, nullptr)();
    }
    void LateUpdate() override { Update(); }
    void Finish() { m_isStarted = true; }
    char name;
    bool slow, breaks = false;
    std::function<void()> onUpdate;
};
struct Root : Component {};

TEST(ModuleMgr, UpdatesModulesInOrderEvenIfOneThrows) {
    auto root = SceneObject::Create("root")->Add<Root>();
    BridgeEvent::GetGameRootBehaviour = Bind(nullptr, [=] { return Weak<Component>(root.Get()); });
    int ready = 0;
    SystemEvents::OnEngineReady += Bind(nullptr, [&] { ++ready; });

    auto& modules = ModuleMgr::Instance();
    auto first = Make<Worker>('a'), slow = Make<Worker>('b', true), last = Make<Worker>('c');
    modules.Init({{6, first}, {2, slow}, {1, last}});
    FrameLoop::RunFrame();
    EXPECT_EQ(ready, 0);
    slow->Finish();
    FrameLoop::RunFrame();
    FrameLoop::RunFrame();
    EXPECT_EQ(ready, 1);

    slow->breaks = true;
    first->onUpdate = [&] { modules.AddModule(100, Make<Worker>('d')); };
    for (int i = 0; i < 3; ++i) ExpectErrorLine("module b is broken");
    modules.Update();
    EXPECT_EQ(log, "abc");  // a module that is added meanwhile is updated from the next frame on
    modules.Update();
    modules.LateUpdate();
    EXPECT_EQ(log, "abcabcdabcd");

    auto second = Make<Worker>('e');
    modules.AddModule(100, second);  // the id is taken
    EXPECT_TRUE(second->IsModuleStarted());
    EXPECT_EQ(modules.GetModule<Worker>(100)->name, 'd');
    EXPECT_FALSE(modules.GetModule<Worker>(101));
    modules.Destroy();
}

TEST(ModuleMgr, LogsModulesThatFailToStart) {
    struct Broken : AbstractModule {
        void Start() override { throw std::runtime_error("no such device"); }
    };
    ExpectErrorLine("no such device");
    ModuleMgr::Instance().AddModule(100, Make<Broken>());
    ModuleMgr::Instance().Destroy();
}

}  // namespace
