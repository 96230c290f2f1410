#pragma once
#include <functional>
#include <vector>

#include "game/guide/GuidParams.h"
#include "platform/Object.h"
#include "ui/windows/Hideable.h"

namespace QuarinGame {

class GuidNewBase;  // a guide of the tutorial; it belongs to a group of guides that end together

enum class FuncState { None, Complete, CompleteError };  // None: the step hasn't ended

// One step of a guide, called "function" in the tables. OnExecute() starts it, usually by listening to an
// event. Complete() ends it and starts its child steps. Fail() ends it and resets all guides of the group:
// each can then start again, as a new attempt. "FrameItemOpen" in WindowFunctions.cpp is an example.
//
// Steps use the functions of Hideable, which are made for windows: for a step, "hidden" means that it has
// ended. So WhileShown() adds a handler until then, and AtHide() runs an action at that moment.
class GuidNewFunctionBase : public Platform::Object, public EngineCore::Hideable {
public:
    virtual void OnInit(const GuidParams& param) {}
    virtual void OnExecute() = 0;  // may end the step at once
    virtual void Tick() {}         // called in each frame after TickUntilEnd()
    // Called when the guide ends. Override it to stop a step that is still waiting. By default, the step goes
    // on: for example, a won search ends the guide, but the step that shows the rewards comes later.
    virtual void ForceFuncDestory() {}

    void SetGuidBase(GuidNewBase& guide, int64_t funcID);  // also creates the child steps

    void OnRun(int attempt);                  // starts the step, but only once in each attempt
    void StopWaiting() { RunHideActions(); }  // stops the step; its child steps don't start
    // True if this step and all its descendants have completed in the current attempt.
    bool CheckNodeFuncFinish() const;
    void ForEach(const std::function<void(GuidNewFunctionBase&)>& visit);  // includes all descendants

protected:
    void Complete() { OnDestory(FuncState::Complete); }
    void Fail() { OnDestory(FuncState::CompleteError); }

    void TickUntilEnd();                                        // calls Tick() now and in each frame
    void WaitSeconds(float seconds, const SafeAction<>& then);  // cancelled if the step ends earlier
    GuidNewBase& Guide() const;
    int64_t FuncID() const { return m_funcID; }

private:
    void OnDestory(FuncState funcState);  // ends the step; the object stays, as it may run again

    int64_t m_funcID = 0;
    Platform::Weak<GuidNewBase> m_guidBase;
    std::vector<Platform::Ref<GuidNewFunctionBase>> childFunc;  // run when this step has completed
    int m_attempt = 0;  // the latest attempt in which this step ran; 0: none
    FuncState m_status = FuncState::None;
};

// A precondition of a guide. OnCheck() is called each time the guide tries to start, and calls back, now or
// later, if the condition holds.
class GuidNewPreFunctionBase : public Platform::Object {
public:
    virtual void OnInit(const GuidParams& param) {}
    virtual void OnCheck(const SafeAction<>& onHolds) = 0;
};

}  // namespace QuarinGame
