#pragma once
#include <cstdint>

#include "events/SafeAction.h"

// Dialogue scenes.
namespace QuarinGame::GameEvents::UIEvents::UI_Talk_Event {

inline constinit SafeAction<int64_t /*dialogue*/> OnTalkFinish;
inline constinit SafeAction<int64_t> OnTalkChoose;  // 0 ends, below 0 the next part, else the line to jump to
inline constinit SafeAction<> OnTalkRewardFinish;
inline constinit SafeAction<> OnTalkNextPart;

}  // namespace QuarinGame::GameEvents::UIEvents::UI_Talk_Event
