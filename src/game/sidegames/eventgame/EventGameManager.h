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

// State of the current incident. An incident has phases, and the player sends one officer to each.
class EventGameManager final : public EngineCore::Singleton<EventGameManager> {
public:
    // Starts the incident that BeginEventGame() has put into Event_id. Call when the server has accepted the
    // start. officers: ids of all officers that the player has.
    void Init(std::vector<int64_t> officers);
    // Ids of the officers whom the player can still send.
    const std::vector<int64_t>& GetRetainOfficers() const { return m_keep_officer_id_list; }
    int64_t GetOfficerIdByIndex(int32_t index) const;  // from GetRetainOfficers(); 0 for an invalid index
    int64_t FetchCurPhaseID() const { return m_phases.empty() ? 0 : m_phases.front(); }  // 0 at the end
    // Removes the current phase and the officer who was sent to it. Returns the id of the phase.
    int64_t PhaseFinished();

    int64_t Event_id = 0;             // id of the current incident
    int64_t Will_del_officer_id = 0;  // the officer who was sent last; PhaseFinished() removes them
    int32_t Score = 0;                // sum of all phases so far
    int32_t LastScore = 0;            // the sum that the player has seen; the score window counts up from it

private:
    void RemoveDispatchedPolice();

    std::vector<int64_t> m_keep_officer_id_list;  // officers who can still be sent
    std::vector<int64_t> m_phases;                // ids of the remaining phases; the first is the current one
};

namespace EventGameUIAssist {

void BeginEventGame(int64_t eventId);  // opens the start panel
bool GoToNextPhase();                  // opens the window for FetchCurPhaseID(); false if no phase is left
void OnBtnGamePauseClick();            // opens the pause window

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
