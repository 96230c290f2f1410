#include "Officers.h"

#include "Achievements.h"
#include "Handlers.h"
#include "config/tables/OfficerTables.h"

namespace Server {

namespace {

// In the messages, officerid is the row in the tables, and playerofficerid is the id of the player's own
// instance.

// Consumes the props for raising an officer to this level. Level 1 means employing the officer. Some props
// are only needed, and not used up.
void PayFormula(Player& player, const ConfOfficer& officer, int32_t level) {
    auto row = ConfCombineFormula::Get(officer.FormulaTo(level));
    Demand(bool(row), NotAllowed);
    Goods usedUp;
    for (auto [prop, count, isUsedUp] : row->Ingredients()) {
        Demand(player.PropCount(prop) >= count, PROP_FREW);
        if (isUsedUp) usedUp.props[prop] += count;
    }
    player.Pay(usedUp);
}

void List(Player& player, const CSOfficerListRequest&, SCOfficerListResponse& reply) {
    reply.set_playerid(player.id);
    *reply.mutable_officers() = player.state.officers();
}

void GetOfficer(Player& player, const CSOfficerInfoRequest& request, SCOfficerInfoResponse& reply) {
    *reply.mutable_office() = OfficerOf(player, request.playerofficerid());
}

void Employ(Player& player, const CSOfficerCombineRequest& request, SCOfficerCombineResponse&) {
    auto row = ConfOfficer::Get(request.officerid());
    Demand(bool(row), OFFICE_NO);
    for (auto& officer : player.state.officers())
        Demand(officer.officerid() != request.officerid(), NotAllowed);
    PayFormula(player, *row, 1);
    GiveOfficer(player, request.officerid());
    AddProgress(player, AchievementGoal::OfficerEmployed);
}

void Promote(Player& player, const CSOfficerUpdateRequest& request, SCOfficerUpdateResponse&) {
    auto& officer = OfficerOf(player, request.playerofficerid());
    auto row = ConfOfficer::Get(officer.officerid());
    Demand(bool(row), OFFICE_NO);
    PayFormula(player, *row, officer.level() + 1);
    officer.set_level(officer.level() + 1);
    SetAttributes(officer);
}

const Handlers registration{List, GetOfficer, Employ, Promote};

}  // namespace

void SetAttributes(OfficerInfo& officer) {
    auto row = ConfOfficer::Get(officer.officerid());
    if (!row) return;
    int32_t steps = officer.level() - 1;
    officer.set_outsight(row->outsight + steps * row->upGainOutsight);
    officer.set_willpower(row->willpower + steps * row->upGainWillpower);
    officer.set_attention(row->attention + steps * row->upGainAttention);
    officer.set_memory(row->memory + steps * row->upGainMemory);
    officer.set_vitconsume(row->EnergyCostAt(officer.level()));    // for each search
    officer.set_secondgain(row->ExtraSecondsAt(officer.level()));  // for each search
}

void GiveOfficer(Player& player, int64_t officerId) {
    auto* officer = player.state.add_officers();
    officer->set_playerofficerid(InstanceId(officerId));
    officer->set_officerid(officerId);
    officer->set_level(1);
    SetAttributes(*officer);
}

OfficerInfo& OfficerOf(Player& player, int64_t playerOfficerId) {
    for (auto& officer : *player.state.mutable_officers())
        if (officer.playerofficerid() == playerOfficerId) return officer;
    throw Refusal{OFFICE_NO};
}

int64_t SkillOf(const OfficerInfo& officer) {
    auto row = ConfOfficer::Get(officer.officerid());
    return row && officer.level() >= 1 ? row->SkillAt(officer.level()) : 0;
}

}  // namespace Server
