#pragma once
#include <deque>
#include <functional>

#include "engine/kernel/SimpleFSM.h"
#include "platform/Component.h"

namespace QuarinGame {

// State machine of the client. It starts with INIT (initialisation) and PREGAME (loading of common data), and
// then changes between LOGIN (the login screen) and NORMAL (the game). The other states aren't used.
class ClientFSM final : public EngineCore::SimpleFSM {
public:
    enum ClientState {
        INIT,
        PREGAME,
        PREVIEW,
        PRELOAD,
        LOGIN,
        SWITCHACCOUNT,
        CREATEROLE,
        NORMAL,
        DISCONNECT
    };

    void InitClientFSM();
    // Ends the current state and begins another one, a ClientState. Returns false and does nothing if that
    // state is already current.
    bool GotoState(int stateFlag) override { return GotoStateWithParam(stateFlag, {}); }
    bool GotoStateWithParam(int stateFlag, const Platform::Value& param);
};

// The steps that a state runs when it begins. A step can take several frames: when it has finished, it calls
// Next() to start the following one.
class StepQueue {
public:
    void Fill(std::deque<std::function<void()>> steps);  // replaces the remaining steps
    bool IsEmpty() const { return m_steps.empty(); }
    void Next();   // runs the next step in the next frame
    void Clear();  // also cancels a step that Next() has scheduled

private:
    std::deque<std::function<void()>> m_steps;
    Platform::Routine m_nextStep;  // waits for the next frame and runs the step that Next() has scheduled
};

}  // namespace QuarinGame
