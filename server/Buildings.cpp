#include "Buildings.h"

#include "Achievements.h"
#include "Handlers.h"
#include "Tasks.h"
#include "config/tables/CityTables.h"

namespace Server {

namespace {

// A building requires a level and a task. The player then unlocks it for its price, or gets it at once if it
// has none. `accessibles` is 0 if the game doesn't offer the building yet.
ConfBuilding::Status StatusOf(Player& player, const ConfBuilding& row) {
    if (player.state.buildings().contains(row.id)) return ConfBuilding::unlocked;
    if (!row.accessibles || player.state.level() < row.unlockLevel ||
        !IsTaskRewardClaimed(player, row.unlockTask))
        return ConfBuilding::locked;
    return row.coin || row.cash ? ConfBuilding::canUnlock : ConfBuilding::unlocked;
}

void List(Player& player, const CSBuildingListReq&, SCBuildingListResp& reply) {
    for (auto& row : ConfBuilding::Array()) {
        auto* info = reply.add_infos();
        info->set_buildingid(row->id);
        info->set_status(StatusOf(player, *row));
    }
}

void Unlock(Player& player, const CSBuildingUnlockReq& request, SCBuildingUnlockResp& reply) {
    auto row = ConfBuilding::Get(request.buildingid());
    Demand(row && row->accessibles, NotAllowed);
    Demand(StatusOf(player, *row) != ConfBuilding::unlocked, BUILDING_HAS_GOT);
    Demand(player.state.level() >= row->unlockLevel, LEVEL_ERROR);
    Demand(IsTaskRewardClaimed(player, row->unlockTask), BUILDING_TASK_UNFINISH);
    player.Pay({.coin = row->coin, .cash = row->cash});
    (*player.state.mutable_buildings())[row->id] = true;
    reply.set_buildingid(row->id);
    AddProgress(player, AchievementGoal::BuildingUnlocked);
}

const Handlers registration{List, Unlock};

}  // namespace

bool IsUnlocked(Player& player, int64_t building) {
    auto* row = ConfBuilding::Get(building);
    return row && StatusOf(player, *row) == ConfBuilding::unlocked;
}

// The player has the police station, which requires neither a level nor a task, from the beginning. It
// doesn't count for achievements.
void UnlockBuildingsWithoutPrice(Player& player) {
    auto& buildings = *player.state.mutable_buildings();
    for (auto& row : ConfBuilding::Array())
        if ((row->unlockLevel > 1 || row->unlockTask > 0) && !buildings.contains(row->id) &&
            StatusOf(player, *row) == ConfBuilding::unlocked) {
            buildings[row->id] = true;
            AddProgress(player, AchievementGoal::BuildingUnlocked);
        }
}

}  // namespace Server
