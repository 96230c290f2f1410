#pragma once
#include <string>

#include "msg.pb.h"

namespace QuarinGame {

// "2026-05-09 00:00:00 ~ 2026-05-16 00:00:00", in the player's time zone.
std::string TimeSpanText(const ActivityBaseInfo& activity);

// Requests the details of an activity. The reply is an SCActivityDropResponse.
void RequestDetails(const ActivityBaseInfo& activity);

}  // namespace QuarinGame
