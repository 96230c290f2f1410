#include "Answers.h"
#include "Deeds.h"
#include "Tables.h"

namespace Server {

namespace {

constexpr int32_t daysOfACycle = 7;

int32_t DayOf(Player& player) {
    bool isTaken = player.state.lastsignin() == Today();
    return (player.state.signins() - isTaken) % daysOfACycle + 1;
}

void Tell(Player& player, const CSPlayerCheckInInfoReq&, SCPlayerCheckInInfoResp& reply) {
    auto& cycles = ConfCheckIn::Array();
    if (!cycles.empty()) reply.set_id(cycles.front()->id);
    reply.set_day(DayOf(player));
    reply.set_status(player.state.lastsignin() == Today());
}

void SignIn(Player& player, const CSPlayerCheckInReq&, SCPlayerCheckInResp&) {
    auto& cycles = ConfCheckIn::Array();
    Demand(!cycles.empty() && player.state.lastsignin() != Today(), Code::NotNow);
    auto& row = *cycles.front();
    const std::pair<int64_t, int32_t> rewards[] = {{row.reward1, row.count1}, {row.reward2, row.count2},
                                                   {row.reward3, row.count3}, {row.reward4, row.count4},
                                                   {row.reward5, row.count5}, {row.reward6, row.count6},
                                                   {row.reward7, row.count7}};
    player.Gain({.props = {rewards[DayOf(player) - 1]}});
    player.state.set_lastsignin(Today());
    player.state.set_signins(player.state.signins() + 1);
    Count(player, Deed::SignIn);
}

const Answers signIn{Tell, SignIn};

}  // namespace

}  // namespace Server
