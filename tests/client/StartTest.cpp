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

// Fills a folder with links to the client's packaged files, but hides this asset: the bundle map, which lists
// the assets in each file, is a copy without it.
static void LinkPackagedFilesWithout(const std::string& asset, const fs::path& folder) {
    auto* mapName = EngineCore::SysConf::BUNDLEMAP_FILE;
    auto packaged = fs::read_symlink("/proc/self/exe").replace_filename("content");
    for (auto& file : fs::directory_iterator(packaged))
        if (file.path().filename() != mapName)
            fs::create_symlink(file.path(), folder / file.path().filename());
    std::stringstream mapText;
    mapText << std::ifstream(packaged / mapName, std::ios::binary).rdbuf();
    EngineCore::BundlemapParser parser;
    auto& map = parser.bundlemap;
    ASSERT_TRUE(parser.Read(mapText.str(), /*onError=*/[](auto&) {}));
    for (auto& bundle : map.Bundles) std::erase(bundle.Assets, asset);
    std::ofstream(folder / mapName, std::ios::binary) << map.ToString();
}

// The parameter is the asset of a window without which the client can't run.
struct StartUp : testing::TestWithParam<const char*> {};

TEST_P(StartUp, ExitsWithAnErrorIfARequiredWindowIsMissing) {
    auto folder = fs::path(testing::TempDir()) / ("start-" + std::to_string(getpid()));
    fs::create_directories(folder / "packaged");
    ASSERT_NO_FATAL_FAILURE(LinkPackagedFilesWithout(GetParam(), folder / "packaged"));
    Folders::Set(folder / "packaged", folder / "cache", folder / "settings", folder / "data");
    Device::Create(Device::Kind::Counting);  // counts draw calls instead of drawing
    ExpectErrorLine(std::string("missing bundle or asset: ") + GetParam());
    ASSERT_TRUE(QuarinGame::LoadEntryScene());
    // Runs the client's frames until it quits.
    QuarinGame::AutoPlayer().Until([] { return FrameLoop::quitRequested; }, /*seconds=*/10);
    EXPECT_TRUE(FrameLoop::quitRequested);
    EXPECT_EQ(FrameLoop::exitCode, 1);
    FrameLoop::Quit();  // destroys the client's scenes
    Workers::Stop();
    fs::remove_all(folder);
}
INSTANTIATE_TEST_SUITE_P(, StartUp, testing::Values("UI_Loading_1.prefab", "UI_mainpanel_1.prefab"));
