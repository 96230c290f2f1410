#pragma once
#include <string>
#include <vector>

namespace QuarinGame {

// Finds texts on the screen that don't fit: they are larger than their widget, overlap others or leave the
// screen. Returns a line for each, with the window, the widget's path, the problem, its size in canvas units,
// and the text. Texts in scrolling lists, and overlaps that the prefab's layout intends, are ignored.
std::vector<std::string> FindTextOverflows();

}  // namespace QuarinGame
