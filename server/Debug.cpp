#include "Answers.h"
#include "Officers.h"
#include "Tables.h"
#include "Tasks.h"

namespace Server {

namespace {

enum Attribute { Coins, Cash, Experience, Energy, MasterKey };

// They change the player who asks, whomever they name.
void AddAttribute(Player& player, const GmAddAttr& request) {
    switch (request.type()) {
        case Coins:
            return player.Gain({.coin = request.count()});
        case Cash:
            return player.Gain({.cash = request.count()});
        case Experience:
            return player.Gain({.exp = request.count()});
        case Energy:
            return player.Gain({.energy = request.count()});
        case MasterKey:
            return player.state.set_hasmasterkey(request.count() > 0);
        default:
            throw Refusal{Code::NotNow};
    }
}

void AddProp(Player& player, const GmAddProp& request) {
    Demand(bool(ConfProp::Get(request.propid())), Code::NotNow);
    player.Gain({.props = {{request.propid(), request.count()}}});
}

void FinishTask(Player& player, const GmFinishTask& request) { Complete(player, request.taskid()); }

void AddOfficer(Player& player, const GmOfficer& request) {
    Demand(bool(ConfOfficer::Get(request.officerid())), Code::NoSuchOfficer);
    for (auto& officer : player.state.officers())
        Demand(officer.officerid() != request.officerid(), Code::NotNow);
    GiveOfficer(player, request.officerid());
}

const Answers debugging{Code::NotNow, AddAttribute, AddProp, FinishTask, AddOfficer};

}  // namespace

}  // namespace Server
