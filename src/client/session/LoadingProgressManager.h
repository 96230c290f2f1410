#pragma once
#include <vector>

#include "events/SafeAction.h"

namespace QuarinGame {

// Stages of a loading screen. Each fills its part of the progress bar in a fixed time, but starts only when
// the loading code has released it. So the bar is full only when everything has loaded.
struct LoadingData {
    std::vector<float> m_time;      // duration in seconds
    std::vector<float> m_progress;  // progress at the end of the stage, from 0 to 1
    std::vector<char> m_state;      // whether the stage is released
};

// Opens the loading screens.
namespace LoadingProgressManager {
void LoadProgressScene();
void LoadProgressTalkScene();
void LoadBigWorldScene(const SafeAction<>& onShown);
void LoadOneStage();  // for asset downloads
void LoadFacebook();  // for account changes
}  // namespace LoadingProgressManager

}  // namespace QuarinGame
