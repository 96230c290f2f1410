#pragma once
#include <cstdint>

#include "events/SafeAction.h"

// The entry panel of a search, where officers are dispatched.
namespace QuarinGame::GameEvents::UIEvents::UI_Enter_Event {

inline constinit SafeAction<int32_t /*index in the panel's list*/> EVT_SELECT_POLICE;
inline constinit SafeAction<> OnClearDispatchPoclie;
inline constinit SafeAction<int32_t> OnLimitPoliceNum;  // how many may be selected; 0 for no limit

}  // namespace QuarinGame::GameEvents::UIEvents::UI_Enter_Event

// The carousel from which officers are chosen.
namespace QuarinGame::GameEvents::UIEvents::UI_Select_Police_Event {

inline constinit SafeAction<int32_t /*index of the card; -1 only stops the carousel*/> OnIndexChosen;

}  // namespace QuarinGame::GameEvents::UIEvents::UI_Select_Police_Event
