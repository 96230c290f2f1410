#pragma once
#include <cstdint>
#include <deque>
#include <memory>

#include "events/SafeAction.h"
#include "platform/Object.h"

class SCPlayerUpLevel;

namespace QuarinGame {

// The level-up window's parameter.
struct LevelUpData {
    std::shared_ptr<const SCPlayerUpLevel> msg;
    // Continues what the player was doing. Only called after the last queued level-up, and not if one of them
    // has unlocked a building: then the window shows the building in the city instead.
    SafeAction<> m_click_act;
    SafeAction<> m_onClosed;  // called after each level-up, when the player has closed the window
};

// Queue of level-ups that the player hasn't seen yet. For each new level, the server sends a notice
// (SCPlayerUpLevel) with its next response to a ping. The client also learns the new level from the player's
// data. If the notice doesn't arrive soon after that, this class creates it from the tables.
class LevelUps final : public Platform::Object {
public:
    LevelUps();

    void StartSession(int32_t level);  // 0: unknown until the first EnsureLevelUpNotice()
    void EndSession();

    // Opens the level-up window for the first queued level, with the continuation as its m_click_act. Returns
    // false, and never calls the continuation, if no level is queued or the window is already open.
    bool DoShowLevelUp(const SafeAction<>& continuation);
    // Starts a watch: opens the window for each notice, but only while the main screen is free. Ends when the
    // main screen has been free for 3 s.
    void StartWatchLevelUp();
    // Sends a ping, whose response may contain a notice, and calls StartWatchLevelUp().
    void RequestLevelUpNotice();

    // Call with the level that the server has sent. Creates the notice of it if none arrives within 5 s.
    void EnsureLevelUpNotice(int32_t playerLevel);

private:
    void OnLevelUp(const std::shared_ptr<const SCPlayerUpLevel>& notice);
    // Handles OnExpChanged: the player has gained experience. Calls DoShowLevelUp() and returns its result.
    // If there is no notice yet, but enough experience for a new level, requests the notice.
    bool ShowLevelUp(const SafeAction<>& continuation, int32_t gainedExp);
    void StopWatchLevelUp();
    void Watching();         // called every 0.5 s after StartWatchLevelUp()
    void OnNoticeTimeout();  // called 5 s after EnsureLevelUpNotice()
    void CreateMissingNotices(int32_t upToLevel);

    std::deque<std::shared_ptr<const SCPlayerUpLevel>> m_level_ups;  // the queue
    int32_t m_lastNoticeLevel = 0;         // the highest level with a notice, received or created
    int32_t m_lastCreatedNoticeLevel = 0;  // up to this level, late notices from the server are ignored
};

}  // namespace QuarinGame
