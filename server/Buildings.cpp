#include "Answers.h"
#include "Deeds.h"
#include "Tables.h"

namespace Server {

namespace {

enum Status { Locked, Unlocked, CanBeUnlocked };

constexpr int64_t firstFutureBuilding = 7;

Status StatusOf(Player& player, const ConfBuilding& row) {
    if (player.state.buildings().contains(row.id)) return Unlocked;
    bool isReady = row.id < firstFutureBuilding && player.state.level() >= row.unlockLevel &&
                   IsTaskDone(player, row.unlockTask);
    return isReady ? CanBeUnlocked : Locked;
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
    Demand(row && row->id < firstFutureBuilding, Code::NotNow);
    Demand(StatusOf(player, *row) != Unlocked, Code::BuildingUnlockedAlready);
    Demand(player.state.level() >= row->unlockLevel, Code::LevelTooLow);
    Demand(IsTaskDone(player, row->unlockTask), Code::BuildingTaskUnfinished);
    player.Pay({.coin = row->coin, .cash = row->cash});
    (*player.state.mutable_buildings())[row->id] = true;
    reply.set_buildingid(row->id);
    Count(player, Deed::BuildingUnlocked);
}

const Answers buildings{List, Unlock};

}  // namespace

}  // namespace Server
