#include "Plays.h"

#include <algorithm>

namespace Server {

namespace {

// A play is one timed search or jigsaw.

// The client stops its clock before the pause request arrives here, and restarts it after our reply. So with
// each pause the server counts more playing time than the client, by up to one request time-out.
constexpr int64_t pauseTolerance = 15'000;  // in milliseconds
constexpr int64_t longestPollGap = 10'000;  // in milliseconds; the client polls every 4 s

// Playing time until a moment, in milliseconds. excluded() is the total time of earlier pauses and outages.
int64_t PlayTime(const Play& play, int64_t until) {
    return (play.pausedsince() ? play.pausedsince() : until) - play.started() - play.excluded();
}
// Tolerates one delay for each pause, and one for the request that ends the play.
bool IsInTime(const Play& play, int64_t moment) {
    return PlayTime(play, moment) < play.seconds() * 1000ll + pauseTolerance * (1 + play.pausecount());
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
    if (gap < 0) {  // The clock was set back: keep the playing time, and the time since a prop was used.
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
    play.set_started(Now());  // StartClock() sets it again, unless the client's request gets lost.
    play.set_lastrequest(Now());
}

void StartClock(Play& play) {
    if (play.hasstarted()) return;
    play.set_hasstarted(true);
    play.set_started(Now());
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

// The client reports when the connection was lost and when it was restored, in seconds since local midnight.
void ExcludeReportedOutage(Play& play, int64_t from, int64_t to) {
    constexpr int64_t day = 24 * 3600;
    if (play.pausedsince() || from < 0 || from > day || to < 0 || to > day) return;
    int64_t outageMillis = (to - from + day) % day * 1000;  // It may include midnight.
    // Whether UpdatePlayTime() has noticed the same outage, as a long gap between two requests.
    bool isAlreadyExcluded = play.lastreconnect() >= Now() - outageMillis;
    if (!isAlreadyExcluded) ExcludeFromPlayTime(play, outageMillis);
}

void UpdatePlayTime(Player& player) {
    if (player.state.has_search()) UpdatePlayTime(*player.state.mutable_search());
    if (player.state.has_jigsaw()) UpdatePlayTime(*player.state.mutable_jigsaw());
}

int64_t MillisPlayed(const Play& play) { return PlayTime(play, Now()); }
int64_t MillisLeft(const Play& play) { return play.seconds() * 1000ll - MillisPlayed(play); }

bool IsInTime(const Play& play) { return IsInTime(play, Now()); }

// Decides at login whether a jigsaw is refunded. No tolerance: a jigsaw that was just lost isn't refunded.
bool WasUnderWayAtLastRequest(const Play& play) {
    return play.hasstarted() && !play.isover() &&
           PlayTime(play, play.lastrequest()) < play.seconds() * 1000ll;
}

}  // namespace Server
