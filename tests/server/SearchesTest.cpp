#include <gtest/gtest.h>

#include <algorithm>
#include <functional>

#include "protocol/StatusCodes.h"
#include "server/ServerFixture.h"

using namespace QuarinGame::MsgStatusCodeUtil;

using ServerSearches = ServerFixture;

TEST_F(ServerSearches, RewardsEachSearchOnce) {
    auto before = Info(m_player);
    Search(/*startArrives=*/false);  // never started, as if the reply to its entry was lost
    auto scene = Search();
    EXPECT_FALSE(scene.has_responsestatus());
    EXPECT_EQ(scene.taskexhibits_size(), 4);
    EXPECT_GT(scene.seconds(), 0);
    EXPECT_EQ(Info(m_player).vit(), before.vit() - scene.vitconsume());

    auto reward = ClaimSearch();
    EXPECT_EQ(reward.sceneid(), World::scene);
    auto after = Info(m_player);
    EXPECT_EQ(after.coin(), before.coin() + reward.outputcoin());
    EXPECT_EQ(ClaimSearch().SerializeAsString(), reward.SerializeAsString());
    EXPECT_EQ(Info(m_player).coin(), after.coin());
}

TEST_F(ServerSearches, ChoosesOtherExhibitsForTheNextSearch) {
    auto first = Search().taskexhibits(), second = Search().taskexhibits();
    for (int64_t exhibit : first) EXPECT_EQ(std::count(second.begin(), second.end(), exhibit), 0) << exhibit;
}

// The next entry refunds a search or incident that never began, as the first reply may have been lost.
TEST_F(ServerSearches, RefundsTheEnergyOfASearchOrIncidentThatNeverBegan) {
    UnlockAllScenes();
    auto officers = m_player.Send<SCOfficerListResponse>(CSOfficerListRequest()).officers();
    int energy = Info(m_player).vit();
    // Returns how much energy was paid for all searches so far, less the refunds.
    auto search = [&](int64_t scene, int officerCount) {
        CSSceneEnterRequest enter;
        enter.set_sceneid(scene);
        for (int i = 0; i < officerCount; ++i) enter.add_officerids(officers[i].playerofficerid());
        EXPECT_EQ(m_player.Send<SCSceneEnterResponse>(enter).vitconsume(), 8 * officerCount);
        return energy - Info(m_player).vit();
    };
    EXPECT_EQ(search(World::scene, 1), 8);
    EXPECT_EQ(search(World::scene, 2), 16);
    EXPECT_EQ(search(World::dark, 1), 8);
    m_player.Send(CSSceneStartRequest());
    EXPECT_EQ(search(World::dark, 2), 8 + 16) << "a search that has begun must not be refunded";

    energy = Info(m_player).vit();
    for (auto [event, paidInTotal] :
         {std::pair(World::incident, 10), {World::incident, 10}, {World::matchingIncident, 0}}) {
        CSEventEnterRequest enter;
        enter.set_eventid(event);
        EXPECT_EQ(m_player.Send<SCEventEnterResponse>(enter).result(), 0);
        EXPECT_EQ(energy - Info(m_player).vit(), paidInTotal);
    }
}

TEST_F(ServerSearches, GivesEachTeamTheTimeOfItsOfficersRegardlessOfEarlierResults) {
    UnlockAllScenes();
    CSSearchSceneSelectOfficerReq team;
    auto seconds = [&] { return m_player.Send<SCSearchSceneSelectOfficerResp>(team).costseconds(); };
    constexpr int baseSeconds = 80, secondsPerOfficer = 20;
    EXPECT_EQ(seconds(), baseSeconds);
    auto officers = m_player.Send<SCOfficerListResponse>(CSOfficerListRequest()).officers();
    for (auto& entry : officers) team.add_officerids(entry.playerofficerid());
    EXPECT_EQ(seconds(), baseSeconds + 2 * secondsPerOfficer);

    for (bool isWon : {true, false, true}) {
        EXPECT_EQ(Search().seconds(), baseSeconds + secondsPerOfficer);
        if (isWon) {
            EXPECT_GT(ClaimSearch().sceneid(), 0);
        }
    }

    CSSceneEnterRequest withoutOfficers;
    withoutOfficers.set_sceneid(World::scene);
    EXPECT_EQ(m_player.Send<SCSceneEnterResponse>(withoutOfficers).responsestatus().code(),
              SCENE_NOT_SELECT_OFFICER);
}

// With too little energy, a scene that a task requires is open to one officer, but not to more.
TEST_F(ServerSearches, LetsOneOfficerEnterATasksSceneWithoutEnergy) {
    CSPlayerGuildUpdateRequest finishTutorial;
    finishTutorial.set_guild("206079");  // the mask after playing the whole tutorial
    m_player.Send(finishTutorial);  // During the tutorial, one officer can enter any scene without energy.
    CSSceneEnterRequest enter;
    enter.set_sceneid(World::scene);
    auto officers = m_player.Send<SCOfficerListResponse>(CSOfficerListRequest()).officers();
    auto enterWith = [&](int officerCount) {
        enter.clear_officerids();
        for (int i = 0; i < officerCount; ++i) enter.add_officerids(officers[i].playerofficerid());
        auto scene = m_player.Send<SCSceneEnterResponse>(enter);
        m_player.Send(CSSceneStartRequest());
        return scene.responsestatus().code();
    };
    while (Info(m_player).vit() >= 2 * 8) ASSERT_EQ(enterWith(2), 0);  // Each officer costs 8.
    EXPECT_EQ(enterWith(2), VIT_OUT);
    for (int i = 0; i < 3; ++i) EXPECT_EQ(enterWith(1), 0);
    EXPECT_EQ(Info(m_player).vit(), 0);
    EXPECT_GT(ClaimSearch().sceneid(), 0);
    EXPECT_EQ(enterWith(1), VIT_OUT) << "must cost the full energy once no task requires the scene";
}

TEST_F(ServerSearches, ExcludesPausesAndOutagesFromPlayTime) {
    // After reconnecting, the client reports the start and the end of the outage, in seconds since midnight.
    // These outages begin one second before midnight.
    auto loseConnection = [&](int seconds) {
        m_player.PassTime(seconds);
        CSSceneReconnectRequest outage;
        outage.set_starttime(24 * 3600 - 1);
        outage.set_endtime(seconds - 1);
        EXPECT_FALSE(m_player.Send<SCSceneReconnectResponse>(outage).has_responsestatus());
    };
    // The server allows some seconds more than the time limit.
    struct {
        const char* what;
        std::function<void(int timeLimit)> play;
        bool isWon, startArrives = true;
    } cases[] = {
        {"in time", [&](int timeLimit) { PassTimeOnline(timeLimit - 5); }, true},
        {"too late", [&](int timeLimit) { PassTimeOnline(timeLimit + 20); }, false},
        {"the start request was lost", [&](int timeLimit) { PassTimeOnline(timeLimit - 5); }, true, false},
        {"the start request was lost, and too late", [&](int timeLimit) { PassTimeOnline(timeLimit + 20); },
         false, false},
        {"in time, but the claim arrives late",
         [&](int timeLimit) {
             PassTimeOnline(timeLimit - 30);
             m_player.PassTime(80);
         },
         true},
        {"the computer was suspended",
         [&](int timeLimit) {
             PassTimeOnline(timeLimit / 2);
             m_player.PassTime(24 * 3600);
             PassTimeOnline(timeLimit / 2);
         },
         true},
        {"many short outages",
         [&](int timeLimit) {
             for (int i = 0; i < 10; ++i) loseConnection(9);
             PassTimeOnline(timeLimit - 5);
         },
         true},
        {"a long outage, which must be excluded only once",
         [&](int timeLimit) {
             PassTimeOnline(timeLimit / 2);
             loseConnection(60);
             PassTimeOnline(timeLimit / 2 + 20);
         },
         false},
        {"many pauses, whose ends the server confirms two seconds late",
         [&](int timeLimit) {
             PassTimeOnline(timeLimit - 5);
             for (int i = 0; i < 30; ++i) {
                 m_player.Send(CSSceneSuspendRequest());
                 PassTimeOnline(20);
                 m_player.Send(CSSceneResumeRequest());
                 PassTimeOnline(2);  // The client's clock stands still until the reply arrives.
             }
         },
         true},
        {"an outage during a pause",
         [&](int timeLimit) {
             PassTimeOnline(timeLimit - 5);
             EXPECT_EQ(m_player.Send<SCSceneSuspendResponse>(CSSceneSuspendRequest()).result(), 0);
             loseConnection(60);
             PassTimeOnline(600);
             EXPECT_EQ(m_player.Send<SCSceneResumeResponse>(CSSceneResumeRequest()).result(), 0);
             PassTimeOnline(4);
         },
         true},
    };
    for (auto& c : cases) {
        c.play(Search(c.startArrives).seconds());
        EXPECT_EQ(ClaimSearch().responsestatus().code(), c.isWon ? SUCCESS : SCENE_TIMTOUT) << c.what;
        m_player.PassTime(3600);  // restores the energy
    }
}
