#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "engine/kernel/SysConf.h"
#include "engine/resources/BundlemapParser.h"
#include "main/AutoPlayer.h"
#include "main/EntryScene.h"
#include "platform/FrameLoop.h"
#include "platform/render/Device.h"
#include "platform/system/Files.h"
#include "platform/system/Workers.h"
#include "support/ErrorLines.h"

namespace fs = std::filesystem;
using namespace Platform;

// The parameter is the file of a window without which the client can't run.
struct StartUp : testing::TestWithParam<const char*> {};

TEST_P(StartUp, ExitsWithAnErrorIfARequiredWindowIsMissing) {
    // Lets the client use a copy of its packaged files. In the copy, the bundle map, which lists the assets
    // of each bundle, doesn't contain the window.
    auto packaged = fs::read_symlink("/proc/self/exe").replace_filename("content");
    auto folder = fs::path(testing::TempDir()) / ("start-" + std::to_string(getpid()));
    fs::create_directories(folder / "packaged");
    for (auto& file : fs::directory_iterator(packaged))
        if (file.path().filename() != EngineCore::SysConf::BUNDLEMAP_FILE)
            fs::create_symlink(file.path(), folder / "packaged" / file.path().filename());
    std::stringstream mapText;
    mapText << std::ifstream(packaged / EngineCore::SysConf::BUNDLEMAP_FILE, std::ios::binary).rdbuf();
    EngineCore::BundlemapParser parser;
    auto& map = parser.bundlemap;
    ASSERT_TRUE(parser.Read(mapText.str(), /*onError=*/[](auto&) {}));
    for (auto& bundle : map.Bundles) std::erase(bundle.Assets, GetParam());
    std::ofstream(folder / "packaged" / EngineCore::SysConf::BUNDLEMAP_FILE, std::ios::binary)
        << map.ToString();

    Folders::Set(folder / "packaged", folder / "cache", folder / "settings", folder / "data");
    Device::Create(Device::Kind::Counting);  // draws nothing
    ExpectErrorLine(std::string("missing bundle or asset: ") + GetParam());
    ASSERT_TRUE(QuarinGame::LoadEntryScene());
    QuarinGame::AutoPlayer autoPlayer;
    autoPlayer.Until([] { return FrameLoop::quitRequested; }, 10);
    EXPECT_TRUE(FrameLoop::quitRequested);
    EXPECT_EQ(FrameLoop::exitCode, 1);
    FrameLoop::Quit();  // destroys the client's scenes
    Workers::Stop();
    fs::remove_all(folder);
}
INSTANTIATE_TEST_SUITE_P(, StartUp, testing::Values("UI_Loading_1.prefab", "UI_mainpanel_1.prefab"));
