#pragma once
#include "events/SafeAction.h"

// The intro comic and the newcomer's comic.
namespace QuarinGame::GameEvents::UIEvents::UI_StartCartoon_Event {

inline constinit SafeAction<> OnNext;
inline constinit SafeAction<> OnFinish;
inline constinit SafeAction<> OnSkipCurrentCapter;  // whoever raises it puts the intro comic away
inline constinit SafeAction<> OnNextCapter;
inline constinit SafeAction<bool /*visible*/> OnNextBtnVisible;

}  // namespace QuarinGame::GameEvents::UIEvents::UI_StartCartoon_Event
