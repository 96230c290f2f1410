#pragma once
#include <cstdint>
#include <string>

#include "engine/kernel/Singleton.h"
#include "platform/Object.h"

namespace QuarinGame {

class BigWorldSystem;

constexpr int64_t PoliceBuildID = 1;  // the police station, which the camera shows first

// Loads and clears the city map behind the main screen. Only one map can exist at a time.
class BigWorldManager final : public EngineCore::Singleton<BigWorldManager> {
public:
    // Loads the map and moves the camera to a building. Then opens the main screen if needShowMainUI is set,
    // on the tab of the window openUIName, or on the city tab if that is empty. If the map exists already,
    // this only flies to the building.
    void LoadBigWorld(const std::string& openUIName, bool needShowMainUI, int64_t buildID);
    void EnterBigWorld();  // requests the states of the buildings again, or loads the map if there is none
    void ClearBigWorld();

private:
    Platform::Ref<BigWorldSystem> m_bigWorldSystem;
};

}  // namespace QuarinGame
