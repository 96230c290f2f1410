#include "Incidents.h"

#include <algorithm>

#include "Achievements.h"
#include "Drops.h"
#include "Handlers.h"
#include "Officers.h"
#include "Tasks.h"
#include "Titles.h"
#include "config/tables/CityTables.h"
#include "config/tables/OfficerTables.h"

namespace Server {

namespace {

// An incident has one or more phases, and the player sends a different officer to each. The tables and the
// protocol call an incident an "event".

// The outcome of a whole incident. Messages contain it as an integer.
enum Outcome { Lost, Passed, Perfect };

Incident& CurrentIncident(Player& player, int64_t eventId) {
    auto& incident = *player.state.mutable_incident();
    Demand(incident.event() && incident.event() == eventId, NotAllowed);
    return incident;
}

void Enter(Player& player, const CSEventEnterRequest& request, SCEventEnterResponse&) {
    auto row = ConfEvent::Get(request.eventid());
    Demand(row && player.state.officers_size() >= static_cast<int>(row->phases.size()), NotAllowed);
    // Debug commands give a master key, which opens all incidents.
    Demand(player.state.hasmasterkey() || EverHadTaskForIncident(player, row->id), SCENE_LOCKED);
    auto& incident = *player.state.mutable_incident();
    // If no phase of the last incident was played, the reply to Enter may have been lost: refund the energy.
    if (incident.phases().empty()) player.Gain({.energy = incident.energy()});
    // Too little energy doesn't keep the player out: they pay what they have.
    int32_t energy = std::min(row->vitConsume, player.state.energy());
    player.Pay({.energy = energy});
    incident.Clear();
    incident.set_event(row->id);
    incident.set_energy(energy);
}

// Each phase is worth an equal share of the full score, perfectMark. An officer earns half of that share
// for each of the phase's keywords among their features, up to two. If the phase has only one keyword, that
// one earns the whole share.
void SendOfficer(Player& player, const CSEventPhaseFeedbackRequest& request,
                 SCEventPhaseFeedbackResponse& reply) {
    auto& incident = CurrentIncident(player, request.eventid());
    if (incident.phases_size() > 0 && *incident.phases().rbegin() == request.phaseid() &&
        *incident.officers().rbegin() == request.playerofficerid()) {
        // The client repeats its request after a lost reply.
        reply.ParseFromString(incident.phasereply());
        return;
    }
    auto row = ConfEvent::Get(incident.event());
    auto phase = ConfEventPhase::Get(request.phaseid());
    auto officer = ConfOfficer::Get(OfficerOf(player, request.playerofficerid()).officerid());
    auto contains = [](auto& list, int64_t value) {
        return std::find(list.begin(), list.end(), value) != list.end();
    };
    Demand(row && phase && officer && contains(row->phases, phase->id), NotAllowed);
    Demand(
        !contains(incident.phases(), phase->id) && !contains(incident.officers(), request.playerofficerid()),
        NotAllowed);

    auto neededMatches = static_cast<int32_t>(std::min<size_t>(phase->keyWords.size(), 2));
    auto matches = static_cast<int32_t>(
        std::count_if(phase->keyWords.begin(), phase->keyWords.end(),
                      [&](int32_t keyWord) { return contains(officer->features, keyWord); }));
    bool isPerfect = matches >= neededMatches;
    auto phaseCount = static_cast<int32_t>(row->phases.size());
    int32_t share = row->perfectMark / phaseCount;
    // The phase that is played last gets the remainder, so that the shares add up to the full score.
    if (incident.phases_size() == phaseCount - 1) share = row->perfectMark - share * (phaseCount - 1);
    reply.set_valuation(isPerfect);  // For a phase, this is 1 or 0, and not an Outcome.
    reply.set_phasescore(isPerfect ? share : share * matches / neededMatches);
    incident.add_phases(phase->id);
    incident.add_officers(request.playerofficerid());
    incident.set_score(incident.score() + reply.phasescore());
    reply.set_score(incident.score());
    incident.set_phasereply(reply.SerializeAsString());
}

void ClaimReward(Player& player, const CSEventRewardRequest& request, SCEventRewardResponse& reply) {
    auto& incident = CurrentIncident(player, request.eventid());
    if (!incident.reward().empty()) {  // already claimed, but the reply may have been lost
        reply.ParseFromString(incident.reward());
        return;
    }
    auto row = ConfEvent::Get(incident.event());
    Demand(row && incident.phases_size() == static_cast<int>(row->phases.size()), SCENE_EVENT_NO_PASS);
    Outcome outcome = incident.score() >= row->perfectMark ? Perfect
                      : incident.score() >= row->passMark  ? Passed
                                                           : Lost;
    reply.set_score(incident.score());
    reply.set_valuation(outcome);
    if (outcome != Lost) {
        Goods goods = DropTableOf(outcome == Perfect ? row->perfectDropId : row->normalDropId).Roll();
        // The title that the player wears can increase the coins and the experience.
        goods += WithTitleBonus(player, {row->coinGain, row->cashGain, row->vitGain, row->expGain, {}});
        Write(goods.props, *reply.mutable_rewards());
        WriteAmounts(goods, reply);
        player.Gain(goods);
        OnIncidentWon(player, row->id);
        AddProgress(player, AchievementGoal::EventWon);
    }
    incident.set_reward(reply.SerializeAsString());
}

void ListDrops(Player&, const CSEventDropInfoRequest& request, SCEventDropInfoResponse& reply) {
    reply.set_eventid(request.eventid());
    auto row = ConfEvent::Get(request.eventid());
    if (!row) return;
    Write(DropTableOf(row->perfectDropId).AllPossible().props, *reply.mutable_perfectprops());
    Write(DropTableOf(row->normalDropId).AllPossible().props, *reply.mutable_normalprops());
}

const Handlers registration{Enter, SendOfficer, ClaimReward, ListDrops};

}  // namespace

void ClaimRewardOfFinishedIncident(Player& player) {
    auto& incident = player.state.incident();
    auto row = ConfEvent::Get(incident.event());
    if (!row || incident.phases_size() != static_cast<int>(row->phases.size())) return;
    CSEventRewardRequest request;
    request.set_eventid(incident.event());
    SCEventRewardResponse reply;
    ClaimReward(player, request, reply);  // gives the reward only once
}

}  // namespace Server
