#pragma once
#include <deque>
#include <functional>

#include "engine/kernel/SimpleFSM.h"
#include "platform/Component.h"

namespace QuarinGame {

// State machine of the client: initialisation, loading of common data, then the login screen and the game.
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
    // Returns false and does nothing if the state is already current.
    bool GotoState(int stateFlag) override { return GotoStateWithParam(stateFlag, {}); }
    bool GotoStateWithParam(int stateFlag, const Platform::Value& param);
};

// Steps of a state. Each runs in a later frame than the one before.
class StepQueue {
public:
    void Fill(std::deque<std::function<void()>> steps);  // replaces the remaining steps
    bool IsEmpty() const { return m_steps.empty(); }
    void Next();  // runs the next step in the next frame
    void Clear();

private:
    std::deque<std::function<void()>> m_steps;
    Platform::Routine m_waiting;
};

}  // namespace QuarinGame
