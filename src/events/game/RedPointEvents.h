#pragma once
#include "events/SafeAction.h"

// The badges that call the player to something new.
namespace QuarinGame::GameEvents::RedPointEvents {

inline constinit SafeAction<> Sys_OnRefreshByPlayerPrefs;  // show all of them again

// Seen by the player.
inline constinit SafeAction<> Sys_OnNewEmailReadedEvent;
inline constinit SafeAction<> Sys_OnNewFriendReadedEvent;
inline constinit SafeAction<> Sys_OnNewApplyReadedEvent;
inline constinit SafeAction<> Sys_OnNewGiftReadedEvent;
inline constinit SafeAction<> Sys_OnNewActivityReadedEvent;
inline constinit SafeAction<> Sys_OnNewAchievementReadedEvent;
inline constinit SafeAction<> Sys_OnNewNoticeReadedEvent;

// To be shown.
inline constinit SafeAction<> User_OnNewEmailEvent;
inline constinit SafeAction<bool> User_OnNewFriendEvent;
inline constinit SafeAction<> User_OnNewActivityEvent;
inline constinit SafeAction<> User_OnNewAchievementEvent;
inline constinit SafeAction<> User_OnNewNoticeEvent;
inline constinit SafeAction<bool> User_OnNewPoliceEvent;

}  // namespace QuarinGame::GameEvents::RedPointEvents
