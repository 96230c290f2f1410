#pragma once

namespace QuarinGame {

// All tables at once.
namespace ConfFact {

bool ResLoaded();  // each was read whole at least once
// Whoever lists a table from now on gets it read anew.
void ReloadConfig();
bool IsReloadCompleted();  // true once after each reload, as soon as all are loaded

}  // namespace ConfFact
}  // namespace QuarinGame
