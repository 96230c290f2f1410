#pragma once
#include <string>
#include <vector>

namespace QuarinGame {

// The texts on the screen that are larger than their room, a line for each: the window, the label's path,
// what it runs over, by how many canvas units, and the text. What scrolls, shrinks to fit or lies where its
// author has put it is fine.
std::vector<std::string> Misfits();

}  // namespace QuarinGame
