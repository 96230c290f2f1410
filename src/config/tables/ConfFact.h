#pragma once

namespace QuarinGame {

// All tables together.
namespace ConfFact {

bool ResLoaded();  // each table was completely read at least once
// The next Array() of each table reads it again.
void ReloadConfig();
bool IsReloadCompleted();  // returns true once after each reload, when all tables are loaded

}  // namespace ConfFact
}  // namespace QuarinGame
