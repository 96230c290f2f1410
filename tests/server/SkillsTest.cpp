#include <gmock/gmock.h>

#include <map>

#include "server/ServerFixture.h"

using ServerSkills = ServerFixture;

// The first officer adds time and then has a cooldown, the second one lights dark scenes.
TEST_F(ServerSkills, UsesOnlySkillsThatAreReadyAndUseful) {
    UnlockAllScenes();
    auto officers = m_player.Send<SCOfficerListResponse>(CSOfficerListRequest()).officers();
    for (int64_t scene : {World::scene, World::dark}) {
        CSSceneEnterRequest enter;
        enter.set_sceneid(scene);
        for (auto& officer : officers) enter.add_officerids(officer.playerofficerid());
        m_player.Send(enter);
        m_player.Send(CSSceneStartRequest());
        std::map<int64_t, int> skillUses;  // by skill id; 0 if no officer could help
        if (scene == World::dark) {
            EXPECT_EQ(m_player.Send<SCSkillTimerEmitResp>(CSSkillTimerEmitReq()).skillid(), World::lightSkill)
                << "must be preferred in the dark";
            PassTimeOnline(10);
        }
        for (int i = 0; i < 10; ++i) {
            ++skillUses[m_player.Send<SCSkillTimerEmitResp>(CSSkillTimerEmitReq()).skillid()];
            PassTimeOnline(10);
        }
        if (scene == World::scene)
            // In 100 s, a skill with a cooldown of 50 s can be used twice.
            EXPECT_THAT(skillUses,
                        testing::ElementsAre(testing::Pair(0, 8), testing::Pair(World::extraTimeSkill, 2)));
        else
            EXPECT_GE(skillUses[World::lightSkill], 8);
    }
}

TEST_F(ServerSkills, MakesSearchesFreeForALimitedTime) {
    CSSkillEmitRequest use;
    use.set_propid(World::coffee);
    use.set_count(1);
    auto refused = m_player.Send<SCSkillEmitResponse>(use);
    EXPECT_EQ(refused.result(), denied);
    EXPECT_EQ(refused.propid(), World::coffee) << "must be set, as the client matches refusals by this id";
    Give(World::coffee, 1);
    EXPECT_EQ(m_player.Send<SCSkillEmitResponse>(use).result(), granted);
    int before = Info(m_player).vit();
    EXPECT_EQ(Search().vitconsume(), 0);
    EXPECT_EQ(Info(m_player).vit(), before);
    m_player.PassTime(601);
    CSSearchSceneSelectOfficerReq choice;
    auto officers = m_player.Send<SCOfficerListResponse>(CSOfficerListRequest());
    choice.add_officerids(officers.officers(0).playerofficerid());
    EXPECT_EQ(m_player.Send<SCSearchSceneSelectOfficerResp>(choice).vitconsume(), 8);
    EXPECT_EQ(Search().vitconsume(), 8);
}

TEST_F(ServerSkills, EndsFreeSearchesWithinADayIfTheClockIsSetBack) {
    Give(World::coffee, 1);
    CSSkillEmitRequest use;
    use.set_propid(World::coffee);
    use.set_count(1);
    EXPECT_EQ(m_player.Send<SCSkillEmitResponse>(use).result(), granted);
    constexpr int day = 24 * 3600;
    m_player.PassTime(-365 * day);
    EXPECT_EQ(Search().vitconsume(), 0);
    m_player.PassTime(day + 1);
    EXPECT_EQ(Search().vitconsume(), 8);
}

// Each coffee makes searches free for 10 minutes, so 144 are enough for the longest time: a day.
TEST_F(ServerSkills, UsesNoMorePropsThanMakeSearchesFreeForADay) {
    Give(World::coffee, 300);
    CSSkillEmitRequest use;
    use.set_propid(World::coffee);
    for (auto [count, left] : {std::pair(99, 201), {99, 156}}) {
        use.set_count(count);
        EXPECT_EQ(m_player.Send<SCSkillEmitResponse>(use).result(), granted);
        EXPECT_EQ(PropCount(World::coffee), left);
    }
    m_player.PassTime(24 * 3600 - 60);
    EXPECT_EQ(Search().vitconsume(), 0);
}

TEST_F(ServerSkills, UsesOnlyOnePropToFillTheEnergy) {
    Search();
    Give(World::picnic, 3);
    CSSkillEmitRequest use;
    use.set_propid(World::picnic);
    use.set_count(3);
    EXPECT_EQ(m_player.Send<SCSkillEmitResponse>(use).result(), granted);
    EXPECT_EQ(Info(m_player).vit(), fullEnergy);
    EXPECT_EQ(PropCount(World::picnic), 2);
}

// A prop has no effect if the search ends within a second of its use.
TEST_F(ServerSkills, RefundsAPropThatHadNoEffect) {
    Give(World::tool, 9);
    Give(World::finder, 9);
    auto use = [&](int64_t prop) {
        CSSkillEmitRequest request;
        request.set_propid(prop);
        request.set_count(1);
        request.set_inoroutscene(IN_SCENE);
        return m_player.Send<SCSkillEmitResponse>(request).result() == granted;
    };
    struct {
        const char* what;
        int64_t prop;
        int seconds;  // from the use of the prop to the last find
        int used;     // how many props are gone afterwards
    } cases[]{{"used just before the last find", World::tool, 0, 0},
              {"used long before the last find", World::tool, 5, 1},
              {"may itself have made the last find", World::finder, 0, 1}};
    for (auto& [what, prop, seconds, used] : cases) {
        Search();
        int before = PropCount(prop);
        EXPECT_TRUE(use(prop)) << what;
        m_player.PassTime(seconds);
        ClaimSearch();
        EXPECT_EQ(PropCount(prop), before - used) << what;
        EXPECT_FALSE(use(prop)) << "must be refused after the search";
        EXPECT_EQ(PropCount(prop), before - used) << what;
    }
}
