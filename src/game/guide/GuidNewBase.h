#pragma once
#include <cstdint>
#include <optional>
#include <vector>

#include "platform/Object.h"

namespace QuarinGame {

class GuidNewFunctionBase;
class GuidNewPreFunctionBase;
struct ConfGuidNew;

// One guide of the tutorial: a tree of steps that starts when all its pre-conditions hold at once. When every
// step is done, or one of them says so, the guide is complete; it ends together with its group.
class GuidNewBase : public Platform::Object {
public:
    bool SetGuidID(int64_t guidID);  // first of all; false when the guide can't be used

    int64_t Id() const;
    int32_t GroupID() const;
    bool IsComplete() const { return m_isComplete; }
    bool IsEnded() const { return m_isEnded; }
    int Play() const { return m_play; }  // counts up with each reset

    void OnTryStart();
    void CheckOnFinish();       // whether every step is done
    void CheckGroupComplete();  // it is complete
    void OnNotComplete();       // its group begins again
    void OnReset();
    void BeginAnew();  // when it is under way; nothing waits any more
    void OnEnd();      // saves that the group is done

    // Something of it shows the player how to go on, now and until it says so no more. Whoever has seen that,
    // and then nothing for some seconds in town, has left its way: there it begins anew.
    void ShowWay();
    void LeadBackWhoIsLost();
    void Abandon();  // with the session

protected:
    virtual void OnStarted() {}
    virtual void OnEnding() {}

    const ConfGuidNew* m_currentConf = nullptr;

private:
    void OnStart();
    void OnComplete();
    void OnDestoryFunc();

    std::vector<Platform::Ref<GuidNewPreFunctionBase>> m_preFunc;
    std::vector<Platform::Ref<GuidNewFunctionBase>> m_func, m_initFunc;
    bool m_isRunning = false, m_isComplete = false, m_isEnded = false;
    int m_play = 1;
    std::optional<double> m_showedWay;  // when it did so last, in this play
};

}  // namespace QuarinGame
