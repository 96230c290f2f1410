#pragma once
#include <string>

namespace QuarinGame {

// Support for `--show NAME`, where NAME is a window, any other prefab, or a scene.
namespace Preview {

// Returns the window's name for the script command `open`; empty if there is no such window.
std::string WindowName(const std::string& name);
// Shows a prefab or a scene in place of the game. Call this before the entry scene is loaded.
void ShowInsteadOfGame(const std::string& name);

}  // namespace Preview
}  // namespace QuarinGame
