#pragma once

namespace QuarinGame {

class AutoPlayer;

// Incidents are a side game: each asks for officers with certain keywords. Sends the officer who matches
// best. Returns false if no incident is in front.
bool PlayIncident(AutoPlayer& player);

}  // namespace QuarinGame
