#pragma once
#include "platform/Component.h"

namespace Platform {

// The steps of a frame, in their order. Between them the loop runs the components' own hooks.
enum class FramePhase {
    Events,     // of the window and the pointer, as they arrived
    Posted,     // from other threads to the main thread
    Transfers,  // finished reads, assets and scenes
    Pointer,    // presses, drags and gestures, told to the game
    Tweens,     // of values
    Layout,     // rectangles, then the canvas's meshes
    Draw,
};

// Takes part in every frame. Made beside its function, as a static object.
class FrameStep {
public:
    FrameStep(FramePhase phase, void (*run)());
};

class FrameLoop {
public:
    // Events; clocks; posted items; transfers; Start hooks; pointer; Update hooks; tweens; routines;
    // LateUpdate hooks; the destroyed go; layout; drawing.
    static void RunFrame();

    static void Pause(bool paused);  // tells every component; no frames run meanwhile
    static void Quit();              // tells every component, then destroys all scenes

    // The game can't go on: the client ends, with exit code 1. An error line has said why.
    static void Fail() {
        exitCode = 1;
        quitRequested = true;
    }
    // It can't with what it has begun with: the client ends, and begins once more.
    static void StartAnew() { startsAnew = quitRequested = true; }
    static inline bool quitRequested = false, startsAnew = false;
    static inline int exitCode = 0;  // with which the client ends
    static inline int targetFrameRate = 60;

private:
    friend class Component;
    friend class SceneObject;
    friend void Destroy(Object*);

    static void Queue(Component& component);
    static void QueueDestroy(Object* thing);
    static void RunStarts();
    static void RunUpdates(bool late);
    static void RunRoutines();
    static void RunDestroys();
};

}  // namespace Platform
