#include "game/common/GameEntryCommonManager.h"

#include <utility>

#include "client/GameHooks.h"
#include "platform/Log.h"

namespace QuarinGame {

void GameEntryCommonManager::RunOnce(bool& isNeeded, const SafeAction<>& startAnimation) {
    if (!std::exchange(isNeeded, false)) return;
    startAnimation();
    DebugUtil::Log("MainUI over");
}
void GameEntryCommonManager::Complete(bool& isComplete) {
    isComplete = true;
    GameHooks::Guide::OnReflashGuidStatus();
}

}  // namespace QuarinGame
