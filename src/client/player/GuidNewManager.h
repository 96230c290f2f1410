#pragma once
#include <cstdint>

#include "engine/kernel/Singleton.h"

namespace QuarinGame {

// How far the player is in the tutorial. Most features wait for the guide group that introduces them.
class GuidNewManager final : public EngineCore::Singleton<GuidNewManager> {
public:
    bool GetProgressByIndex(int32_t group) const;  // true for every group once the whole guide is finished
    bool IsFinish() const { return m_progress > 131070; }  // groups 0 to 16

    void SyncProgress(int32_t progress);  // the server's copy, at the login
    void CompleteGroup(int32_t group);    // and saves it
    void Save() const;

private:
    int32_t m_progress = 0;  // a bit for each group, modulo 32
};

}  // namespace QuarinGame
