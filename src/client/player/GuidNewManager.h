#pragma once
#include <cstdint>

#include "engine/kernel/Singleton.h"

namespace QuarinGame {

// Tutorial groups that unlock features, with their ids.
enum class Lesson : int32_t {
    Comic = 2,
    FirstSearch = 3,
    FirstHouse = 4,
    Cases = 5,
    Officers = 6,
    Bag = 7,
    Money = 8,
    Town = 9,
    Tasks = 10,
    Friends = 11,
    Trophies = 12,
    AllTabs = 13,
    BlackMarket = 14,
    SecondSearch = 16,
};

// Progress in the tutorial.
class GuidNewManager final : public EngineCore::Singleton<GuidNewManager> {
public:
    bool GetProgressByIndex(int32_t group) const;  // also true for all groups after the last one
    bool GetProgressByIndex(Lesson lesson) const { return GetProgressByIndex(static_cast<int32_t>(lesson)); }
    bool IsFinish() const { return m_progress > 131070; }  // groups 0 to 16

    void SyncProgress(int32_t progress);  // with the value from the server, at login
    void CompleteGroup(int32_t group);    // also saves the progress on the server
    void SaveCurrentProgress() const;

private:
    int32_t m_progress = 0;  // one bit per group: group id modulo 32
};

}  // namespace QuarinGame
