#pragma once
#include <filesystem>
#include <functional>
#include <set>
#include <string>
#include <vector>

namespace QuarinGame {
class SqliteDatabase;
}

namespace Pack {

// Creates the game's database from the CSV files of a folder: one file for each table, such as "Prop.csv", or
// a folder with several, such as "Language/*.csv". Items of lists are separated by ";". An empty cell means
// 0, an empty text or an empty list.
//
// Returns all errors, each with file, row and column. If there are any, deletes the database. Before that,
// calls `extraCheck` in any case, so that further checks can report their errors in the same run.
// `invalidTables` has the names of the tables with missing or invalid rows.
using ExtraCheck =
    std::function<void(const QuarinGame::SqliteDatabase& tables, const std::set<std::string>& invalidTables)>;
std::vector<std::string> MakeTables(const std::filesystem::path& sheets,
                                    const std::filesystem::path& database, const ExtraCheck& extraCheck = {});

// Lists the texts that are missing in further languages, by file and rows. The game shows nothing in their
// place.
std::vector<std::string> TextsLeftToTranslate(const std::filesystem::path& sheets);

// Returns all assets that the tables refer to, with file, row and column.
struct NamedAsset {
    std::string asset, where;
};
std::vector<NamedAsset> AssetsNamedIn(const std::filesystem::path& sheets);

}  // namespace Pack
