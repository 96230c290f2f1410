#pragma once
#include <map>

#include "platform/Object.h"
#include "platform/Value.h"

namespace EngineCore {

// A state of SimpleFSM.
class SimpleFSMStateBase : public Platform::Object {
public:
    virtual void BeginState(int stateFlag) {}  // receives the state's own number
    virtual void Tick(float elapsed) {}        // in seconds
    virtual void EndState(int nextState) {}

    int StateFlag = 0;       // the state's number in its machine
    Platform::Value Data;    // from AddState()
    Platform::Value Params;  // from the last GotoState() that passed any
};

// A state machine. Each state is identified by a number, its stateFlag.
class SimpleFSM {
public:
    virtual ~SimpleFSM() = default;

    void AddState(int stateFlag, Platform::Ref<SimpleFSMStateBase> state,
                  const Platform::Value& userData = {});
    // Ends the current state and begins the one with the given number. If there is none, returns false, and
    // the machine has no current state any more.
    virtual bool GotoState(int stateFlag);
    bool GotoState(int stateFlag, const Platform::Value& param);
    void Tick(float elapsed);  // updates the current state
    Platform::Weak<SimpleFSMStateBase> CurrentState() const { return _currentState; }

private:
    bool Switch(int stateFlag, const Platform::Value* param);

    std::map<int, Platform::Ref<SimpleFSMStateBase>> _states;
    Platform::Weak<SimpleFSMStateBase> _currentState;
};

}  // namespace EngineCore
