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

// Makes the game's database of the sheets in a folder, as a spreadsheet writes them: "Prop.csv", or all of
// "Language/*.csv" where one table has several sheets. The items of a list are separated by ";". An empty
// cell is 0, an empty text or an empty list.
//
// Returns the complaints, each with file, row and column. With one of them no database is left, but somebody
// may examine it before, to find all that is wrong at once. Broken tables lack a row, or have a doubtful one.
using Examine =
    std::function<void(const QuarinGame::SqliteDatabase& tables, const std::set<std::string>& broken)>;
std::vector<std::string> MakeTables(const std::filesystem::path& sheets,
                                    const std::filesystem::path& database, const Examine& examine = {});

// What further languages lack, with file and rows. The game shows it in English.
std::vector<std::string> TextsLeftToTranslate(const std::filesystem::path& sheets);

// Every picture, sound, prefab and scene that the tables name, with file, row and column.
struct NamedAsset {
    std::string asset, where;
};
std::vector<NamedAsset> AssetsNamedIn(const std::filesystem::path& sheets);

}  // namespace Pack
