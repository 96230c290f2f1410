#include "client/services/Purse.h"

#include "client/player/PlayerInfo.h"
#include "client/session/GlobalInfo.h"

namespace QuarinGame::Purse {

int32_t Stock(int64_t prop) {
    auto player = GlobalInfo::MY_PLAYER_INFO();
    auto* held = player ? player->GetBagInfosByID(prop) : nullptr;
    return held ? held->count : 0;
}

}  // namespace QuarinGame::Purse
