#pragma once
#include <cstdint>
#include <optional>
#include <vector>

#include "platform/Object.h"

namespace QuarinGame {

class GuidNewFunctionBase;
class GuidNewPreFunctionBase;
struct ConfGuidNew;

// One guide of the tutorial: a tree of steps that starts once all its preconditions hold. A step can complete
// the guide. If its table row has funcFinsh, it is also complete when all steps have ended. When all guides
// of its group are complete, they end together.
class GuidNewBase : public Platform::Object {
public:
    // Call this first. False if one of the guide's preconditions is invalid.
    bool SetGuidID(int64_t guidID);

    int64_t Id() const;
    int32_t GroupID() const;
    bool IsComplete() const { return m_isComplete; }  // may still wait for the others of its group
    bool IsEnded() const { return m_isEnded; }        // never runs again
    int RunNumber() const { return m_run; }  // number of the current run; each reset begins the next one

    void OnTryStart();          // starts the guide if all its preconditions hold
    void CheckOnFinish();       // call when a step has ended
    void CheckGroupComplete();  // completes the guide, and the group if this was its last guide
    void OnNotComplete();       // call when a step has failed; resets the whole group
    void OnReset();             // allows the guide to start again; its waiting steps continue
    void StopAndReset();        // if the guide is running: resets it, and stops its waiting steps
    void OnEnd();               // removes the guide and saves that its group is done

    // Steps call MarkHintShown() while the player can see what to do next. If the main screen has then been
    // shown for some seconds without such a hint, the player has lost the way, for example by closing a
    // window, and RestartIfHintIsMissing() restarts the guide.
    void MarkHintShown();
    void RestartIfHintIsMissing();
    void Abandon();  // stops all callbacks when the session ends

protected:
    virtual void OnStarted() {}
    virtual void OnEnding() {}

    const ConfGuidNew* m_currentConf = nullptr;  // the table row of this guide

private:
    void OnStart();
    void OnComplete();     // the guide is complete, but others of its group aren't
    void OnDestoryFunc();  // tells the steps that the guide has ended

    std::vector<Platform::Ref<GuidNewPreFunctionBase>> m_preFunc;  // preconditions
    // The roots of the trees of steps. Those in m_func run when the guide starts, those in m_initFunc already
    // when it is created.
    std::vector<Platform::Ref<GuidNewFunctionBase>> m_func, m_initFunc;
    bool m_isRunning = false, m_isComplete = false, m_isEnded = false;
    int m_run = 1;
    std::optional<double> m_lastHint;  // time of the last hint in this run; null if there was none yet
};

}  // namespace QuarinGame
