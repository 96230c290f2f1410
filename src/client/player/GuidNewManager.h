#pragma once
#include <cstdint>

#include "engine/kernel/Singleton.h"

namespace QuarinGame {

// The tutorial consists of groups of steps. A lesson is a group that unlocks a feature; its value is the id
// of the group.
enum class Lesson : int32_t {
    Comic = 2,
    FirstSearch = 3,
    FirstHouse = 4,
    Cases = 5,
    Officers = 6,
    Bag = 7,
    Money = 8,
    City = 9,
    Tasks = 10,
    Friends = 11,
    Trophies = 12,
    AllTabs = 13,
    BlackMarket = 14,
    SecondSearch = 16,
};

// The player's progress in the tutorial. "Guid" stands for "guide".
class GuidNewManager final : public EngineCore::Singleton<GuidNewManager> {
public:
    // Whether a group is completed. Once the tutorial is finished, this is true for any id.
    bool GetProgressByIndex(int32_t group) const;
    bool GetProgressByIndex(Lesson lesson) const { return GetProgressByIndex(static_cast<int32_t>(lesson)); }
    bool IsFinish() const { return m_progress >= 0x1FFFF; }  // the bits of all groups, 0 to 16

    void SyncProgress(int32_t progress);  // stores the value that the server sends at login
    void CompleteGroup(int32_t group);    // also saves the progress on the server
    void SaveCurrentProgress() const;     // on the server

private:
    int32_t m_progress = 0;  // bit mask of the completed groups: bit 3 for group 3
};

}  // namespace QuarinGame
