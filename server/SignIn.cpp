#include "Achievements.h"
#include "Handlers.h"
#include "config/tables/ShopTables.h"

namespace Server {

namespace {

// Players sign in once a day for a reward. The protocol calls this a check-in.

// Today's place in the sign-in calendar. Each table row is a cycle of seven daily rewards; after the last
// row, the first one follows again. Days without a sign-in don't count.
struct Calendar {
    const ConfCheckIn& cycle;
    int32_t day;     // 1 to 7
    bool isClaimed;  // today's reward
};
Calendar CalendarOf(Player& player) {
    auto& cycles = ConfCheckIn::Array();
    Demand(!cycles.empty(), NotAllowed);
    bool isClaimed = !IsNewDaySince(player.state.lastsignin());
    int32_t earlierSignIns = player.state.signins() - (isClaimed ? 1 : 0);  // before today
    auto daysPerCycle = static_cast<int32_t>(cycles[0]->Days().size());
    return {*cycles[static_cast<size_t>(earlierSignIns / daysPerCycle) % cycles.size()],
            earlierSignIns % daysPerCycle + 1, isClaimed};
}

void GetCalendar(Player& player, const CSPlayerCheckInInfoReq&, SCPlayerCheckInInfoResp& reply) {
    auto calendar = CalendarOf(player);
    reply.set_id(calendar.cycle.id);
    reply.set_day(calendar.day);
    reply.set_status(calendar.isClaimed);
}

void SignIn(Player& player, const CSPlayerCheckInReq&, SCPlayerCheckInResp&) {
    auto [cycle, day, isClaimed] = CalendarOf(player);
    Demand(!isClaimed, NotAllowed);
    auto [prop, count] = cycle.Days()[day - 1];
    player.Gain({.props = {{prop, count}}});
    player.state.set_lastsignin(Today());
    player.state.set_signins(player.state.signins() + 1);
    AddProgress(player, AchievementGoal::SignIn);
}

const Handlers registration{GetCalendar, SignIn};

}  // namespace

}  // namespace Server
