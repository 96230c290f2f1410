#pragma once
#include <filesystem>
#include <set>
#include <string>

#include "pack/Pack.h"

namespace QuarinGame {
class SqliteDatabase;
}

namespace Pack {

// Checks that the rest of the content has all that the tables and the client's code require: the map of each
// case, the pages of each comic, enough exhibits in each search scene, a widget for each switch, a class
// for each step of the tutorial. Logs an error with file and row for anything that is missing. Required
// assets are added to the bundle's references, because only after packing all bundles is it known whether
// they exist. Skips checks that need one of the invalid tables.
void CheckReferencedContent(const QuarinGame::SqliteDatabase& tables,
                            const std::set<std::string>& invalidTables, const std::filesystem::path& content,
                            Bundle& bundle);

}  // namespace Pack
