#include "Plays.h"

#include <algorithm>

// A Play is one search or jigsaw with its time limit. Prepare() is called when the player enters it, and
// StartClock() when the client has loaded it and starts its countdown. Playing time is the time since then,
// without pauses and outages of the connection.
namespace Server {

namespace {

constexpr int64_t requestTimeout = 15'000;  // of the client, in milliseconds
constexpr int64_t longestPollGap = 10'000;  // in milliseconds; the client polls every 4 s

// Playing time until a moment, in milliseconds. excluded() is the total time of earlier pauses and outages.
int64_t PlayTime(const Play& play, int64_t until) {
    return (play.pausedsince() ? play.pausedsince() : until) - play.starttime() - play.excluded();
}
// The client's clock stands still from before its pause request until the reply to its resume request. So
// this tolerates one request time-out for each pause, and one for the request that ends the play.
bool IsInTime(const Play& play, int64_t moment) {
    return PlayTime(play, moment) < play.seconds() * 1000ll + requestTimeout * (1 + play.pausecount());
}

// An outage can have begun before the play, so this excludes at most the playing time so far.
void ExcludeFromPlayTime(Play& play, int64_t millis) {
    play.set_excluded(play.excluded() +
                      std::clamp<int64_t>(millis, 0, std::max<int64_t>(0, PlayTime(play, Now()))));
}

// Called on each request.
void UpdatePlayTime(Play& play) {
    // If the time was already up at the last request, the play stays lost.
    if (play.isover() || play.pausedsince() || !IsInTime(play, play.lastrequest())) return;
    int64_t gap = Now() - play.lastrequest();
    if (gap > longestPollGap) {  // The connection was lost, or the computer was suspended.
        ExcludeFromPlayTime(play, gap);
        play.set_lastreconnect(Now());
    }
    // If the computer's clock was set back, keep the playing time, and the time since the player used a prop
    // (an item), as props that were used too late to help are refunded.
    if (gap < 0) {
        play.set_excluded(play.excluded() + gap);
        play.set_lastpropused(play.lastpropused() + gap);
    }
    play.set_lastrequest(Now());
}

}  // namespace

void Prepare(Play& play, int64_t scene, int32_t seconds) {
    play.Clear();
    play.set_scene(scene);
    play.set_seconds(seconds);
    play.set_starttime(Now());  // StartClock() sets it again, unless the client's request gets lost.
    play.set_lastrequest(Now());
}

void StartClock(Play& play) {
    if (play.isclockstarted()) return;
    play.set_isclockstarted(true);
    play.set_starttime(Now());
    play.set_excluded(0);
}

void PauseClock(Play& play) {
    if (!play.pausedsince()) play.set_pausedsince(Now());
}

void ResumeClock(Play& play) {
    if (!play.pausedsince()) return;
    play.set_excluded(play.excluded() + Now() - play.pausedsince());
    play.set_pausecount(play.pausecount() + 1);
    play.set_pausedsince(0);
    play.set_lastrequest(Now());
}

// The client reports an outage as soon as it ends, in seconds since local midnight.
void ExcludeReportedOutage(Play& play, int64_t from, int64_t to) {
    constexpr int64_t day = 24 * 3600;
    if (play.pausedsince() || from < 0 || from > day || to < 0 || to > day) return;
    int64_t outageMillis = (to - from + day) % day * 1000;  // It may include midnight.
    int64_t outageStart = Now() - outageMillis;
    // At the first request after a long outage, UpdatePlayTime() has already excluded it.
    bool isAlreadyExcluded = play.lastreconnect() >= outageStart;
    if (!isAlreadyExcluded) ExcludeFromPlayTime(play, outageMillis);
}

void UpdatePlayTime(Player& player) {
    if (player.state.has_search()) UpdatePlayTime(*player.state.mutable_search());
    if (player.state.has_jigsaw()) UpdatePlayTime(*player.state.mutable_jigsaw());
}

int64_t MillisPlayed(const Play& play) { return PlayTime(play, Now()); }
int64_t MillisLeft(const Play& play) { return play.seconds() * 1000ll - MillisPlayed(play); }

bool IsInTime(const Play& play) { return IsInTime(play, Now()); }

// Decides at login whether a jigsaw is refunded. Without tolerance, as a lost jigsaw must not be refunded.
bool WasUnderWayAtLastRequest(const Play& play) {
    return play.isclockstarted() && !play.isover() &&
           PlayTime(play, play.lastrequest()) < play.seconds() * 1000ll;
}

}  // namespace Server
