#include "Jigsaws.h"

#include <algorithm>

#include "Achievements.h"
#include "Chapters.h"
#include "Drops.h"
#include "Handlers.h"
#include "Plays.h"
#include "Tasks.h"
#include "Titles.h"
#include "config/tables/SceneTables.h"

namespace Server {

namespace {

// Each jigsaw puzzle is a scene of its own. Playing it can cost a ticket: a prop, which is an item in the
// bag. The client requests Enter, Begin when the countdown starts, and in the end Finish or Quit. Each jigsaw
// has four time limits: the faster the player, the better the reward. Messages without a subject in their
// names, such as CSEnterRequest, are about jigsaws.

Goods Ticket(const ConfJigsawScene& row) {
    auto [prop, count] = row.Ticket();
    return {.props = {{prop, count}}};
}

// Checks for the ticket, but doesn't consume it yet: if the reply got lost, the player would have paid for
// nothing.
void Enter(Player& player, const CSEnterRequest& request, SCEnterResponse& reply) {
    auto row = ConfJigsawScene::Get(request.sceneid());
    Demand(bool(row), SCENE_NO);
    Demand(CanEnter(player, row->id), SCENE_LOCKED);
    for (auto [prop, count] : Ticket(*row).props) Demand(player.PropCount(prop) >= count, PROP_FREW);
    int32_t timeLimit = row->TimedRewards().back().seconds;
    Prepare(*player.state.mutable_jigsaw(), row->id, timeLimit);
    reply.set_seconds(timeLimit);
}

void ConsumeTicketOnce(Player& player) {
    auto& play = *player.state.mutable_jigsaw();
    auto row = ConfJigsawScene::Get(play.scene());
    bool isPaid = play.isclockstarted() || play.isover();
    if (row && !isPaid) player.Pay(Ticket(*row));
}

void Begin(Player& player, const CSStartRequest&, SCStartResponse&) {
    ConsumeTicketOnce(player);
    StartClock(*player.state.mutable_jigsaw());
}
void Pause(Player& player, const CSSuspendRequest&, SCSuspendResponse&) {
    PauseClock(*player.state.mutable_jigsaw());
}
void Unpause(Player& player, const CSResumeRequest&, SCResumeResponse&) {
    ResumeClock(*player.state.mutable_jigsaw());
}
// The connection was lost during a jigsaw, but the client still runs and continues it.
void Reconnect(Player& player, const CSJigsawReconnectRequest& request, SCJigsawReconnectResponse&) {
    ExcludeReportedOutage(*player.state.mutable_jigsaw(), request.starttime(), request.endtime());
}
void Quit(Player& player, const CSQuitRequest&, SCQuitResponse&) { player.state.clear_jigsaw(); }

void Finish(Player& player, const CSFinishRequest& request, SCFinishResponse& reply) {
    auto& play = *player.state.mutable_jigsaw();
    Demand(play.scene() && play.scene() == request.sceneid(), SCENE_NO);
    if (play.isover()) {  // already claimed, but the reply may have been lost
        reply.ParseFromString(play.reward());
        return;
    }
    Demand(IsInTime(play), SCENE_TIMTOUT);
    auto row = ConfJigsawScene::Get(play.scene());
    Demand(bool(row), SCENE_NO);
    ConsumeTicketOnce(player);  // The start request may have been lost.

    int64_t secondsLeft = MillisLeft(play) / 1000, secondsPlayed = play.seconds() - secondsLeft;
    auto rewards = row->TimedRewards();
    // IsInTime() tolerates a short delay: a claim just after the last time limit gets the last reward.
    auto earned = std::find_if(rewards.begin(), rewards.end() - 1,
                               [&](auto& candidate) { return secondsPlayed <= candidate.seconds; });
    auto* reward = reply.add_rewards();
    reward->set_percent(earned->seconds);  // The client expects the time limit here.
    reward->set_type(earned->kind);
    Goods goods = WithTitleBonus(player, GoodsOfKind(earned->kind, earned->amount));
    reward->set_num(goods.coin + goods.cash + goods.exp + goods.energy);  // Only one of them isn't 0.

    // propId is the id of a drop table. The reply has room for only one prop.
    if (auto drops = DropTableOf(row->propId).Roll().props; !drops.empty()) {
        reply.set_propid(drops.begin()->first);
        goods.props[reply.propid()] = 1;
    }
    reply.set_sceneid(play.scene());
    play.set_isover(true);
    play.set_reward(reply.SerializeAsString());

    player.Gain(goods);
    OnSceneFinished(player, play.scene());
    AddProgress(player, AchievementGoal::JigsawWon);
}

const Handlers registration{Enter, Begin, Pause, Unpause, Reconnect, Quit, Finish};

}  // namespace

// Called at login, as a restarted client can't continue its last jigsaw. But the player may have solved it
// during an outage. Then the client claims the reward next, and Finish() consumes the ticket again.
void RefundInterruptedJigsaw(Player& player) {
    if (!WasUnderWayAtLastRequest(player.state.jigsaw())) return;
    auto& play = *player.state.mutable_jigsaw();
    if (auto row = ConfJigsawScene::Get(play.scene())) player.Gain(Ticket(*row));
    play.set_isclockstarted(false);  // The ticket isn't paid any more.
    // Stop the clock: a slow login must not reduce the reward.
    if (!play.pausedsince()) play.set_pausedsince(play.lastrequest());
}

}  // namespace Server
