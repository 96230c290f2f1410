#include "client/session/LoadingSystem.h"

#include "events/game/LoadingEvents.h"

namespace QuarinGame {

using Platform::Bind;
namespace Stages = GameEvents::UIEvents::UI_Loading_Event;

LoadingSystem::LoadingSystem(const LoadingData& data)
    : m_Time(data.m_time), m_Progress(data.m_progress), m_state(data.m_state) {
    Stages::OnLoadingState += Bind<&LoadingSystem::OnLoadingOverState>(this);
    Stages::OnLoadingStageTime += Bind<&LoadingSystem::OnLoadingStageTime>(this);
    Stages::OnChangeStageTime += Bind<&LoadingSystem::OnChangeStageTime>(this);
}
void LoadingSystem::OnHide() {
    Stages::OnLoadingState -= Bind<&LoadingSystem::OnLoadingOverState>(this);
    Stages::OnLoadingStageTime -= Bind<&LoadingSystem::OnLoadingStageTime>(this);
    Stages::OnChangeStageTime -= Bind<&LoadingSystem::OnChangeStageTime>(this);
}

bool LoadingSystem::UpdateLoading(float seconds) {
    if (m_step == m_Time.size()) return false;
    if (!m_state[m_step]) return true;
    float before = m_step ? m_Progress[m_step - 1] : 0;
    timesection += seconds * (m_Progress[m_step] - before) / m_Time[m_step];
    return timesection < m_Progress[m_step] || NextStep();
}

// Events can name stages that this loading screen doesn't have.
void LoadingSystem::OnLoadingOverState(int32_t stage, bool released) {
    if (stage < static_cast<int32_t>(m_state.size())) m_state[stage] = released;
}
void LoadingSystem::OnLoadingStageTime(int32_t stage, float seconds) {
    if (stage < static_cast<int32_t>(m_Time.size())) m_Time[stage] = seconds;
}
void LoadingSystem::OnChangeStageTime(int32_t stage, float share, float seconds) {
    OnLoadingStageTime(stage, seconds / share);
}

}  // namespace QuarinGame
