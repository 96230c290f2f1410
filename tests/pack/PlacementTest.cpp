#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <set>
#include <sstream>

#include "config/data/PlayMode.h"
#include "config/data/SceneItemJson.h"
#include "config/tables/SceneTables.h"
#include "config/tables/ServiceTables.h"
#include "config/tables/StoryTables.h"
#include "pack/Pack.h"
#include "pack/Tables.h"
#include "platform/system/Format.h"

using namespace QuarinGame;
using Platform::ReadAuthored;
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
        size_t knownByHeart = 0;
        for (auto& [id, item] : scene.items) {
            lying.insert(id);
            if (item->itemPos.size() == 1) ++knownByHeart;
            auto* exhibit = Confexhibit::Get(id);
            EXPECT_TRUE(exhibit && !exhibit->assetName.empty())
                << row->exhibitGroupId << ": " << item->itemName;
            // Written backwards, a short name is read at a glance.
            auto* name = ConfLanguage::Get(exhibit->name);
            if (PlayMode(row->playMode).names == FindingMode::REVERSE_NAME) {
                for (auto& text : {name->Chinese, name->English})
                    EXPECT_GE(Platform::ToCodePoints(text).size(), 4u) << text;
            }
            ASSERT_FALSE(item->itemPos.empty()) << item->itemName;
            for (auto& place : item->itemPos) {
                // Where the camera can look, between the clock above and the list of things below.
                Platform::Vec3 seen = place.pos * (10 / (10 + place.pos.z));
                EXPECT_LT(std::abs(seen.x), 8.7f) << item->itemName;
                EXPECT_LT(seen.y, 4.2f) << item->itemName;
                EXPECT_GT(seen.y, -3.8f) << item->itemName;
            }
        }
        EXPECT_LT(knownByHeart * 10, scene.items.size()) << row->exhibitGroupId << ": too much never moves";
    }
    for (auto* task : ConfTask::Array()) {
        std::istringstream wanted(task->conditionExhibits);
        for (std::string id; std::getline(wanted, id, ',');)
            EXPECT_TRUE(lying.contains(std::stoll(id))) << "nobody finds " << id << " for task " << task->id;
    }
}

TEST(Placements, LieInTheLightOfTheirPlaceUnlessTheySayOtherwise) {
    // The same piece of the wall is behind all three.
    auto file = ReadAuthored("room", R"({"items": [{"itemPos": [
        {"pos": {"x": 2, "y": 1.5, "z": 0}, "scale": {"x": 2, "y": 2}},
        {"pos": {"x": 1, "y": 0.75, "z": -5}, "scale": {"x": 1, "y": 1}},
        {"pos": {"x": 2, "y": 1.5, "z": 0}, "scale": {"x": 2, "y": 2}, "offsetX": 0.25}]}]})");
    Pack::FillInLight(*file);
    float offsets[]{0.55f, 0.55f, 0.25f};
    auto& places = file->Find("items")->items[0].Find("itemPos")->items;
    for (size_t i = 0; i < places.size(); ++i) {
        auto field = [&](const char* name) { return static_cast<float>(places[i].Find(name)->number); };
        EXPECT_FLOAT_EQ(field("tilingX"), 0.1f);
        EXPECT_FLOAT_EQ(field("tilingY"), 0.4f / 3);
        EXPECT_FLOAT_EQ(field("offsetX"), offsets[i]);
        EXPECT_FLOAT_EQ(field("offsetY"), 0.6f - 0.2f / 3);
    }
}

}  // namespace
