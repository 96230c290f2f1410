#pragma once
#include <filesystem>
#include <set>
#include <string>

#include "pack/Pack.h"

namespace QuarinGame {
class SqliteDatabase;
}

namespace Pack {

// What the tables want of everything else in a content folder, and what the game names by itself: the map of
// each case, the pages of each comic, enough things in each room, a widget for each switch. What is missing
// costs an error line with file and row. The assets among it are mentioned in the bundle, since only the end
// of all packing tells whether they are there. Nothing is asked of what needs a broken table.
void CheckWhatTablesWant(const QuarinGame::SqliteDatabase& tables, const std::set<std::string>& broken,
                         const std::filesystem::path& content, Bundle& bundle);

}  // namespace Pack
