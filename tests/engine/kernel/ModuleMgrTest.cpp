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

std::string updates;  // names of the updated modules, in order

struct TestModule : AbstractModule {
    explicit TestModule(char name, bool startsLater = false) : name(name), startsLater(startsLater) {}
    void Start() override { m_isStarted = !startsLater; }
    void Update() override {
        updates += name;
        if (throws) throw std::runtime_error(std::string("module ") + name + " is broken");
        if (onUpdate) std::exchange(onUpdate, nullptr)();  // only once
    }
    void LateUpdate() override { Update(); }
    void FinishStart() { m_isStarted = true; }
    char name;
    bool startsLater, throws = false;
    std::function<void()> onUpdate;
};
struct Root : Component {};  // runs the routine in which ModuleMgr waits for slow modules
constexpr uint8_t gameModuleId = 100, unusedId = 101;

TEST(ModuleMgr, StartsAndUpdatesModulesInOrderEvenIfOneThrows) {
    auto root = SceneObject::Create("root")->Add<Root>();
    BridgeEvent::GetGameRootBehaviour = Bind([=] { return Weak<Component>(root.Get()); });
    int readyEvents = 0;
    SystemEvents::OnEngineReady += Bind([&] { ++readyEvents; });

    auto& modules = ModuleMgr::Instance();
    auto first = Make<TestModule>('a'), slow = Make<TestModule>('b', /*startsLater=*/true),
         last = Make<TestModule>('c');
    modules.Init({{6, first}, {2, slow}, {1, last}});  // The ids don't affect the order.
    FrameLoop::RunFrame();
    EXPECT_EQ(readyEvents, 0);
    slow->FinishStart();
    FrameLoop::RunFrame();
    FrameLoop::RunFrame();  // must not raise the event a second time
    EXPECT_EQ(readyEvents, 1);

    slow->throws = true;
    first->onUpdate = [&] { modules.AddModule(gameModuleId, Make<TestModule>('d')); };
    for (int i = 0; i < 3; ++i) ExpectErrorLine("module b is broken");  // one line for each update below
    modules.Update();
    EXPECT_EQ(updates, "abc") << "a module that is added by an update must be updated from the next frame on";
    modules.Update();
    modules.LateUpdate();
    EXPECT_EQ(updates, "abcabcdabcd");

    auto duplicate = Make<TestModule>('e');
    modules.AddModule(gameModuleId, duplicate);
    EXPECT_TRUE(duplicate->IsModuleStarted()) << "must be started even though its id is taken";
    EXPECT_EQ(modules.GetModule<TestModule>(gameModuleId)->name, 'd')
        << "the first module with this id must stay";
    EXPECT_FALSE(modules.GetModule<TestModule>(unusedId));
    modules.Destroy();
}

TEST(ModuleMgr, LogsModulesThatFailToStart) {
    struct Broken : AbstractModule {
        void Start() override { throw std::runtime_error("no such device"); }
    };
    ExpectErrorLine("no such device");
    ModuleMgr::Instance().AddModule(gameModuleId, Make<Broken>());
    ModuleMgr::Instance().Destroy();
}

}  // namespace
