#pragma once

namespace QuarinGame {

class AutoPlayer;

// In an incident: looks at all who could go, and sends the one who has most of what it takes. False when
// there is none in front.
bool SendOfficer(AutoPlayer& player);

}  // namespace QuarinGame
