#pragma once
#include <cstdint>

class AchievementMsg;

namespace QuarinGame::AchievementTools {

int ReachedStages(const AchievementMsg& achievement);  // 0 to 3

bool HasGift(const AchievementMsg& achievement);  // that waits to be taken

int64_t getFinishTime(const AchievementMsg& achievement);  // of the highest stage that was reached; 0: none

// Whether a stands before b: what was won last comes first, what is still ahead follows by its id.
bool CompareAchievement(const AchievementMsg& a, const AchievementMsg& b);

}  // namespace QuarinGame::AchievementTools
