#include "client/services/AskToRetryReward.h"

#include "client/services/PopUpManager.h"
#include "platform/Log.h"
#include "protocol/StatusCodes.h"

namespace QuarinGame {

bool AskToRetryReward(int32_t code, const SafeAction<>& retry, const SafeAction<>& giveUp) {
    if (code != MsgStatusCodeUtil::CANNOT_WRITE) return false;
    DebugUtil::LogError("the server can't save the reward");
    PopUpManager::OpenPopUp({.isOneBtn = false,
                             .content = "reward.no_room",
                             .OneButtonText = "pause.leave",
                             .twoStr = "reward.ask_again",
                             .oneAction = giveUp,
                             .twoAction = retry});
    return true;
}

}  // namespace QuarinGame
