#include "game/guide/GuidNewFunctionBase.h"

#include <algorithm>

#include "config/tables/GuidTables.h"
#include "engine/kernel/TimeModule.h"
#include "game/guide/GuidNewBase.h"
#include "game/guide/GuidNewFunctionFactory.h"
#include "game/guide/GuidNewModule.h"
#include "platform/Log.h"

namespace QuarinGame {

using namespace Platform;
using EngineCore::TimeModule;

// The tutorial consists of guides ("Guid" in names), and a guide of steps ("functions"). A completed step
// starts its child steps. A failed one resets all guides of its group: they can start again, in a new attempt
// with the next number. Steps of the previous attempt may still be waiting then, and complete late.

void GuidNewFunctionBase::SetGuidBase(GuidNewBase& guide, int64_t funcID) {
    m_guidBase = &guide;
    m_funcID = funcID;
    for (int64_t next : ConfGuidNewFunction::Get(funcID)->nextFuncID)
        if (auto step = GuidNewFunctionFactory::CreateFunctionById(next, guide)) childFunc.push_back(step);
}

GuidNewBase& GuidNewFunctionBase::Guide() const { return *m_guidBase; }

void GuidNewFunctionBase::OnRun(int attempt) {
    if (attempt <= m_attempt) return;  // The step has already run in this attempt or a newer one.
    StopWaiting();                     // The step may still be waiting in the previous attempt.
    m_attempt = attempt;
    m_status = FuncState::None;
    OnExecute();
}

bool GuidNewFunctionBase::CheckNodeFuncFinish() const {
    return m_status == FuncState::Complete && m_attempt == m_guidBase->Attempt() &&
           std::all_of(childFunc.begin(), childFunc.end(),
                       [](auto& step) { return step->CheckNodeFuncFinish(); });
}
void GuidNewFunctionBase::ForEach(const std::function<void(GuidNewFunctionBase&)>& visit) {
    visit(*this);
    for (auto& step : childFunc) step->ForEach(visit);
}

// Called when the step completes or fails. Despite the name, it isn't destroyed, as it may start again.
void GuidNewFunctionBase::OnDestory(FuncState funcState) {
    DebugUtil::Log("func complete : ", m_funcID);
    StopWaiting();  // also runs the actions that were passed to AtHide()
    m_status = funcState;
    bool hasFailed = funcState == FuncState::CompleteError;
    if (hasFailed) return m_guidBase->OnNotComplete();  // resets all guides of the group
    m_guidBase->CheckOnFinish();                        // completes the guide if this was its last step
    for (auto& step : childFunc) step->OnRun(m_attempt);
}

void GuidNewFunctionBase::TickUntilEnd() {
    auto module = GuidNewModule::Instance();
    module->PushFunction(this);  // From now on, the module calls Tick() in each frame.
    AtHide([this, module] { module->RemoveFunction(this); });
    Tick();
}
void GuidNewFunctionBase::WaitSeconds(float seconds, const SafeAction<>& then) {
    AtHide([then] { TimeModule::Instance().RemoveTimeaction(then); });
    TimeModule::Instance().SetTimeout(then, seconds);
}

}  // namespace QuarinGame
