#include "pack/Complete.h"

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

// Reads the rows of a table and counts their numbers in the CSV file, where row 1 has the column names.
class Rows {
public:
    Rows(const SqliteDatabase& tables, const char* table, const char* columns)
        : m_table(table), m_rows(tables.ExecuteQuery(Join("select ", columns, " from conf_", table))) {}

    bool Next() { return ++m_number, m_rows.Read(); }
    template <class T>
    T Get(size_t column) const {
        return m_rows.Get<T>(column);
    }
    std::string Where(size_t column) const {
        return Join(m_table, ".csv, row ", m_number, ", ", m_rows.Columns[column]);
    }
    template <class... Parts>
    void ReportError(size_t column, const Parts&... parts) const {
        DebugUtil::LogError(Where(column), ": ", parts...);
    }

private:
    const char* m_table;
    DataTable m_rows;
    int m_number = 1;
};

class Checker {
public:
    Checker(const SqliteDatabase& tables, const fs::path& content, Bundle& bundle)
        : m_tables(tables), m_content(content), m_bundle(bundle) {}

    // Each case needs a map prefab with a place for each of its scenes.
    void CheckCases() {
        Rows cases(m_tables, "Chapter",
                   "id, scenceIds, id > coalesce((select cast(fieldValue as integer) from conf_ServiceConfig "
                   "where fieldName = 'OPEN_CHAPTERS'), id) as isClosed");
        while (cases.Next()) {
            auto name = Join("Panel_case", cases.Get<int64_t>(0), ".prefab");
            m_bundle.references.push_back({cases.Where(0), name});
            if (cases.Get<bool>(2))
                DebugUtil::Log(cases.Where(0), ": stays closed until OPEN_CHAPTERS counts it");
            auto map = ReadObject(name);
            if (!map) continue;
            std::map<std::pair<double, double>, int64_t> taken;
            auto size = Pair((*map)["rect"], "sizeDelta");
            for (int64_t scene : cases.Get<std::vector<int64_t>>(1)) {
                auto place = ChildOf(*map, Join(scene));
                if (!place) {
                    cases.ReportError(1, name, " has no place for ", scene);
                    continue;
                }
                auto at = Pair((*place)["rect"], "anchoredPosition");
                if (std::abs(at.first) > size.first / 2 || std::abs(at.second) > size.second / 2)
                    place->ReportError("lies beside the map");
                if (auto [other, isFree] = taken.emplace(at, scene); !isFree)
                    place->ReportError("lies on ", other->second);
            }
        }
    }

    void CheckDrawings() {
        Rows jigsaws(m_tables, "JigsawScene", "sceneInfoId"), comics(m_tables, "CartoonScene", "id");
        std::vector<Wanted> pictures, pages;
        while (jigsaws.Next()) pictures.push_back({jigsaws.Get<int32_t>(0), jigsaws.Where(0)});
        while (comics.Next()) {
            constexpr int64_t comic = 30000, intro = 40000;
            int64_t id = comics.Get<int64_t>(0);
            if (id >= intro) continue;
            int second = static_cast<int>(2 * (id - comic));  // comic 30001 has the pages 1 and 2
            for (int page : {second - 1, second}) pages.push_back({page, comics.Where(0)});
        }
        CheckDrawings("jigsaws", pictures, "480", "480");
        CheckDrawings("comics", pages, "450", "300");
    }

    // The pages of an intro must be numbered in order, and each needs a button to go on.
    void CheckIntros() {
        Rows comics(m_tables, "CartoonScene", "sceneInfoIds");
        while (comics.Next())
            for (auto& name : comics.Get<std::vector<std::string>>(0)) {
                auto comic = ReadObject(name);
                if (!comic) continue;
                int number = 0;
                for (auto& page : (*comic)["children"].items) {
                    auto wanted = Join("Panel_", ++number);
                    if (page.TextOf("name") != wanted) page.ReportError("this page must be called ", wanted);
                    auto whole = page;
                    Platform::ResolveIncludes(whole, ReadObject);
                    if (!HasBelow(whole, "Button_next")) page.ReportError("needs a Button_next to go on");
                }
                if (number == 0) comic->ReportError("needs a page");
            }
    }

    // Each building needs a house in the plan of the city, and materials for its unlocked state.
    void CheckHouses() {
        std::set<std::string> nodes;
        for (auto& entry : fs::recursive_directory_iterator(m_content / "bundles"))
            if (entry.path().extension() == ".city")
                if (auto plan = Platform::ParseSourceJson(entry.path(), ReadAll(entry.path())))
                    for (auto& house : (*plan)["houses"].items) nodes.insert(house.TextOf("node"));
        Rows houses(m_tables, "Building", "lockResource, unlockMaterial");
        while (houses.Next()) {
            if (auto node = houses.Get<std::string>(0); !nodes.contains(node))
                houses.ReportError(0, "no house in the plan of the city has the node ", node);
            for (auto& material : houses.Get<std::vector<std::string>>(1))
                m_bundle.references.push_back({houses.Where(1), material + "_clone.mat"});
        }
    }

    // Each room needs enough exhibits, and those that a task asks for must be in a room where it leads.
    void CheckRooms() {
        Rows exhibits(m_tables, "exhibit", "id, assetName, name");
        while (exhibits.Next())
            if (!exhibits.Get<std::string>(1).empty())
                m_exhibitNames[exhibits.Get<int64_t>(0)] = exhibits.Get<std::string>(2);
        std::map<int64_t, std::set<int64_t>> exhibitsByRoom;
        std::set<std::string> checked;
        Rows rooms(m_tables, "Scene", "exhibitGroupId, exhibitTotal, playMode, sceneInfo, id");
        while (rooms.Next()) {
            PlayMode mode(rooms.Get<int32_t>(2));
            m_bundle.references.push_back({rooms.Where(2), mode.GetModeIconName()});
            auto file = rooms.Get<std::string>(0);
            auto placements = ReadObject(file);
            if (!placements) continue;
            auto& things = (*placements)["items"].items;
            if (static_cast<int>(things.size()) < rooms.Get<int32_t>(1))
                rooms.ReportError(1, "only ", things.size(), " things lie in ", file);
            bool hasDoor = false;
            if (auto room = ReadObject(rooms.Get<std::string>(3) + ".scene"))
                for (auto& root : (*room)["roots"].items) {
                    Platform::ResolveIncludes(root, ReadObject);
                    CheckCamera(root);
                    hasDoor = hasDoor || HasDoor(root);
                }
            if (checked.insert(file).second) CheckPlacements(*placements, hasDoor);
            for (auto& thing : things) {
                int64_t id = IdOf(thing);
                exhibitsByRoom[rooms.Get<int64_t>(4)].insert(id);
                auto name = m_exhibitNames.find(id);
                if (mode.names == FindingMode::REVERSE_NAME && name != m_exhibitNames.end())
                    CheckNameBackwards(thing, name->second);
            }
        }
        Rows tasks(m_tables, "Task", "conditionExhibits, conditionSceneId");
        while (tasks.Next()) {
            auto scene = tasks.Get<int64_t>(1);
            std::istringstream wanted(tasks.Get<std::string>(0));
            for (std::string id; std::getline(wanted, id, ',');)
                if (std::none_of(exhibitsByRoom.begin(), exhibitsByRoom.end(), [&](auto& room) {
                        return (scene == 0 || scene == room.first) &&
                               room.second.contains(Platform::ParseIntegerOrZero(id));
                    }))
                    tasks.ReportError(0, id, " lies in no room where the task leads");
        }
    }

    // A label's text must be a key of the language table if it looks like one: "comic.case1.2",
    // "levelup_title", "where". Other texts, such as "Later" or "12 400", are placeholders that the
    // window replaces.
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
                if (isKey && !keys.contains(text)) member.ReportError("there is no text for ", text);
                visit(member);
            }
            for (auto& item : value.items) visit(item);
        };
        for (auto& [name, path] : GetContext().objectFiles)
            if (auto object = ReadObject(name)) visit(*object);
    }

    // The settings window needs a widget for each switch that the client's code declares.
    void CheckSwitches() {
        auto settings = ReadObject("panel_settings.prefab");
        auto* panel = settings ? ChildOf(*settings, "Image_right") : nullptr;
        if (!panel) return;
        std::vector<SourceJson> widgets;
        for (auto& wanted : GetContext().client["switches"].items) {
            auto* widget = ChildOf(*panel, wanted.text);
            if (!widget) {
                panel->ReportError("has no widget for the switch ", wanted.text);
                continue;
            }
            auto whole = *widget;
            Platform::ResolveIncludes(whole, ReadObject);
            for (auto& other : widgets)
                if (RectsOverlap(whole["rect"], other["rect"]))
                    widget->ReportError("lies on ", other.TextOf("name"));
            widgets.push_back(std::move(whole));
        }
    }

private:
    static bool HasBelow(SourceJson& object, const char* name) {
        auto& children = object["children"].items;
        return std::any_of(children.begin(), children.end(), [&](auto& child) {
            return child.TextOf("name") == name || HasBelow(child, name);
        });
    }
    static std::pair<double, double> Pair(const SourceJson& rect, const char* name) {
        auto* pair = rect.Find(name);
        return pair && pair->items.size() == 2 ? std::pair(pair->items[0].number, pair->items[1].number)
                                               : std::pair(0.0, 0.0);
    }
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

    struct Wanted {
        int number;
        std::string where;
    };
    void CheckDrawings(const char* folder, const std::vector<Wanted>& wanted, const std::string& width,
                       const std::string& height) {
        auto drawings = ReadDrawings(m_content / folder);
        std::set<int> shown;
        for (auto& [number, where] : wanted)
            if (shown.insert(number); !drawings.contains(number))
                DebugUtil::LogError(where, ": no drawing in ", folder, "/ has the number ", number);
        for (auto& [number, drawing] : drawings) {
            if (!shown.contains(number)) drawing.ReportError(1, "no table shows this drawing");
            if (SvgAttribute(drawing.bytes, "width") != width ||
                SvgAttribute(drawing.bytes, "height") != height)
                drawing.ReportError(1, "must have the width ", width, " and the height ", height);
        }
    }

    static int64_t IdOf(const SourceJson& thing) {
        auto* id = thing.Find("itemID");
        return id ? static_cast<int64_t>(id->number) : 0;
    }

    // Where exhibits cover each other, and which places are visible, is computed for this position alone.
    static void CheckCamera(SourceJson& object) {
        auto* place = object.TextOf("tag") == "MainCamera" ? object["transform"].Find("position") : nullptr;
        if (place && place->items.size() == 3 && place->items[2].number != -SceneItemJson::cameraWallDistance)
            place->ReportError("the camera of a room stands ", SceneItemJson::cameraWallDistance,
                               " units before its wall");
        for (auto& child : object["children"].items) CheckCamera(child);
    }

    static bool HasDoor(SourceJson& object) {
        auto& children = object["children"].items;
        return object.TextOf("tag") == "sceneDoor" || std::any_of(children.begin(), children.end(), HasDoor);
    }

    void CheckPlacements(SourceJson& placements, bool hasDoor) {
        auto& things = placements["items"].items;
        size_t onePlaceCount = 0;
        std::set<int64_t> ids;
        for (auto& thing : things) {
            if (!ids.insert(IdOf(thing)).second)
                thing.ReportError(IdOf(thing), " lies here already: one entry has all its places");
            auto& places = thing["itemPos"].items;
            if (!m_exhibitNames.contains(IdOf(thing)))
                thing.ReportError("exhibit.csv has no such thing to place");
            if (places.empty()) thing.ReportError("has no place");
            if (places.size() == 1) ++onePlaceCount;
            for (auto& place : places) {
                auto* at = place.Find("pos");
                auto number = [&](const char* axis) {
                    auto* found = at ? at->Find(axis) : nullptr;
                    return found ? found->number : 0;
                };
                // The part of the wall that the camera can show between the clock above and the list of
                // exhibits below.
                double near =
                    SceneItemJson::cameraWallDistance / (SceneItemJson::cameraWallDistance + number("z"));
                double x = number("x") * near, y = number("y") * near;
                if (std::abs(x) > 8.7 || y > 4.2 || y < -3.8) place.ReportError("nobody can look there");
                if (number("z") > 0 && !hasDoor)
                    place.ReportError("lies behind the wall, and no door leads there");
            }
        }
        if (onePlaceCount * 10 >= things.size() && !things.empty())
            placements.ReportError(onePlaceCount, " of ", things.size(), " things have only one place");
    }

    // Short names would be too easy to read backwards.
    void CheckNameBackwards(const SourceJson& thing, const std::string& key) {
        auto texts =
            m_tables.ExecuteQuery("select Chinese, English from conf_Language where id = " + SqlLiteral(key));
        while (texts.Read())
            for (size_t language : {0, 1})
                if (auto name = texts.Get<std::string>(language); Platform::ToCodePoints(name).size() < 4)
                    thing.ReportError("\"", name, "\" is too short for a room that writes names backwards");
    }

    const SqliteDatabase& m_tables;
    const fs::path& m_content;
    Bundle& m_bundle;
    std::map<int64_t, std::string> m_exhibitNames;  // language keys of the exhibits that can be placed, by id
};

}  // namespace

void CheckReferencedContent(const SqliteDatabase& tables, const std::set<std::string>& broken,
                            const fs::path& content, Bundle& bundle) {
    Checker checker(tables, content, bundle);
    auto areWhole = [&](auto*... needed) { return (!broken.contains(needed) && ...); };
    if (areWhole("Chapter", "ServiceConfig")) checker.CheckCases();
    if (areWhole("JigsawScene", "CartoonScene")) checker.CheckDrawings();
    if (areWhole("CartoonScene")) checker.CheckIntros();
    if (areWhole("Building")) checker.CheckHouses();
    if (areWhole("Scene", "exhibit", "Task", "Language")) checker.CheckRooms();
    if (areWhole("Language")) checker.CheckLabels();
    checker.CheckSwitches();
}

}  // namespace Pack
