#include "client/services/PlayerBag.h"

#include "client/player/PlayerInfo.h"
#include "client/session/GlobalInfo.h"

namespace QuarinGame::PlayerBag {

int32_t Count(int64_t prop) {
    auto player = GlobalInfo::MY_PLAYER_INFO();
    auto* entry = player ? player->GetBagInfosByID(prop) : nullptr;
    return entry ? entry->count : 0;
}

}  // namespace QuarinGame::PlayerBag
