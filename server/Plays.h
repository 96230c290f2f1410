#pragma once
#include "Player.h"

// The clock of a timed play runs here: the client tells when it starts, pauses and goes on, never how long it
// took.
namespace Server {

void Prepare(Play& play, int64_t scene, int32_t seconds);
void Start(Play& play);  // the countdown; without it the play counts from its entry
void Suspend(Play& play);
void Resume(Play& play);
// What the player missed: seconds since the client's midnight. A pause of his own goes on.
void GiveBack(Play& play, int64_t from, int64_t to);

// At each request. The client is never silent for long: if it was, the line was broken or the computer slept,
// and that time doesn't count.
void Hear(Player& player);

bool IsInTime(const Play& play);
int64_t MillisLeft(const Play& play);
int64_t MillisPlayed(const Play& play);
bool WasUnderWay(const Play& play);  // when the player was last heard

}  // namespace Server
