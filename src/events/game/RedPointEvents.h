#pragma once
#include "events/SafeAction.h"

// The red badges that mark something new.
namespace QuarinGame::GameEvents::RedPointEvents {

inline constinit SafeAction<> Sys_OnRefreshByPlayerPrefs;  // shows all badges as saved

// The player has seen what is new: hide the badge.
inline constinit SafeAction<> Sys_OnNewEmailReadedEvent;
inline constinit SafeAction<> Sys_OnNewFriendReadedEvent;
inline constinit SafeAction<> Sys_OnNewApplyReadedEvent;
inline constinit SafeAction<> Sys_OnNewGiftReadedEvent;
inline constinit SafeAction<> Sys_OnNewActivityReadedEvent;
inline constinit SafeAction<> Sys_OnNewAchievementReadedEvent;
inline constinit SafeAction<> Sys_OnNewNoticeReadedEvent;

// Show the badge.
inline constinit SafeAction<> User_OnNewEmailEvent;
inline constinit SafeAction<bool> User_OnNewFriendEvent;
inline constinit SafeAction<> User_OnNewActivityEvent;
inline constinit SafeAction<> User_OnNewAchievementEvent;
inline constinit SafeAction<> User_OnNewNoticeEvent;
inline constinit SafeAction<bool> User_OnNewPoliceEvent;

}  // namespace QuarinGame::GameEvents::RedPointEvents
