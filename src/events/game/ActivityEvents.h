#pragma once
#include <cstdint>

#include "events/SafeAction.h"

// The carousel of activities.
namespace QuarinGame::GameEvents::UIEvents::UI_Activity_Event {

inline constinit SafeAction<int32_t /*item*/> OnTweenFinish;  // the next item may start to move
inline constinit SafeAction<int32_t /*item*/> OnClick;
inline constinit SafeAction<int32_t /*item*/> OnChooseFinish;

}  // namespace QuarinGame::GameEvents::UIEvents::UI_Activity_Event

namespace QuarinGame::GameEvents::UIEvents::UI_SignIn_Event {

inline constinit SafeAction<> OnSignIn;

}  // namespace QuarinGame::GameEvents::UIEvents::UI_SignIn_Event
