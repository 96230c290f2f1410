#pragma once
#include "events/SafeAction.h"

namespace QuarinGame {

namespace SQLiteLoad {
// Loads the game's tables from the bundles, opens them, and then calls loaded. Only the first successful call
// does this; later ones do nothing. If there are no tables, the client logs the reason and ends.
void LoadSQLite(SafeAction<> loaded);
}  // namespace SQLiteLoad

}  // namespace QuarinGame
