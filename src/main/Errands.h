#pragma once
#include <string>

namespace QuarinGame {

class AutoPlayer;

// What somebody does who can't go on with his tasks, or doesn't want to. Each begins on the main screen, and
// may end anywhere. They throw when the way is closed.
void Buy(AutoPlayer& player, const std::string& picture);  // in the market, what has this picture
void Hire(AutoPlayer& player);                             // or promote, whoever has a mark
void Eat(AutoPlayer& player);                              // what he has, or can buy
void SearchAgain(AutoPlayer& player, int room);            // by a photograph on the map of the case
void Rest(AutoPlayer& player);                             // puts the game away for an hour

int Energy(const AutoPlayer& player);
int Coins(const AutoPlayer& player);

}  // namespace QuarinGame
