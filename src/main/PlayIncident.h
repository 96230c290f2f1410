#pragma once

namespace QuarinGame {

class AutoPlayer;

// Sends the officer with the most matching traits to the incident in front. False if there is no incident.
bool PlayIncident(AutoPlayer& player);

}  // namespace QuarinGame
