#pragma once
#include "platform/Component.h"

namespace Platform {

// The phases of a frame in their order. The hooks of components run between them (see RunFrame).
enum class FramePhase {
    Events,     // window and input events
    Posted,     // tasks that other threads posted to the main thread
    Transfers,  // finished reads, loaded assets and scenes
    Pointer,    // clicks, drags and gestures, sent to their handlers
    Tweens,     // ValueTween
    Layout,     // rectangles, then canvas meshes
    Draw,
};

// Runs a function in every frame. Define it as a static object next to the function:
//
//     static const FrameStep tweens(FramePhase::Tweens, StepTweens);
class FrameStep {
public:
    FrameStep(FramePhase phase, void (*run)());
};

class FrameLoop {
public:
    // Order: window events, clock, posted tasks, transfers, Start, pointer, Update, tweens, routines,
    // LateUpdate, destroying, layout, drawing.
    static void RunFrame();

    // Calls OnPause on the components of all active objects. Run no frames while paused.
    static void Pause(bool paused);
    // Calls OnQuit on the components of all active objects, then destroys all scenes.
    static void Quit();

    // Ends the client with exit code 1, because the game can't continue. Log the reason first.
    static void Fail() {
        exitCode = 1;
        quitRequested = true;
    }
    // Ends the client and starts it again, because it can't continue with the data that it has loaded.
    static void RequestRestart() { restartRequested = quitRequested = true; }
    static inline bool quitRequested = false, restartRequested = false;
    static inline int exitCode = 0;          // exit code of the client
    static inline int targetFrameRate = 60;  // frames per second

private:
    friend class Component;
    friend class SceneObject;
    friend void Destroy(Object*);

    static void QueueStart(Component& component);
    static void QueueDestroy(Object* object);
    static void RunStarts();
    static void RunUpdates();
    static void RunLateUpdates();
    static void RunRoutines();
    static void RunDestroys();
};

}  // namespace Platform
