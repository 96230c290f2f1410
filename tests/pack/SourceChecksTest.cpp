#include <gmock/gmock.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "platform/Log.h"
#include "support/ShellWord.h"

namespace fs = std::filesystem;

// Runs the checks of the build, tools/*.awk, each on one source file.
TEST(SourceChecks, FindErrorsAndAcceptValidSources) {
    struct {
        const char *script, *file, *text, *error;  // error: empty if the file is valid
    } const cases[]{
        {"check_includes", "src/platform/a.cpp", "#include \"platform/b.h\"\n#include \"game/b.h\"",
         "src/platform/a.cpp:2: platform can't include game"},
        {"check_includes", "src/platform/a.cpp", "  # include\"game/b.h\"", "platform can't include game"},
        {"check_includes", "src/game/a.cpp", "#include \"platform/b.h\"", ""},
        {"check_includes", "src/platform/a.cpp", "#include \"../../game/b.h\"",
         "src/platform/a.cpp:1: the path must be relative to src/"},
        {"message_ids", "a.proto",
         "message A {\n option (messageId) = 7;\n}\nmessage B{\noption(messageId)=7;\n}",
         "a.proto: B has the same id as A: 7"},
        {"check_texts", "src/a.cpp", "Show(GetString(\"levelup_titel\"));",
         "src/a.cpp:1: there is no text levelup_titel in content/tables/Language"},
        {"check_texts", "src/a.cpp", "GetString(\n  \"levelup_titel\");", "src/a.cpp:2: "},
        // Fields that hold the id of a text are checked, too.
        {"check_texts", "src/a.cpp", "Show({.content = \"shop_noo\"});", "there is no text shop_noo"},
        // A string that begins like a known id, such as "town.open", must be an id.
        {"check_texts", "src/a.cpp", "label = \"town.detectivs\";", "there is no text town.detectivs"},
        // Comments, incomplete ids and names of files and objects are ignored.
        {"check_texts", "src/a.cpp",
         "// \"town.old\"\nGetString(\"tip.\" + number); GetString(\"town.open\"); Get(\"lamp.png\"); "
         "Get(\"lamp_1\");",
         ""},
    };
    auto tools = fs::absolute(fs::path(CONTENT).parent_path() / "tools"),
         folder = fs::path(testing::TempDir()) / ("checks" + std::to_string(getpid()));
    for (auto& [script, file, text, error] : cases) {
        fs::create_directories((folder / file).parent_path());
        std::ofstream(folder / "texts.csv") << "id,Chinese,English\ntown.open,开,Open\n";
        std::ofstream(folder / file) << text << "\n";
        // The folders of src/ are layers, and `layers` lists the lowest first. A layer can't include a higher
        // one. check_texts first reads the file with the existing texts.
        auto command = Platform::Join(
            "cd ", ShellWord(folder), " && awk -v 'layers=platform;game' -f ", ShellWord(tools), "/", script,
            ".awk ", script == std::string("check_texts") ? "texts.csv " : "", file, " > output 2>&1");
        bool succeeds = std::system(command.c_str()) == 0;
        std::stringstream output;
        output << std::ifstream(folder / "output").rdbuf();
        bool isValid = !*error;
        EXPECT_EQ(succeeds, isValid) << text;
        EXPECT_THAT(output.str(), testing::HasSubstr(error)) << text;
        fs::remove_all(folder);
    }
}
