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

// One step ("function" in the tables) of a guide ("guid" in names), which is a part of the tutorial. Guides
// belong to groups. Each step also creates the steps that follow it.
void GuidNewFunctionBase::SetGuidBase(GuidNewBase& guide, int64_t id) {
    m_guidBase = &guide;
    m_funcID = id;
    for (int64_t next : ConfGuidNewFunction::Get(id)->nextFuncID)
        if (auto step = GuidNewFunctionFactory::CreateFunctionById(next, guide)) childFunc.push_back(step);
}

GuidNewBase& GuidNewFunctionBase::Guide() const { return *m_guidBase; }

void GuidNewFunctionBase::OnRun(int attempt) {
    // Each reset of the guide begins a new attempt, with the next number. A step of an old attempt may still
    // end later, but must not restart this step if that already belongs to a newer one.
    if (attempt <= m_attempt) return;
    StopWaiting();  // removes callbacks that are left from the previous attempt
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

// Ends the step and starts the next ones. Despite the name, the step isn't destroyed.
void GuidNewFunctionBase::OnDestory(FuncState funcState) {
    DebugUtil::Log("func complete : ", m_funcID);
    StopWaiting();
    m_status = funcState;
    if (funcState == FuncState::CompleteError) return m_guidBase->OnNotComplete();  // resets its group
    m_guidBase->CheckOnFinish();
    for (auto& step : childFunc) step->OnRun(m_attempt);
}

// The functions that a step passes to AtEnd() are called by StopWaiting() when the step ends.
void GuidNewFunctionBase::TickUntilEnd() {
    auto module = GuidNewModule::Instance();
    module->PushFunction(this);  // The module calls Tick() in each frame.
    AtEnd([this, module] { module->RemoveFunction(this); });
    Tick();
}
void GuidNewFunctionBase::WaitSeconds(float seconds, const SafeAction<>& then) {
    AtEnd([then] { TimeModule::Instance().RemoveTimeaction(then); });
    TimeModule::Instance().SetTimeout(then, seconds);
}

}  // namespace QuarinGame
