#pragma once
#include <string>
#include <vector>

namespace QuarinGame {

// Finds texts on the screen that don't fit: they are cut off, split a word, are larger than their widget,
// overlap others or leave the screen. Returns a line for each, with the window, the widget's path, the
// problem and the text. Ignores overlaps that the prefab's layout intends, and texts in scrolling lists that
// leave the screen.
std::vector<std::string> FindTextOverflows();

}  // namespace QuarinGame
