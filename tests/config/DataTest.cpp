#include <gmock/gmock.h>

#include "config/data/NumberTexts.h"
#include "config/data/PlayMode.h"
#include "config/data/SceneItemInfo.h"
#include "config/data/SceneItemJson.h"
#include "config/data/SideGameData.h"
#include "config/db/SQLiteHelper.h"
#include "support/ErrorLines.h"

using namespace QuarinGame;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;
using testing::UnorderedElementsAre;

namespace {

// A place for an item in a search scene, as in the scene's file. "%" stands for the x coordinate.
constexpr const char* placeTemplate = R"({"pos":{"x":%,"y":2,"z":-1.5},"rotate":{"x":0,"y":90,"z":0},
    "scale":{"x":1,"y":1,"z":1},"type":1,"tilingX":0.5,"offsetY":0.25})";
std::string PlaceAt(const std::string& x) {
    return std::string(placeTemplate).replace(std::string(placeTemplate).find('%'), 1, x);
}

TEST(SceneItems, RemovedPlacesAreNotPickedAgain) {
    // Ids may be written as 10001.0. Unknown keys such as "new" or the misspelt "itemid" are ignored.
    auto scene = SceneItemJson::Read(
        "attic.json",
        R"({"lightMapName":"lm.png","new":1,"items":[{"itemID":10001.0,"itemName":"cup","itemPos":[)" +
            PlaceAt("1") + "," + PlaceAt("2") + R"(]},{"itemid":5,"itemName":"key in lower case"}]})");
    EXPECT_EQ(scene.lightMapName, "lm.png");
    auto& cup = *scene.items.at(10001);
    EXPECT_FALSE(scene.items.contains(5));

    EXPECT_TRUE(cup.PickPlace(/*removePlace=*/false));  // Both places can still be picked.
    auto first = cup.PickPlace(/*removePlace=*/true), second = cup.PickPlace(/*removePlace=*/true);
    ASSERT_TRUE(first && second);
    EXPECT_EQ(first->pos.x + second->pos.x, 3);  // places 1 and 2, in any order
    EXPECT_EQ(first->rotate.y, 90);
    EXPECT_EQ(first->tiling, Platform::Vec2(0.5f, 0));  // A missing tilingY is 0.
    EXPECT_FALSE(cup.PickPlace(/*removePlace=*/true)) << "no place may be left";
}

TEST(SceneItems, InvalidItemsAreLoggedAndSkipped) {
    ExpectErrorLine("attic.json: ");  // The whole file is invalid.
    EXPECT_THAT(SceneItemJson::Read("attic.json", "{\"items\":[").items, IsEmpty());

    ExpectErrorLine("attic.json, cup: ");  // The first place has no "rotate". A missing y or z is valid.
    ExpectErrorLine("item id duplicate ,item id:1, config info :attic.json");
    ExpectErrorLine("attic.json: ");  // The number 3 isn't an item.
    auto scene = SceneItemJson::Read("attic.json", R"({"items":[
        {"itemID":1,"itemName":"cup","itemPos":[{"pos":{"x":1}},)" +
                                                       PlaceAt("4") + R"(]},
        {"itemID":1,"itemName":"second cup"}, 3, {"itemID":2}]})");
    EXPECT_THAT(scene.items, SizeIs(2));
    EXPECT_EQ(scene.items.at(1)->itemName, "cup");
    EXPECT_THAT(scene.items.at(1)->itemPos, SizeIs(1));
}

TEST(SceneItems, TreatNullAsMissing) {
    auto scene = SceneItemJson::Read(
        "attic.json", R"({"lightMapName":null,"items":[{"itemID":1,"itemName":null,"itemPos":null}]})");
    EXPECT_EQ(scene.lightMapName, "");
    EXPECT_THAT(scene.items.at(1)->itemPos, IsEmpty());
}

TEST(SceneItems, AreWrittenForClientAndServer) {
    SceneItemInfo attic{.lightMapName = "lm.png"};
    SceneItemInfo::ItemPosInfo place{
        .pos = {1, 2, -3}, .type = SceneItemInfo::ItemType::Task, .tiling = {0.5f, 0.25f}};
    attic.items.push_back({10001, "cup", {place, {}}});

    auto scene = SceneItemJson::Read("attic.json", attic.Write());
    EXPECT_EQ(scene.lightMapName, "lm.png");
    auto& places = scene.items.at(10001)->itemPos;
    ASSERT_THAT(places, SizeIs(2));
    EXPECT_EQ(places[0].pos, place.pos);
    EXPECT_EQ(places[0].tiling, place.tiling);
    EXPECT_EQ(places[1].scale, Platform::Vec3(1));

    // "type" is the ItemType, and "percent" the probability that the server uses the place.
    EXPECT_EQ(SceneItemInfo::WriteForServer({{7, attic}}),
              R"({"sceneDatas":[{"groupId":7,"items":[{"itemID":10001,"itemName":"cup","itemPos":[)"
              R"({"percent":100.0,"pos":{"x":1.0,"y":2.0,"z":-3.0},"type":1},)"
              R"({"percent":100.0,"pos":{"x":0.0,"y":0.0,"z":0.0},"type":0}]}]}]})");
}

TEST(SideGames, AreReadFromTheirFiles) {
    // A chip is a piece, named by its row and column. M_dimention is the number of rows.
    ExpectErrorLine("jigsaw 2 has the chip 00 twice");
    auto jigsaws = JigsawGameData::ReadAll("Jigsaw.json", R"({"M_jon_datas":[
        {"M_template_id":2,"M_chips":[{"M_chip_name":"00"},{"M_chip_name":"00"}]},
        {"M_template_id":1,"M_dimention":4,"M_chips":[{"M_chip_name":"23","M_tex_anme":"a.png",
            "M_tex_size":{"M_x":-3,"M_y":4.5,"M_w":120,"M_h":100}}]}]})");
    ASSERT_THAT(jigsaws, SizeIs(1));
    EXPECT_EQ(jigsaws[0]->M_game_dimention, 4);
    ASSERT_TRUE(jigsaws[0]->GetChip(2, 3));
    EXPECT_EQ(jigsaws[0]->GetChip(2, 3)->texture, "a.png");
    EXPECT_EQ(jigsaws[0]->GetChip(2, 3)->place, (Platform::Rectangle{-3, 4.5f, 120, 100}));
    EXPECT_FALSE(jigsaws[0]->GetChip(3, 2));

    // The inner lists are the panels of the comic, each with the names of its video clips.
    auto comics = CartoonItemJson::ReadAll(
        "Cartoon.json",
        R"({"M_cartoons":[{"Item_id":1001,"M_cartoons":[{"M_names":["a","b"]},{"M_names":["a"]}]}]})");
    ASSERT_THAT(comics, SizeIs(1));
    EXPECT_THAT(comics[0]->M_cartoons, ElementsAre(ElementsAre("a", "b"), ElementsAre("a")));

    ExpectErrorLine("Cartoon.json: ");
    EXPECT_THAT(CartoonItemJson::ReadAll("Cartoon.json", "invalid"), IsEmpty());
}

TEST(NumberTexts, ReadInvalidNumbersAsZeroAndSkipIncompleteGroups) {
    EXPECT_THAT(ParseNumbers("3, 5,x,-8"), ElementsAre(3, 5, 0, -8));
    EXPECT_THAT(ParseNumbers(" "), IsEmpty());

    struct {
        const char* text;
        std::vector<std::vector<int64_t>> drops;  // props to win: count, chance, id
    } cases[] = {
        {"", {}},
        {"[{count:2,rate:500,value:10001},{count:1,rate:x,value: 7 }]", {{2, 500, 10001}, {1, 0, 7}}},
        {"1,2,3", {{1, 2, 3}}},
        // The first group has no rate. A count of more than 32 bits is invalid, but a value may have 64.
        {"[{count:1,value:3},{count:99999999999,rate:1,value:99999999999}]", {{0, 1, 99999999999}}},
    };
    for (auto& c : cases) {
        std::vector<std::vector<int64_t>> drops;
        for (auto& drop : CommonHelper::ParseDropOut(c.text))
            drops.push_back({drop.Count, drop.Rate, drop.Value});
        EXPECT_EQ(drops, c.drops) << c.text;
    }
    // How many props the player wins: one with the rate 700, or two with 300. The 5 has no rate.
    auto draws = ParseDraws("1:700,2:300,5");
    ASSERT_THAT(draws, SizeIs(2));
    EXPECT_EQ(draws[1].Count, 2);
    EXPECT_EQ(draws[1].Rate, 300);
    // The benefits of a player's title, as type and value.
    EXPECT_THAT(PlayerTitleHelper::GetRandData("{type:1,value:10},{type:2},{type:2,value:5}"),
                ElementsAre(RankData{1, 10}, RankData{2, 5}));
}

TEST(PlayMode, IsReadFromTheDigits) {
    // The digits from the left: the scene is dark (2), names are mirrored (2), and there are several copies
    // of an item to find (1). The last two have no meaning.
    PlayMode mode(22100);
    EXPECT_EQ(mode.scene, SceneMode::DARKER);
    EXPECT_EQ(mode.nameStyle, FindingMode::REVERSE_NAME);
    EXPECT_EQ(mode.ItemFindingMode, SceneItemFindingMode::OneItemMultipleTime);
    // The icon's name has a part for each of the three digits: here dark, mirrored, several copies.
    EXPECT_EQ(mode.GetModeIconName(), "icon_playmode_hei_fan_duo.png");
    // "pt" is normal. That is 0 for the scene, 1 for the names and 0 for the copies: 01000.
    EXPECT_EQ(PlayMode(1000).GetModeIconName(), "icon_playmode_pt_pt_pt.png");
    // An unknown digit, such as 0 for the names, leaves a gap.
    EXPECT_EQ(PlayMode(0).GetModeIconName(), "icon_playmode_pt__pt.png");
    EXPECT_EQ(PlayMode(99999).GetModeIconName(), "icon_playmode___.png");
}

TEST(DropLists, ShowUpToSixPropsThatAreNotGuaranteed) {
    SQLiteHelper::Initialize(":memory:");
    // merge has random drops, fixed2 guaranteed ones, each as "count,rate,prop". Only servers use numRate.
    SQLiteHelper::ExecuteQuery("create table conf_DropOut2 (id, numRate, merge, fixed2)");
    SQLiteHelper::ExecuteQuery(
        "insert into conf_DropOut2 values"
        " (1, '', '1,1,5|1,1,6|3,1,5|1,1,7', '1,1,7'),"
        " (2, '', '1,1,1|1,1,2|1,1,3|1,1,4|1,1,5|1,1,6|1,1,7|1,1,8', null)");
    EXPECT_THAT(CommonHelper::GetDropOuts(1), UnorderedElementsAre(5, 6));
    EXPECT_THAT(CommonHelper::GetDropOuts(2), SizeIs(6));
    EXPECT_THAT(CommonHelper::GetDropOuts(3), IsEmpty());  // There is no such row.
}

}  // namespace
