#include "client/player/LevelUps.h"

#include <algorithm>

#include "client/GameHooks.h"
#include "client/player/PlayerInfoManager.h"
#include "client/session/GlobalInfo.h"
#include "client/session/HttpPingModule.h"
#include "config/tables/ServiceTables.h"
#include "engine/kernel/TimeModule.h"
#include "events/UIEvent.h"
#include "events/game/PlayerEvents.h"
#include "net/Replies.h"
#include "platform/Log.h"
#include "protocol/MessageCatalogue.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using namespace Platform;
using namespace EngineCore;

// For each new level, the server sends a notice (SCPlayerUpLevel) with its next response to a ping.
LevelUps::LevelUps() {
    Replies::Listen<&LevelUps::OnLevelUp>(this);
    GameEvents::PlayerEvents::OnExpChanged += Bind<&LevelUps::ShowLevelUp>(this);
}

void LevelUps::StartSession(int32_t level) {
    m_lastNoticeLevel = level;
    m_lastReplacedNoticeLevel = 0;
}
void LevelUps::EndSession() {
    m_level_ups.clear();
    TimeModule::Instance().RemoveTimeaction(Bind<&LevelUps::OnNoticeTimeout>(this));
    StopWatchLevelUp();
}

void LevelUps::OnLevelUp(const std::shared_ptr<const SCPlayerUpLevel>& notice) {
    DebugUtil::Log("奖励页面下发");  // "rewards page sent"
    // Ignore a notice that came late: CreateMissingNotices() has already replaced it.
    if (notice->newlevel() <= m_lastReplacedNoticeLevel) return;
    CreateMissingNotices(notice->oldlevel());  // Those for earlier levels may have got lost.
    m_lastNoticeLevel = std::max(m_lastNoticeLevel, notice->newlevel());
    m_level_ups.push_back(notice);
    PlayerInfoManager::Instance().RefreshSoon();
}

// Called when the server has sent the player's data. The notice of a new level can arrive later, or get lost.
void LevelUps::EnsureLevelUpNotice(int32_t playerLevel) {
    constexpr float timeout = 5;  // in seconds; the client sends a ping every 4 s
    if (m_lastNoticeLevel == 0) m_lastNoticeLevel = playerLevel;  // unknown when the session started
    if (playerLevel > m_lastNoticeLevel)
        TimeModule::Instance().SetTimeout(Bind<&LevelUps::OnNoticeTimeout>(this), timeout);
}
void LevelUps::OnNoticeTimeout() {
    auto player = GlobalInfo::MY_PLAYER_INFO();
    if (!player) return;
    CreateMissingNotices(player->Level());
    if (!m_level_ups.empty()) StartWatchLevelUp();
}

// Replaces lost notices. Passes them to all message handlers, like notices from the server, because other
// features handle them, too: a new level can unlock a building.
void LevelUps::CreateMissingNotices(int32_t highestLevel) {
    for (int32_t oldLevel = m_lastNoticeLevel; oldLevel > 0 && oldLevel < highestLevel; ++oldLevel) {
        auto notice = std::make_shared<SCPlayerUpLevel>();
        notice->set_oldlevel(oldLevel);
        notice->set_newlevel(oldLevel + 1);
        if (auto* levelRow = Confetl::OfLevel(oldLevel)) {
            notice->set_unlockbuildid(levelRow->building);
            for (auto [prop, count] : levelRow->Rewards()) {
                auto* reward = notice->add_rewards();
                reward->set_propid(prop);
                reward->set_num(count);
            }
        }
        MessageHandler::Call(MessageDefine::SCPlayerUpLevel, notice);
        // Set this only now, because OnLevelUp() ignores notices up to this level.
        m_lastReplacedNoticeLevel = oldLevel + 1;
    }
}

// Called when the player has gained experience. Returns false if the level-up window doesn't open; the caller
// then continues the game itself, because the window won't call the continuation.
bool LevelUps::ShowLevelUp(const SafeAction<>& continuation, int32_t gainedExp) {
    if (gainedExp > 0) PlayerInfoManager::Instance().RefreshSoon();
    // Check for notices first: the player's data may already contain the new level.
    if (DoShowLevelUp(continuation)) return true;
    auto player = GlobalInfo::MY_PLAYER_INFO();
    bool canLevelUp = player && Confetl::OfLevel(player->Level());  // The highest level has no table row.
    // UpgradeExp() is what is still missing for the next level.
    if (canLevelUp && gainedExp >= player->UpgradeExp()) RequestLevelUpNotice();
    return false;
}
void LevelUps::RequestLevelUpNotice() {
    if (auto ping = HttpPingModule::Instance(); ping && ping->Enable()) ping->SendPing();
    StartWatchLevelUp();
}

// Waits until the main screen is free, and then up to 3 s for a notice. Opens the window if there is one.
void LevelUps::StartWatchLevelUp() {
    StopWatchLevelUp();
    constexpr float interval = 0.5f, timeLimit = 3;  // in seconds
    TimeModule::Instance().SetTimeInterval(Bind<&LevelUps::Watching>(this), interval);
    TimeModule::Instance().SetTimeout(Bind<&LevelUps::StopWatchLevelUp>(this), timeLimit);
}
void LevelUps::StopWatchLevelUp() {
    TimeModule::Instance().RemoveTimeaction(Bind<&LevelUps::Watching>(this));
    TimeModule::Instance().RemoveTimeaction(Bind<&LevelUps::StopWatchLevelUp>(this));
}

// Waits while a request is pending: its reply could open a search or jigsaw.
void LevelUps::Watching() {
    bool isRequestPending = FrameMgr::Instance().IsOpenOrLoading(UIDefine::UI_SYNC_LOADING);
    bool canOpen = !isRequestPending && GameHooks::MainScreen::IsMainScreenFree();
    if (!canOpen) return StartWatchLevelUp();  // restarts the time limit
    DoShowLevelUp({});
}

bool LevelUps::DoShowLevelUp(const SafeAction<>& continuation) {
    if (m_level_ups.empty() || FrameMgr::Instance().IsOpenOrLoading(UIDefine::UI_LEVEL_UP)) return false;
    auto data = std::make_shared<LevelUpData>();
    data->msg = m_level_ups.front();
    data->m_click_act = continuation;
    data->m_onClosed = Bind(this, [this, notice = data->msg] { std::erase(m_level_ups, notice); });
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam(
        {.UIName = UIDefine::UI_LEVEL_UP, .Param = data});
    return true;
}

}  // namespace QuarinGame
