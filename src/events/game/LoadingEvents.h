#pragma once
#include <cstdint>

#include "events/SafeAction.h"

namespace QuarinGame::GameEvents::UIEvents::UI_Loading_Event {

// Stages: 0 updates the assets, 1 loads the scene, 2 prepares its content.
inline constinit SafeAction<int32_t /*stage*/, bool /*done*/> OnLoadingState;
inline constinit SafeAction<int32_t /*stage*/, float /*seconds*/> OnLoadingStageTime;
inline constinit SafeAction<int32_t /*stage*/, float /*progress*/, float /*seconds so far*/>
    OnChangeStageTime;
inline constinit SafeAction<> OnLoadingOver;   // the window has closed
inline constinit SafeAction<> OnStartLoading;  // the window has opened; assign its only handler with =

}  // namespace QuarinGame::GameEvents::UIEvents::UI_Loading_Event
