#pragma once
#include <cstdint>
#include <optional>
#include <set>
#include <vector>

#include "events/SafeAction.h"
#include "platform/Object.h"

namespace QuarinGame {

class GuidNewFunctionBase;
class GuidNewPreFunctionBase;
struct ConfGuidNew;

// One guide of the tutorial. Its states:
//   idle      until all its preconditions hold
//   running   Its steps show the player what to do. Each completed step starts its child steps.
//   complete  The player has done all this, but other guides of the same group aren't complete yet.
//   ended     All guides of the group are complete. The group is saved as done, and never starts again.
// A reset makes a running or complete guide idle again, and begins a new attempt.
class GuidNewBase : public Platform::Object {
public:
    // Call this first. False if one of the guide's preconditions is invalid.
    bool SetGuidID(int64_t guidID);

    int64_t Id() const;
    int32_t GroupID() const;
    bool IsComplete() const { return m_isComplete; }  // stays true when the guide ends
    bool IsEnded() const { return m_isEnded; }
    int Attempt() const { return m_attempt; }  // number of the current attempt, from 1

    void OnTryStart();  // starts the guide if it is idle and all its preconditions hold
    // Call when a step has completed. After the last step, this completes the guide, unless its table row
    // leaves that to one of the steps, which then calls CheckGroupComplete().
    void CheckOnFinish();
    void CheckGroupComplete();  // completes the guide, and ends its group if the others are complete, too
    void OnNotComplete();       // call when a step has failed; resets all guides of the group
    void OnReset();             // resets this guide, but doesn't stop its steps
    void StopAndReset();        // if the guide is running: stops its steps, then resets it
    void OnEnd();               // ends the guide, and saves that its group is done
    void Abandon();             // call when the player's session ends; stops all steps and saves nothing

    // Steps call PostponeRestart() while the player sees a hint on what to do next. If the player is on the
    // main screen, and the last hint was some seconds ago, they are lost, for example after closing a window.
    // Then RestartIfHintIsMissing() restarts the guide. It does nothing before the first hint.
    void PostponeRestart();
    void PostponeRestartAfterHint();  // for steps that only take time, such as animations: they show no hint
    void RestartIfHintIsMissing();    // call in each frame

    // Steps block taps, or allow them again, with an event such as OnEnableClick. If taps are still blocked
    // when the guide is reset or ends, it allows them, as the step that should do so may never start.
    void EnableTaps(const SafeAction<bool>& event, bool enable);

protected:
    virtual void AfterStart() {}
    virtual void BeforeEnd() {}

    const ConfGuidNew* m_currentConf = nullptr;  // the table row of this guide

private:
    void OnStart();
    void OnComplete();     // called when the guide is complete, but others of its group aren't
    void OnDestoryFunc();  // tells the steps that the guide has ended
    void AllowBlockedTaps();

    std::vector<Platform::Ref<GuidNewPreFunctionBase>> m_preFunc;  // preconditions
    std::vector<Platform::Ref<GuidNewFunctionBase>> m_func;  // the first steps, which contain the others
    // Steps that already run when the guide is created, whether it starts or not. No guide has any so far.
    std::vector<Platform::Ref<GuidNewFunctionBase>> m_initFunc;
    bool m_isRunning = false, m_isComplete = false, m_isEnded = false;
    int m_attempt = 1;
    std::set<const SafeAction<bool>*> m_tapBlockers;  // the events that have blocked taps
    std::optional<double> m_lastHint;  // when a hint was last shown; null: not yet in this attempt
};

}  // namespace QuarinGame
