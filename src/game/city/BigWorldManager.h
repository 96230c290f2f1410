#pragma once
#include <cstdint>
#include <string>

#include "engine/kernel/Singleton.h"
#include "platform/Object.h"

namespace QuarinGame {

class BigWorldSystem;

constexpr int64_t PoliceBuildID = 1;  // the player's own station, over which the camera waits

// The city that lies behind the main screen. One at a time; it stays until somebody clears it.
class BigWorldManager final : public EngineCore::Singleton<BigWorldManager> {
public:
    // Loads it, flies to a building and opens the main screen, or the window that is named. Where a city is
    // already, only the camera flies.
    void LoadBigWorld(const std::string& openUIName, bool needShowMainUI, int64_t buildID);
    void EnterBigWorld();  // the player comes back to it: the buildings may have changed
    void ClearBigWorld();

private:
    Platform::Ref<BigWorldSystem> m_bigWorldSystem;
};

}  // namespace QuarinGame
