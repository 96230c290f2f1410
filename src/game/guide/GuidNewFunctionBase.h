#pragma once
#include <functional>
#include <vector>

#include "game/guide/GuidParams.h"
#include "platform/Object.h"
#include "ui/windows/UntilHidden.h"

namespace QuarinGame {

class GuidNewBase;

// How a step has ended; not yet at first.
enum class FuncState { None, Complete, CompleteError };

// One step of a guide. It runs when its guide starts, or when the step above it has ended well, and ends when
// its work is done. What it begins until it is hidden, it begins until then. "FrameItemOpen", in
// WindowFunctions.cpp, is a small one.
class GuidNewFunctionBase : public Platform::Object, public EngineCore::UntilHidden {
public:
    virtual void OnInit(const GuidParams& param) {}
    // Ends, or goes on waiting and ends later.
    virtual void OnExecute() = 0;
    virtual void Tick() {}
    // One that still waits when its guide ends goes on waiting, unless it says otherwise here.
    virtual void ForceFuncDestory() {}

    void SetGuidBase(GuidNewBase& guide, int64_t id);  // and makes the steps below it

    // Once in each play of the guide.
    void OnRun(int play);
    void StopWaiting() { UndoAll(); }
    bool CheckNodeFuncFinish() const;                                      // in this play, and all below it
    void ForEach(const std::function<void(GuidNewFunctionBase&)>& visit);  // it, and all below it

protected:
    void Complete() { OnDestory(FuncState::Complete); }
    void Fail() { OnDestory(FuncState::CompleteError); }  // the whole group begins again

    void TickUntilEnd();                                        // now, then every frame
    void WaitSeconds(float seconds, const SafeAction<>& then);  // unless it ends before
    GuidNewBase& Guide() const;
    int64_t FuncID() const { return m_funcID; }

private:
    void OnDestory(FuncState funcState);

    int64_t m_funcID = 0;
    Platform::Weak<GuidNewBase> m_guidBase;
    std::vector<Platform::Ref<GuidNewFunctionBase>> childFunc;
    int m_play = 0;  // in which it ran last
    FuncState m_status = FuncState::None;
};

// What must hold before a guide starts. It is asked anew at each try, and answers at once, later, or not at
// all.
class GuidNewPreFunctionBase : public Platform::Object {
public:
    virtual void OnInit(const GuidParams& param) {}
    virtual void OnCheck(const SafeAction<>& holds) = 0;
};

}  // namespace QuarinGame
