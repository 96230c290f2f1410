#include "client/services/WaitForRoom.h"

#include <utility>

#include "client/services/PopUpManager.h"
#include "platform/Log.h"

namespace QuarinGame {

bool WaitForRoom::Needs(int32_t code) {
    constexpr int32_t cannotWrite = 98;
    if (code != cannotWrite) return false;
    if (!std::exchange(m_isTold, true)) {
        Platform::Log::Error("the server can't write down what was won");
        PopUpManager::OpenNormalOnePop("reward.no_room");
    }
    return true;
}

}  // namespace QuarinGame
