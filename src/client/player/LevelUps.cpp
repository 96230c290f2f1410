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

// For each new level, the server sends a notice (SCPlayerUpLevel) with its next response to a ping. If it
// gets lost, the client creates it. The notices wait in m_level_ups until the level-up window has shown them.
// The window opens when the player has gained experience (ShowLevelUp), or else as soon as the main screen is
// free (StartWatchLevelUp).
LevelUps::LevelUps() {
    Replies::Listen<&LevelUps::OnLevelUp>(this);
    GameEvents::PlayerEvents::OnExpChanged += Bind<&LevelUps::ShowLevelUp>(this);
}

void LevelUps::StartSession(int32_t level) {
    m_lastNoticeLevel = level;
    m_lastCreatedNoticeLevel = 0;
}
void LevelUps::EndSession() {
    m_level_ups.clear();
    TimeModule::Instance().RemoveTimeaction(Bind<&LevelUps::OnNoticeTimeout>(this));
    StopWatchLevelUp();
}

void LevelUps::OnLevelUp(const std::shared_ptr<const SCPlayerUpLevel>& notice) {
    DebugUtil::Log("奖励页面下发");  // "rewards page sent"
    // Ignore a late notice if the client has already created one for this level.
    if (notice->newlevel() <= m_lastCreatedNoticeLevel) return;
    CreateMissingNotices(notice->oldlevel());  // Those for earlier levels may have got lost.
    m_lastNoticeLevel = std::max(m_lastNoticeLevel, notice->newlevel());
    m_level_ups.push_back(notice);
    PlayerInfoManager::Instance().RefreshSoon();
}

// Called when the server has sent the player's data. If the level is new, waits for its notice for a while,
// and then creates it.
void LevelUps::EnsureLevelUpNotice(int32_t playerLevel) {
    constexpr float timeout = 5;  // in seconds; longer than the 4 s between two pings
    if (m_lastNoticeLevel == 0) m_lastNoticeLevel = playerLevel;  // StartSession() didn't know it yet.
    if (playerLevel > m_lastNoticeLevel)
        TimeModule::Instance().SetTimeout(Bind<&LevelUps::OnNoticeTimeout>(this), timeout);
}
void LevelUps::OnNoticeTimeout() {
    auto player = GlobalInfo::MY_PLAYER_INFO();
    if (!player) return;
    CreateMissingNotices(player->Level());
    if (!m_level_ups.empty()) StartWatchLevelUp();
}

// Creates the notices that are missing up to this level. Passes them to all message handlers, as if the
// server had sent them: OnLevelUp() queues them, and the city map updates its buildings.
void LevelUps::CreateMissingNotices(int32_t upToLevel) {
    for (int32_t oldLevel = m_lastNoticeLevel; oldLevel > 0 && oldLevel < upToLevel; ++oldLevel) {
        auto notice = std::make_shared<SCPlayerUpLevel>();
        notice->set_oldlevel(oldLevel);
        notice->set_newlevel(oldLevel + 1);
        if (auto* levelRow = Confetl::OfLevel(oldLevel)) {  // describes the step from oldLevel to the next
            notice->set_unlockbuildid(levelRow->building);
            for (auto [prop, count] : levelRow->Rewards()) {
                auto* reward = notice->add_rewards();
                reward->set_propid(prop);
                reward->set_num(count);
            }
        }
        MessageHandler::Call(MessageDefine::SCPlayerUpLevel, notice);
        m_lastCreatedNoticeLevel = oldLevel + 1;  // From now on, OnLevelUp() ignores notices of this level.
    }
}

// Called when the player has gained experience. Returns whether the level-up window opens. If so, it calls
// the continuation when the player closes it; if not, the caller must continue by itself.
bool LevelUps::ShowLevelUp(const SafeAction<>& continuation, int32_t gainedExp) {
    if (gainedExp > 0) PlayerInfoManager::Instance().RefreshSoon();
    if (DoShowLevelUp(continuation)) return true;
    // No notice has arrived yet. Request it if the experience was enough for a new level.
    auto player = GlobalInfo::MY_PLAYER_INFO();
    bool canLevelUp = player && Confetl::OfLevel(player->Level());  // The highest level has no table row.
    // UpgradeExp() is the experience that was missing for the next level.
    if (canLevelUp && gainedExp >= player->UpgradeExp()) RequestLevelUpNotice();
    return false;
}
void LevelUps::RequestLevelUpNotice() {
    if (auto ping = HttpPingModule::Instance(); ping && ping->Enable()) ping->SendPing();
    StartWatchLevelUp();
}

// Starts a watch that opens the window for each notice, but only while the main screen is free. The watch
// ends when the main screen has been free for 3 s.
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

void LevelUps::Watching() {
    // The reply to a pending request could start a minigame.
    bool isRequestPending = FrameMgr::Instance().IsOpenOrLoading(UIDefine::UI_SYNC_LOADING);
    bool isScreenFree = !isRequestPending && GameHooks::MainScreen::IsMainScreenFree();
    if (!isScreenFree) return StartWatchLevelUp();  // restarts the time limit
    DoShowLevelUp({});
}

// Opens the window for the first notice. Returns false if there is none or the window is already open.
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
