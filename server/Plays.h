#pragma once
#include "Player.h"

// The clock of a timed play runs here: the client tells when it starts, pauses and goes on, never how long it
// took.
namespace Server {

void Start(Play& play);
void Suspend(Play& play);
void Resume(Play& play);
void GiveBack(Play& play, int64_t from,
              int64_t to);  // seconds since the client's midnight, lost with the connection

bool IsInTime(const Play& play);
int64_t MillisLeft(const Play& play);

}  // namespace Server
