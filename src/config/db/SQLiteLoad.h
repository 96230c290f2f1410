#pragma once
#include "events/SafeAction.h"

namespace QuarinGame {

namespace SQLiteLoad {
// Takes the game's tables out of the bundles and opens them, then calls back. Once in a run: a later call
// does nothing. There is no game without tables, so when they can't be had the client says why and ends.
void LoadSQLite(SafeAction<> loaded);
}  // namespace SQLiteLoad

}  // namespace QuarinGame
