#pragma once
#include <cstdint>

class AchievementMsg;

// Each achievement has three stages with increasing goals. Each stage has a reward.
namespace QuarinGame::AchievementTools {

int ReachedStages(const AchievementMsg& achievement);  // 0 to 3

bool HasUnclaimedReward(const AchievementMsg& achievement);

int64_t getFinishTime(const AchievementMsg& achievement);  // of the highest reached stage; 0 if there is none

// Sort order: reached achievements, the latest first, then the others by their id.
bool CompareAchievement(const AchievementMsg& a, const AchievementMsg& b);

}  // namespace QuarinGame::AchievementTools
