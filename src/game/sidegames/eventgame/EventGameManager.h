#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/kernel/Singleton.h"

namespace QuarinGame {

// Parameter of the start panel for an incident ("event" in names).
struct EventGameEntryData {
    int64_t M_event_id = 0;
};
// Parameter of the same panel for a comic puzzle ("cartoon" in names).
struct CartoonGameEntryData {
    int64_t M_cartoon_id = 0;
};

// State of the current incident. An incident has phases, and the player sends a different officer to each.
// BeginEventGame() opens the start panel, which calls Init() when the server has accepted the start. When the
// server has scored a phase, PhaseFinished() makes the next phase the current one.
class EventGameManager final : public EngineCore::Singleton<EventGameManager> {
public:
    void Init(std::vector<int64_t> officers);  // ids of all officers that the player has
    // Ids of the officers whom the player can still send.
    const std::vector<int64_t>& GetRetainOfficers() const { return m_keep_officer_id_list; }
    int64_t GetOfficerIdByIndex(int32_t index) const;  // from GetRetainOfficers(); 0 for an invalid index
    int64_t FetchCurPhaseID() const { return m_phases.empty() ? 0 : m_phases.front(); }  // 0 after the last
    // Removes the current phase, and the officer who was sent to it. Returns the id of the removed phase.
    int64_t PhaseFinished();

    int64_t Event_id = 0;             // id of the current incident; set by BeginEventGame()
    int64_t Will_del_officer_id = 0;  // id of the officer who was sent last; PhaseFinished() removes them
    int32_t Score = 0;                // sum of all phases so far
    int32_t LastScore = 0;            // what the score window showed last; it counts up from there

private:
    void RemoveDispatchedPolice();

    std::vector<int64_t> m_keep_officer_id_list;  // officers who can still be sent
    std::vector<int64_t> m_phases;                // ids of the remaining phases; the first is the current one
};

namespace EventGameUIAssist {

void BeginEventGame(int64_t eventId);  // opens the start panel
// Opens the window for the current phase. Call after Init() or PhaseFinished(). False if no phase is left.
bool GoToNextPhase();
void OnBtnGamePauseClick();  // opens the pause window

// Replaces "<policename>" by the officer's name or, in texts without it, "<player>" by the player's name.
std::string ExchangeKeyWords(std::string text, const std::string& officerName);
struct Feedback {
    std::string feedback;  // tells what happened
    std::string dialogue;  // what the officer says
};
// isPerfect: whether the officer has earned the full score of the phase.
Feedback GetFeedBackAndDialogue(int64_t officerId, int64_t phaseId, bool isPerfect);

}  // namespace EventGameUIAssist
}  // namespace QuarinGame
