#include "engine/kernel/SimpleFSM.h"

#include "platform/Log.h"

namespace EngineCore {

void SimpleFSM::AddState(int stateFlag, Platform::Ref<SimpleFSMStateBase> state,
                         const Platform::Value& userData) {
    if (!state) return;
    state->StateFlag = stateFlag;
    state->Data = userData;
    ASSERT(_states.emplace(stateFlag, state).second);
}

bool SimpleFSM::GotoState(int stateFlag) { return Switch(stateFlag, nullptr); }
bool SimpleFSM::GotoState(int stateFlag, const Platform::Value& param) { return Switch(stateFlag, &param); }

bool SimpleFSM::Switch(int stateFlag, const Platform::Value* param) {
    if (auto ending = std::exchange(_currentState, {}))
        Platform::Guarded("state", [&] { ending->EndState(stateFlag); });
    auto next = _states.find(stateFlag);
    if (next == _states.end()) return false;
    _currentState = next->second;
    if (param) _currentState->Params = *param;
    _currentState->BeginState(stateFlag);
    return true;
}

void SimpleFSM::Tick(float elapsed) {
    if (_currentState) _currentState->Tick(elapsed);
}

}  // namespace EngineCore
