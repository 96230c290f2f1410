#include "Plays.h"

#include <algorithm>

namespace Server {

namespace {

// The messages take their time, and a pause counts only once both sides know of it.
constexpr int64_t patience = 15'000;

int64_t Played(const Play& play) {
    if (!play.started()) return 0;
    return (play.suspended() ? play.suspended() : now) - play.started() - play.pause();
}

}  // namespace

void Start(Play& play) {
    if (!play.started()) play.set_started(now);
}

void Suspend(Play& play) {
    if (play.started() && !play.suspended()) play.set_suspended(now);
}

void Resume(Play& play) {
    if (!play.suspended()) return;
    play.set_pause(play.pause() + now - play.suspended());
    play.set_suspended(0);
}

void GiveBack(Play& play, int64_t from, int64_t to) {
    Resume(play);
    constexpr int64_t day = 24 * 3600;
    if (from < 0 || from > day || to < 0 || to > day) return;
    int64_t lost = (to - from + day) % day * 1000;  // it may span midnight
    play.set_pause(play.pause() + std::clamp<int64_t>(lost, 0, Played(play)));
}

int64_t MillisLeft(const Play& play) { return play.seconds() * 1000ll - Played(play); }

bool IsInTime(const Play& play) { return MillisLeft(play) > -patience; }

}  // namespace Server
