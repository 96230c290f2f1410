#include "config/local/LocalDataManager.h"

#include <algorithm>

#include "config/local/CurrentPlayer.h"
#include "config/local/PlayerPrefTool.h"
#include "events/game/GameEntryEvents.h"
#include "platform/system/Format.h"
#include "platform/system/Preferences.h"

using namespace Platform;

namespace QuarinGame {

// When the player reads the notices, two values are stored under these names: the updateTime of the newest
// notice, and the player's level.
constexpr const char *Notic = "_notic", *LastNoticLevel = "_NoticLevel";

std::string LocalDataManager::GetPlayerPrefs(const std::string& type) {
    return Preferences::Text(PlayerPrefTool::PlayerKey(type)).value_or("");
}
void LocalDataManager::SetPlayerPrefs(const std::string& type, const std::string& value) {
    Preferences::Set(PlayerPrefTool::PlayerKey(type), value);
}

bool LocalDataManager::HasNewNotic(const std::vector<Notice>& notices) {
    if (CurrentPlayer::PlayerId() == 0) return false;  // not logged in
    int32_t level = CurrentPlayer::PlayerLevel();
    int64_t levelAtLastReading = ParseIntegerOrZero(GetPlayerPrefs(LastNoticLevel));
    // Whether a notice needs a level that the player has reached since they last read the notices.
    bool isOneUnlocked = false;
    for (auto& notice : notices) {
        if (level < notice.levelLimit) continue;
        m_curNoticTime = std::max(m_curNoticTime, notice.updateTime);
        isOneUnlocked |= levelAtLastReading < notice.levelLimit;
    }
    return m_HasNotic = isOneUnlocked || HasNewNotic(m_curNoticTime);
}

bool LocalDataManager::HasNewNotic(int64_t updateTime) const {
    return updateTime > ParseIntegerOrZero(GetPlayerPrefs(Notic));
}

// Stores that the player has seen all notices.
void LocalDataManager::ReflashNotic() {
    m_HasNotic = false;
    if (m_curNoticTime <= 0) return;  // There was no notice that the player may read.
    GameEvents::UIEvents::UI_GameEntry_Event::OnCloseNoticRedDot();
    SetPlayerPrefs(Notic, std::to_string(m_curNoticTime));
    SetPlayerPrefs(LastNoticLevel, std::to_string(CurrentPlayer::PlayerLevel()));
}

}  // namespace QuarinGame
