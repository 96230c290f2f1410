#include "client/session/LoadingSystem.h"

#include "events/game/LoadingEvents.h"

namespace QuarinGame {

using Platform::Bind;
using namespace GameEvents::UIEvents;

// A loading screen has several stages. In each of them the progress bar moves to m_Progress, within m_Time
// seconds. But the bar waits before a stage until the loading code has released it, which m_state tells.
LoadingSystem::LoadingSystem(const LoadingData& data)
    : m_Time(data.m_time), m_Progress(data.m_progress), m_state(data.m_state) {
    UI_Loading_Event::OnLoadingState += Bind<&LoadingSystem::OnLoadingOverState>(this);
    UI_Loading_Event::OnLoadingStageTime += Bind<&LoadingSystem::OnLoadingStageTime>(this);
    UI_Loading_Event::OnChangeStageTime += Bind<&LoadingSystem::OnChangeStageTime>(this);
}
void LoadingSystem::OnHide() {
    UI_Loading_Event::OnLoadingState -= Bind<&LoadingSystem::OnLoadingOverState>(this);
    UI_Loading_Event::OnLoadingStageTime -= Bind<&LoadingSystem::OnLoadingStageTime>(this);
    UI_Loading_Event::OnChangeStageTime -= Bind<&LoadingSystem::OnChangeStageTime>(this);
}

// m_step is the current stage, and timesection the progress of the bar. NextStep() returns false at the end.
bool LoadingSystem::UpdateLoading(float seconds) {
    if (m_step == m_Time.size()) return false;  // The last stage has ended.
    bool isReleased = m_state[m_step];
    if (!isReleased) return true;
    float progressAtStart = m_step ? m_Progress[m_step - 1] : 0;
    timesection += seconds * (m_Progress[m_step] - progressAtStart) / m_Time[m_step];
    return timesection < m_Progress[m_step] || NextStep();
}

// Events can name stages that this loading screen doesn't have.
void LoadingSystem::OnLoadingOverState(int32_t stage, bool released) {
    if (stage < static_cast<int32_t>(m_state.size())) m_state[stage] = released;
}
void LoadingSystem::OnLoadingStageTime(int32_t stage, float seconds) {
    if (stage < static_cast<int32_t>(m_Time.size())) m_Time[stage] = seconds;
}
// Sets the duration of a stage from the seconds that a part of it takes. The part is from 0 to 1.
void LoadingSystem::OnChangeStageTime(int32_t stage, float part, float seconds) {
    OnLoadingStageTime(stage, seconds / part);
}

}  // namespace QuarinGame
