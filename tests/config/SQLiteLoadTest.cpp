#include "config/db/SQLiteLoad.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "config/tables/ServiceTables.h"
#include "engine/resources/ResourceModule.h"
#include "events/ResourceEvent.h"
#include "pack/Tables.h"
#include "platform/Asset.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/system/Files.h"
#include "support/ErrorLines.h"

using namespace Platform;
using namespace QuarinGame;
using namespace EngineCore::EngineCoreEvents;
namespace fs = std::filesystem;

namespace {

// SQLiteLoad requests the asset ConfData.bytes, an SQLite database with the game's tables. It copies it to a
// file, and opens that. Here the fixture provides the asset, not the resource module, and counts the calls.
struct Loading : testing::Test, Object {
    fs::path root = fs::path(testing::TempDir()) / ("load-" + std::to_string(getpid()));
    Ref<BytesAsset> asset;  // ConfData.bytes; null if it is missing
    int requests = 0, releases = 0, loadedCalls = 0;

    Loading() {
        fs::create_directories(root);
        Folders::Set(root / "packaged", root / "cache", root / "settings", root / "data");
        ResourceEvent::GetAssetEvent = Bind<&Loading::GetAsset>(this);
        ResourceEvent::ReleaseAssetEvent = Bind<&Loading::ReleaseAsset>(this);
    }
    ~Loading() override { fs::remove_all(root); }

    void PackTables() {
        auto errors = Pack::MakeTables(fs::path(CONTENT) / "tables", root / "ConfData.bytes");
        ASSERT_TRUE(errors.empty());
        asset = Make<BytesAsset>();
        asset->bytes = *Folder(root).Read("ConfData.bytes");
    }
    void GetAsset(const std::string& name, ResourceEvent::AssetCallback callback, EngineCore::LoadPriority) {
        ++requests;
        callback(name, asset);
    }
    void ReleaseAsset() { ++releases; }
    void OnLoaded() { ++loadedCalls; }
    void Load() { SQLiteLoad::LoadSQLite(Bind<&Loading::OnLoaded>(this)); }
};

TEST_F(Loading, OpensTheTablesOnlyOnce) {
    PackTables();
    // The file that the client copies the asset to.
    Folders::Cache().Write("ConfData.db", "left over from the last run");

    Load();
    EXPECT_EQ(loadedCalls, 1);
    EXPECT_EQ(releases, 1);
    EXPECT_TRUE(ConfSound::Get("Main_UI"));  // a row of the game's tables
    Load();
    EXPECT_EQ(requests, 1) << "the second call must do nothing";
    EXPECT_EQ(loadedCalls, 1);
}

TEST_F(Loading, EndsTheClientIfThereAreNoTables) {
    // LoadSQLite() calls RestartOrQuit() of the real resource module, which this creates.
    auto module = Make<EngineCore::ResourceModule>();
    Log::enabled = false;  // as in the game; the error must be logged nevertheless
    ExpectErrorLine("ConfData.bytes is missing");
    Load();
    EXPECT_TRUE(FrameLoop::quitRequested);
    EXPECT_EQ(FrameLoop::exitCode, 1);
    EXPECT_EQ(loadedCalls, 0);
}

TEST_F(Loading, OpensTheTablesInMemoryIfTheyCannotBeWrittenToDisk) {
    PackTables();
    // The cache folder can't be created, since a file has its name.
    Folder(root).Write("file", "");
    ExpectErrorLine("can't create the folder");
    ExpectErrorLine("can't write");
    Folders::Set(root, /*cache=*/root / "file", root, root);
    // Another user has guessed the name of the file in memory, and links it to a file of the player.
    auto link = fs::path("/dev/shm") / ("quarin-" + std::to_string(getpid()));
    fs::create_symlink(root / "file", link);
    Load();
    fs::remove(link);
    EXPECT_EQ(fs::file_size(root / "file"), 0u) << "must not write to the player's file";
    EXPECT_EQ(loadedCalls, 1);
    EXPECT_EQ(releases, 1);
    EXPECT_TRUE(ConfSound::Get("Main_UI"));
}

}  // namespace
