#include "Handlers.h"
#include "Officers.h"
#include "Tasks.h"
#include "config/tables/OfficerTables.h"
#include "config/tables/PropTables.h"

namespace Server {

namespace {

// Debug commands change the player who sends them. Any player id in the request is ignored.
void AddAttribute(Player& player, const GmAddAttr& request) {
    constexpr int32_t masterKey = 4;  // opens all scenes; lower types are those of EUNM_BASE_REWARD
    Demand(request.type() >= 0 && request.type() <= masterKey, NotAllowed);
    if (request.type() == masterKey) return player.state.set_hasmasterkey(request.count() > 0);
    player.Gain(GoodsOfKind(request.type(), request.count()));
}

void AddProp(Player& player, const GmAddProp& request) {
    Demand(bool(ConfProp::Get(request.propid())), NotAllowed);
    player.Gain({.props = {{request.propid(), request.count()}}});
}

void FinishTask(Player& player, const GmFinishTask& request) { Complete(player, request.taskid()); }

void AddOfficer(Player& player, const GmOfficer& request) {
    Demand(bool(ConfOfficer::Get(request.officerid())), OFFICE_NO);
    for (auto& officer : player.state.officers())
        Demand(officer.officerid() != request.officerid(), NotAllowed);
    GiveOfficer(player, request.officerid());
}

const Handlers registration{RefusedOutsideTestMode{NotAllowed}, AddAttribute, AddProp, FinishTask,
                            AddOfficer};

}  // namespace

}  // namespace Server
