#include "client/session/ClientFSM.h"

#include "client/session/GameRoot.h"
#include "client/session/States.h"

namespace QuarinGame {

using Platform::Make;

void ClientFSM::InitClientFSM() {
    AddState(INIT, Make<GameInitState>());
    AddState(NORMAL, Make<GameState>());
    AddState(LOGIN, Make<GameLoginState>());
    AddState(PREGAME, Make<PreGameState>());
}

bool ClientFSM::GotoStateWithParam(int stateFlag, const Platform::Value& param) {
    if (CurrentState() && CurrentState()->StateFlag == stateFlag) return false;
    return SimpleFSM::GotoState(stateFlag, param);
}

void StepQueue::Fill(std::deque<std::function<void()>> steps) {
    Clear();
    m_steps = std::move(steps);
}

void StepQueue::Next() {
    if (m_steps.empty()) return;
    auto step = std::move(m_steps.front());
    m_steps.pop_front();
    // StartRoutine() calls the function at once, and again in each frame until it returns false. The first
    // call does nothing, so the step runs in the next frame.
    m_nextStep = GameRoot::Instance()->StartRoutine([step = std::move(step), isNextFrame = false]() mutable {
        if (!std::exchange(isNextFrame, true)) return true;
        step();
        return false;
    });
}

void StepQueue::Clear() {
    m_steps.clear();
    m_nextStep.Cancel();
}

}  // namespace QuarinGame
