#pragma once
#include "Player.h"

// Measures the time of searches and jigsaws with the server's clock. The client only reports when they start,
// pause and resume, and outages of the connection.
namespace Server {

void Prepare(Play& play, int64_t scene, int32_t seconds);
void StartClock(Play& play);  // Starts the countdown. If this request is lost, time counts from Prepare.
void PauseClock(Play& play);
void ResumeClock(Play& play);
// Excludes an outage of the connection. The client reports its start and end, in seconds since local
// midnight. Has no effect during a pause.
void ExcludeReportedOutage(Play& play, int64_t from, int64_t to);

// Call on every request. The client polls every 4 s: a longer gap means a lost connection or a suspended
// computer, and doesn't count as playing time.
void UpdatePlayTime(Player& player);

bool IsInTime(const Play& play);
int64_t MillisLeft(const Play& play);
int64_t MillisPlayed(const Play& play);
bool WasUnderWayAtLastRequest(const Play& play);  // also true during a pause

}  // namespace Server
