#include "config/local/LocalDataManager.h"

#include <algorithm>

#include "config/local/SessionQuestions.h"
#include "events/game/GameEntryEvents.h"
#include "platform/Log.h"
#include "platform/system/Format.h"
#include "platform/system/Preferences.h"

using namespace Platform;

namespace QuarinGame {

static std::string TimeKey() { return Join(SessionQuestions::PlayerId(), "_notic"); }
static std::string LevelKey() { return Join(SessionQuestions::PlayerId(), "_NoticLevel"); }
static int64_t Stored(const std::string& key) {
    return ParseIntegerOrZero(Preferences::Text(key).value_or(""));
}

LocalDataManager& LocalDataManager::Instance() {
    static LocalDataManager instance;
    return instance;
}

bool LocalDataManager::HasNewNotic(const std::vector<Notice>& notices) {
    if (SessionQuestions::PlayerId() == 0) return false;
    int32_t level = SessionQuestions::PlayerLevel();
    int64_t lastLevel = Stored(LevelKey());
    bool isReachedSince = false;
    for (auto& notice : notices) {
        if (level < notice.levelLimit) continue;
        m_curNoticTime = std::max(m_curNoticTime, notice.updateTime);
        isReachedSince |= lastLevel < notice.levelLimit;
    }
    return m_hasNotic = isReachedSince || HasNewNotic(m_curNoticTime);
}

bool LocalDataManager::HasNewNotic(int64_t updateTime) const { return updateTime > Stored(TimeKey()); }

void LocalDataManager::ReflashNotic() {
    m_hasNotic = false;
    if (m_curNoticTime <= 0) return;
    GameEvents::UIEvents::UI_GameEntry_Event::OnCloseNoticRedDot();
    Preferences::Set(TimeKey(), Join(m_curNoticTime));
    Preferences::Set(LevelKey(), Join(SessionQuestions::PlayerLevel()));
}

}  // namespace QuarinGame
