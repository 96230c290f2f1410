#pragma once
#include "events/SafeAction.h"

// The intro comics of cases, and the comic at the start of the tutorial.
namespace QuarinGame::GameEvents::UIEvents::UI_StartCartoon_Event {

inline constinit SafeAction<> OnNext;
inline constinit SafeAction<> OnFinish;
inline constinit SafeAction<> OnSkipCurrentCapter;  // closes the intro comic; it counts as read
inline constinit SafeAction<> OnNextCapter;
inline constinit SafeAction<bool /*visible*/> OnNextBtnVisible;

}  // namespace QuarinGame::GameEvents::UIEvents::UI_StartCartoon_Event
