#pragma once
#include <string>

namespace QuarinGame {

// In place of the game the client will show one prefab or scene, for whoever authors it. To be called first.
void Show(const std::string& name);

}  // namespace QuarinGame
