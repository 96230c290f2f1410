#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/kernel/Singleton.h"

namespace QuarinGame {

// Parameter that opens the start panel for an incident.
struct EventGameEntryData {
    int64_t M_event_id = 0;
};

// Parameter that opens the start panel for a comic puzzle.
struct CartoonGameEntryData {
    int64_t M_cartoon_id = 0;
};

// State of the current incident. An incident has phases, and the player sends one officer to each.
class EventGameManager final : public EngineCore::Singleton<EventGameManager> {
public:
    void Init(std::vector<int64_t> officers);  // Call when the server has accepted the start.
    // Ids of the officers who weren't sent yet.
    const std::vector<int64_t>& GetRetainOfficers() const { return m_keep_officer_id_list; }
    int64_t GetOfficerIdByIndex(int32_t index) const;  // 0 for an invalid index
    int64_t FetchCurPhaseID() const { return m_phases.empty() ? 0 : m_phases.front(); }  // 0 at the end
    int64_t PhaseFinished();  // Removes the phase and its officer. Returns the id of the phase.

    int64_t Event_id = 0;
    int64_t Will_del_officer_id = 0;   // the officer of the current phase
    int32_t Score = 0, LastScore = 0;  // the sum of all phases, and the sum that was shown last

private:
    void RemoveDispatchedPolice();

    std::vector<int64_t> m_keep_officer_id_list, m_phases;
};

namespace EventGameUIAssist {

void BeginEventGame(int64_t eventId);  // Opens the start panel.
bool GoToNextPhase();                  // Returns false after the last phase.
void OnBtnGamePauseClick();

// Replaces "<policename>", or in texts without it "<player>".
std::string ExchangeKeyWords(std::string text, const std::string& officerName);
struct Feedback {
    std::string feedback, dialogue;
};
Feedback GetFeedBackAndDialogue(int64_t officerId, int64_t phaseId, bool isPerfect);

}  // namespace EventGameUIAssist
}  // namespace QuarinGame
