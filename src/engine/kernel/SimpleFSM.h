#pragma once
#include <map>

#include "platform/Object.h"
#include "platform/Value.h"

namespace EngineCore {

class SimpleFSMStateBase : public Platform::Object {
public:
    virtual void BeginState(int stateFlag) {}
    virtual void Tick(float elapsed) {}
    virtual void EndState(int nextState) {}

    int StateFlag = 0;
    Platform::Value Data;    // what it was registered with
    Platform::Value Params;  // of the last switch into this state that carried one
};

// States under numbers, of which one is current.
class SimpleFSM {
public:
    virtual ~SimpleFSM() = default;

    void AddState(int stateFlag, Platform::Ref<SimpleFSMStateBase> state,
                  const Platform::Value& userData = {});
    // Ends the current state, then begins the other one. Without a state of that number none is current, and
    // the result is false.
    virtual bool GotoState(int stateFlag);
    bool GotoState(int stateFlag, const Platform::Value& param);
    void Tick(float elapsed);
    Platform::Weak<SimpleFSMStateBase> CurrentState() const { return _currentState; }

private:
    bool Switch(int stateFlag, const Platform::Value* param);

    std::map<int, Platform::Ref<SimpleFSMStateBase>> _states;
    Platform::Weak<SimpleFSMStateBase> _currentState;
};

}  // namespace EngineCore
