#pragma once
#include "platform/Component.h"

namespace Platform {

// The phases of a frame in their order. The hooks of components run between them (see RunFrame).
enum class FramePhase {
    Events,   // window and input events
    Posted,   // tasks that other threads posted to the main thread
    Assets,   // creates loaded assets, and adds loaded scenes
    Pointer,  // clicks, drags and gestures, sent to their handlers
    Tweens,   // animations of single values, see ValueTween
    Layout,   // computes rectangles, then builds canvas meshes
    Draw,
};

// Adds a function that runs in this phase of every frame. Define the FrameStep as a static object next to the
// function:
//
//     static const FrameStep tweens(FramePhase::Tweens, StepTweens);
class FrameStep {
public:
    FrameStep(FramePhase phase, void (*run)());
};

class FrameLoop {
public:
    // Runs the phases, and between them the hooks and routines of components. The order is: Events, clock,
    // Posted, Assets, Start hooks, Pointer, Update hooks, Tweens, routines, LateUpdate hooks, destroying
    // of objects, Layout, Draw.
    static void RunFrame();

    // Notifies the components of all active objects (OnPause). The caller must run no frames until it has
    // ended the pause with Pause(false).
    static void Pause(bool paused);
    // After the last frame: calls OnQuit on the components of all active objects, then destroys all scenes.
    static void Quit();

    // Requests the end of the program with exit code 1, if the game can't continue. Log the reason first.
    static void Fail() {
        exitCode = 1;
        quitRequested = true;
    }
    // Requests a restart of the program, if it can't continue with the data that it has loaded.
    static void RequestRestart() { restartRequested = quitRequested = true; }
    // The main loop ends when quitRequested is true. The program then starts again if restartRequested is
    // true.
    static inline bool quitRequested = false, restartRequested = false;
    static inline int exitCode = 0;          // of the program
    static inline int targetFrameRate = 60;  // frames per second

private:
    friend class Component;
    friend class SceneObject;
    friend void Destroy(Object*);

    static void QueueStart(Component& component);
    static void QueueDestroy(Object* object);
    // Keeps a destroyed object in memory: the queue holds a reference to it, and doesn't destroy it again.
    static void KeepUntilFrameEnd(Object* object) { QueueDestroy(object); }
    static void RunStarts();
    static void RunUpdates();
    static void RunLateUpdates();
    static void RunRoutines();
    static void RunDestroys();
};

}  // namespace Platform
