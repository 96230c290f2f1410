#include "platform/FrameLoop.h"

#include <algorithm>
#include <array>
#include <deque>

#include "platform/Clock.h"
#include "platform/Log.h"
#include "platform/Scene.h"

namespace Platform {

namespace {
auto& Steps(FramePhase phase) {
    static std::array<std::vector<void (*)()>, static_cast<size_t>(FramePhase::Draw) + 1> steps;
    return steps[static_cast<size_t>(phase)];
}
void Run(FramePhase phase) {
    for (auto* step : Steps(phase)) Guarded("frame", step);
}

struct RunningRoutine {
    Weak<Component> component;
    uint32_t deactivations;  // of its object, when the routine started
    uint64_t frame;          // in which it started, and ran its first step
    std::function<bool()> step;
    std::shared_ptr<bool> running;
};
std::vector<Weak<Component>> toStart, updating;
std::deque<RunningRoutine> routines;  // a deque, since a step may add routines while it runs
std::vector<AnyRef> toDestroy;
}  // namespace

FrameStep::FrameStep(FramePhase phase, void (*run)()) { Steps(phase).push_back(run); }

// Treats a suspended computer or a stopped process as a pause, like a minimised window.
static double lastFrameTime = 0;  // Clock::SinceBoot() at the last frame
static void DetectSuspend() {
    constexpr double longestFrame = 10;  // seconds
    double now = Clock::SinceBoot(), before = std::exchange(lastFrameTime, now);
    if (before == 0 || now - before < longestFrame) return;
    FrameLoop::Pause(true);
    FrameLoop::Pause(false);
}

void FrameLoop::RunFrame() {
    DetectSuspend();
    Run(FramePhase::Events);
    Clock::BeginFrame();
    Run(FramePhase::Posted);
    Run(FramePhase::Transfers);
    RunStarts();
    Run(FramePhase::Pointer);
    RunUpdates();
    Run(FramePhase::Tweens);
    RunRoutines();
    RunLateUpdates();
    RunDestroys();
    Run(FramePhase::Layout);
    Run(FramePhase::Draw);
}

void FrameLoop::QueueStart(Component& component) { toStart.emplace_back(&component); }
void FrameLoop::QueueDestroy(Object* object) { toDestroy.emplace_back(object); }

void FrameLoop::RunStarts() {
    for (auto& weak : std::exchange(toStart, {})) {
        Ref<Component> c = weak.Get();
        if (!c || !c->m_running || c->m_started) continue;
        c->m_started = true;
        updating.insert(c->UpdatesFirst() ? updating.begin() : updating.end(), c);
        Guarded(c->Owner()->Name(), [&] { c->Start(); });
    }
}

// The list of components doesn't change during these loops: RunStarts adds to it, and RunDestroys removes.
void FrameLoop::RunUpdates() {
    for (auto& weak : updating)
        if (Ref<Component> c = weak.Get(); c && c->m_running && c->m_updates)
            Guarded(c->Owner()->Name(), [&] { c->Update(); });
}
void FrameLoop::RunLateUpdates() {
    for (auto& weak : updating)
        if (Ref<Component> c = weak.Get(); c && c->m_running && c->m_updatesLate)
            Guarded(c->Owner()->Name(), [&] { c->LateUpdate(); });
}

Routine Component::StartRoutine(std::function<bool()> step) {
    Routine handle;
    auto running = std::make_shared<bool>(true);
    handle.m_running = running;
    Weak<Component> self = this;
    uint32_t deactivations = m_owner->m_deactivations;
    bool continues = false;
    Guarded(m_owner->Name(), [&] { continues = step(); });
    if (continues && *running && self && !IsRetired() && m_owner->m_deactivations == deactivations)
        routines.push_back({self, deactivations, Clock::FrameCount(), std::move(step), std::move(running)});
    return handle;
}

void FrameLoop::RunRoutines() {
    for (size_t i = 0; i < routines.size(); ++i) {
        auto& routine = routines[i];
        if (routine.frame == Clock::FrameCount()) continue;
        auto* c = routine.component.Get();
        bool continues = false;
        if (c && !c->IsRetired() && c->m_owner->m_deactivations == routine.deactivations && *routine.running)
            Guarded(c->m_owner->Name(), [&] { continues = routine.step(); });
        if (!continues) *routine.running = false;
    }
    std::erase_if(routines, [](auto& r) { return !*r.running; });
}

void FrameLoop::RunDestroys() {
    for (size_t i = 0; i < toDestroy.size(); ++i) DestroyNow(AnyRef(toDestroy[i]).Raw());
    toDestroy.clear();
    Scenes::DestroyUnloaded();
    std::erase_if(updating, [](auto& c) { return !c || (!c->m_updates && !c->m_updatesLate); });
}

void FrameLoop::Pause(bool paused) {
    for (auto& c : Scenes::FindAll<Component>())
        if (c) Guarded(c->Owner()->Name(), [&] { c->OnPause(paused); });
    lastFrameTime = Clock::SinceBoot();
}

void FrameLoop::Quit() {
    for (auto& c : Scenes::FindAll<Component>())
        if (c) Guarded(c->Owner()->Name(), [&] { c->OnQuit(); });
    Scenes::DestroyAll();
    toStart.clear();
    updating.clear();
    routines.clear();
    toDestroy.clear();
}

}  // namespace Platform
