#pragma once
#include <cstdint>

#include "events/SafeAction.h"

namespace QuarinGame {

class TaskBase;
class ChapterInfo;

namespace GameEvents::TaskEvents {

inline constinit SafeAction<int64_t /*task*/> OnAcceptNewTask;
// The server has given the task's reward.
inline constinit SafeAction<int32_t /*reply code*/, Platform::Weak<TaskBase>> OnCompletedTask;
// The main screen must refresh its list of tasks. It ignores the event if the number is 0; other numbers make
// no difference.
inline constinit SafeAction<int32_t /*tasks*/> OnSyncedTaskList;
// The player has claimed the task's reward, or has tried to. Can be raised several times for one reward.
inline constinit SafeAction<Platform::Weak<TaskBase>> OnReceiveTask;

}  // namespace GameEvents::TaskEvents

namespace GameEvents::ChapterEvents {

inline constinit SafeAction<Platform::Weak<ChapterInfo>> OnChapterInfoUpdated;
inline constinit SafeAction<Platform::Weak<ChapterInfo>> OnUnlockChapter;
inline constinit SafeAction<Platform::Weak<ChapterInfo>> OnDoneChapter;

}  // namespace GameEvents::ChapterEvents
}  // namespace QuarinGame
