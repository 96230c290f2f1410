#pragma once
#include <string>

namespace QuarinGame {

class AutoPlayer;

// Actions of a player who can't continue with the tasks. Each must begin on the main screen, and may end in
// another window. They throw std::runtime_error if they aren't possible.
void BuyProp(AutoPlayer& player, const std::string& propSprite);  // in the market
void HireOrPromoteOfficer(AutoPlayer& player);                    // the first one who can be
void RestoreEnergy(AutoPlayer& player);                     // uses or buys a meal, which restores energy
void OpenSceneFromCaseFile(AutoPlayer& player, int index);  // to play it again
void WaitForAnHour(AutoPlayer& player);                     // minimises the game for an hour

int Energy(const AutoPlayer& player);
int Coins(const AutoPlayer& player);

}  // namespace QuarinGame
