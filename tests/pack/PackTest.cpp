#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <set>

#include "support/ShellWord.h"

namespace fs = std::filesystem;
using testing::HasSubstr;

namespace {

// Runs the packer program on a small content folder. It packs each folder below "bundles" into a bundle.
class Pack : public testing::Test {
protected:
    void SetUp() override {
        fs::create_directories(folder / "tables");
        fs::create_directories(folder / "jigsaws");
        fs::create_directories(folder / "comics");
        // CONTENT is the folder with the sources of the game's content. Copy its tables without their rows:
        // only the settings in ServiceConfig are required.
        auto tables = fs::path(CONTENT) / "tables";
        for (auto& sheet : fs::recursive_directory_iterator(tables)) {
            auto copy = folder / "tables" / fs::relative(sheet.path(), tables);
            if (sheet.is_directory()) {
                fs::create_directory(copy);
                continue;
            }
            std::string columnNames;
            std::getline(std::ifstream(sheet.path()), columnNames);
            std::ofstream(copy) << columnNames;
        }
        fs::copy(tables / "ServiceConfig.csv", folder / "tables", fs::copy_options::overwrite_existing);
        Write("lamp/lamp.png.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" width="8" height="8"/>)");
        Write("desk/desk.prefab.json", R"({ "name": "desk", "Text": { "text": "OK" } })");
    }
    void TearDown() override { fs::remove_all(folder); }

    // Writes a source file below "bundles": "lamp/lamp.png.svg" is packed into lamp.bundle.
    void Write(const std::string& file, const std::string& text) {
        auto path = folder / "bundles" / file;
        fs::create_directories(path.parent_path());
        std::ofstream(path) << text;
    }
    // Returns what the packer prints; empty if there are no errors. client.json tells it which components the
    // client has.
    std::string Run() {
        auto program = fs::read_symlink("/proc/self/exe").parent_path();
        auto errors = folder / "errors";
        auto command = ShellWord(program / "pack") + " " + ShellWord(folder) + " " +
                       ShellWord(program / "client.json") + " " + ShellWord(folder / "out") + " 2> " +
                       ShellWord(errors);
        std::ignore = std::system(command.c_str());
        std::ifstream file(errors);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    struct InvalidFile {
        const char *file, *text, *error;  // error: a part of what the packer must print
    };
    // Runs the packer once for each file, which must be in "a" or "../comics", and deletes it afterwards.
    void ExpectErrors(std::initializer_list<InvalidFile> invalidFiles) {
        for (auto& [file, text, error] : invalidFiles) {
            Write(file, text);
            EXPECT_THAT(Run(), HasSubstr(error));
            fs::remove_all(folder / "bundles/a");
            fs::remove_all(folder / "comics");
            fs::create_directory(folder / "comics");
        }
    }
    std::string ReadPacked(const char* file) const {
        std::ifstream stream(folder / "out" / file, std::ios::binary);
        return {std::istreambuf_iterator<char>(stream), {}};
    }

    const fs::path folder = fs::temp_directory_path() / ("pack-" + std::to_string(getpid()));
};

TEST_F(Pack, PacksOnlyChangedBundles) {
    EXPECT_EQ(Run(), "");
    auto lampTime = fs::last_write_time(folder / "out/lamp.bundle"),
         deskTime = fs::last_write_time(folder / "out/desk.bundle");
    Write("desk/desk.prefab.json", R"({ "name": "desk", "Text": { "text": "Later" } })");
    EXPECT_EQ(Run(), "");
    EXPECT_EQ(fs::last_write_time(folder / "out/lamp.bundle"), lampTime);
    EXPECT_NE(fs::last_write_time(folder / "out/desk.bundle"), deskTime);
}

TEST_F(Pack, RepacksBundlesThatIncludeAChangedFile) {
    Write("room/room.prefab.json", R"({ "children": [ { "include": "corner.prefab" } ] })");
    Write("room/corner.prefab.json", R"({ "include": "desk.prefab" })");
    Write("hall/hall.prefab.json", R"({ "name": "hall" })");
    EXPECT_EQ(Run(), "");
    auto timeOf = [this](const char* bundle) { return fs::last_write_time(folder / "out" / bundle); };
    auto roomTime = timeOf("room.bundle"), hallTime = timeOf("hall.bundle");
    Write("desk/desk.prefab.json", R"({ "name": "desk", "Text": { "text": "Later" } })");
    EXPECT_EQ(Run(), "");
    EXPECT_NE(timeOf("room.bundle"), roomTime);
    EXPECT_EQ(timeOf("hall.bundle"), hallTime);
}

TEST_F(Pack, KeepsThePreviousOutputIfThereAreErrors) {
    EXPECT_EQ(Run(), "");
    auto desk = ReadPacked("desk.bundle");
    Write("desk/desk.prefab.json", R"({ "name": "desk", "Text": { "text": "Later" } })");
    Write("lamp/lamp.png.svg", "<svg");
    EXPECT_THAT(Run(), HasSubstr("lamp.png.svg:1: "));
    EXPECT_EQ(ReadPacked("desk.bundle"), desk);

    Write("lamp/lamp.png.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>)");
    EXPECT_EQ(Run(), "");
    EXPECT_NE(ReadPacked("desk.bundle"), desk);
    // The list of bundles contains the new file size of desk.bundle.
    EXPECT_THAT(ReadPacked("bundlemap.map.txt"), HasSubstr(std::to_string(ReadPacked("desk.bundle").size())));
}

TEST_F(Pack, ProducesIdenticalFilesInEveryTimeZone) {
    std::set<std::string> bundles;
    for (auto* zone : {"UTC", "ABC-10"}) {  // the second is 10 hours ahead
        setenv("TZ", zone, 1);
        fs::remove_all(folder / "out");
        EXPECT_EQ(Run(), "");
        bundles.insert(ReadPacked("desk.bundle"));
    }
    EXPECT_EQ(bundles.size(), 1u);
}

TEST_F(Pack, ReportsErrorsWithFileAndLine) {
    ExpectErrors({
        {"a/a.prefab.json", "{ \"name\":\n }", "a.prefab.json:2: "},
        {"a/a.mat.json", "{ \"values\": {\n \"_MainTex\": \"nix.png\" } }",
         "a.mat.json:2: unknown asset \"nix.png\""},
        {"a/a.prefab.json", "{ \"name\": \"a\",\n \"Txet\": {} }", "a.prefab.json:2: unknown component Txet"},
        {"a/a.prefab.json", "{ \"Text\": {\n \"size\": 3 } }", "a.prefab.json:2: Text has no field \"size\""},
        {"a/a.prefab.json", "{ \"Text\": {\n \"fontSize\": \"3\" } }",
         "a.prefab.json:2: Text.fontSize: expected a number"},
        {"a/a.prefab.json", "{ \"rect\": {\n \"sizeDelta\": [\"9\", 9] } }",
         "a.prefab.json:2: rect.sizeDelta: expected 2 numbers"},
        {"a/a.prefab.json", "{ \"Text\": {\n \"alignment\": \"top\" } }",
         "a.prefab.json:2: Text.alignment has no value \"top\""},
        {"a/a.prefab.json", "{ \"Text\": {\n \"colour\": \"brown\" } }",
         "a.prefab.json:2: Text.colour: \"brown\" is not a colour such as #f2c860"},
        {"a/a.prefab.json",
         "{ \"children\": [ { \"name\": \"b\", \"Image\": {} }, { \"Button\": { \"target\": \"../b\" } },\n"
         "{ \"Button\": { \"target\": \"../c\" } } ] }",
         "a.prefab.json:2: Button.target: there is no object at \"../c\""},
        {"a/a.prefab.json", "{ \"LazyLoadImage\": {\n \"spriteName\": \"lost.png\" } }",
         "a.prefab.json:2: unknown asset \"lost.png\""},
        {"a/a.prefab.json", "{ \"Image\": {\n \"sprite\": \"lamp.png\" } }",
         "a.prefab.json:2: \"lamp.png\" is in lamp.bundle, but must be in the same bundle"},
        {"a/a.prefab.json", "{ \"include\": \"desk.prefab\",\n \"at\": { \"lid\": {} } }",
         "a.prefab.json:2: \"desk.prefab\" has no object \"lid\""},
        {"a/lamp.png.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" width="8" height="8"/>)",
         "lamp.bundle: asset \"lamp.png\" is also in a.bundle"},
        {"a/a.png.svg", "<svg", "a.png.svg:1: "},
        {"a/a.png.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" width="8" height="8" data-border="1 2"/>)",
         "a.png.svg:1: data-border must look like"},
        {"a/a.png.svg",
         "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"8\" height=\"8\">\n<image "
         "href=\"photo.jpg\"/></svg>",
         "a.png.svg:2: pictures must be embedded, not linked"},
        {"a/a.symbols", "cup.png ☕ 64\ncup.png ☕ 32", "a.symbols: \"cup.png\" exists already"},
        {"a/a.symbols", "# name, emoji, size\ncup.png 64",
         "a.symbols:2: must have a name, an emoji and a size"},
        {"a/a.ogg.sound", "{ \"voices\": [\n { \"wave\": \"bel\" } ] }",
         "a.ogg.sound:2: unknown wave \"bel\""},
        {"a/a.ogg.sound", "{ \"voices\": [\n { \"seconds\": -1 } ] }",
         "a.ogg.sound:2: seconds must be a number"},
        {"a/a.ogg.sound", "{ \"voices\": [\n { \"loud\": 1 } ] }",
         "a.ogg.sound:2: a voice has no field \"loud\""},
        {"a/a.ogg.sound", "{}", "a.ogg.sound:1: a sound needs \"voices\""},
        {"a/a.ogg.sound", "{ \"voices\": [\n { \"notes\": \"C4:1 H4:1\" } ] }",
         "a.ogg.sound:2: \"H4:1\" is not a note"},
        {"a/a.city", "{ \"things\": [\n \"dragon 0 0 0 #ffffff\" ] }",
         "a.city:2: unknown decoration or colour: \"dragon"},
        // The settings window needs a widget in Image_right for each switch, and they must not overlap.
        {"a/panel_settings.prefab.json", "{ \"children\": [\n { \"name\": \"Image_right\" } ] }",
         "panel_settings.prefab.json:2: has no widget for the switch Image_music"},
        {"a/panel_settings.prefab.json",
         "{ \"children\": [ { \"name\": \"Image_right\", \"children\": [\n"
         "{ \"name\": \"Image_music\", \"rect\": { \"sizeDelta\": [60, 30] } },\n"
         "{ \"name\": \"Image_sound\", \"rect\": { \"anchoredPosition\": [9, 9], \"sizeDelta\": [60, 30] } } "
         "] } ] }",
         " overlaps Image_"},  // either switch may be named first
        {"a/a.doc", "", "a.doc: unknown file type"},
    });
    Write("a.png.svg", "");
    EXPECT_THAT(Run(), HasSubstr("a.png.svg: must be in a subfolder"));
}

TEST_F(Pack, IgnoresFilesThatEditorsKeepBesideAnOpenFile) {
    for (auto* file : {".desk.swp", "desk/.desk.prefab.json.swp", "desk/desk.prefab.json~",
                       "../comics/.1-night.svg.swp", "../tables/Language/.~lock.story.csv#"})
        Write(file, "?");
    EXPECT_EQ(Run(), "");
}

// Each page of a comic is a puzzle: the player arranges its six panels so that a path leads through them all.
// The player can only swap the second, third and fourth panel, and turn the fifth by a quarter. Exactly one
// arrangement must be a solution.
//
// data-panels lists the panels in their initial order. Each has four numbers: its place in the solution, the
// doors by which the path enters and leaves, and by how many quarter turns the panel is turned at first.
// Doors 3 and 4, on the right side, lead to doors 8 and 7 on the left side of the next panel, also from the
// end of the first row to the second row. Door 9 is the end of the path.
TEST_F(Pack, ReportsInvalidComics) {
    ExpectErrors({
        {"../comics/3.svg", R"(<svg data-panels="1 7 3 0, 2 12 3 0"/>)",  // There is no door 12.
         "3.svg:1: data-panels: panel 2 of 6 is missing or invalid"},
        // The fifth panel leads to door 8 of the sixth, but the path can only enter that one by door 7.
        {"../comics/3.svg", "<svg\n data-panels=\"1 7 3 0, 4 7 4 0, 2 8 3 0, 3 8 4 0, 5 7 3 1, 6 7 9 0\"/>",
         "3.svg:2: data-panels: the page has 0 solutions instead of 1"},
        // The fifth panel is upside down, so a quarter turn isn't enough.
        {"../comics/3.svg", R"(<svg data-panels="1 7 3 0, 4 7 4 0, 2 8 3 0, 3 8 4 0, 5 7 3 2, 6 8 9 0"/>)",
         "3.svg:1: data-panels: the page has 0 solutions instead of 1"},
        // The second panel is long. It should become the first, but the path also works if it stays the
        // second.
        {"../comics/3.svg",
         R"(<svg data-template="2000" data-panels="4 8 3 0, 1 7 3 0, 3 7 4 0, 5 8 4 0, 6 7 9 0"/>)",
         "3.svg:1: data-panels: the page has 3 solutions instead of 1"},
        // All panels are in their places, and none is turned.
        {"../comics/3.svg", R"(<svg data-panels="1 7 3 0, 2 8 3 0, 3 8 4 0, 4 7 4 0, 5 7 3 0, 6 8 9 0"/>)",
         "3.svg:1: data-panels: the page is already solved at the start"},
        // A page needs two pictures of the traveller, the figure that follows the path.
        {"../comics/3.svg", R"(<svg id="traveller0" data-panels=""/>)",
         "3.svg:1: no element has the id traveller1"},
        {"../comics/x.svg", "<svg/>", "x.svg: the file name must start with a number"},
    });
}

}  // namespace
