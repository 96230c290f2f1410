#include "platform/FrameLoop.h"

#include <algorithm>
#include <array>
#include <deque>

#include "platform/Clock.h"
#include "platform/Log.h"
#include "platform/Scene.h"

namespace Platform {

// RunFrame() calls all code that runs once per frame: frame steps (functions that other files have added to a
// phase of the frame), hooks (virtual methods of components, such as Update), and routines (functions that a
// component has passed to StartRoutine(), called in each frame until they return false).

namespace {
auto& Steps(FramePhase phase) {
    // Other files add steps before main() runs. A local variable is ready at the first use, a global one
    // might not be.
    static std::array<std::vector<void (*)()>, static_cast<size_t>(FramePhase::Draw) + 1> steps;
    return steps[static_cast<size_t>(phase)];
}
// If a step throws, Guarded logs the error and the next step runs.
void Run(FramePhase phase) {
    for (auto* step : Steps(phase)) Guarded("frame", step);
}

struct RunningRoutine {
    Weak<Component> component;
    // How often the component's object had been deactivated when the routine started. The routine ends when
    // that number changes.
    uint32_t deactivations;
    uint64_t startFrame;              // RunRoutines() skips it, since StartRoutine() has called `step` in it
    std::function<bool()> step;       // returns false to end the routine
    std::shared_ptr<bool> isRunning;  // The handle has a weak pointer to it, and sets it to false to cancel.
};
std::vector<Weak<Component>> toStart;   // active components whose Start hook hasn't run yet
std::vector<Weak<Component>> updating;  // in the order of their Update and LateUpdate calls
std::deque<RunningRoutine> routines;    // a deque: steps can add routines without moving the others
std::vector<AnyRef> toDestroy;          // objects to destroy at the end of the frame
}  // namespace

FrameStep::FrameStep(FramePhase phase, void (*run)()) { Steps(phase).push_back(run); }

static double lastFrameTime = 0;  // Clock::SinceBoot() at the last frame; 0 before the first one

// A long gap between two frames means that the computer was suspended or the process stopped. Notifies the
// components of a pause afterwards, as if the window had been minimised and restored.
static void DetectSuspend() {
    constexpr double shortestSuspend = 10;  // in seconds
    double now = Clock::SinceBoot(), previous = std::exchange(lastFrameTime, now);
    if (previous == 0 || now - previous < shortestSuspend) return;
    FrameLoop::Pause(true);
    FrameLoop::Pause(false);
}

void FrameLoop::RunFrame() {
    DetectSuspend();
    Run(FramePhase::Events);
    Clock::BeginFrame();
    Run(FramePhase::Posted);  // tasks that other threads posted to the main thread
    Run(FramePhase::Assets);  // creates assets and scenes from data that worker threads have loaded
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
        if (!c || !c->m_active || c->m_started) continue;
        c->m_started = true;
        updating.insert(c->UpdatesFirst() ? updating.begin() : updating.end(), c);
        Guarded(c->Owner()->Name(), [&] { c->Start(); });
    }
}

// If a component doesn't override Update() or LateUpdate(), the first call of the default version clears
// m_needsUpdate or m_needsLateUpdate, and no more calls follow.
// Hooks can't change `updating` in these loops: it only changes in RunStarts and RunDestroys.
void FrameLoop::RunUpdates() {
    for (auto& weak : updating)
        if (Ref<Component> c = weak.Get(); c && c->m_active && c->m_needsUpdate)
            Guarded(c->Owner()->Name(), [&] { c->Update(); });
}
void FrameLoop::RunLateUpdates() {
    for (auto& weak : updating)
        if (Ref<Component> c = weak.Get(); c && c->m_active && c->m_needsLateUpdate)
            Guarded(c->Owner()->Name(), [&] { c->LateUpdate(); });
}

Routine Component::StartRoutine(std::function<bool()> step) {
    Routine handle;
    auto isRunning = std::make_shared<bool>(true);
    handle.m_isRunning = isRunning;
    Weak<Component> self = this;
    uint32_t deactivations = m_owner->m_deactivations;
    bool continues = false;
    Guarded(m_owner->Name(), [&] { continues = step(); });
    // The step may have deactivated the component, or marked it for destruction ("retired").
    if (continues && *isRunning && self && !IsRetired() && m_owner->m_deactivations == deactivations)
        routines.push_back({self, deactivations, Clock::FrameCount(), std::move(step), std::move(isRunning)});
    return handle;
}

void FrameLoop::RunRoutines() {
    for (size_t i = 0; i < routines.size(); ++i) {
        auto& routine = routines[i];
        if (routine.startFrame == Clock::FrameCount()) continue;
        auto* c = routine.component.Get();
        bool continues = false;
        if (c && !c->IsRetired() && c->m_owner->m_deactivations == routine.deactivations &&
            *routine.isRunning)
            Guarded(c->m_owner->Name(), [&] { continues = routine.step(); });
        if (!continues) *routine.isRunning = false;
    }
    std::erase_if(routines, [](auto& r) { return !*r.isRunning; });
}

void FrameLoop::RunDestroys() {
    // By index, since destroying an object can add further ones to the list.
    for (size_t i = 0; i < toDestroy.size(); ++i) DestroyNow(toDestroy[i].Raw());
    toDestroy.clear();
    Scenes::DestroyUnloadingScenes();  // those for which Scenes::Unload() was called
    // Remove destroyed components, and those that need neither Update nor LateUpdate any more.
    std::erase_if(updating, [](auto& c) { return !c || (!c->m_needsUpdate && !c->m_needsLateUpdate); });
}

void FrameLoop::Pause(bool paused) {
    for (auto& c : Scenes::FindAll<Component>())
        if (c) Guarded(c->Owner()->Name(), [&] { c->OnPause(paused); });
    lastFrameTime = Clock::SinceBoot();  // so that DetectSuspend doesn't report the same pause again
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
