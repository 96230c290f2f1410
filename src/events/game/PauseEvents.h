#pragma once
#include "events/SafeAction.h"

// The pause window over a running game.
namespace QuarinGame::GameEvents::UIEvents::UI_Pause_Event {

inline constinit SafeAction<> OnQuit;
inline constinit SafeAction<> OnClosePauseFrame;
inline constinit SafeAction<bool /*controls visible*/> OnHidePauseFrame;

}  // namespace QuarinGame::GameEvents::UIEvents::UI_Pause_Event

namespace QuarinGame::GameEvents::UIEvents::UI_Jigsaw_Event {

inline constinit SafeAction<bool /*paused*/> OnPause;

}  // namespace QuarinGame::GameEvents::UIEvents::UI_Jigsaw_Event
