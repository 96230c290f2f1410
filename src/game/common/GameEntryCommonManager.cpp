#include "game/common/GameEntryCommonManager.h"

#include <utility>

#include "client/GameHooks.h"
#include "platform/Log.h"

namespace QuarinGame {

void GameEntryCommonManager::RunOnce(bool& isNeeded, const SafeAction<>& slide) {
    if (!std::exchange(isNeeded, false)) return;
    slide();
    DebugUtil::Log("MainUI over");
}
void GameEntryCommonManager::Complete(bool& isComplete) {
    isComplete = true;
    GameHooks::Guide::OnReflashGuidStatus();
}

}  // namespace QuarinGame
