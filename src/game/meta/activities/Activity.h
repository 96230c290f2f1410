#pragma once
#include <string>

#include "msg.pb.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

// "9 May – 15 May" for what ends with the 15th. The year and the hour are named where they matter.
std::string TimeSpanOf(const ActivityBaseInfo& activity);

// The answer, an SCActivityDropResponse, reaches every window that shows an activity.
void AskForDetails(const ActivityBaseInfo& activity);

// Closes the window of an activity, and shows the strip from which the player came there.
void LeadBackToStrip(EngineCore::UILogicBase& window);

}  // namespace QuarinGame
