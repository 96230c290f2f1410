#pragma once
#include <cstdint>

#include "events/SafeAction.h"

namespace QuarinGame {

class TitleComponent;

namespace GameEvents::UIEvents::UI_Achievement_Event {

inline constinit SafeAction<int64_t /*achievement*/, int32_t /*bit of the stage*/> OnReceiveData;
inline constinit SafeAction<> OnReflashAchievement;

}  // namespace GameEvents::UIEvents::UI_Achievement_Event

// The profile window's panels.
namespace GameEvents::UIEvents::UI_PlayerTitle_Event {

inline constinit SafeAction<Platform::Weak<TitleComponent>, int64_t /*title*/> OnChoose;
inline constinit SafeAction<> OnClose;
inline constinit SafeAction<> OnOpen;

}  // namespace GameEvents::UIEvents::UI_PlayerTitle_Event
}  // namespace QuarinGame
