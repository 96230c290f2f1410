#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

namespace fs = std::filesystem;
using testing::HasSubstr;

namespace {

// Runs the packer itself on a small office of its own.
class Pack : public testing::Test {
protected:
    void SetUp() override {
        fs::create_directories(folder / "tables");
        fs::create_directories(folder / "jigsaws");
        for (auto& sheet : fs::directory_iterator(fs::path(CONTENT) / "tables"))
            fs::create_symlink(sheet.path(), folder / "tables" / sheet.path().filename());
        Write("lamp/lamp.png.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" width="8" height="8"/>)");
        Write("desk/desk.prefab.json", R"({ "name": "desk", "Text": { "text": "OK" } })");
    }
    void TearDown() override { fs::remove_all(folder); }

    void Write(const std::string& file, const std::string& text) {
        auto path = folder / "bundles" / file;
        fs::create_directories(path.parent_path());
        std::ofstream(path) << text;
    }
    // What it says; empty when it is content. What the tables want is none of this office's business.
    std::string Run() {
        auto program = fs::read_symlink("/proc/self/exe").parent_path();
        auto said = folder / "said";
        auto command = (program / "pack").string() + " " + folder.string() + " " +
                       (program / "components.json").string() + " " + (folder / "out").string() +
                       " 2>&1 | grep -v 'csv' > " + said.string();
        std::ignore = std::system(command.c_str());
        std::ifstream file(said);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    const fs::path folder = fs::temp_directory_path() / ("pack-" + std::to_string(getpid()));
};

TEST_F(Pack, MakesOnlyWhatChanged) {
    EXPECT_EQ(Run(), "");
    auto lamp = fs::last_write_time(folder / "out/lamp.bundle"),
         desk = fs::last_write_time(folder / "out/desk.bundle");
    Write("desk/desk.prefab.json", R"({ "name": "desk", "Text": { "text": "Later" } })");
    EXPECT_EQ(Run(), "");
    EXPECT_EQ(fs::last_write_time(folder / "out/lamp.bundle"), lamp);
    EXPECT_NE(fs::last_write_time(folder / "out/desk.bundle"), desk);
}

TEST_F(Pack, RefusesWhatIsBrokenByFileAndLine) {
    struct {
        const char *file, *text, *complaint;
    } const faults[]{
        {"a.prefab.json", "{ \"name\":\n }", "a.prefab.json:2: "},
        {"a.prefab.json", "{ \"name\": \"a\",\n \"Txet\": {} }",
         "a.prefab.json:2: no component is called Txet"},
        {"a.prefab.json", "{ \"Text\": {\n \"size\": 3 } }", "a.prefab.json:2: Text has no field \"size\""},
        {"a.prefab.json", "{ \"Text\": {\n \"fontSize\": \"3\" } }",
         "a.prefab.json:2: Text.fontSize is a number"},
        {"a.prefab.json", "{ \"Text\": {\n \"alignment\": \"top\" } }",
         "a.prefab.json:2: Text.alignment has no value \"top\""},
        {"a.prefab.json", "{ \"LazyLoadImage\": {\n \"spriteName\": \"lost.png\" } }",
         "a.prefab.json:2: no asset is called \"lost.png\""},
        {"a.prefab.json", "{ \"Image\": {\n \"sprite\": \"lamp.png\" } }",
         "a.prefab.json:2: another bundle holds \"lamp.png\""},
        {"a.prefab.json", "{ \"include\": \"desk.prefab\",\n \"at\": { \"lid\": {} } }",
         "a.prefab.json:2: \"desk.prefab\" has no object \"lid\""},
        {"lamp.png.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" width="8" height="8"/>)",
         "\"lamp.png\" lies in a.bundle too"},
        {"a.png.svg", "<svg", "a.png.svg:1: "},
        {"a.ogg.sound", "{}", "a.ogg.sound:1: a sound needs voices"},
        {"a.doc", "", "a.doc: nothing is made of this kind of file"},
    };
    for (auto& [file, text, complaint] : faults) {
        Write(std::string("a/") + file, text);
        EXPECT_THAT(Run(), HasSubstr(complaint));
        fs::remove_all(folder / "bundles/a");
    }
}

}  // namespace
