#include "client/services/Purse.h"

#include "client/player/GuidNewManager.h"
#include "client/player/PlayerInfo.h"
#include "client/services/PopUpManager.h"
#include "client/session/GlobalInfo.h"
#include "events/game/GameEntryEvents.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame::Purse {

int32_t Stock(int64_t prop) {
    auto player = GlobalInfo::MY_PLAYER_INFO();
    auto* held = player ? player->GetBagInfosByID(prop) : nullptr;
    return held ? held->count : 0;
}

void GoToMarket() {
    if (!GuidNewManager::Instance().GetProgressByIndex(Lesson::AllTabs))
        return PopUpManager::OpenNormalOnePop("guid_shop_no");
    GameEvents::UIEvents::UI_GameEntry_Event::OnOpenPanel(UIDefine::UI_SHOP);
}

}  // namespace QuarinGame::Purse
