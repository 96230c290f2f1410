#include "Achievements.h"
#include "Answers.h"
#include "Tables.h"

namespace Server {

namespace {

constexpr int32_t daysOfACycle = 7;

// The cycles of the table follow each other, however long a player stays away.
struct Calendar {
    const ConfCheckIn& cycle;
    int32_t day;
    bool isTaken;
};
Calendar CalendarOf(Player& player) {
    auto& cycles = ConfCheckIn::Array();
    Demand(!cycles.empty(), NotNow);
    bool isTaken = player.state.lastsignin() == Today();
    int32_t past = player.state.signins() - isTaken;
    return {*cycles[static_cast<size_t>(past / daysOfACycle) % cycles.size()], past % daysOfACycle + 1,
            isTaken};
}

void Tell(Player& player, const CSPlayerCheckInInfoReq&, SCPlayerCheckInInfoResp& reply) {
    auto calendar = CalendarOf(player);
    reply.set_id(calendar.cycle.id);
    reply.set_day(calendar.day);
    reply.set_status(calendar.isTaken);
}

void SignIn(Player& player, const CSPlayerCheckInReq&, SCPlayerCheckInResp&) {
    auto [cycle, day, isTaken] = CalendarOf(player);
    Demand(!isTaken, NotNow);
    const std::pair<int64_t, int32_t> rewards[] = {
        {cycle.reward1, cycle.count1}, {cycle.reward2, cycle.count2}, {cycle.reward3, cycle.count3},
        {cycle.reward4, cycle.count4}, {cycle.reward5, cycle.count5}, {cycle.reward6, cycle.count6},
        {cycle.reward7, cycle.count7}};
    player.Gain({.props = {rewards[day - 1]}});
    player.state.set_lastsignin(Today());
    player.state.set_signins(player.state.signins() + 1);
    Count(player, Deed::SignIn);
}

const Answers signIn{Tell, SignIn};

}  // namespace

}  // namespace Server
