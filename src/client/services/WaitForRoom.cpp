#include "client/services/WaitForRoom.h"

#include "client/services/PopUpManager.h"
#include "platform/Log.h"

namespace QuarinGame {

bool WaitForRoom(int32_t code, const SafeAction<>& askAgain, const SafeAction<>& giveUp) {
    constexpr int32_t cannotWrite = 98;
    if (code != cannotWrite) return false;
    Platform::Log::Error("the server can't write down what was won");
    PopUpManager::OpenPopUp({.isOneBtn = false,
                             .content = "reward.no_room",
                             .OneButtonText = "pause.leave",
                             .twoStr = "reward.ask_again",
                             .oneAction = giveUp,
                             .twoAction = askAgain});
    return true;
}

}  // namespace QuarinGame
