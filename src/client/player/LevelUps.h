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
    // Continues the game. Called after the last queued level-up, unless that has unlocked a building: then
    // the window shows the building in the city instead.
    SafeAction<> m_click_act;
    SafeAction<> m_onClosed;  // called when the player has closed the window
};

// Queue of level-ups that the player hasn't seen yet. For each new level, the server sends a notice
// (SCPlayerUpLevel) with its next response to a ping. So the notice can arrive after the player record with
// the new level. It can also get lost: then this class creates it from the tables.
class LevelUps final : public Platform::Object {
public:
    LevelUps();

    void StartSession(int32_t level);  // 0: use the level of the first player record
    void EndSession();

    // Opens the level-up window for the first queued level. Returns false if there is none, or if the window
    // is already open. The continuation runs when the player has closed the window of the last queued level.
    bool DoShowLevelUp(const SafeAction<>& continuation);
    // Opens the window if a notice arrives within 3 s after the player has returned to the main screen.
    void StartWatchLevelUp();
    // Sends a ping, whose response may contain a notice, and calls StartWatchLevelUp().
    void RequestLevelUpNotice();

    // Call with the level in a player record. Creates the notice for it if none arrives within 5 s.
    void EnsureLevelUpNotice(int32_t level);

private:
    void OnLevelUp(const std::shared_ptr<const SCPlayerUpLevel>& notice);
    // Handles OnExpChanged, the event that the player has gained experience. Calls DoShowLevelUp() and
    // returns its result. If there is no notice yet, but enough experience for a new level, requests the
    // notice.
    bool ShowLevelUp(const SafeAction<>& continuation, int32_t gainedExp);
    void StopWatchLevelUp();
    void Watching();         // called every 0.5 s after StartWatchLevelUp()
    void OnNoticeTimeout();  // called 5 s after EnsureLevelUpNotice()
    void CreateMissingNotices(int32_t highestLevel);

    std::deque<std::shared_ptr<const SCPlayerUpLevel>> m_level_ups;  // the queue
    int32_t m_lastNoticeLevel = 0;         // the highest level with a notice, received or created
    int32_t m_lastCreatedNoticeLevel = 0;  // the highest level whose notice was created here
};

}  // namespace QuarinGame
