#include "client/player/VitManager.h"

#include "client/player/PlayerInfo.h"
#include "client/session/GlobalInfo.h"
#include "config/local/GameConst.h"
#include "events/game/GameEntryEvents.h"
#include "platform/Clock.h"

namespace QuarinGame {

using GameEvents::UIEvents::UI_GameEntry_Event::OnCountDownVit;

// "Vit" is the player's energy.
void VitManager::SetLastAddVitTime(int64_t millisRecoverOneVit, int64_t lastAddVitTime) {
    CommonData::SetEnergyRecoveryPeriod(millisRecoverOneVit);
    int64_t period = CommonData::MillisRecoverOneVit;  // in seconds, despite its name
    m_TotalSecond = static_cast<float>(period - lastAddVitTime % period);
}

void VitManager::Tick() {
    bool isSynchronised = m_TotalSecond > 0;
    auto player = isSynchronised ? GlobalInfo::MY_PLAYER_INFO() : Platform::Weak<PlayerInfo>();
    constexpr float noCountdown = 0;
    if (!player || player->Vit() >= CommonData::MAXVIT) return OnCountDownVit(noCountdown);
    m_TotalSecond -= Platform::Clock::Delta();
    if (m_TotalSecond <= 0) {
        m_TotalSecond = static_cast<float>(CommonData::MillisRecoverOneVit);
        player->ChangeVit(1);
    }
    OnCountDownVit(m_TotalSecond);
}

}  // namespace QuarinGame
