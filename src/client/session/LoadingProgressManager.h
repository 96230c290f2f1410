#pragma once
#include <vector>

#include "events/SafeAction.h"

namespace QuarinGame {

// The stages of a loading screen. Each fills its part of the bar in its own time, but only once whoever loads
// has released it: so the bar stops where the loading does, and is full when all is there.
struct LoadingData {
    std::vector<float> m_time;      // seconds
    std::vector<float> m_progress;  // of the whole bar, at the end of each stage
    std::vector<char> m_state;      // released
};

// Opens the loading screens.
namespace LoadingProgressManager {
void LoadProgressScene();
void LoadProgressTalkScene();
void LoadBigWorldScene(const SafeAction<>& onShown);
void LoadOneStage();  // new assets; over once stage 1 is done
void LoadFacebook();  // while the account changes
}  // namespace LoadingProgressManager

}  // namespace QuarinGame
