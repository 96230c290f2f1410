#include "pack/ReferencedContent.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <functional>
#include <map>
#include <set>
#include <sstream>

#include "config/data/PlayMode.h"
#include "config/data/SceneItemJson.h"
#include "config/db/SqliteDatabase.h"
#include "platform/system/Format.h"

using namespace QuarinGame;
using Platform::Join;
namespace fs = std::filesystem;

namespace Pack {

namespace {

// Reads some columns of a table, row by row. Its errors name the row in the table's CSV file, whose row 1 has
// the column names. Columns are given by their index in the constructor's list.
class Rows {
public:
    Rows(const SqliteDatabase& tables, const char* table, const char* columns)
        : m_table(table), m_rows(tables.ExecuteQuery(Join("select ", columns, " from conf_", table))) {}

    bool Next() { return ++m_csvRow, m_rows.Read(); }
    template <class T>
    T Get(size_t column) const {
        return m_rows.Get<T>(column);
    }
    std::string CellName(size_t column) const {
        return Join(m_table, ".csv, row ", m_csvRow, ", ", m_rows.Columns[column]);
    }
    template <class... Parts>
    void ReportError(size_t column, const Parts&... parts) const {
        DebugUtil::LogError(CellName(column), ": ", parts...);
    }

private:
    const char* m_table;
    DataTable m_rows;
    int m_csvRow = 1;
};

// Each check compares some tables with the files that they require. Required assets are added to
// m_bundle.references: the packer reports missing ones when it has packed all bundles.
class Checker {
public:
    Checker(const SqliteDatabase& tables, const fs::path& content, Bundle& bundle)
        : m_tables(tables), m_content(content), m_bundle(bundle) {}

    // Each case (a row of Chapter) needs a prefab with its map, and there a child for each of its scenes,
    // called like the scene's id. Cases with an id above OPEN_CHAPTERS are closed.
    void CheckCases() {
        Rows cases(m_tables, "Chapter",
                   "id, scenceIds, id > coalesce((select cast(fieldValue as integer) from conf_ServiceConfig "
                   "where fieldName = 'OPEN_CHAPTERS'), id) as isClosed");
        while (cases.Next()) {
            auto name = Join("Panel_case", cases.Get<int64_t>(0), ".prefab");
            m_bundle.references.push_back({cases.CellName(0), name});
            if (cases.Get<bool>(2))
                DebugUtil::Log(
                    cases.CellName(0),
                    ": players can't open this case: OPEN_CHAPTERS in ServiceConfig.csv is less than its id");
            auto map = ReadJsonFile(name);
            if (!map) continue;
            std::map<int64_t, std::pair<double, double>> places;  // centres of the photographs, by scene id
            auto size = Pair((*map)["rect"], "sizeDelta");
            for (int64_t scene : cases.Get<std::vector<int64_t>>(1)) {
                auto object = ChildOf(*map, Join(scene));
                if (!object) {
                    cases.ReportError(1, name, " has no child called ", scene, ", the place of this scene");
                    continue;
                }
                auto position = Pair((*object)["rect"], "anchoredPosition");
                if (std::abs(position.first) > size.first / 2 || std::abs(position.second) > size.second / 2)
                    object->ReportError(scene, " is outside the map");
                // Of scene_photo.prefab, without its white edge, which may be covered.
                constexpr double photoSize = 130;
                for (auto& [other, place] : places)
                    if (std::abs(position.first - place.first) < photoSize &&
                        std::abs(position.second - place.second) < photoSize)
                        object->ReportError(scene, " covers ", other);
                places[scene] = position;
            }
        }
    }

    // Each jigsaw needs a picture, the file with the number sceneInfoId, and each comic two pages. Intros of
    // cases are in the same table as comics, but have prefabs instead.
    void CheckPictures() {
        Rows jigsaws(m_tables, "JigsawScene", "sceneInfoId"), comics(m_tables, "CartoonScene", "id");
        std::vector<NeededFile> pictures, pages;
        while (jigsaws.Next()) pictures.push_back({jigsaws.Get<int32_t>(0), jigsaws.CellName(0)});
        while (comics.Next()) {
            constexpr int64_t firstComicId = 30001, firstIntroId = 40000;
            int64_t id = comics.Get<int64_t>(0);
            if (id >= firstIntroId) continue;
            int firstPage = static_cast<int>(2 * (id - firstComicId)) + 1;
            for (int page : {firstPage, firstPage + 1}) pages.push_back({page, comics.CellName(0)});
        }
        CheckNumberedFiles("jigsaws", pictures, /*width=*/"480", /*height=*/"480");
        CheckNumberedFiles("comics", pages, /*width=*/"450", /*height=*/"300");
    }

    // The pages of an intro must be numbered in order, and each needs a button to go on.
    void CheckIntros() {
        Rows intros(m_tables, "CartoonScene", "sceneInfoIds");  // prefabs of intros, none for comics
        while (intros.Next())
            for (auto& name : intros.Get<std::vector<std::string>>(0)) {
                auto intro = ReadJsonFile(name);
                if (!intro) continue;
                int number = 0;
                for (auto& page : (*intro)["children"].items) {
                    auto expectedName = Join("Panel_", ++number);
                    if (page.TextOf("name") != expectedName)
                        page.ReportError("this page must be called ", expectedName);
                    // Adds included files to a copy: the original keeps its own file and line for errors.
                    auto resolved = page;
                    Platform::ResolveIncludes(resolved, ReadJsonFile);
                    if (!HasDescendant(resolved, "Button_next"))
                        page.ReportError("this page needs a Button_next, which leads to the next page");
                }
                if (number == 0) intro->ReportError("an intro needs at least one page");
            }
    }

    // Each building needs a house in the plan of the city. The "node" of the house, the name of its object in
    // the scene, must be the building's lockResource. A building also needs materials for its unlocked state,
    // which the client loads from files that end in _clone.mat.
    void CheckBuildings() {
        std::set<std::string> nodes;
        for (auto& entry : fs::recursive_directory_iterator(m_content / "bundles"))
            if (entry.path().extension() == ".city")
                if (auto plan = Platform::ParseSourceJson(entry.path(), ReadAll(entry.path())))
                    for (auto& house : (*plan)["houses"].items) nodes.insert(house.TextOf("node"));
        Rows buildings(m_tables, "Building", "lockResource, unlockMaterial");
        while (buildings.Next()) {
            if (auto node = buildings.Get<std::string>(0); !nodes.contains(node))
                buildings.ReportError(0, "no house in the plan of the city has the node ", node);
            for (auto& material : buildings.Get<std::vector<std::string>>(1))
                m_bundle.references.push_back({buildings.CellName(1), material + "_clone.mat"});
        }
    }

    // Each search scene needs enough exhibits, the objects that players search for. An exhibit that a task
    // asks for must be in the task's scene or, if the task has none, in any scene.
    void CheckSearchScenes() {
        Rows exhibits(m_tables, "exhibit", "id, assetName, name");  // assetName: the prefab for scenes
        while (exhibits.Next())
            if (!exhibits.Get<std::string>(1).empty())
                m_placeableExhibits[exhibits.Get<int64_t>(0)] = exhibits.Get<std::string>(2);
        std::map<int64_t, std::set<int64_t>> exhibitsByScene;
        std::set<std::string> checkedFiles;
        enum { exhibitGroupId, exhibitTotal, playMode, sceneInfo, sceneId };
        Rows scenes(m_tables, "Scene", "exhibitGroupId, exhibitTotal, playMode, sceneInfo, id");
        while (scenes.Next()) {
            PlayMode mode(scenes.Get<int32_t>(playMode));
            m_bundle.references.push_back({scenes.CellName(playMode), mode.GetModeIconName()});
            auto file = scenes.Get<std::string>(exhibitGroupId);  // the exhibits and their possible places
            auto placements = ReadJsonFile(file);
            if (!placements) continue;
            auto& items = (*placements)["items"].items;
            if (static_cast<int>(items.size()) < scenes.Get<int32_t>(exhibitTotal))
                scenes.ReportError(exhibitTotal, file, " has only ", items.size(), " exhibits");
            bool hasDoor = false;
            if (auto scene = ReadJsonFile(scenes.Get<std::string>(sceneInfo) + ".scene"))
                for (auto& root : (*scene)["roots"].items) {
                    Platform::ResolveIncludes(root, ReadJsonFile);
                    CheckCamera(root);
                    hasDoor = hasDoor || HasDoor(root);
                }
            if (checkedFiles.insert(file).second) CheckPlacements(*placements, hasDoor);
            for (auto& item : items) {
                int64_t id = IdOf(item);
                exhibitsByScene[scenes.Get<int64_t>(sceneId)].insert(id);
                auto nameKey = m_placeableExhibits.find(id);
                if (mode.nameStyle == FindingMode::REVERSE_NAME && nameKey != m_placeableExhibits.end())
                    CheckLengthOfReversedName(item, nameKey->second);
            }
        }
        Rows tasks(m_tables, "Task", "conditionExhibits, conditionSceneId");
        while (tasks.Next()) {
            auto scene = tasks.Get<int64_t>(1);
            std::istringstream ids(tasks.Get<std::string>(0));
            for (std::string id; std::getline(ids, id, ',');)
                if (std::none_of(exhibitsByScene.begin(), exhibitsByScene.end(), [&](auto& entry) {
                        return (scene == 0 || scene == entry.first) &&
                               entry.second.contains(Platform::ParseIntegerOrZero(id));
                    }))
                    tasks.ReportError(0, "exhibit ", id, " isn't in any scene to which the task leads");
        }
    }

    // A label's text that looks like a key ("comic.case1.2", "levelup_title", "where") must be one of the
    // language table. Other texts, such as "Later" or "12 400", are placeholders that the window replaces.
    void CheckLabels() {
        std::set<std::string> keys;
        Rows texts(m_tables, "Language", "id");
        while (texts.Next()) keys.insert(texts.Get<std::string>(0));
        std::function<void(const SourceJson&)> visit = [&](const SourceJson& value) {
            for (auto& [name, member] : value.members) {
                auto& text = member.text;
                bool isKey = name == "text" && !text.empty() && std::isalpha(text[0]) &&
                             (std::islower(text[0]) || text.find_first_of("._") != text.npos) &&
                             std::all_of(text.begin(), text.end(),
                                         [](char c) { return std::isalnum(c) || c == '.' || c == '_'; });
                if (isKey && !keys.contains(text))
                    member.ReportError("there is no text ", text, " in Language");
                visit(member);
            }
            for (auto& item : value.items) visit(item);
        };
        for (auto& [name, path] : GetSharedInput().jsonFiles)  // prefabs, scenes and others
            if (auto object = ReadJsonFile(name)) visit(*object);
    }

    // Switches are settings that the player can turn on and off. clientDescription, which is generated from
    // the client's code, lists the widgets that the settings window needs for them.
    void CheckSwitches() {
        auto settings = ReadJsonFile("panel_settings.prefab");
        auto* panel = settings ? ChildOf(*settings, "Image_right") : nullptr;
        if (!panel) return;
        std::vector<SourceJson> widgets;
        for (auto& name : GetSharedInput().clientDescription["switches"].items) {
            auto* widget = ChildOf(*panel, name.text);
            if (!widget) {
                panel->ReportError("has no widget for the switch ", name.text);
                continue;
            }
            auto resolved = *widget;
            Platform::ResolveIncludes(resolved, ReadJsonFile);
            for (auto& other : widgets)
                if (RectsOverlap(resolved["rect"], other["rect"]))
                    widget->ReportError(name.text, " overlaps ", other.TextOf("name"));
            widgets.push_back(std::move(resolved));
        }
    }

    // The steps and preconditions of the tutorial's guides are classes of the client. Both are rows of
    // GuidNewFunction; the tables that refer to a row decide which it is.
    void CheckGuideSteps() {
        std::set<int64_t> steps, conditions;
        auto collect = [this](std::set<int64_t>& ids, const char* table, const char* column) {
            Rows rows(m_tables, table, column);
            while (rows.Next())
                for (auto id : rows.Get<std::vector<int64_t>>(0)) ids.insert(id);
        };
        collect(conditions, "GuidNew", "preFuncId");
        collect(steps, "GuidNew", "initFuncIds");
        collect(steps, "GuidNew", "funcIds");
        collect(steps, "GuidNewFunction", "nextFuncID");
        Rows functions(m_tables, "GuidNewFunction", "id, funcName");
        while (functions.Next()) {
            auto id = functions.Get<int64_t>(0);
            auto name = functions.Get<std::string>(1);
            auto check = [&](const char* knownNames, const char* kind) {
                auto& known = GetSharedInput().clientDescription[knownNames].items;
                if (std::none_of(known.begin(), known.end(), [&](auto& item) { return item.text == name; }))
                    functions.ReportError(1, "the client has no ", kind, " called \"", name, "\"");
            };
            if (steps.contains(id)) check("guideSteps", "step");
            if (conditions.contains(id)) check("guideConditions", "precondition");
        }
    }

private:
    static bool HasDescendant(SourceJson& object, const char* name) {
        auto& children = object["children"].items;
        return std::any_of(children.begin(), children.end(), [&](auto& child) {
            return child.TextOf("name") == name || HasDescendant(child, name);
        });
    }
    // Reads a list of two numbers, such as "sizeDelta": [780, 344]. Returns zeros if it is missing.
    static std::pair<double, double> Pair(const SourceJson& rect, const char* name) {
        auto* pair = rect.Find(name);
        return pair && pair->items.size() == 2 ? std::pair(pair->items[0].number, pair->items[1].number)
                                               : std::pair(0.0, 0.0);
    }
    // For rects of the same size and with the same anchors.
    static bool RectsOverlap(const SourceJson& a, const SourceJson& b) {
        auto [x, y] = Pair(a, "anchoredPosition");
        auto [otherX, otherY] = Pair(b, "anchoredPosition");
        auto [width, height] = Pair(a, "sizeDelta");
        return std::abs(x - otherX) < width && std::abs(y - otherY) < height;
    }
    static SourceJson* ChildOf(SourceJson& object, const std::string& name) {
        auto& children = object["children"].items;
        auto found = std::find_if(children.begin(), children.end(),
                                  [&](auto& child) { return child.TextOf("name") == name; });
        return found == children.end() ? nullptr : &*found;
    }

    struct NeededFile {
        int number;         // the number that starts the file name
        std::string where;  // the cell that refers to it, for the error message
    };
    // The files in the folder must be the needed ones, each an SVG picture of this size.
    void CheckNumberedFiles(const char* folder, const std::vector<NeededFile>& neededFiles,
                            const std::string& width, const std::string& height) {
        auto pictures = ReadNumberedFiles(m_content / folder);
        std::set<int> needed;
        for (auto& [number, where] : neededFiles)
            if (needed.insert(number); !pictures.contains(number))
                DebugUtil::LogError(where, ": no file in ", folder, "/ has the number ", number);
        for (auto& [number, picture] : pictures) {
            if (!needed.contains(number)) picture.ReportError(/*line=*/1, "no table refers to this file");
            if (SvgAttribute(picture.bytes, "width") != width ||
                SvgAttribute(picture.bytes, "height") != height)
                picture.ReportError(/*line=*/1, "must have the width ", width, " and the height ", height);
        }
    }

    static int64_t IdOf(const SourceJson& item) {
        auto* id = item.Find("itemID");
        return id ? static_cast<int64_t>(id->number) : 0;
    }

    // The main camera must have a fixed distance from the wall, because the game and CheckPlacements use that
    // distance to compute what it sees.
    static void CheckCamera(SourceJson& object) {
        auto* position =
            object.TextOf("tag") == "MainCamera" ? object["transform"].Find("position") : nullptr;
        constexpr float z = -SceneItemJson::cameraWallDistance;
        if (position && position->items.size() == 3 && position->items[2].number != z)
            position->ReportError("the main camera of a search scene must have z = ", z);
        for (auto& child : object["children"].items) CheckCamera(child);
    }

    // A door leads to a second camera, which shows the places behind the wall.
    static bool HasDoor(SourceJson& object) {
        auto& children = object["children"].items;
        return object.TextOf("tag") == "sceneDoor" || std::any_of(children.begin(), children.end(), HasDoor);
    }

    // Checks the file that lists the possible places of each exhibit in a scene.
    void CheckPlacements(SourceJson& placements, bool hasDoor) {
        auto& items = placements["items"].items;
        size_t onePlaceCount = 0;
        std::set<int64_t> ids;
        for (auto& item : items) {
            int64_t id = IdOf(item);
            if (!ids.insert(id).second)
                item.ReportError("exhibit ", id, " has two entries: write all its places in one");
            auto& places = item["itemPos"].items;
            if (!m_placeableExhibits.contains(id))
                item.ReportError("exhibit ", id, " isn't in exhibit.csv, or has no assetName there");
            if (places.empty()) item.ReportError("exhibit ", id, " needs at least one place in itemPos");
            if (places.size() == 1) ++onePlaceCount;
            for (auto& place : places) {
                auto* position = place.Find("pos");
                auto coordinate = [&](const char* axis) {
                    auto* found = position ? position->Find(axis) : nullptr;
                    return found ? found->number : 0;
                };
                // Where the line from the camera to the exhibit meets the wall (z = 0).
                double magnification =
                    SceneItemJson::cameraWallDistance / (SceneItemJson::cameraWallDistance + coordinate("z"));
                double x = coordinate("x") * magnification, y = coordinate("y") * magnification;
                // The visible part of the wall, between the clock above and the list of exhibits below.
                constexpr double right = 8.7, top = 4.2, bottom = -3.8;
                if (std::abs(x) > right || y > top || y < bottom)
                    place.ReportError("the camera can't show this place");
                if (coordinate("z") > 0 && !hasDoor)
                    place.ReportError("this place is behind the wall, but the scene has no door");
            }
        }
        if (onePlaceCount * 10 >= items.size() && !items.empty())
            placements.ReportError(onePlaceCount, " of ", items.size(),
                                   " exhibits have only one place; more than 90 % must have several");
    }

    // In some scenes, names are written backwards. Short ones would be too easy to read.
    void CheckLengthOfReversedName(const SourceJson& item, const std::string& nameKey) {
        auto texts = m_tables.ExecuteQuery("select Chinese, English from conf_Language where id = " +
                                           SqlLiteral(nameKey));
        while (texts.Read())
            for (size_t language : {0, 1})
                if (auto name = texts.Get<std::string>(language); Platform::ToCodePoints(name).size() < 4)
                    item.ReportError("the name \"", name,
                                     "\" is too short for a scene that shows names backwards");
    }

    const SqliteDatabase& m_tables;
    const fs::path& m_content;
    Bundle& m_bundle;
    std::map<int64_t, std::string> m_placeableExhibits;  // text keys of their names, by id
};

}  // namespace

void CheckReferencedContent(const SqliteDatabase& tables, const std::set<std::string>& invalidTables,
                            const fs::path& content, Bundle& bundle) {
    Checker checker(tables, content, bundle);
    // Errors in a table would cause further ones here, so each check needs valid tables.
    auto areValid = [&](auto*... needed) { return (!invalidTables.contains(needed) && ...); };
    if (areValid("Chapter", "ServiceConfig")) checker.CheckCases();
    if (areValid("JigsawScene", "CartoonScene")) checker.CheckPictures();
    if (areValid("CartoonScene")) checker.CheckIntros();
    if (areValid("Building")) checker.CheckBuildings();
    if (areValid("Scene", "exhibit", "Task", "Language")) checker.CheckSearchScenes();
    if (areValid("Language")) checker.CheckLabels();
    checker.CheckSwitches();
    if (areValid("GuidNew", "GuidNewFunction")) checker.CheckGuideSteps();
}

}  // namespace Pack
