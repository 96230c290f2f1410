#pragma once
#include <cstdint>
#include <string>

#include "events/SafeAction.h"

// The main screen and its top banner.
namespace QuarinGame::GameEvents::UIEvents::UI_GameEntry_Event {

// Parameters: old and new value. Raised before PlayerInfo has the new value.
inline constinit SafeAction<int32_t, int32_t> OnReflashVit;
inline constinit SafeAction<int32_t, int32_t> OnReflashCoin;
inline constinit SafeAction<int32_t, int32_t> OnReflashCash;
inline constinit SafeAction<> OnReflashLevel;
inline constinit SafeAction<float /*seconds until the next point of energy; 0 if it is full*/> OnCountDownVit;
inline constinit SafeAction<const std::string& /*window*/> OnOpenPanel;      // request to open that tab
inline constinit SafeAction<const std::string& /*window*/> OnGameEntryOpen;  // that tab was opened
inline constinit SafeAction<bool /*visible*/> OnControlActivity;
inline constinit SafeAction<> OnCloseNoticRedDot;
inline constinit SafeFunc<std::string /*window*/> GetCurrentGameEntryUI;

}  // namespace QuarinGame::GameEvents::UIEvents::UI_GameEntry_Event

// The banner's button on the upper right.
namespace QuarinGame::GameEvents::UIEvents::UI_RIGHT_UP_BTN_Event {

inline constinit SafeAction<bool /*show the quit button, not the mail button*/> OnToQuit;

}  // namespace QuarinGame::GameEvents::UIEvents::UI_RIGHT_UP_BTN_Event
