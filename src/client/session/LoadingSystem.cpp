#include "client/session/LoadingSystem.h"

#include "events/game/LoadingEvents.h"

namespace QuarinGame {

using Platform::Bind;
namespace Stages = GameEvents::UIEvents::UI_Loading_Event;

LoadingSystem::LoadingSystem(LoadingData data) : m_data(std::move(data)) {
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
    if (m_step == m_data.m_time.size()) return false;
    if (!m_data.m_state[m_step]) return true;
    float before = m_step ? m_data.m_progress[m_step - 1] : 0;
    timesection += seconds * (m_data.m_progress[m_step] - before) / m_data.m_time[m_step];
    if (timesection >= m_data.m_progress[m_step]) ++m_step;
    return m_step < m_data.m_time.size();
}

// Not every screen has as many stages as others tell of.
void LoadingSystem::OnLoadingOverState(int32_t stage, bool released) {
    if (stage < static_cast<int32_t>(m_data.m_state.size())) m_data.m_state[stage] = released;
}
void LoadingSystem::OnLoadingStageTime(int32_t stage, float seconds) {
    if (stage < static_cast<int32_t>(m_data.m_time.size())) m_data.m_time[stage] = seconds;
}
void LoadingSystem::OnChangeStageTime(int32_t stage, float share, float seconds) {
    OnLoadingStageTime(stage, seconds / share);
}

}  // namespace QuarinGame
