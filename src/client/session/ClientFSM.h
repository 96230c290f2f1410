#pragma once
#include <deque>
#include <functional>

#include "engine/kernel/SimpleFSM.h"
#include "platform/Component.h"

namespace QuarinGame {

// State machine of the client: initialisation (INIT), loading of common data (PREGAME), then the login screen
// (LOGIN) and the game (NORMAL). The other states aren't used.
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

// The steps that a state runs when it begins. Each runs in a later frame than the one before.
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
