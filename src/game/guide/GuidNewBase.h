#pragma once
#include <cstdint>
#include <optional>
#include <vector>

#include "platform/Object.h"

namespace QuarinGame {

class GuidNewFunctionBase;
class GuidNewPreFunctionBase;
struct ConfGuidNew;

// One guide of the tutorial. Its steps form trees, and start once all its preconditions hold. It is complete
// when a step says so, or when all steps have ended if its table row has funcFinsh. A complete guide waits
// for the others of its group, and then all of them end together.
class GuidNewBase : public Platform::Object {
public:
    // Call this first. False if one of the guide's preconditions is invalid.
    bool SetGuidID(int64_t guidID);

    int64_t Id() const;
    int32_t GroupID() const;
    bool IsComplete() const { return m_isComplete; }
    bool IsEnded() const { return m_isEnded; }  // never starts again
    int Attempt() const { return m_attempt; }   // counted from 1; each reset begins the next one

    void OnTryStart();          // starts the guide if all its preconditions hold
    void CheckOnFinish();       // call when a step has ended
    void CheckGroupComplete();  // marks the guide as complete, and ends its group if all its guides are
    void OnNotComplete();       // call when a step has failed; resets the whole group
    void OnReset();             // lets the guide start again; unfinished steps continue until it does
    void StopAndReset();        // if the guide is running: stops its steps and resets it
    void OnEnd();               // removes the guide and saves that its group is done

    // Steps call PostponeRestart() while the player sees a hint on what to do next. If the last hint was some
    // seconds ago, and the main screen is shown, the player has lost the way, for example by closing a
    // window: then RestartIfHintIsMissing() restarts the guide. It does nothing before the first hint.
    void PostponeRestart();
    void RestartIfHintIsMissing();
    void Abandon();  // call when the login session ends; stops all callbacks

protected:
    virtual void AfterStart() {}
    virtual void BeforeEnd() {}

    const ConfGuidNew* m_currentConf = nullptr;  // the table row of this guide

private:
    void OnStart();
    void OnComplete();     // called if the complete guide has to wait for others of its group
    void OnDestoryFunc();  // tells the steps that the guide has ended

    std::vector<Platform::Ref<GuidNewPreFunctionBase>> m_preFunc;  // preconditions
    // The roots of the trees of steps. Those in m_func run when the guide starts, those in m_initFunc already
    // when it is created.
    std::vector<Platform::Ref<GuidNewFunctionBase>> m_func, m_initFunc;
    bool m_isRunning = false, m_isComplete = false, m_isEnded = false;
    int m_attempt = 1;
    std::optional<double> m_lastHint;  // time of the last hint in this attempt; null if there was none yet
};

}  // namespace QuarinGame
