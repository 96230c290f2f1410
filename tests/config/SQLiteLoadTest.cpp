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

// Replaces the resource module, and the code that waits for the tables.
struct Loading : testing::Test, Object {
    fs::path root = fs::path(testing::TempDir()) / ("load-" + std::to_string(getpid()));
    Ref<BytesAsset> asset;
    int requests = 0, releases = 0, loads = 0;

    Loading() {
        fs::create_directories(root);
        Folders::Set(root / "packaged", root / "work", root / "settings", root / "data");
        ResourceEvent::GetAssetEvent = Bind<&Loading::GetAsset>(this);
        ResourceEvent::ReleaseAssetEvent = Bind<&Loading::ReleaseAsset>(this);
    }
    ~Loading() override { fs::remove_all(root); }

    void GetAsset(const std::string& name, ResourceEvent::AssetCallback callback, EngineCore::LoadPriority) {
        ++requests;
        callback(name, asset);
    }
    void ReleaseAsset() { ++releases; }
    void OnLoaded() { ++loads; }
    void Load() { SQLiteLoad::LoadSQLite(Bind<&Loading::OnLoaded>(this)); }
};

TEST_F(Loading, OpensTheTablesOnlyOnce) {
    ASSERT_TRUE(Pack::MakeTables(fs::path(CONTENT) / "tables", root / "made.db").empty());
    asset = Make<BytesAsset>();
    asset->bytes = *Folder(root).Read("made.db");
    Folders::Persistent().Write("ConfData.db", "left over from the last run");

    Load();
    EXPECT_EQ(loads, 1);
    EXPECT_EQ(releases, 1);
    EXPECT_TRUE(ConfSound::Get("Main_UI"));
    Load();
    EXPECT_EQ(requests, 1);
    EXPECT_EQ(loads, 1);
}

TEST_F(Loading, EndsTheClientIfThereAreNoTables) {
    auto bundles = Make<EngineCore::ResourceModule>();
    Log::enabled = false;  // as in the game
    ExpectErrorLine("ConfData.bytes is missing");
    Load();
    EXPECT_TRUE(FrameLoop::quitRequested);
    EXPECT_EQ(FrameLoop::exitCode, 1);

    EXPECT_EQ(loads, 0);
}

TEST_F(Loading, OpensTheTablesInMemoryIfTheDiskIsFull) {
    ASSERT_TRUE(Pack::MakeTables(fs::path(CONTENT) / "tables", root / "made.db").empty());
    asset = Make<BytesAsset>();
    asset->bytes = *Folder(root).Read("made.db");
    Folder(root).Write("file", "");
    ExpectErrorLine("can't create the folder");
    ExpectErrorLine("can't write");
    Folders::Set(root, root / "file", root, root);
    Load();
    EXPECT_EQ(loads, 1);
    EXPECT_EQ(releases, 1);
    EXPECT_TRUE(ConfSound::Get("Main_UI"));
}

}  // namespace
