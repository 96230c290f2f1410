#include "game/sidegames/eventgame/EventGameManager.h"

#include <algorithm>

#include "client/player/PlayerInfo.h"
#include "client/services/LocalizeModule.h"
#include "client/session/GlobalInfo.h"
#include "config/tables/CityTables.h"
#include "config/tables/OfficerTables.h"
#include "engine/kernel/AudioModule.h"
#include "events/AudioEvents.h"
#include "events/UIEvent.h"
#include "game/common/TimedGames.h"
#include "platform/Log.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;

// Called when the server has accepted the start of an incident ("event" in names). BeginEventGame() has set
// Event_id before.
void EventGameManager::Init(std::vector<int64_t> officers) {
    m_keep_officer_id_list = std::move(officers);  // officers who can still be sent
    auto* event = ConfEvent::Get(Event_id);
    m_phases = event ? event->phases : std::vector<int64_t>();
    Score = LastScore = 0;  // LastScore: the part of Score that the score window has already shown
}
int64_t EventGameManager::GetOfficerIdByIndex(int32_t index) const {
    bool isValid = index >= 0 && index < static_cast<int32_t>(m_keep_officer_id_list.size());
    return isValid ? m_keep_officer_id_list[index] : 0;
}
// Will_del_officer_id is the officer who was sent to the current phase.
void EventGameManager::RemoveDispatchedPolice() {
    auto sent = std::find(m_keep_officer_id_list.begin(), m_keep_officer_id_list.end(), Will_del_officer_id);
    if (sent != m_keep_officer_id_list.end()) m_keep_officer_id_list.erase(sent);
}
// Ends the current phase and returns its id.
int64_t EventGameManager::PhaseFinished() {
    RemoveDispatchedPolice();
    auto phase = FetchCurPhaseID();
    if (phase) m_phases.erase(m_phases.begin());
    return phase;
}

namespace EventGameUIAssist {

// Opens the start panel.
void BeginEventGame(int64_t eventId) {
    auto* event = ConfEvent::Get(eventId);
    if (!event) return DebugUtil::LogError("no such incident: ", eventId);
    for (auto phase : event->phases)
        if (!ConfEventPhase::Get(phase))
            return DebugUtil::LogError("incident ", eventId, ": no such phase: ", phase);
    auto& game = EventGameManager::Instance();
    game.Event_id = eventId;
    game.Score = game.LastScore = 0;
    UIEvent::ShowUIEventWithParam(
        {.UIName = UIDefine::UI_EVENT_INGAME_ENTRY, .Param = std::make_shared<EventGameEntryData>(eventId)});
}
// Opens the window for the current phase: PhaseFinished() has removed earlier ones. False if none is left.
bool GoToNextPhase() {
    auto& game = EventGameManager::Instance();
    auto phase = game.FetchCurPhaseID();
    if (!phase) return false;
    UIEvent::ShowUIEventWithParam({.UIName = UIDefine::UI_EVENT_INGAME_PLAY,
                                   .Param = std::vector<int64_t>{game.Event_id, phase, game.Score}});
    return true;
}
// Opens the pause window.
void OnBtnGamePauseClick() {
    auto data = std::make_shared<PauseData>(ENUM_SEARCH_MODE::E_EVENTGAME);
    UIEvent::ShowUIEventWithParam({.UIName = UIDefine::UI_GAME_MAIN_SETTING, .Param = data});
}

// Replaces "<policename>" by the officer's name or, in texts without it, "<player>" by the player's name.
std::string ExchangeKeyWords(std::string text, const std::string& officerName) {
    const std::string officerTag = "<policename>", playerTag = "<player>";
    bool namesOfficer = text.find(officerTag) != text.npos;
    auto& placeholder = namesOfficer ? officerTag : playerTag;
    auto player = GlobalInfo::MY_PLAYER_INFO();
    auto name = namesOfficer ? officerName : player ? player->PlayerNickName() : "";
    for (size_t at = 0; (at = text.find(placeholder, at)) != text.npos; at += name.size())
        text.replace(at, placeholder.size(), name);
    return text;
}
// isPerfect: whether the officer has earned the full score of the phase.
Feedback GetFeedBackAndDialogue(int64_t officerId, int64_t phaseId, bool isPerfect) {
    auto* phase = ConfEventPhase::Get(phaseId);
    auto* officer = ConfOfficer::Get(officerId);
    if (!phase || !officer) return {};
    auto name = LocalizeModule::GetString(officer->name);
    auto fillIn = [&](auto& key) { return ExchangeKeyWords(LocalizeModule::GetString(key), name); };
    return {fillIn(isPerfect ? phase->successFeedback : phase->normaFeedback),
            fillIn(isPerfect ? phase->successDialogue : phase->normalDialogue)};
}

}  // namespace EventGameUIAssist
}  // namespace QuarinGame
