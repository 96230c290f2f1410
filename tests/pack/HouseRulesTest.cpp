#include <gmock/gmock.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "platform/Log.h"
#include "support/ShellWord.h"

namespace fs = std::filesystem;

// What the build looks for in the sources, before anything is compiled.
TEST(HouseRules, NameFileAndLine) {
    struct {
        const char *rule, *file, *text, *complaint;
    } const cases[]{
        {"floors", "src/platform/a.cpp", "#include \"platform/b.h\"\n#include \"game/b.h\"",
         "src/platform/a.cpp:2: platform lies below game"},
        {"floors", "src/platform/a.cpp", "  # include\"game/b.h\"", "platform lies below game"},
        {"floors", "src/game/a.cpp", "#include \"platform/b.h\"", ""},
        {"floors", "src/platform/a.cpp", "#include \"../../game/b.h\"",
         "src/platform/a.cpp:1: a path begins"},
        {"message_ids", "a.proto",
         "message A {\n option (messageId) = 7;\n}\nmessage B{\noption(messageId)=7;\n}",
         "a.proto: B: the id 7 belongs to A already"},
        {"texts", "src/a.cpp", "Show(GetString(\"levelup_titel\"));",
         "src/a.cpp:1: there is no text for levelup_titel"},
        {"texts", "src/a.cpp", "GetString(\n  \"levelup_titel\");", "src/a.cpp:2: "},
        {"texts", "src/a.cpp", "Show({.content = \"shop_noo\"});", "there is no text for shop_noo"},
        {"texts", "src/a.cpp", "label = \"town.detectivs\";", "there is no text for town.detectivs"},
        {"texts", "src/a.cpp",
         "// \"town.old\"\nGetString(\"tip.\" + number); GetString(\"town.open\"); Get(\"lamp.png\"); "
         "Get(\"lamp_1\");",
         ""},
    };
    auto tools = fs::absolute(fs::path(CONTENT).parent_path() / "tools"),
         folder = fs::path(testing::TempDir()) / ("house" + std::to_string(getpid()));
    for (auto& [rule, file, text, complaint] : cases) {
        fs::create_directories((folder / file).parent_path());
        std::ofstream(folder / "texts.csv") << "id,Chinese,English\ntown.open,开,Open\n";
        std::ofstream(folder / file) << text << "\n";
        auto command = Platform::Join("cd ", ShellWord(folder), " && awk -v 'floors=platform;game' -f ",
                                      ShellWord(tools), "/", rule, ".awk ",
                                      rule == std::string("texts") ? "texts.csv " : "", file, " > said 2>&1");
        bool isFine = std::system(command.c_str()) == 0;
        std::stringstream said;
        said << std::ifstream(folder / "said").rdbuf();
        EXPECT_EQ(isFine, !*complaint) << text;
        EXPECT_THAT(said.str(), testing::HasSubstr(complaint)) << text;
        fs::remove_all(folder);
    }
}
