#pragma once
#include "Player.h"

// Measures the time of searches and jigsaws. The client reports when they start, pause and resume, but never
// a duration that the server would have to trust.
namespace Server {

void Prepare(Play& play, int64_t scene, int32_t seconds);
void Start(Play& play);  // Starts the countdown. If this request is lost, time counts from Prepare.
void Suspend(Play& play);
void Resume(Play& play);
// Excludes a connection gap that the client reports, in seconds since its local midnight. Has no effect
// during a pause.
void ExcludeReportedGap(Play& play, int64_t from, int64_t to);

// Call on every request. The client polls every 4 s: a longer gap means a lost connection or a suspended
// computer, and doesn't count as playing time.
void UpdatePlayTime(Player& player);

bool IsInTime(const Play& play);
int64_t MillisLeft(const Play& play);
int64_t MillisPlayed(const Play& play);
bool WasUnderWay(const Play& play);  // Whether it was still running at the player's last request.

}  // namespace Server
