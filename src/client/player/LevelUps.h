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
    SafeAction<> m_click_act;
    SafeAction<> m_told;  // he has put it away
};

// The levels that the player gains, until he is told of them. The server's notice of one comes with a ping: a
// little after the experience that it is about, or never.
class LevelUps final : public Platform::Object {
public:
    LevelUps();

    void Begin(int32_t level);  // of a session; 0: whatever the first record says
    void Forget();              // with the session that ends

    // Shows those that were not told yet, one after the other. The action runs after the last. False, and
    // nothing happens, without one, or while another is celebrated.
    bool DoShowLevelUp(const SafeAction<>& closed);
    void StartWatchLevelUp();  // shows one that comes soon
    void AskForNotice();       // and watches for it

    // A notice can get lost with the ping that brought it: the record tells of the level all the same.
    void ExpectNoticeOf(int32_t level);

private:
    void OnLevelUp(const std::shared_ptr<const SCPlayerUpLevel>& notice);
    bool ShowLevelUp(const SafeAction<>& closed, int32_t gainedExp);
    void StopWatchLevelUp();
    void Watching();
    void TellFromRecord();
    void TellUpTo(int32_t level);

    std::deque<std::shared_ptr<const SCPlayerUpLevel>> m_level_ups;
    int32_t m_noticedLevel = 0;   // the last one that was told of
    int32_t m_presumedLevel = 0;  // up to here we did it ourselves
};

}  // namespace QuarinGame
