#pragma once
#include <cstdint>
#include <string>

#include "engine/kernel/Singleton.h"
#include "platform/Object.h"

namespace QuarinGame {

class BigWorldSystem;

constexpr int64_t PoliceBuildID = 1;  // the police station, which the camera shows first

// Loads and clears the city map behind the main screen. Only one can exist at a time.
class BigWorldManager final : public EngineCore::Singleton<BigWorldManager> {
public:
    // Loads the map, moves the camera to a building and opens the main screen, on the tab of a window if one
    // is named. If the map exists already, this only flies to the building.
    void LoadBigWorld(const std::string& openUIName, bool needShowMainUI, int64_t buildID);
    void EnterBigWorld();  // updates the buildings, or loads the map if there is none
    void ClearBigWorld();

private:
    Platform::Ref<BigWorldSystem> m_bigWorldSystem;
};

}  // namespace QuarinGame
