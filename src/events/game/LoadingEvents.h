#pragma once
#include <cstdint>

#include "events/SafeAction.h"

namespace QuarinGame::GameEvents::UIEvents::UI_Loading_Event {

// Stage 0: new assets are here; 1: the scene has loaded; 2: its content is ready.
inline constinit SafeAction<int32_t /*stage*/, bool /*done*/> OnLoadingState;
inline constinit SafeAction<int32_t /*stage*/, float /*seconds*/> OnLoadingStageTime;
inline constinit SafeAction<int32_t /*stage*/, float /*progress*/, float /*seconds so far*/>
    OnChangeStageTime;
inline constinit SafeAction<> OnLoadingOver;   // the window has closed
inline constinit SafeAction<> OnStartLoading;  // the window has opened; holds one handler, by assignment

}  // namespace QuarinGame::GameEvents::UIEvents::UI_Loading_Event
