#pragma once
#include <deque>
#include <functional>

#include "engine/kernel/SimpleFSM.h"
#include "platform/Component.h"

namespace QuarinGame {

// The life of the client: it starts, loads what all need, and then goes to and fro between the login screen
// and the game.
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
    // False, and nothing happens, for the state that is current. A parameter belongs to its own switch only.
    bool GotoState(int stateFlag) override { return GotoStateWithParam(stateFlag, {}); }
    bool GotoStateWithParam(int stateFlag, const Platform::Value& param);
};

// What a state has to do, one thing after the other, each at least a frame after the one before.
class StepQueue {
public:
    void Fill(std::deque<std::function<void()>> steps);  // in place of what was left
    bool IsEmpty() const { return m_steps.empty(); }
    void Next();
    void Clear();

private:
    std::deque<std::function<void()>> m_steps;
    Platform::Routine m_waiting;
};

}  // namespace QuarinGame
