#pragma once

namespace QuarinGame {

class AutoPlayer;

// In an incident: looks at all who could go, and sends the one who has most of what it takes.
void SendOfficer(AutoPlayer& player);

}  // namespace QuarinGame
