#include <gtest/gtest.h>

#include "server/ServerFixture.h"

// Players hire and promote officers with props. Each level has its own formula: a list of parts, which are
// used up, and tools, which the player keeps.
TEST(ServerOfficers, CostThePropsOfTheirNextLevel) {
    using namespace QuarinGame;
    constexpr int64_t officer = 3;  // New players have the officers 1 and 2.
    constexpr int part = World::badge, tool = World::coffee;
    World world;
    world.tables.Add(ConfOfficer{
        .id = officer, .unlockFormula = 11, .up2Formula = 12, .outsight = 5, .upGainOutsight = 2});
    world.tables.Add(ConfCombineFormula{.id = 11, .specialPropId1 = part, .special1Count = 1});
    world.tables.Add(
        ConfCombineFormula{.id = 12, .specialPropId1 = part, .propId1 = tool, .special1Count = 3});
    GameServer server(InTestMode(world.Arguments()));
    TestClient player(server);
    player.LogIn();
    auto hired = [&] {
        auto officers = player.Send<SCOfficerListResponse>(CSOfficerListRequest()).officers();
        return officers.size() > 2 ? officers[2] : OfficerInfo();
    };
    auto hire = [&] {
        CSOfficerCombineRequest request;
        request.set_officerid(officer);
        return player.Send<SCOfficerCombineResponse>(request).result();
    };
    auto promote = [&] {
        CSOfficerUpdateRequest request;
        request.set_playerofficerid(hired().playerofficerid());
        return player.Send<SCOfficerUpdateResponse>(request).result();
    };
    struct {
        const char* description;
        int newParts, newTools;
        bool promotes;
        int result, partsLeft, level;
    } steps[] = {{"hire without the part", 0, 0, false, denied, 0, 0},
                 {"hire", 5, 0, false, granted, 4, 1},
                 {"hire the same officer again", 0, 0, false, denied, 4, 1},
                 {"promote without the tool", 0, 0, true, denied, 4, 1},
                 {"promote", 0, 1, true, granted, 1, 2},
                 {"promote beyond the last formula", 0, 0, true, denied, 1, 2}};
    for (auto& step : steps) {
        SCOPED_TRACE(step.description);
        for (auto [prop, count] : {std::pair(part, step.newParts), {tool, step.newTools}}) {
            GmAddProp add;
            add.set_propid(prop);
            add.set_count(count);
            if (count) player.Send(add);
        }
        EXPECT_EQ(step.promotes ? promote() : hire(), step.result);
        EXPECT_EQ(PropCount(player, part), step.partsLeft);
        EXPECT_EQ(hired().level(), step.level);
    }
    EXPECT_EQ(PropCount(player, tool), 1) << "must keep the tool";
    EXPECT_EQ(hired().outsight(), 7) << "must grow with the level";
}
