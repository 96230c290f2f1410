#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/kernel/Singleton.h"

namespace QuarinGame {

// For which incident the entry panel is opened.
struct EventGameEntryData {
    int64_t M_event_id = 0;
};

// For which comic puzzle it is opened in place of an incident.
struct CartoonGameEntryData {
    int64_t M_cartoon_id = 0;
};

// The incident under way: an officer for each of its phases, each judged by the server.
class EventGameManager final : public EngineCore::Singleton<EventGameManager> {
public:
    void Init(std::vector<int64_t> officers);  // the server has let them in
    // By id, the best first. Whoever was sent is gone.
    const std::vector<int64_t>& GetRetainOfficers() const { return m_keep_officer_id_list; }
    int64_t GetOfficerIdByIndex(int32_t index) const;  // of these; 0: nobody stands there
    int64_t FetchCurPhaseID() const { return m_phases.empty() ? 0 : m_phases.front(); }  // 0: all are played
    int64_t PhaseFinished();  // its id; the officer who was sent to it leaves too

    int64_t Event_id = 0;
    int64_t Will_del_officer_id = 0;   // was sent to the current phase
    int32_t Score = 0, LastScore = 0;  // of all phases: as the server says, and as it was shown last

private:
    void RemoveDispatchedPolice();

    std::vector<int64_t> m_keep_officer_id_list, m_phases;
};

// What the windows of an incident share.
namespace EventGameUIAssist {

void BeginEventGame(int64_t eventId);  // opens its entry panel
bool GoToNextPhase();                  // false: there is none
void OnBtnGamePauseClick();

// Texts may name the officer or the player, but only one of them.
std::string ExchangeKeyWords(std::string text, const std::string& officerName);
struct Feedback {
    std::string feedback, dialogue;
};
Feedback GetFeedBackAndDialogue(int64_t officerId, int64_t phaseId, bool isPerfect);

}  // namespace EventGameUIAssist
}  // namespace QuarinGame
