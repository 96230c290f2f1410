#include "engine/resources/AssetUpdater.h"

#include <gmock/gmock.h>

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

struct AssetUpdaterTest : testing::Test {
    AssetUpdaterTest() {
        SysConf::GAME_RES_URL = server.Address();
        ResourceEvent::OnHaveUpdateAssets += Bind(nullptr, [this](int count) { counts.push_back(count); });
        ResourceEvent::AssetsServerError +=
            Bind(nullptr, [this](const std::string& message) { errors.push_back(message); });
    }

    // The file of a bundle with one text asset.
    static std::string File(const std::string& text, const std::string& words) {
        return Zip({{"contents.json", R"({ ")" + text + R"(": { "kind": "text", "file": "text" } })"},
                    {"text", words}});
    }
    void Offer(const std::string& bundle, const std::string& words) {
        auto bytes = File(bundle + ".txt", words);
        auto size = static_cast<int32_t>(bytes.size());
        offered.ReplaceBundleInfoMapItem({bundle, bundle + ".2", size, Md5Hex(bytes)},
                                         {{}, {{bundle, size, false, {bundle + ".txt"}, {}}}});
        files[bundle + ".2"] = bytes;
        files[SysConf::BUNDLEMAP_FILE_SERVER] = offered.ToString();
    }

    void Check() {
        ResourceEvent::CheckUpdate();
        bundles.Frame();
    }
    void Update() {
        auto finish = Bind(nullptr, [this] { ++finished; });
        auto progress =
            Bind(nullptr, [this](const AssetUpdateInfo& info) { left = info.RemainDownloadAssetCount; });
        ResourceEvent::BeginUpdateAssets(finish, progress);
        bundles.Frames(4);
    }
    std::string Read(const std::string& text) {
        std::string words = "none";
        auto take = [&](const std::string&, const Ref<Object>& asset) {
            if (auto* found = dynamic_cast<TextAsset*>(asset.Get())) words = found->text;
        };
        ResourceEvent::GetAssetEvent(text, Bind(nullptr, take), LoadPriority{});
        bundles.Frames(4);
        return words;
    }

    std::map<std::string, std::string> files;  // on the server
    ScriptedServer server{[this](const ScriptedServer::Request& request) {
        auto name = request.head.substr(5, request.head.find(' ', 5) - 5);
        auto found = files.find(name);
        return found == files.end() ? ScriptedServer::MakeResponse("", "", 404)
                                    : ScriptedServer::MakeResponse("", found->second);
    }};
    BundleInfoMap offered;
    TestBundles bundles;
    std::vector<int> counts;
    std::vector<std::string> errors;
    int finished = 0, left = -1;
};

TEST_F(AssetUpdaterTest, DownloadsChangedBundlesForTheNextStart) {
    bundles.Add("desk", {"desk.txt"});
    bundles.Add("lamp", {"lamp.txt"});
    bundles.Add("old", {"old.txt", "rug.txt"});
    bundles.Start();
    Offer("desk", "new words");
    Offer("rug", "soft");
    offered.Items.push_back(bundles.map.Items[1]);
    offered.Bundles.push_back(bundles.map.Bundles[1]);
    files[SysConf::BUNDLEMAP_FILE_SERVER] = offered.ToString();

    Check();
    EXPECT_THAT(counts, ElementsAre(2));
    EXPECT_EQ(bundles.module->UpdateInfo().TotalAssetSize, files["desk.2"].size() + files["rug.2"].size());
    Update();
    EXPECT_EQ(finished, 1);
    EXPECT_EQ(left, 0);
    EXPECT_EQ(Read("desk.txt"), "words") << "the new file is used from the next start on";

    bundles.StartModule();
    EXPECT_EQ(Read("desk.txt"), "new words");
    EXPECT_EQ(Read("lamp.txt"), "words");
    EXPECT_EQ(Read("rug.txt"), "soft") << "moved to a bundle of its own";
    EXPECT_FALSE(bundles.module->Knows("old.txt"));
    Check();
    EXPECT_THAT(counts, ElementsAre(2, 0));

    // A further update works while files of the last one are in use.
    Offer("desk", "newer words");
    Check();
    Update();
    EXPECT_EQ(Read("desk.txt"), "new words");
    auto before = Folders::Persistent().Files().size();
    bundles.StartModule();
    EXPECT_EQ(Read("desk.txt"), "newer words");
    EXPECT_EQ(Folders::Persistent().Files().size(), before - 1);
    EXPECT_THAT(errors, ElementsAre());

    SysConf::GAME_RES_URL = "";
    bundles.StartModule();
    EXPECT_EQ(Read("desk.txt"), "words");
    EXPECT_THAT(Folders::Persistent().Files(), ElementsAre());
    counts.clear();
    ResourceEvent::CheckUpdate();
    EXPECT_THAT(counts, ElementsAre(0));
}

TEST_F(AssetUpdaterTest, ContinuesAnInterruptedUpdate) {
    bundles.Add("desk", {"desk.txt"});
    bundles.Start();
    for (auto* name : {"a", "b", "c", "d", "e", "f"}) Offer(name, name);
    Check();
    ResourceEvent::BeginUpdateAssets({}, {});
    bundles.Frames(2);  // four at a time
    bundles.StartModule();
    EXPECT_EQ(Read("a.txt"), "a");
    EXPECT_EQ(Read("desk.txt"), "words");
    Check();
    Update();
    EXPECT_THAT(counts, ElementsAre(6, 2));
    EXPECT_EQ(finished, 1);
    bundles.StartModule();
    EXPECT_EQ(Read("f.txt"), "f");
}

TEST_F(AssetUpdaterTest, RejectsFilesThatDontMatchTheMap) {
    bundles.Add("desk", {"desk.txt"});
    bundles.Start();
    for (auto* name : {"desk", "lamp", "rug", "tea"}) Offer(name, "new words");
    files["desk.2"][files["desk.2"].size() / 2] ^= 1;
    files["lamp.2"] += "more";
    files.erase("rug.2");
    Check();
    for (auto* name : {"desk.2", "lamp.2", "rug.2", "error file count 3"}) ExpectErrorLine(name);
    Update();
    EXPECT_EQ(finished, 0);
    EXPECT_THAT(errors, ElementsAre("network error while updating assets, error file count 3"));
    bundles.StartModule();
    EXPECT_EQ(Read("desk.txt"), "words");
    EXPECT_EQ(Read("tea.txt"), "new words");
    Check();
    EXPECT_THAT(counts, ElementsAre(4, 3));
}

TEST_F(AssetUpdaterTest, RefusesFileNamesOutsideTheFolder) {
    bundles.Add("desk", {"desk.txt"});
    bundles.Start();
    Offer("tea", "leaves");
    using namespace std::string_literals;
    for (auto& name : {""s, "."s, ".."s, "../desk.1"s, "a\\b"s, "a\0b"s}) {
        offered.Items.push_back({"x" + name, name, 3, Md5Hex("bad")});
        ExpectErrorLine("refused the file \"" + name + "\"");
    }
    files[SysConf::BUNDLEMAP_FILE_SERVER] = offered.ToString();
    Check();
    EXPECT_THAT(counts, ElementsAre(1));
}

TEST_F(AssetUpdaterTest, ReportsAMissingServerMap) {
    bundles.Add("desk", {"desk.txt"});
    bundles.Start();
    for (auto& [map, message] : {std::pair<const char*, const char*>{nullptr, "status 404"},
                                 {"", "the bundle map is empty or broken"},
                                 {"&BundleInfo%:AAAAAA==\n", "the bundle map is empty or broken"},
                                 {"&BundleInfo%:?\n", "the bundle map is empty or broken"}}) {
        if (map) files[SysConf::BUNDLEMAP_FILE_SERVER] = map;
        errors.clear();
        ExpectErrorLine(message);
        Check();
        EXPECT_THAT(errors, ElementsAre(message));
    }
    EXPECT_THAT(counts, ElementsAre());
}

// Downloads are used only if they are complete and belong to the packaged files.
TEST_F(AssetUpdaterTest, DownloadsMissingAndOutdatedFilesAgain) {
    bundles.Add("desk", {"desk.txt"});
    bundles.Start();
    Offer("desk", "new words");
    auto fetched = Md5Hex(files["desk.2"]) + ".bundle";
    auto& folder = Folders::Persistent();
    const std::function<void()> mishaps[] = {
        [&] { folder.Delete(fetched); }, [&] { folder.Write(SysConf::BUNDLEMAP_FILE, ""); },
        [&] {
            folder.Write(fetched, "dust");
            ExpectErrorLine(fetched);
            bundles.StartModule();
            EXPECT_EQ(Read("desk.txt"), "none");
        },
        [&] {
            bundles.Add("tea", {"tea.txt"});
            bundles.Write(SysConf::BUNDLEMAP_FILE, bundles.map.ToString());
        }};
    for (auto& happen : mishaps) {
        Check();
        Update();
        bundles.StartModule();
        EXPECT_EQ(Read("desk.txt"), "new words");
        happen();
        bundles.StartModule();
        EXPECT_EQ(Read("desk.txt"), "words");
    }
    EXPECT_THAT(counts, ElementsAre(1, 1, 0, 1)) << "the second time only the map was missing";
}

// The client notices missing assets only when it starts with the downloaded files.
TEST_F(AssetUpdaterTest, NeverUsesARejectedMapAgain) {
    bundles.Add("desk", {"desk.txt"});
    bundles.Add("door", {"door.txt"});
    bundles.Start();
    Offer("desk", "new words");
    Check();
    Update();
    bundles.StartModule();
    EXPECT_FALSE(bundles.module->Knows("door.txt"));
    ExpectErrorLine("no bundle holds door.txt");
    bundles.module->RestartOrQuit("no bundle holds door.txt");
    EXPECT_TRUE(FrameLoop::restartRequested);
    EXPECT_EQ(FrameLoop::exitCode, 0);

    FrameLoop::restartRequested = false;
    bundles.StartModule();
    EXPECT_EQ(Read("door.txt"), "words");
    EXPECT_EQ(Read("desk.txt"), "words");
    ExpectErrorLine("rejected the bundle map");
    Check();

    // The next map is accepted, and files that exist already aren't downloaded again.
    Offer("door", "new words");
    files.erase("desk.2");
    Check();
    Update();
    EXPECT_THAT(counts, ElementsAre(1, 0, 1));
    bundles.StartModule();
    EXPECT_EQ(Read("desk.txt"), "new words");
    EXPECT_EQ(Read("door.txt"), "new words");

    // Without downloaded files there is nothing to fall back on.
    SysConf::GAME_RES_URL = "";
    bundles.StartModule();
    ExpectErrorLine("no bundle holds lamp.txt");
    bundles.module->RestartOrQuit("no bundle holds lamp.txt");
    EXPECT_FALSE(FrameLoop::restartRequested);
    EXPECT_EQ(FrameLoop::exitCode, 1);
}

TEST_F(AssetUpdaterTest, AnIncompleteUpdateDoesNotRejectTheFormerMap) {
    bundles.Add("desk", {"desk.txt"});
    bundles.Start();
    Offer("desk", "new words");
    auto good = files[SysConf::BUNDLEMAP_FILE_SERVER];
    Check();
    Update();
    for (auto* name : {"a", "b", "c", "d", "e", "f"}) Offer(name, name);
    Check();
    ResourceEvent::BeginUpdateAssets({}, {});
    bundles.Frames(2);  // four at a time
    bundles.StartModule();
    ExpectErrorLine("no bundle holds f.txt");
    bundles.module->RestartOrQuit("no bundle holds f.txt");
    bundles.StartModule();
    files[SysConf::BUNDLEMAP_FILE_SERVER] = good;
    Check();
    bundles.StartModule();
    EXPECT_EQ(Read("desk.txt"), "new words");
}

TEST_F(AssetUpdaterTest, ADamagedFileDoesNotRejectItsMap) {
    bundles.Add("desk", {"desk.txt"});
    bundles.Start();
    Offer("desk", "new words");
    Offer("lamp", "light");
    Check();
    Update();
    auto damaged = Md5Hex(files["desk.2"]) + ".bundle";
    Folders::Persistent().Write(damaged, "dust");
    bundles.StartModule();
    ExpectErrorLine(damaged);
    EXPECT_EQ(Read("desk.txt"), "none");
    ExpectErrorLine("desk.txt is missing");
    bundles.module->RestartOrQuit("desk.txt is missing");
    EXPECT_TRUE(FrameLoop::restartRequested);
    bundles.StartModule();
    EXPECT_EQ(Read("desk.txt"), "words");
    Check();
    Update();
    EXPECT_THAT(counts, ElementsAre(2, 1));
    bundles.StartModule();
    EXPECT_EQ(Read("desk.txt"), "new words");
    EXPECT_EQ(Read("lamp.txt"), "light");
}

}  // namespace
