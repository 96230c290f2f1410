#pragma once
#include "events/SafeAction.h"

// The pause window over a running game.
namespace QuarinGame::GameEvents::UIEvents::UI_Pause_Event {

inline constinit SafeAction<> OnQuit;             // The player has tapped the quit button.
inline constinit SafeAction<> OnClosePauseFrame;  // request to continue the game
inline constinit SafeAction<bool /*controls visible*/> OnHidePauseFrame;

}  // namespace QuarinGame::GameEvents::UIEvents::UI_Pause_Event

namespace QuarinGame::GameEvents::UIEvents::UI_Jigsaw_Event {

inline constinit SafeAction<bool /*paused*/> OnPause;

}  // namespace QuarinGame::GameEvents::UIEvents::UI_Jigsaw_Event
