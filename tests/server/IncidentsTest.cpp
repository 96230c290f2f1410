#include <gtest/gtest.h>

#include "protocol/StatusCodes.h"
#include "server/ServerFixture.h"

using namespace QuarinGame::MsgStatusCodeUtil;

using ServerIncidents = ServerFixture;

constexpr int lost = 0, passed = 1, perfect = 2;  // "valuation" of a whole incident

TEST_F(ServerIncidents, RefundsOnlyTheEnergyThatWasPaidForAnIncident) {
    UnlockAllScenes();
    while (Info(m_player).vit() >= 10) Search();  // until there is too little for the incident
    int energy = Info(m_player).vit();
    CSEventEnterRequest enter;
    enter.set_eventid(World::incident);
    for (int entry = 0; entry < 3; ++entry) {
        EXPECT_EQ(m_player.Send<SCEventEnterResponse>(enter).result(), 0);
        EXPECT_EQ(Info(m_player).vit(), 0);  // The player can enter all the same, and pays what is left.
    }
    enter.set_eventid(World::matchingIncident);  // costs no energy
    m_player.Send(enter);
    EXPECT_EQ(Info(m_player).vit(), energy) << "must refund what the player paid, not the full price";
}

TEST_F(ServerIncidents, ScoresAnIncidentByTheOfficersKeywords) {
    CSEventEnterRequest enter;
    enter.set_eventid(World::incident);
    EXPECT_EQ(m_player.Send<SCEventEnterResponse>(enter).result(), SCENE_LOCKED)
        << "must be locked, as no task requires this incident";
    UnlockAllScenes();
    int energy = Info(m_player).vit();
    for (int attempt = 0; attempt < 2; ++attempt)  // as if the first reply was lost
        EXPECT_EQ(m_player.Send<SCEventEnterResponse>(enter).result(), 0);
    EXPECT_EQ(Info(m_player).vit(), energy - 10);
    auto officers = m_player.Send<SCOfficerListResponse>(CSOfficerListRequest());
    CSEventPhaseFeedbackRequest phase;
    phase.set_eventid(World::incident);
    phase.set_phaseid(1);
    phase.set_playerofficerid(officers.officers(0).playerofficerid());
    constexpr int perfectPhase = 1;                // A phase is either perfect or not.
    for (int attempt = 0; attempt < 2; ++attempt)  // as if the first reply was lost
        EXPECT_EQ(m_player.Send<SCEventPhaseFeedbackResponse>(phase).valuation(), perfectPhase);
    phase.set_phaseid(2);
    EXPECT_NE(m_player.Send<SCEventPhaseFeedbackResponse>(phase).result(), 0)
        << "must not send the same officer to two phases";
    phase.set_playerofficerid(officers.officers(1).playerofficerid());
    EXPECT_EQ(m_player.Send<SCEventPhaseFeedbackResponse>(phase).score(), 100);

    CSEventRewardRequest claim;
    claim.set_eventid(World::incident);
    int before = Info(m_player).coin();
    for (int attempt = 0; attempt < 2; ++attempt)
        EXPECT_EQ(m_player.Send<SCEventRewardResponse>(claim).valuation(), perfect);
    EXPECT_EQ(Info(m_player).coin(), before + 10);
}

// Sends an officer to the phase that has the same id as the incident.
static void PlayOnePhase(TestClient& player, int event) {
    CSEventEnterRequest enter;
    enter.set_eventid(event);
    player.Send(enter);
    CSEventPhaseFeedbackRequest phase;
    phase.set_eventid(event);
    phase.set_phaseid(event);
    auto officers = player.Send<SCOfficerListResponse>(CSOfficerListRequest());
    phase.set_playerofficerid(officers.officers(0).playerofficerid());
    EXPECT_EQ(player.Send<SCEventPhaseFeedbackResponse>(phase).result(), 0) << event;
}

TEST_F(ServerIncidents, RewardsAnIncidentByTheNumberOfMatchingKeywords) {
    UnlockAllScenes();
    struct {
        int event, outcome, coins;
    } cases[] = {{World::matchingIncident, perfect, 10},
                 {World::halfMatchingIncident, passed, 10},
                 {World::hopelessIncident, lost, 0}};
    for (auto& c : cases) {
        int before = Info(m_player).coin();
        PlayOnePhase(m_player, c.event);
        CSEventRewardRequest claim;
        claim.set_eventid(c.event);
        EXPECT_EQ(m_player.Send<SCEventRewardResponse>(claim).valuation(), c.outcome) << c.event;
        EXPECT_EQ(Info(m_player).coin(), before + c.coins) << c.event;
    }
}

TEST_F(ServerIncidents, RewardsAFinishedIncidentAtLoginIfTheClientDidNotClaimIt) {
    UnlockAllScenes();
    struct {
        const char* when;
        int event;
        bool isClaimed;
        int coins;
    } cases[] = {{"before the claim", World::matchingIncident, false, 10},
                 {"after the claim", World::matchingIncident, true, 10},
                 {"before another phase", World::incident, false, 0}};
    for (auto& c : cases) {
        int before = Info(m_player).coin();
        PlayOnePhase(m_player, c.event);
        CSEventRewardRequest claim;
        claim.set_eventid(c.event);
        if (c.isClaimed) m_player.Send(claim);
        for (int logins = 0; logins < 2; ++logins) m_player.LogIn(m_player.identity);
        EXPECT_EQ(Info(m_player).coin(), before + c.coins) << c.when;
    }
}
