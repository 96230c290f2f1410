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

// A guide ("guid" in names) is a part of the tutorial. This class is one of its steps, which the tables call
// functions. Each step also creates the steps that follow it.
void GuidNewFunctionBase::SetGuidBase(GuidNewBase& guide, int64_t id) {
    m_guidBase = &guide;
    m_funcID = id;
    for (int64_t next : ConfGuidNewFunction::Get(id)->nextFuncID)
        if (auto step = GuidNewFunctionFactory::CreateFunctionById(next, guide)) childFunc.push_back(step);
}

GuidNewBase& GuidNewFunctionBase::Guide() const { return *m_guidBase; }

void GuidNewFunctionBase::OnRun(int run) {
    // A reset of the guide begins a new run. After that, the parent of this step may still end for the old
    // run, and start this step. Ignore that if this step has already run in the new run.
    if (run <= m_run) return;
    StopWaiting();  // The previous run of this step may not have ended.
    m_run = run;
    m_status = FuncState::None;
    OnExecute();
}

bool GuidNewFunctionBase::CheckNodeFuncFinish() const {
    return m_status == FuncState::Complete && m_run == m_guidBase->RunNumber() &&
           std::all_of(childFunc.begin(), childFunc.end(),
                       [](auto& step) { return step->CheckNodeFuncFinish(); });
}
void GuidNewFunctionBase::ForEach(const std::function<void(GuidNewFunctionBase&)>& visit) {
    visit(*this);
    for (auto& step : childFunc) step->ForEach(visit);
}

// Ends the step and starts the next ones. If the step has failed, all guides of its group can start again
// instead. Despite the name, the step isn't destroyed.
void GuidNewFunctionBase::OnDestory(FuncState funcState) {
    DebugUtil::Log("func complete : ", m_funcID);
    StopWaiting();
    m_status = funcState;
    if (funcState == FuncState::CompleteError) return m_guidBase->OnNotComplete();
    m_guidBase->CheckOnFinish();
    for (auto& step : childFunc) step->OnRun(m_run);
}

void GuidNewFunctionBase::TickUntilEnd() {
    auto module = GuidNewModule::Instance();
    module->PushFunction(this);                                // The module calls Tick() in each frame.
    AtHide([this, module] { module->RemoveFunction(this); });  // runs when the step ends
    Tick();
}
void GuidNewFunctionBase::WaitSeconds(float seconds, const SafeAction<>& then) {
    AtHide([then] { TimeModule::Instance().RemoveTimeaction(then); });
    TimeModule::Instance().SetTimeout(then, seconds);
}

}  // namespace QuarinGame
