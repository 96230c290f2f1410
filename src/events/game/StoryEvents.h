#pragma once
#include <cstdint>

#include "events/SafeAction.h"

namespace QuarinGame {

class TaskBase;
class ChapterInfo;

namespace GameEvents::TaskEvents {

inline constinit SafeAction<int64_t /*task*/> OnAcceptNewTask;
inline constinit SafeAction<int32_t /*reply code*/, Platform::Weak<TaskBase>> OnCompletedTask;
inline constinit SafeAction<int32_t /*tasks*/> OnSyncedTaskList;
inline constinit SafeAction<Platform::Weak<TaskBase>> OnReceiveTask;

}  // namespace GameEvents::TaskEvents

namespace GameEvents::ChapterEvents {

inline constinit SafeAction<Platform::Weak<ChapterInfo>> OnChapterInfoUpdated;
inline constinit SafeAction<Platform::Weak<ChapterInfo>> OnUnlockChapter;
inline constinit SafeAction<Platform::Weak<ChapterInfo>> OnDoneChapter;

}  // namespace GameEvents::ChapterEvents
}  // namespace QuarinGame
