#pragma once
#include "client/session/LoadingProgressManager.h"
#include "platform/Object.h"

namespace QuarinGame {

// Runs through the stages of one loading screen.
class LoadingSystem final : public Platform::Object {
public:
    explicit LoadingSystem(const LoadingData& data);

    // False once the last stage has ended.
    bool UpdateLoading(float seconds);
    float TimeSection() const { return timesection; }  // what the bar shows
    void OnHide();

private:
    bool NextStep() { return ++m_step < m_Time.size(); }
    void OnLoadingOverState(int32_t stage, bool released);
    void OnLoadingStageTime(int32_t stage, float seconds);
    void OnChangeStageTime(int32_t stage, float share, float seconds);

    std::vector<float> m_Time, m_Progress;
    std::vector<char> m_state;
    size_t m_step = 0;
    float timesection = 0;
};

}  // namespace QuarinGame
