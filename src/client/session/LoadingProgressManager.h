#pragma once
#include <vector>

#include "events/SafeAction.h"

namespace QuarinGame {

// Stages of a loading screen. Each fills its part of the progress bar in a fixed time, but starts only when
// the loading code has released it. So the bar is full only when everything has loaded. Each list has one
// entry for each stage.
struct LoadingData {
    std::vector<float> m_time;      // duration in seconds
    std::vector<float> m_progress;  // progress of the bar at the end of the stage, from 0 to 1
    std::vector<char> m_state;      // whether the stage is released
};

// Opens the loading screens.
namespace LoadingProgressManager {
void LoadProgressScene();                             // for searches
void LoadProgressTalkScene();                         // for dialogues
void LoadBigWorldScene(const SafeAction<>& onShown);  // for the city map
void LoadOneStage();                                  // for asset downloads
void LoadFacebook();                                  // for account changes
}  // namespace LoadingProgressManager

}  // namespace QuarinGame
