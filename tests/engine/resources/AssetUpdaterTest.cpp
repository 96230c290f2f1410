#include "engine/resources/AssetUpdater.h"

#include <gmock/gmock.h>

#include <limits>

#include "platform/Asset.h"
#include "platform/FrameLoop.h"
#include "support/ErrorLines.h"
#include "support/ScriptedServer.h"
#include "support/TestBundles.h"

using namespace Platform;
using namespace EngineCore;
using namespace EngineCoreEvents;
using testing::ElementsAre;

namespace {

const std::string packagedText = "words";  // the content of all text assets that TestBundles creates

// `client` has packaged bundles (files with assets), and `server` offers new ones. CheckForUpdate() compares
// their bundle maps (lists of bundles), Download() gets the changed files, and RestartClient() installs them.
struct AssetUpdaterTest : testing::Test {
    AssetUpdaterTest() {
        SysConf::GAME_RES_URL = server.Address();
        ResourceEvent::OnHaveUpdateAssets += Bind([this](int count) { downloadCounts.push_back(count); });
        ResourceEvent::AssetsServerError +=
            Bind([this](const std::string& message) { errors.push_back(message); });
    }

    // Adds or replaces a bundle on the server. It contains one text, "BUNDLE.txt". The server's file is
    // always named "BUNDLE.2", and the packaged one "BUNDLE.1".
    void Offer(const std::string& bundle, const std::string& text) {
        auto asset = bundle + ".txt", file = bundle + ".2";
        auto bytes = Zip({{"contents.json", R"({ ")" + asset + R"(": { "kind": "text", "file": "text" } })"},
                          {"text", text}});
        auto size = static_cast<int32_t>(bytes.size());
        serverMap.ReplaceBundleInfoMapItem(
            {bundle, file, size, Md5Hex(bytes)},
            {/*Files=*/{}, /*Bundles=*/{{bundle, size, /*CanForceRelease=*/false, {asset}, {}}}});
        serverFiles[file] = bytes;
        PublishMap();
    }
    void PublishMap() { serverFiles[SysConf::BUNDLEMAP_FILE_SERVER] = serverMap.ToString(); }
    // The name under which the client saves a file of the server.
    std::string DownloadedName(const std::string& serverFile) {
        return Md5Hex(serverFiles[serverFile]) + ".bundle";
    }

    static int64_t CountDownloads() {
        auto files = Folders::Cache().Files();
        return std::count_if(files.begin(), files.end(),
                             [](auto& name) { return name.ends_with(".bundle"); });
    }

    void CheckForUpdate() {
        ResourceEvent::CheckUpdate();
        client.Frame();
    }
    // In each frame, the client saves the files that have arrived, and starts up to four downloads.
    void Download() {
        auto onFinish = Bind([this] { ++finishedUpdates; });
        auto onProgress = Bind(
            nullptr, [this](const AssetUpdateInfo& info) { remainingFiles = info.RemainDownloadAssetCount; });
        ResourceEvent::BeginUpdateAssets(onFinish, onProgress);
        client.Frames(4);  // enough for 12 files
    }
    void DownloadOnlyFourFiles() {
        ResourceEvent::BeginUpdateAssets({}, {});
        client.Frames(2);
    }
    void RestartClient() { client.StartModule(); }
    std::string ReadText(const std::string& asset) {
        std::string text = "missing";
        auto onAsset = [&](const std::string&, const Ref<Object>& loaded) {
            if (auto* textAsset = dynamic_cast<TextAsset*>(loaded.Get())) text = textAsset->text;
        };
        ResourceEvent::GetAssetEvent(asset, Bind(onAsset), LoadPriority{});
        client.Frames(4);
        return text;
    }

    std::map<std::string, std::string> serverFiles;
    ScriptedServer server{[this](const ScriptedServer::Request& request) {
        constexpr size_t nameStart = 5;  // after "GET /"
        auto name = request.head.substr(nameStart, request.head.find(' ', nameStart) - nameStart);
        auto found = serverFiles.find(name);
        return found == serverFiles.end() ? ScriptedServer::MakeResponse("", "", 404)
                                          : ScriptedServer::MakeResponse("", found->second);
    }};
    BundleInfoMap serverMap;
    TestBundles client;
    std::vector<int> downloadCounts;  // the number of files to download, for each check for an update
    std::vector<std::string> errors;
    int finishedUpdates = 0, remainingFiles = -1;
};

TEST_F(AssetUpdaterTest, DownloadsChangedBundlesForTheNextStart) {
    client.Add("desk", {"desk.txt"});
    client.Add("lamp", {"lamp.txt"});
    client.Add("old", {"old.txt", "rug.txt"});
    client.Start();
    Offer("desk", "new text");
    Offer("rug", "soft");         // The asset rug.txt moves to this bundle.
    constexpr int lampIndex = 1;  // in the packaged map; the server has the same version of this bundle
    serverMap.Files.push_back(client.map.Files[lampIndex]);
    serverMap.Bundles.push_back(client.map.Bundles[lampIndex]);  // describes the contents of the file
    PublishMap();

    CheckForUpdate();
    EXPECT_THAT(downloadCounts, ElementsAre(2));
    EXPECT_EQ(client.module->UpdateInfo().TotalAssetSize,
              serverFiles["desk.2"].size() + serverFiles["rug.2"].size());
    Download();
    EXPECT_EQ(finishedUpdates, 1);
    EXPECT_EQ(remainingFiles, 0);
    EXPECT_EQ(ReadText("desk.txt"), packagedText) << "the new file must not be used before the next start";

    RestartClient();
    EXPECT_EQ(ReadText("desk.txt"), "new text");
    EXPECT_EQ(ReadText("lamp.txt"), packagedText);
    EXPECT_EQ(ReadText("rug.txt"), "soft");
    EXPECT_FALSE(client.module->Knows("old.txt")) << "the server no longer has this bundle";
    CheckForUpdate();
    EXPECT_THAT(downloadCounts, ElementsAre(2, 0));
    EXPECT_THAT(errors, ElementsAre());
}

TEST_F(AssetUpdaterTest, UpdatesAgainWhileDownloadedFilesAreInUse) {
    client.Add("desk", {"desk.txt"});
    client.Start();
    for (std::string text : {"second version", "third version"}) {
        auto textBefore = ReadText("desk.txt");
        Offer("desk", text);
        CheckForUpdate();
        Download();
        EXPECT_EQ(ReadText("desk.txt"), textBefore);
        RestartClient();
        EXPECT_EQ(ReadText("desk.txt"), text);
    }
    EXPECT_EQ(CountDownloads(), 1) << "the second version must be deleted";
}

TEST_F(AssetUpdaterTest, DeletesDownloadsIfThereIsNoResourceServer) {
    client.Add("desk", {"desk.txt"});
    client.Start();
    Offer("desk", "new text");
    CheckForUpdate();
    Download();
    SysConf::GAME_RES_URL = "";
    RestartClient();
    EXPECT_EQ(ReadText("desk.txt"), packagedText);
    EXPECT_THAT(Folders::Cache().Files(), ElementsAre());
    ResourceEvent::CheckUpdate();
    EXPECT_THAT(downloadCounts, ElementsAre(1, 0));
}

TEST_F(AssetUpdaterTest, ContinuesAnInterruptedUpdate) {
    client.Add("desk", {"desk.txt"});
    client.Start();
    for (auto* name : {"a", "b", "c", "d", "e", "f"}) Offer(name, name);
    CheckForUpdate();
    DownloadOnlyFourFiles();
    RestartClient();
    EXPECT_FALSE(client.module->Knows("a.txt")) << "new bundles may need others that are still missing";
    EXPECT_EQ(ReadText("desk.txt"), packagedText) << "only a complete update may remove bundles";
    CheckForUpdate();
    Download();
    EXPECT_THAT(downloadCounts, ElementsAre(6, 2));
    EXPECT_EQ(finishedUpdates, 1);
    RestartClient();
    EXPECT_EQ(ReadText("f.txt"), "f");
}

TEST_F(AssetUpdaterTest, SkipsFilesThatDontMatchTheMap) {
    client.Add("desk", {"desk.txt"});
    client.Start();
    for (auto* name : {"desk", "lamp", "rug", "tea"}) Offer(name, "new text");
    serverFiles["desk.2"][serverFiles["desk.2"].size() / 2] ^= 1;  // has the right size, but a wrong digest
    serverFiles["lamp.2"] += "more";                               // too long
    serverFiles.erase("rug.2");                                    // missing
    CheckForUpdate();
    for (auto* name : {"desk.2", "lamp.2", "rug.2", "error file count 3"}) ExpectErrorLine(name);
    Download();
    EXPECT_EQ(finishedUpdates, 0);
    EXPECT_THAT(errors, ElementsAre("network error while updating assets, error file count 3"));
    RestartClient();
    EXPECT_EQ(ReadText("desk.txt"), packagedText);
    CheckForUpdate();
    EXPECT_THAT(downloadCounts, ElementsAre(4, 3)) << "the intact file of the bundle \"tea\" must be kept";
}

TEST_F(AssetUpdaterTest, EncodesFileNamesInAddresses) {
    client.Add("desk", {"desk.txt"});
    client.Start();
    Offer("room #1 é", "new text");
    serverFiles["room%20%231%20%C3%A9.2"] = serverFiles["room #1 é.2"];  // the name in the request
    CheckForUpdate();
    Download();
    EXPECT_EQ(finishedUpdates, 1);
}

TEST_F(AssetUpdaterTest, SkipsFilesWithInvalidNames) {
    client.Add("desk", {"desk.txt"});
    client.Start();
    Offer("tea", "leaves");
    using namespace std::string_literals;
    for (auto& name : {""s, "."s, ".."s, "../desk.1"s, "a\\b"s, "a\0b"s}) {
        serverMap.Files.push_back({"bundle" + name, name, 3, Md5Hex("bad")});
        ExpectErrorLine("invalid file name or size: \"" + name + "\"");
    }
    PublishMap();
    CheckForUpdate();
    EXPECT_THAT(downloadCounts, ElementsAre(1)) << "only the file of the bundle \"tea\"";
}

// The game server needs the space to save the player's progress.
TEST_F(AssetUpdaterTest, DoesNotFillTheDisk) {
    client.Add("desk", {"desk.txt"});
    client.Start();
    constexpr int32_t largestSize = std::numeric_limits<int32_t>::max();
    auto freeBytes = std::filesystem::space(Folders::Cache().Path()).available;
    for (uintmax_t i = 0; i <= freeBytes / largestSize; ++i) {
        auto name = "film" + std::to_string(i);
        serverMap.Files.push_back({name, name, largestSize, Md5Hex(name)});
    }
    PublishMap();
    ExpectErrorLine("the disk is too full for the update");
    CheckForUpdate();
    EXPECT_THAT(errors, ElementsAre("the disk is too full for the update"));
    EXPECT_THAT(downloadCounts, ElementsAre());
}

TEST_F(AssetUpdaterTest, ReportsThatItCantSaveTheMap) {
    client.Add("desk", {"desk.txt"});
    client.Start();
    Offer("desk", "new text");
    std::filesystem::create_directory(Folders::Cache().PathOf(SysConf::BUNDLEMAP_FILE));
    for (auto* text : {"Is a directory", "can't be saved"})
        for (int attempt = 1; attempt <= 2; ++attempt) ExpectErrorLine(text);
    CheckForUpdate();
    Download();
    CheckForUpdate();  // The new file exists already.
    EXPECT_THAT(errors, ElementsAre("the bundle map can't be saved", "the bundle map can't be saved"));
    EXPECT_THAT(downloadCounts, ElementsAre(1));
    EXPECT_EQ(finishedUpdates, 0);
}

TEST_F(AssetUpdaterTest, ReportsAMissingOrBrokenServerMap) {
    client.Add("desk", {"desk.txt"});
    client.Start();
    // The line of a map that describes its bundles, in Base64. emptyBlock says that there are 0 bundles.
    const char *emptyBlock = "&BundleInfo%:AAAAAA==\n", *brokenBlock = "&BundleInfo%:?\n";
    for (auto& [map, message] : {std::pair<const char*, const char*>{nullptr, "status 404"},
                                 {"", "the bundle map is empty or broken"},
                                 {emptyBlock, "the bundle map is empty or broken"},
                                 {brokenBlock, "the bundle map is empty or broken"}}) {
        if (map) serverFiles[SysConf::BUNDLEMAP_FILE_SERVER] = map;
        errors.clear();
        ExpectErrorLine(message);
        CheckForUpdate();
        EXPECT_THAT(errors, ElementsAre(message));
    }
    EXPECT_THAT(downloadCounts, ElementsAre());
}

// Each case makes the downloads unusable. The next case starts with an update, which repairs them.
TEST_F(AssetUpdaterTest, UsesPackagedFilesUntilUnusableDownloadsAreReplaced) {
    client.Add("desk", {"desk.txt"});
    client.Start();
    Offer("desk", "new text");
    auto downloadedFile = DownloadedName("desk.2");
    auto& folder = Folders::Cache();
    auto deleteBundle = [&] { folder.Delete(downloadedFile); };
    auto clearDownloadedMap = [&] { folder.Write(SysConf::BUNDLEMAP_FILE, ""); };
    auto damageBundle = [&] {
        folder.Write(downloadedFile, "damaged");
        ExpectErrorLine(downloadedFile);
        RestartClient();
        // The client notices the damage when it reads the file, and deletes it.
        EXPECT_EQ(ReadText("desk.txt"), "missing");
    };
    // Another version of the client has another packaged map. It ignores the downloads of the former version.
    auto installNewClient = [&] {
        client.Add("tea", {"tea.txt"});
        client.Write(SysConf::BUNDLEMAP_FILE, client.map.ToString());
    };
    const std::function<void()> cases[]{deleteBundle, clearDownloadedMap, damageBundle, installNewClient};
    for (auto& breakDownloads : cases) {
        CheckForUpdate();
        Download();
        RestartClient();
        EXPECT_EQ(ReadText("desk.txt"), "new text");
        breakDownloads();
        RestartClient();
        EXPECT_EQ(ReadText("desk.txt"), packagedText);
    }
    EXPECT_THAT(downloadCounts, ElementsAre(1, 1, 0, 1))
        << "after clearDownloadedMap, the existing file must be used instead of a download";
}

// If the game can't start with downloads, it calls RestartOrQuit(). The client then restarts with the
// packaged files. It also rejects the server's map (never installs it again), unless that map may be intact.
TEST_F(AssetUpdaterTest, NeverInstallsARejectedMapAgain) {
    client.Add("desk", {"desk.txt"});
    client.Add("door", {"door.txt"});
    client.Start();
    Offer("desk", "new text");  // The server's map has no bundle "door", which the game needs.
    CheckForUpdate();
    Download();
    RestartClient();
    EXPECT_FALSE(client.module->Knows("door.txt"));
    ExpectErrorLine("no bundle holds door.txt");
    client.module->RestartOrQuit("no bundle holds door.txt");
    EXPECT_TRUE(FrameLoop::restartRequested);
    EXPECT_EQ(FrameLoop::exitCode, 0);

    FrameLoop::restartRequested = false;
    RestartClient();
    EXPECT_EQ(ReadText("door.txt"), packagedText);
    EXPECT_EQ(ReadText("desk.txt"), packagedText);
    ExpectErrorLine("the game couldn't start with the server's bundle map");
    CheckForUpdate();

    // The client accepts a different map. Files that exist already aren't downloaded again.
    Offer("door", "new text");
    serverFiles.erase("desk.2");
    CheckForUpdate();
    Download();
    EXPECT_THAT(downloadCounts, ElementsAre(1, 0, 1));
    RestartClient();
    EXPECT_EQ(ReadText("desk.txt"), "new text");
    EXPECT_EQ(ReadText("door.txt"), "new text");
}

TEST_F(AssetUpdaterTest, QuitsIfThePackagedFilesCantStartTheGame) {
    client.Add("desk", {"desk.txt"});
    client.Start();
    ExpectErrorLine("no bundle holds lamp.txt");
    client.module->RestartOrQuit("no bundle holds lamp.txt");
    EXPECT_FALSE(FrameLoop::restartRequested);
    EXPECT_EQ(FrameLoop::exitCode, 1);
}

TEST_F(AssetUpdaterTest, NeverInstallsAnUnreadableBundleAgain) {
    client.Add("desk", {"desk.txt"});
    client.Start();
    Offer("desk", "new text");
    serverFiles["desk.2"] = "no archive";  // The server's map describes this file correctly.
    serverMap.Files[0].Size = static_cast<int32_t>(serverFiles["desk.2"].size());
    serverMap.Files[0].MD5 = Md5Hex(serverFiles["desk.2"]);
    PublishMap();
    CheckForUpdate();
    Download();
    RestartClient();
    ExpectErrorLine(DownloadedName("desk.2"));
    EXPECT_EQ(ReadText("desk.txt"), "missing");
    ExpectErrorLine("desk.txt is missing");
    client.module->RestartOrQuit("desk.txt is missing");
    RestartClient();
    EXPECT_EQ(ReadText("desk.txt"), packagedText);
    ExpectErrorLine("the game couldn't start with the server's bundle map");
    CheckForUpdate();
    EXPECT_THAT(downloadCounts, ElementsAre(1, 0));
}

// Bundles depend on each other: a window of the new version can need a text of the new tables.
TEST_F(AssetUpdaterTest, NeverMixesTwoVersions) {
    client.Add("desk", {"desk.txt"});
    client.Start();
    auto offerAll = [&](const std::string& version) {
        for (auto* name : {"desk", "a", "b", "c", "d", "e"}) Offer(name, version);
    };
    offerAll("second version");
    CheckForUpdate();
    Download();
    offerAll("third version");
    CheckForUpdate();
    DownloadOnlyFourFiles();
    for (int start = 1; start <= 2; ++start) {
        RestartClient();
        for (auto* text : {"desk.txt", "a.txt", "e.txt"}) EXPECT_EQ(ReadText(text), "second version");
    }
    CheckForUpdate();
    Download();
    EXPECT_THAT(downloadCounts, ElementsAre(6, 6, 2));
    RestartClient();
    for (auto* text : {"desk.txt", "a.txt", "e.txt"}) EXPECT_EQ(ReadText(text), "third version");
}

TEST_F(AssetUpdaterTest, DeletesAnInterruptedUpdateThatTheServerHasWithdrawn) {
    client.Add("desk", {"desk.txt"});
    client.Start();
    Offer("desk", "second version");
    auto mapInUse = serverMap;
    CheckForUpdate();
    Download();
    RestartClient();
    for (auto* name : {"a", "b", "c", "d", "e"}) Offer(name, name);
    CheckForUpdate();
    DownloadOnlyFourFiles();
    RestartClient();
    serverMap = mapInUse;
    PublishMap();
    CheckForUpdate();
    EXPECT_THAT(downloadCounts, ElementsAre(1, 5, 0));
    EXPECT_FALSE(client.module->UpdateInfo().IsInstalled) << "no restart is needed";
    RestartClient();
    EXPECT_EQ(ReadText("desk.txt"), "second version");
    EXPECT_EQ(CountDownloads(), 1);
}

TEST_F(AssetUpdaterTest, RejectsNoMapIfADownloadIsDamaged) {
    client.Add("desk", {"desk.txt"});
    client.Start();
    Offer("desk", "new text");
    Offer("lamp", "light");
    CheckForUpdate();
    Download();
    auto damagedFile = DownloadedName("desk.2");
    Folders::Cache().Write(damagedFile, "damaged");
    RestartClient();
    ExpectErrorLine(damagedFile);
    EXPECT_EQ(ReadText("desk.txt"), "missing");
    ExpectErrorLine("desk.txt is missing");
    client.module->RestartOrQuit("desk.txt is missing");
    EXPECT_TRUE(FrameLoop::restartRequested);
    RestartClient();
    EXPECT_EQ(ReadText("desk.txt"), packagedText);
    CheckForUpdate();
    Download();
    EXPECT_THAT(downloadCounts, ElementsAre(2, 1));
    RestartClient();
    EXPECT_EQ(ReadText("desk.txt"), "new text");
    EXPECT_EQ(ReadText("lamp.txt"), "light");
}

}  // namespace
