#include "engine/kernel/SimpleFSM.h"

#include "platform/Log.h"

namespace EngineCore {

void SimpleFSM::AddState(int stateFlag, Platform::Ref<SimpleFSMStateBase> state,
                         const Platform::Value& userData) {
    if (!state) return;
    state->StateFlag = stateFlag;
    state->Data = userData;
    ASSERT(m_states.emplace(stateFlag, state).second);
}

bool SimpleFSM::GotoState(int stateFlag) { return Switch(stateFlag, nullptr); }
bool SimpleFSM::GotoState(int stateFlag, const Platform::Value& param) { return Switch(stateFlag, &param); }

bool SimpleFSM::Switch(int stateFlag, const Platform::Value* param) {
    if (auto ending = std::exchange(m_currentState, {}))
        Platform::Guarded("state", [&] { ending->EndState(stateFlag); });
    auto next = m_states.find(stateFlag);
    if (next == m_states.end()) return false;
    m_currentState = next->second;
    if (param) m_currentState->Params = *param;
    m_currentState->BeginState(stateFlag);
    return true;
}

void SimpleFSM::Tick(float elapsed) {
    if (m_currentState) m_currentState->Tick(elapsed);
}

}  // namespace EngineCore
