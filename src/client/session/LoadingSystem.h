#pragma once
#include "client/session/LoadingProgressManager.h"
#include "platform/Object.h"

namespace QuarinGame {

// Calculates the progress of a loading screen.
class LoadingSystem final : public Platform::Object {
public:
    explicit LoadingSystem(const LoadingData& data);

    // Call in each frame with its duration. Returns false when the last stage has ended.
    bool UpdateLoading(float seconds);
    float TimeSection() const { return timesection; }  // progress of the bar, from 0 to 1
    void OnHide();

private:
    bool NextStep() { return ++m_step < m_Time.size(); }
    void OnLoadingOverState(int32_t stage, bool released);
    void OnLoadingStageTime(int32_t stage, float seconds);
    void OnChangeStageTime(int32_t stage, float part, float seconds);

    std::vector<float> m_Time, m_Progress;
    std::vector<char> m_state;
    size_t m_step = 0;  // the current stage
    float timesection = 0;
};

}  // namespace QuarinGame
