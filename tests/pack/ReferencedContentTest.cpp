#include "pack/ReferencedContent.h"

#include <gmock/gmock.h>

#include <fstream>

#include "support/ErrorLines.h"
#include "support/TablesFile.h"

using namespace QuarinGame;
namespace fs = std::filesystem;

// The packer compares the game's tables with the other content. Each part of this test adds rows and files
// that don't fit together, and then expects the errors that they cause. Errors name a row or a line.
//
// The scenes of the game are searches for objects in a room (their ids start at 10000), jigsaws (20000),
// comics (30000), and intros of cases (40000). A case is a row of the table Chapter.
TEST(Content, ReportsMissingAndInvalidContent) {
    auto content = fs::path(testing::TempDir()) / ("content-" + std::to_string(getpid()));
    auto write = [&](const char* file, const char* text) {
        fs::create_directories((content / file).parent_path());
        std::ofstream(content / file) << text;
    };
    auto expect = [](const char* error) { ExpectErrorLine(error); };  // Any other error fails the test.
    TablesFile tables;  // Errors number the rows from 2, because row 1 has the column names.

    // Each case has a map, with a child for each of its scenes. The child's name is the id of the scene.
    tables.Add(ConfChapter{.id = 3, .scenceIds = {10101, 10102, 10103, 30003}});
    write("bundles/file/Panel_case3.prefab.json", R"({ "rect": { "sizeDelta": [100, 80] }, "children": [
        { "name": "10101", "rect": { "anchoredPosition": [20, 10] } },
        { "name": "10102", "rect": { "anchoredPosition": [-20, 10] } },
        { "name": "10103", "rect": { "anchoredPosition": [20, 150] } } ] })");
    expect("Chapter.csv, row 2, scenceIds: Panel_case3.prefab has no child called 30003");
    expect("Panel_case3.prefab.json:3: 10102 covers 10101");
    expect("Panel_case3.prefab.json:4: 10103 is outside the map");

    // The column sceneInfoId has the number that starts the name of the jigsaw's picture.
    tables.Add(ConfJigsawScene{.id = 20001, .sceneInfoId = 1});
    tables.Add(ConfJigsawScene{.id = 20002, .sceneInfoId = 2});
    write("jigsaws/1-cup.svg", R"(<svg width="480" height="320"/>)");
    expect("JigsawScene.csv, row 3, sceneInfoId: no file in jigsaws/ has the number 2");
    expect("1-cup.svg:1: must have the width 480 and the height 480");

    // The pages of an intro are in a prefab. Here, the second page has the wrong name and no button.
    tables.Add(ConfCartoonScene{.id = 40001, .sceneInfoIds = {"intro.prefab"}});
    write("bundles/file/intro.prefab.json", R"({ "children": [
        { "name": "Panel_1", "children": [ { "name": "Button_next" } ] },
        { "name": "Panel_3" } ] })");
    expect("intro.prefab.json:3: this page must be called Panel_2");
    expect("intro.prefab.json:3: this page needs a Button_next");

    // Each comic has two pages, which are files: 1 and 2 belong to comic 30001, and 5 and 6 to comic 30003.
    tables.Add(ConfCartoonScene{.id = 30003});
    // The packer must not mistake stroke-width for the width.
    write("comics/5-tea.svg", R"(<svg stroke-width="2" width="450" height="300"/>)");
    write("comics/7-milk.svg", R"(<svg width="450" height="300"/>)");
    expect("CartoonScene.csv, row 3, id: no file in comics/ has the number 6");
    expect("7-milk.svg:1: no table refers to this file");

    // Each building needs a house in the plan of the city: the one whose node is its lockResource.
    tables.Add(ConfBuilding{.id = 1, .lockResource = "Group001", .unlockMaterial = {"hall_walls"}});
    tables.Add(ConfBuilding{.id = 2, .lockResource = "Group002"});
    write("bundles/town/town.city", R"({ "houses": [ { "node": "Group001" } ] })");
    expect("Building.csv, row 3, lockResource: no house in the plan of the city has the node Group002");

    // A label's text that looks like a key must be in the table Language. "Later" doesn't look like one.
    write("bundles/file/door.prefab.json", R"({ "Text": { "text": "door.shut" },
        "at": { "Text": { "text": "Later" } }, "Button": { "text": "door_titel" } })");
    expect("door.prefab.json:1: there is no text door.shut in Language");
    expect("door.prefab.json:2: there is no text door_titel in Language");

    constexpr int32_t namesAreBackwards = 2000;  // Names with less than 4 characters would be too easy.
    tables.Add(ConfScene{
        .id = 10101, .exhibitTotal = 4, .playMode = namesAreBackwards, .exhibitGroupId = "Hall_items.json"});
    tables.Add(Confexhibit{.id = 10001, .name = "exhibit.cup", .assetName = "cup.prefab"});
    tables.Add(ConfLanguage{.id = "exhibit.cup", .Chinese = "杯子", .English = "A Cup"});
    // Hall_items.json has the objects to find, called exhibits, and their possible places. Its source file
    // has another ".json" in the name. The camera can't show x = 9, and z = 90 is behind the wall.
    write("bundles/hall/Hall_items.json.json", R"({ "items": [
        { "itemID": 10001, "itemPos": [ { "pos": { "x": 1, "y": 1, "z": 0 } }, { "pos": { "x": 9, "y": 1, "z": 0 } } ] },
        { "itemID": 10002, "itemPos": [] },
        { "itemID": 10001, "itemPos": [ { "pos": { "x": 2, "y": 1, "z": 0 } }, { "pos": { "x": 3, "y": 1, "z": 90 } } ] } ] })");
    expect("Scene.csv, row 2, exhibitTotal: Hall_items.json has only 3 exhibits");
    expect("Hall_items.json.json:2: the camera can't show this place");
    expect("Hall_items.json.json:2: the name \"杯子\" is too short for a scene that shows names backwards");
    expect("Hall_items.json.json:3: exhibit 10002 needs at least one place");
    expect("Hall_items.json.json:3: exhibit 10002 isn't in exhibit.csv");
    expect("Hall_items.json.json:4: exhibit 10001 has two entries");
    expect("Hall_items.json.json:4: the name \"杯子\" is too short for a scene that shows names backwards");
    expect("Hall_items.json.json:4: this place is behind the wall, but the scene has no door");

    // A task leads to the scene in conditionSceneId, or without one to all scenes. Only 10101 has exhibits.
    tables.Add(ConfTask{.id = 1001, .conditionExhibits = "10001,10007"});
    tables.Add(ConfTask{.id = 1002, .conditionSceneId = 10102, .conditionExhibits = "10001"});
    expect("Task.csv, row 2, conditionExhibits: exhibit 10007 isn't in any scene to which the task leads");
    expect("Task.csv, row 3, conditionExhibits: exhibit 10001 isn't in any scene to which the task leads");

    // Guides of the tutorial: the client has classes for their steps and preconditions.
    Pack::GetSharedInput().clientDescription = *Platform::ParseSourceJson(
        "client.json", R"({ "guideSteps": [ "LoadTalk" ], "guideConditions": [ "FrameOpen" ] })");
    tables.Add(ConfGuidNew{.id = 1, .preFuncId = {11, 12}, .funcIds = {11, 13, 14}});
    tables.Add(ConfGuidNewFunction{.id = 11, .funcName = "FrameOpen"});
    tables.Add(ConfGuidNewFunction{.id = 12, .funcName = "LoadTalk"});
    tables.Add(ConfGuidNewFunction{.id = 13, .funcName = "LoadTalk"});
    tables.Add(ConfGuidNewFunction{.id = 14, .funcName = "LoadTlak"});
    tables.Add(ConfGuidNewFunction{.id = 15, .funcName = "FrameOpen"});  // not used by any guide yet
    expect("GuidNewFunction.csv, row 2, funcName: the client has no step called \"FrameOpen\"");
    expect("GuidNewFunction.csv, row 3, funcName: the client has no precondition called \"LoadTalk\"");
    expect("GuidNewFunction.csv, row 5, funcName: the client has no step called \"LoadTlak\"");

    Pack::IndexJsonFiles(content);
    SqliteDatabase database(tables.Path());
    database.Open();
    Pack::Bundle bundle;
    Pack::CheckReferencedContent(database, /*invalidTables=*/{}, content, bundle);
    // The packer looks for these assets later. Their names are derived from the tables. Those that the tables
    // have in full, such as cup.prefab, are collected elsewhere.
    std::vector<std::string> assets;
    for (auto& reference : bundle.references) assets.push_back(reference.name);
    EXPECT_THAT(assets, testing::ElementsAre("Panel_case3.prefab",    // the map of case 3
                                             "hall_walls_clone.mat",  // unlockMaterial + "_clone.mat"
                                             "icon_playmode_pt_fan_pt.png"));  // the icon of the play mode
    fs::remove_all(content);
}
