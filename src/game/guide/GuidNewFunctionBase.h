#pragma once
#include <functional>
#include <vector>

#include "game/guide/GuidParams.h"
#include "net/Replies.h"
#include "platform/Object.h"
#include "ui/windows/Hideable.h"

namespace QuarinGame {

class GuidNewBase;  // a guide of the tutorial; it belongs to a group of guides that end together

enum class FuncState { None, Complete, CompleteError };  // None: the step hasn't ended

// One step of a guide, called "function" in the tables. It runs when its guide starts, or when its parent
// step has completed. "FrameItemOpen" in WindowFunctions.cpp is an example.
class GuidNewFunctionBase : public Platform::Object, public EngineCore::Hideable {
public:
    virtual void OnInit(const GuidParams& param) {}
    // Starts the step. It may complete now or later.
    virtual void OnExecute() = 0;
    virtual void Tick() {}
    // Called when the guide ends, for example by another step. By default, this step then continues to wait.
    virtual void ForceFuncDestory() {}

    void SetGuidBase(GuidNewBase& guide, int64_t id);  // also creates the child steps

    void OnRun(int attempt);                  // starts the step once per attempt; each reset begins a new one
    void StopWaiting() { RunHideActions(); }  // removes the callbacks without completing the step
    // True if this step and all its descendants have completed in the current attempt.
    bool CheckNodeFuncFinish() const;
    void ForEach(const std::function<void(GuidNewFunctionBase&)>& visit);  // includes all descendants

protected:
    void Complete() { OnDestory(FuncState::Complete); }
    void Fail() { OnDestory(FuncState::CompleteError); }  // also resets all guides of its group

    template <class... A>
    void ListenUntilEnd(SafeAction<A...>& event, const std::type_identity_t<SafeAction<A...>>& handler) {
        WhileShown(event, handler);
    }
    // Passes server messages to a method of the step. The type of its parameter selects the message.
    template <auto Method, class Step>
    void ListenToServerUntilEnd(Step* step) {
        EngineCore::Replies::ListenWhileShown<Method>(step);
    }
    void AtEnd(std::function<void()> action) { AtHide(std::move(action)); }
    void TickUntilEnd();                                        // calls Tick() now and in every frame
    void WaitSeconds(float seconds, const SafeAction<>& then);  // cancelled if the step ends earlier
    GuidNewBase& Guide() const;
    int64_t FuncID() const { return m_funcID; }

private:
    void OnDestory(FuncState funcState);  // ends the step; the object stays, as it may run again

    int64_t m_funcID = 0;
    Platform::Weak<GuidNewBase> m_guidBase;
    std::vector<Platform::Ref<GuidNewFunctionBase>> childFunc;  // run when this step has completed
    int m_attempt = 0;                                          // last attempt that ran this step; 0: none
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
