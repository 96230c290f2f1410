#pragma once
#include <cstdint>
#include <string>

#include "events/SafeAction.h"

// The main screen and its top banner.
namespace QuarinGame::GameEvents::UIEvents::UI_GameEntry_Event {

// Old and new value, told before the player's record holds the new one.
inline constinit SafeAction<int32_t, int32_t> OnReflashVit;
inline constinit SafeAction<int32_t, int32_t> OnReflashCoin;
inline constinit SafeAction<int32_t, int32_t> OnReflashCash;
inline constinit SafeAction<> OnReflashLevel;
inline constinit SafeAction<float /*seconds to the next point of energy; 0: full*/> OnCountDownVit;
inline constinit SafeAction<const std::string& /*window*/> OnOpenPanel;      // go to that tab
inline constinit SafeAction<const std::string& /*window*/> OnGameEntryOpen;  // that tab was chosen
inline constinit SafeAction<bool /*visible*/> OnControlActivity;
inline constinit SafeAction<> OnCloseNoticRedDot;
inline constinit SafeFunc<std::string /*window*/> GetCurrentGameEntryUI;

}  // namespace QuarinGame::GameEvents::UIEvents::UI_GameEntry_Event

// The banner's button on the upper right.
namespace QuarinGame::GameEvents::UIEvents::UI_RIGHT_UP_BTN_Event {

inline constinit SafeAction<bool /*back in place of mail*/> OnToQuit;

}  // namespace QuarinGame::GameEvents::UIEvents::UI_RIGHT_UP_BTN_Event
