#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <set>
#include <sstream>

#include "config/data/SceneItemJson.h"
#include "config/tables/SceneTables.h"
#include "config/tables/StoryTables.h"
#include "pack/Tables.h"

using namespace QuarinGame;
namespace fs = std::filesystem;

namespace {

// The file of content/bundles/ that becomes this asset. Its last ending says what it is made of.
fs::path SourceOf(const std::string& asset) {
    for (auto& entry : fs::recursive_directory_iterator(fs::path(CONTENT) / "bundles"))
        if (entry.path().stem() == asset) return entry.path();
    return {};
}

TEST(Placements, OfTheGameHoldEnoughForEachSearch) {
    auto tables = fs::path(testing::TempDir()) / ("placements-" + std::to_string(getpid()) + ".db");
    ASSERT_THAT(Pack::MakeTables(fs::path(CONTENT) / "tables", tables), testing::IsEmpty());
    SQLiteHelper::Initialize(tables);
    fs::remove(tables);

    std::set<int64_t> lying;
    for (auto* row : ConfScene::Array()) {
        std::stringstream text;
        text << std::ifstream(SourceOf(row->exhibitGroupId)).rdbuf();
        auto scene = SceneItemJson::Read(row->exhibitGroupId, text.str());
        EXPECT_GE(static_cast<int>(scene.items.size()), row->exhibitTotal) << row->id;
        EXPECT_FALSE(SourceOf(scene.lightMapName).empty()) << scene.lightMapName;
        EXPECT_FALSE(SourceOf(row->thumbnail).empty()) << row->thumbnail;
        for (auto& [id, item] : scene.items) {
            lying.insert(id);
            auto* exhibit = Confexhibit::Get(id);
            EXPECT_TRUE(exhibit && !exhibit->assetName.empty())
                << row->exhibitGroupId << ": " << item->itemName;
            ASSERT_FALSE(item->itemPos.empty()) << item->itemName;
            for (auto& place : item->itemPos) {
                // Where the camera can look, between the clock above and the list of things below.
                Platform::Vec3 seen = place.pos * (10 / (10 + place.pos.z));
                EXPECT_LT(std::abs(seen.x), 8.7f) << item->itemName;
                EXPECT_LT(seen.y, 4.2f) << item->itemName;
                EXPECT_GT(seen.y, -3.8f) << item->itemName;
            }
        }
    }
    for (auto* task : ConfTask::Array()) {
        std::istringstream wanted(task->conditionExhibits);
        for (std::string id; std::getline(wanted, id, ',');)
            EXPECT_TRUE(lying.contains(std::stoll(id))) << "nobody finds " << id << " for task " << task->id;
    }
}

}  // namespace
