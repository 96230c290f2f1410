#pragma once
#include <cstdint>

#include "events/SafeAction.h"

// Dialogue scenes.
namespace QuarinGame::GameEvents::UIEvents::UI_Talk_Event {

inline constinit SafeAction<int64_t /*dialogue*/> OnTalkFinish;
// The player has chosen the next line. 0 ends the dialogue, -1 continues in order.
inline constinit SafeAction<int64_t /*line*/> OnTalkChoose;
inline constinit SafeAction<> OnTalkRewardFinish;
inline constinit SafeAction<> OnTalkNextPart;

}  // namespace QuarinGame::GameEvents::UIEvents::UI_Talk_Event
