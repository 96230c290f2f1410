#pragma once
#include <cstdint>

#include "engine/kernel/Singleton.h"

namespace QuarinGame {

// What the tutorial teaches, by the group of guides that does so. Features wait for theirs.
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

// How far the player is in the tutorial.
class GuidNewManager final : public EngineCore::Singleton<GuidNewManager> {
public:
    bool GetProgressByIndex(int32_t group) const;  // true for every group once the whole guide is finished
    bool GetProgressByIndex(Lesson lesson) const { return GetProgressByIndex(static_cast<int32_t>(lesson)); }
    bool IsFinish() const { return m_progress > 131070; }  // groups 0 to 16

    void SyncProgress(int32_t progress);  // the server's copy, at the login
    void CompleteGroup(int32_t group);    // and saves it
    void SaveCurrentProgress() const;

private:
    int32_t m_progress = 0;  // a bit for each group, modulo 32
};

}  // namespace QuarinGame
