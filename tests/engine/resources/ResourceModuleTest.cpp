#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>

#include <map>

#include "events/BridgeEvent.h"
#include "platform/Log.h"
#include "support/ErrorLines.h"
#include "support/TestBundles.h"

using namespace Platform;
using namespace EngineCore;
using namespace EngineCoreEvents;

namespace {

// Requests assets and records the results.
struct Requester : Object {
    void Request(const std::string& name, LoadPriority priority = LoadPriority::Default) {
        ResourceEvent::GetAssetEvent(name, Bind<&Requester::OnAsset>(this), priority);
    }
    void OnAsset(const std::string& name, const Ref<Object>& asset) {
        names.push_back(asset ? name : "no " + name);
        assets.push_back(asset);
    }
    // In the order of the callbacks.
    std::vector<std::string> names;  // with "no " before the names of missing assets
    std::vector<Ref<Object>> assets;
};
using Names = std::vector<std::string>;

// In seconds. The cache can close the file of a bundle and release the bundle after 15 s without use.
constexpr double longUnused = 20;

constexpr int32_t moreThanTheCacheSize = 20 << 20;  // in bytes; TestBundles sets the cache size to 16 MB

// ResourceModule loads assets from bundles, and caches the bundles with their loaded assets. A bundle is a
// file with assets or scenes. The bundle map lists all bundles with their assets.
struct ResourceModuleTest : testing::Test {
    // Creates the bundles: "desk.1" is the file of the bundle "desk". All text assets have the text "words".
    // Assets without an extension are scenes, such as "Attic". The entry scene "GameClient" always stays.
    //
    // Start() writes the bundle map, then starts the module. Frame() waits for the worker threads, then
    // updates the module. A request takes up to five frames, since the dependencies, the file and its assets
    // are loaded one after the other.
    TestBundles bundles;
    Ref<Requester> requester = Make<Requester>();

    // Loads a scene and makes it the active one. Each scene contains one object, the "room".
    void EnterScene(const std::string& scene) {
        bool entered = false;
        ResourceEvent::LoadAdditiveScene(scene, Bind([&] { entered = true; }));
        for (int i = 0; i < 6 && !entered; ++i) bundles.Frame();
        ASSERT_TRUE(entered) << scene;
        EXPECT_EQ(Scenes::Active().name, scene);
    }
};

TEST_F(ResourceModuleTest, SharesAssetsAndInstantiatesPrefabs) {
    bundles.Add("desk", {"note.txt", "lamp.prefab"});
    bundles.Start();
    for (auto name : {"lamp.prefab", "lamp.prefab", "note.txt", "note.txt"}) requester->Request(name);
    EXPECT_TRUE(requester->names.empty()) << "must call back in a later frame";
    for (int i = 0; i < 5 && requester->names.size() < 3; ++i) bundles.Frame();  // all but the second lamp
    EXPECT_EQ(requester->names, (Names{"lamp.prefab", "note.txt", "note.txt"}));
    EXPECT_EQ(requester->assets[1], requester->assets[2]) << "a text must be shared";
    bundles.Frame();  // Only one instance of a prefab is created per frame.
    ASSERT_EQ(requester->names.size(), 4u);
    auto lamp = requester->assets[0];  // Even a Ref becomes null when its object is destroyed.
    EXPECT_NE(lamp, requester->assets[3]) << "each request for a prefab must get its own instance";

    // Changes to a released instance don't affect the next one.
    auto nameOf = [](const Ref<Object>& asset) { return static_cast<SceneObject&>(*asset).Name(); };
    auto originalName = nameOf(lamp);
    static_cast<SceneObject&>(*lamp).SetName("changed");
    ResourceEvent::ReleaseAssetEvent("lamp.prefab", lamp);
    requester->Request("lamp.prefab");
    bundles.Frame();
    ASSERT_EQ(requester->assets.size(), 5u);
    EXPECT_FALSE(lamp) << "a changed instance must be destroyed";
    EXPECT_EQ(nameOf(requester->assets[4]), originalName);
}

TEST_F(ResourceModuleTest, CallsBackByPriority) {
    bundles.Add("desk", {"lamp.prefab", "list.txt", "note.txt"});
    bundles.Start();
    requester->Request("note.txt", LoadPriority::PostLoad);
    requester->Request("lamp.prefab");
    requester->Request("list.txt", LoadPriority::HighPrior);
    bundles.Frames(5);
    EXPECT_EQ(requester->names, (Names{"list.txt", "lamp.prefab", "note.txt"}));
}

// The module reads two files at a time.
TEST_F(ResourceModuleTest, LoadsBundlesByPriority) {
    const Names files{"lamp.1", "rug.1", "tea.1", "hinge.1", "door.1"};
    for (std::string name : {"lamp", "rug", "tea", "hinge"}) bundles.Add(name, {name + ".txt"});
    bundles.Add("door", {"door.txt"}, /*dependencies=*/{"hinge"});
    bundles.Start();
    // Each file becomes a pipe: reading it blocks until the test opens it for writing. It contains nothing,
    // so all requests fail.
    for (auto& file : files) {
        std::filesystem::remove(bundles.PathOf(file));
        ASSERT_EQ(mkfifo(bundles.PathOf(file).c_str(), 0600), 0);
        ExpectErrorLine(file);
    }
    // Runs frames and ends the reads of these pipes, until the requester has as many results as expected.
    auto finishReads = [&](const Names& pipes, size_t expectedResults) {
        while (requester->names.size() < expectedResults) {
            for (auto& file : pipes) close(open(bundles.PathOf(file).c_str(), O_WRONLY | O_NONBLOCK));
            FrameLoop::RunFrame();
            bundles.module->Update();
        }
    };
    for (auto name : {"lamp.txt", "rug.txt", "tea.txt", "door.txt"}) requester->Request(name);
    bundles.module->Update();
    requester->Request("door.txt", LoadPriority::MostPrior);  // the same asset again, now urgently
    // The lamp and the rug are being read. The rug stays blocked, so the others are read one at a time: the
    // urgent door and its hinge must come before the tea.
    finishReads({"lamp.1"}, /*expectedResults=*/1);
    finishReads({"tea.1", "hinge.1", "door.1"}, /*expectedResults=*/3);
    EXPECT_EQ(requester->names, (Names{"no lamp.txt", "no door.txt", "no door.txt"}));
    finishReads(files, /*expectedResults=*/5);  // No read may outlast the test.
}

// The number of bytes that the main thread has read from files.
long BytesRead() {
    std::ifstream statistics("/proc/thread-self/io");  // starts with "rchar: BYTES"
    std::string label;
    long bytes = 0;
    statistics >> label >> bytes;
    return bytes;
}

TEST_F(ResourceModuleTest, LoadsFiveHundredAssetsWithoutBlockingUrgentOnes) {
    constexpr int bundleCount = 40, assetsPerBundle = 13;
    std::vector<std::string> all;
    for (int b = 0; b < bundleCount; ++b) {
        std::vector<std::string> assets;
        for (int a = 0; a < assetsPerBundle; ++a)
            assets.push_back(std::to_string(b) + "-" + std::to_string(a) + (a % 4 == 3 ? ".png" : ".prefab"));
        bundles.Add("bundle" + std::to_string(b), assets);
        all.insert(all.end(), assets.begin(), assets.end());
    }
    long bytesBefore = BytesRead();
    bundles.Start();
    requester->Request("39-0.prefab");
    int frames = 0;
    for (; requester->names.empty() && frames < 20; ++frames) bundles.Frame();
    EXPECT_LE(frames, 5) << "a single asset must load quickly";

    for (auto& name : all) requester->Request(name);
    requester->Request("20-0.prefab", LoadPriority::MostPrior);
    size_t requestCount = all.size() + 2;  // 39-0.prefab and 20-0.prefab were requested twice.
    for (int i = 0; requester->names.size() < requestCount && i < 100; ++i) bundles.Frame();
    ASSERT_EQ(requester->names.size(), requestCount);
    // Few assets may come first: 39-0.prefab, which is cached, and those of bundles that load at the same
    // time. The test allows three such bundles.
    auto urgent = std::find(requester->names.begin(), requester->names.end(), "20-0.prefab");
    EXPECT_LE(urgent - requester->names.begin(), 1 + 3 * assetsPerBundle);

    requester->names.clear();
    requester->Request("7-6.prefab");
    bundles.Frame();
    EXPECT_EQ(requester->names, Names{"7-6.prefab"}) << "a cached asset must be available in the next frame";
    EXPECT_LT(BytesRead() - bytesBefore, 1000) << "files must be read on worker threads";
}

TEST_F(ResourceModuleTest, LogsBrokenFilesAndCallsBackWithoutAnAsset) {
    for (auto name : {"truncated", "changed", "missing", "intact"})
        bundles.Add(name, {name + std::string(".txt")});
    // A bundle must also load if one of its dependencies is missing.
    bundles.Add("dependent", {"dependent.txt"}, /*dependencies=*/{"missing", "intact"});
    auto bytes = *Folders::Packaged().Read("truncated.1");
    bytes.resize(bytes.size() / 2);
    bundles.Write("truncated.1", bytes);
    // Clear the MD5 by which truncated.1 would be rejected before it is opened, as changed.1 is.
    bundles.map.Files[0].MD5.clear();
    bundles.Write("changed.1", *Folders::Packaged().Read("intact.1"));
    std::filesystem::remove(bundles.PathOf("missing.1"));
    bundles.Start();

    for (auto name : {"truncated.1", "changed.1", "missing.1"}) ExpectErrorLine(bundles.PathOf(name));
    ExpectErrorLine("can not find asset: unknown.txt");
    for (auto name : {"truncated", "changed", "missing", "dependent", "intact", "unknown"})
        requester->Request(name + std::string(".txt"));
    std::map<std::string, bool> preloaded;
    for (std::string name : {"truncated.txt", "intact.txt"})
        ResourceEvent::PreloadAssetEvent(
            name, Bind([&preloaded, name](bool isLoaded) { preloaded[name] = isLoaded; }));
    bundles.Frames(10);
    EXPECT_EQ(preloaded, (std::map<std::string, bool>{{"truncated.txt", false}, {"intact.txt", true}}));
    std::sort(requester->names.begin(), requester->names.end());
    EXPECT_EQ(requester->names, (Names{"dependent.txt", "intact.txt", "no changed.txt", "no missing.txt",
                                       "no truncated.txt", "no unknown.txt"}));
}

TEST_F(ResourceModuleTest, ReportsBrokenAssetsAndScenesAndLoadsTheOthers) {
    bundles.Add("box", {"broken.png", "note.txt"});
    bundles.Add("desk", {"desk.prefab"});
    bundles.Add("brokenAttic.bundle", {"brokenAttic"});
    bundles.Start();
    ExpectErrorLine("broken.png can't be read");
    for (auto name : {"broken.png", "note.txt", "desk.prefab"}) requester->Request(name);
    bundles.Frames(8);
    std::sort(requester->names.begin(), requester->names.end());
    EXPECT_EQ(requester->names, (Names{"desk.prefab", "no broken.png", "note.txt"}));

    std::vector<bool> preloaded;
    ExpectErrorLine("Cannot find asset:sofa.prefab");
    ResourceEvent::PreloadAssetEvent("sofa.prefab",
                                     Bind([&](bool isLoaded) { preloaded.push_back(isLoaded); }));
    EXPECT_EQ(preloaded, std::vector{false});

    std::vector<std::string> failedScenes;
    BridgeEvent::OnAssetBroken = Bind([&](const std::string& scene) { failedScenes.push_back(scene); });
    ExpectErrorLine("brokenAttic:1: syntax error");
    ExpectErrorLine("brokenAttic can't be read");
    ExpectErrorLine("can not find scene: Cellar");
    for (auto scene : {"brokenAttic", "Cellar"}) {
        ResourceEvent::LoadAdditiveScene(scene, Bind([] { FAIL(); }));
        bundles.Frames(6);
    }
    EXPECT_EQ(failedScenes, (Names{"brokenAttic", "Cellar"}));
}

TEST_F(ResourceModuleTest, UsesTheValidPartsOfABrokenMap) {
    bundles.Add("desk", {"desk.prefab"}, /*dependencies=*/{"lamp"});
    bundles.Add("lamp", {"lamp.prefab"}, /*dependencies=*/{"desk"});
    bundles.Add("rug", {"rug.prefab"});
    bundles.Write(SysConf::BUNDLEMAP_FILE, "rug:rug\n" + bundles.map.ToString());
    for (auto error : {"bundlemap.map.txt: a broken line: rug:rug",
                       "bundlemap.map.txt: the bundle lamp depends on itself, through desk"})
        ExpectErrorLine(error);
    bundles.StartModule();  // Start() would replace the broken map.
    for (auto name : {"desk.prefab", "lamp.prefab", "rug.prefab"}) requester->Request(name);
    bundles.Frames(8);
    EXPECT_EQ(requester->names.size(), 3u);
}

TEST_F(ResourceModuleTest, HasStartedOnceTheBundleMapHasBeenRead) {
    bundles.Add("desk", {"note.txt"});
    bundles.Write(SysConf::BUNDLEMAP_FILE, bundles.map.ToString());
    bundles.module = Make<ResourceModule>();
    bundles.module->Start();  // The map is read in the next frame.
    ExpectErrorLine("can not find asset: note.txt");
    requester->Request("note.txt");
    EXPECT_FALSE(bundles.module->IsModuleStarted());
    bundles.Frame();
    EXPECT_TRUE(bundles.module->IsModuleStarted());
    requester->Request("note.txt");
    bundles.Frames(5);
    EXPECT_EQ(requester->names, (Names{"no note.txt", "note.txt"}));
}

TEST_F(ResourceModuleTest, ReadsTextFilesOfThePackagedFolder) {
    bundles.Start();
    bundles.Write("rules.txt", "be kind");
    std::vector<std::string> results;
    auto onText = Bind([&](const std::string& name, const std::optional<std::string>& text) {
        results.push_back(name + "=" + text.value_or("none"));
    });
    // Paths out of the folder are refused. A request without a name is ignored. fromStream has no effect.
    for (auto name : {"rules.txt", "rules.txt", "none.txt", "../rules.txt", ""})
        ResourceEvent::GetTextAssetEvent(name, onText, /*fromStream=*/false);
    EXPECT_TRUE(results.empty());
    bundles.Frame();
    EXPECT_EQ(results,
              (Names{"rules.txt=be kind", "rules.txt=be kind", "none.txt=none", "../rules.txt=none"}));
}

TEST_F(ResourceModuleTest, LoadsRemovedAssetsAgain) {
    bundles.Add("desk", {"note.txt", "lamp.prefab"});
    bundles.Start();
    requester->Request("note.txt");
    requester->Request("lamp.prefab");
    bundles.Frames(5);
    auto note = requester->assets[0], lamp = requester->assets[1];
    // An asset that is in use must not be removed, not even by `force`, which only destroys unused instances
    // of a prefab. The last flag has no effect.
    ResourceEvent::RemoveAssetEvent("lamp.prefab", /*force=*/true, /*removeInBundleAsset=*/true);
    requester->Request("lamp.prefab");
    bundles.Frame();
    ASSERT_EQ(requester->assets.size(), 3u) << "the prefab must still be cached";

    // Remove the text while the bundle's file is open, then once more after the cache has closed the file.
    for (bool isFileClosed : {false, true}) {
        ResourceEvent::ReleaseAssetEvent("note.txt", note);
        if (isFileClosed) {
            Clock::Advance(longUnused);
            ResourceEvent::TryGCCacheEvent();
        }
        ResourceEvent::RemoveAssetEvent("note.txt", /*force=*/false, /*removeInBundleAsset=*/true);
        requester->names.clear();
        requester->assets.clear();
        requester->Request("note.txt");
        requester->Request("lamp.prefab");  // The other asset of the bundle must stay available.
        bundles.Frames(5);
        ASSERT_EQ(requester->assets.size(), 2u) << "isFileClosed: " << isFileClosed;
        auto index = std::find(requester->names.begin(), requester->names.end(), "note.txt") -
                     requester->names.begin();
        auto reloaded = requester->assets[index];
        EXPECT_NE(reloaded, note) << "must be read again";
        EXPECT_EQ(static_cast<TextAsset&>(*reloaded).text, "words");
        note = reloaded;
    }

    // Destroys the instance instead of keeping it for reuse.
    ResourceEvent::ReleaseAndRemoveAssetEvent("lamp.prefab", lamp);
    bundles.Frame();
    EXPECT_FALSE(lamp);
}

TEST_F(ResourceModuleTest, ReleasePriorityKeepsBundlesInAFullCache) {
    for (auto name : {"desk", "lamp"})
        bundles.Add(name, {name + std::string(".txt")}, /*dependencies=*/{}, moreThanTheCacheSize);
    bundles.Start();
    requester->Request("desk.txt");
    requester->Request("lamp.txt");
    bundles.Frames(5);
    // Release both assets. The first call also gives the desk's bundle a priority that keeps it cached.
    bundles.module->SetAssetReleasePriority("desk.txt", ReleasePriority::SaveAsset, requester->assets[0]);
    ResourceEvent::ReleaseAssetEvent("lamp.txt", requester->assets[1]);
    Clock::Advance(longUnused);
    ResourceEvent::RemoveAllAssetEvent();  // in spite of its name, only releases unused bundles
    EXPECT_TRUE(bundles.module->Cache().Find("desk"));
    EXPECT_FALSE(bundles.module->Cache().Find("lamp"));
}

TEST_F(ResourceModuleTest, QuitsIfTheBundleMapIsMissingOrBroken) {
    Log::enabled = false;  // Critical errors are logged nevertheless.
    ExpectErrorLine("bundlemap.map.txt is missing");
    bundles.StartModule();
    EXPECT_EQ(std::exchange(FrameLoop::exitCode, 0), 1);
    EXPECT_FALSE(bundles.module->IsModuleStarted());

    bundles.Add("desk", {"note.txt"});
    auto map = bundles.map.ToString();
    auto truncatedMap = map.substr(0, map.size() - 9);
    bundles.Write(SysConf::BUNDLEMAP_FILE, truncatedMap);
    ExpectErrorLine("bundlemap.map.txt is broken");
    bundles.StartModule();
    EXPECT_EQ(FrameLoop::exitCode, 1);
    Log::enabled = true;
}

// Retire() ends all callbacks to an object.
TEST_F(ResourceModuleTest, EndingASceneDropsOnlyRequestsOfRetiredObjects) {
    bundles.Add("Attic.bundle", {"Attic"});
    bundles.Add("lamp", {"lamp.prefab"});
    bundles.Add("desk", {"desk.prefab"}, /*dependencies=*/{"lamp"});
    bundles.Start();
    EnterScene("Attic");

    auto retired = Make<Requester>();
    requester->Request("desk.prefab");
    retired->Request("desk.prefab");
    int preloaded = 0;
    ResourceEvent::PreloadAssetEvent("lamp.prefab", Bind([&](bool) { ++preloaded; }));
    bundles.module->Update();
    retired->Retire();
    ResourceEvent::LeaveScene();
    bundles.Frames(6);
    EXPECT_EQ(requester->names, Names{"desk.prefab"});
    EXPECT_TRUE(retired->names.empty());
    EXPECT_EQ(preloaded, 1);
}

TEST_F(ResourceModuleTest, LoadsBundlesAgainThatWereReleasedWithAScene) {
    bundles.Add("Attic.bundle", {"Attic"});
    bundles.Add("desk", {"desk.prefab"}, /*dependencies=*/{}, moreThanTheCacheSize);
    bundles.Start();
    for (int round = 1; round <= 2; ++round) {
        EnterScene("Attic");
        // The callback of this request runs first, and ends the scene while the other requests are waiting.
        ResourceEvent::GetAssetEvent("desk.prefab", Bind([] { ResourceEvent::LeaveScene(); }),
                                     LoadPriority::HighPrior);
        for (int i = 0; i < 3; ++i) requester->Request("desk.prefab");
        bundles.Frames(12);
        EXPECT_EQ(requester->names.size(), 3u * round);
    }
}

TEST_F(ResourceModuleTest, RestartsStalledReads) {
    bundles.Add("lamp", {"lamp.prefab"});
    bundles.Add("desk", {"desk.prefab"}, /*dependencies=*/{"lamp"});
    bundles.Add("rug", {"rug.prefab"});
    auto path = bundles.PathOf("lamp.1"), secondPath = bundles.PathOf("pipe");
    auto bytes = *Folders::Packaged().Read("lamp.1");
    bundles.Start();
    std::filesystem::remove(path);
    ASSERT_EQ(mkfifo(path.c_str(), 0600), 0);             // reading it blocks until it is opened for writing
    std::filesystem::create_hard_link(path, secondPath);  // still leads to the pipe when `path` is replaced
    for (auto name : {"desk.prefab", "rug.prefab"}) requester->Request(name);
    // Advances the clock, then updates the module five times. Waits for all reads but the stalled one.
    auto runFor = [&](double seconds) {
        Clock::Advance(seconds);
        for (int i = 0; i < 5; ++i) {
            while (Workers::ActiveCount() > 1) FrameLoop::RunFrame();
            FrameLoop::RunFrame();
            bundles.module->Update();
        }
    };
    runFor(29);  // A read is restarted after 30 s.
    // Replace the pipe with the file. The stalled read still uses the pipe, the next read finds the file.
    while (Workers::ActiveCount() > 1) FrameLoop::RunFrame();
    ASSERT_EQ(Workers::ActiveCount(), 1);
    std::filesystem::remove(path);
    bundles.Write("lamp.1", bytes);
    EXPECT_EQ(requester->names, Names{"rug.prefab"});
    runFor(31);  // starts the next read
    // The limit of 2000 only ends a failing test.
    for (int i = 0; i < 2000 && requester->names.size() < 2; ++i) runFor(0);
    EXPECT_EQ(requester->names, (Names{"rug.prefab", "desk.prefab"}));
    close(open(secondPath.c_str(), O_WRONLY));  // ends the stalled read
    bundles.Frames(2);
    EXPECT_EQ(requester->names.size(), 2u) << "the result of the stalled read must be ignored";
}

TEST_F(ResourceModuleTest, LoadsASceneAgainAfterALongTime) {
    bundles.Add("Attic.bundle", {"Attic", "chest.prefab"});
    bundles.Add("desk", {"note.txt"});
    bundles.Start();
    requester->Request("chest.prefab");  // The bundle is cached before its scene is loaded.
    bundles.Frames(5);
    auto waitLong = [&] {
        Clock::Advance(longUnused);
        requester->Request("note.txt");  // loads another bundle, so that the cache closes unused files
        bundles.Frames(5);
        ResourceEvent::TryGCCacheEvent();
        bundles.Frames(5);
    };
    waitLong();
    for (int i = 0; i < 3; ++i) {
        EnterScene("Attic");
        EXPECT_TRUE(Scenes::FindObject("room")) << "the scene must contain its object";
        ResourceEvent::LeaveScene();
        waitLong();
    }
}

TEST_F(ResourceModuleTest, LoadsSingleAssetsFromBundlesWithScenes) {
    bundles.Add("Attic.bundle", {"Attic", "photo.png", "wall.png"});
    bundles.Start();
    requester->Request("photo.png");
    bundles.Frames(5);
    EXPECT_EQ(requester->names, Names{"photo.png"});
    EXPECT_EQ(bundles.module->Cache().Find("Attic.bundle")->assetList.size(), 1u)
        << "must not load the other assets";
    EnterScene("Attic");
}

TEST_F(ResourceModuleTest, UnloadsAReplacedScene) {
    bundles.Add("Attic.bundle", {"Attic"});
    bundles.Add("Cellar.bundle", {"Cellar"});
    bundles.Start();
    EnterScene("Cellar");
    // Wait until the attic is being loaded (LoadingCount() isn't 0), then replace its request.
    ResourceEvent::LoadAdditiveScene("Attic", Bind([] { FAIL(); }));
    while (!Bundle::LoadingCount()) {
        FrameLoop::RunFrame();
        if (!Bundle::LoadingCount()) bundles.module->Update();
    }
    EnterScene("Cellar");
    bundles.Frames(3);
    EXPECT_FALSE(Scenes::Find("Attic"));
    EXPECT_EQ(Scenes::All().size(), 2u) << "must be the entry scene and the cellar";
}

TEST_F(ResourceModuleTest, NeverActivatesACancelledScene) {
    bundles.Add("Attic.bundle", {"Attic"});
    bundles.Start();
    // Cancels the request after 0 frames, then after 1 frame and so on, until the scene has loaded before the
    // request is cancelled.
    for (int frames = 0, loadedScenes = 0; loadedScenes == 0; ++frames) {
        ResourceEvent::LoadAdditiveScene("Attic", Bind([&] { ++loadedScenes; }));
        bundles.Frames(frames);
        int loadedBefore = loadedScenes;
        ResourceEvent::LeaveScene();
        bundles.Frames(6);
        EXPECT_EQ(loadedScenes, loadedBefore)
            << "must not call back if cancelled after " << frames << " frames";
        EXPECT_EQ(Scenes::Active().name, "GameClient");
        EXPECT_EQ(Scenes::All().size(), 1u);
    }
}

struct StartRecorder final : Component {
    static inline bool hasStarted = false;
    void Start() override { hasStarted = true; }
};
REGISTER_COMPONENT(StartRecorder)

TEST_F(ResourceModuleTest, ActivatesASceneAndCallsBackBeforeItsObjectsStart) {
    bundles.sceneObject = R"({ "name": "room", "components": [ { "StartRecorder": {} } ] })";
    bundles.Add("Attic.bundle", {"Attic"});
    bundles.Start();
    Weak<SceneObject> createdInCallback;
    ResourceEvent::LoadAdditiveScene("Attic", Bind([&] {
                                         EXPECT_TRUE(Scenes::FindObject("room"));
                                         EXPECT_FALSE(StartRecorder::hasStarted);
                                         createdInCallback = SceneObject::Create("lamp");
                                     }));
    bundles.Frames(6);
    EXPECT_TRUE(StartRecorder::hasStarted);
    ASSERT_TRUE(createdInCallback);
    EXPECT_EQ(createdInCallback->GetScene()->name, "Attic");
}

TEST_F(ResourceModuleTest, TwoHundredScenesLeakNothing) {
    bundles.Add("Attic.bundle", {"Attic"});
    bundles.Add("Cellar.bundle", {"Cellar"});
    bundles.Add("things", {"chest.prefab", "note.txt"}, /*dependencies=*/{}, /*size=*/5 << 20);
    bundles.Start();
    auto openFiles = [] { return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {}); };
    // The numbers after ten scenes, when all files have been opened and closed at least once.
    int objects = 0;
    size_t cached = 0;
    long files = 0;
    for (int i = 0; i < 200; ++i) {
        EnterScene(i % 2 ? "Attic" : "Cellar");
        requester->Request("chest.prefab");
        for (int frame = 0; frame < 5 && requester->assets.empty(); ++frame) bundles.Frame();
        ASSERT_EQ(requester->assets.size(), 1u);
        ResourceEvent::ReleaseAssetEvent("chest.prefab", requester->assets[0]);
        requester->assets.clear();
        ResourceEvent::LeaveScene();
        Clock::Advance(i % 7);  // in seconds, so that the cache is cleaned up after some of the scenes
        bundles.Frames(2);
        if (i == 9) {
            objects = Object::objectCount;
            cached = bundles.module->Cache().CachedBundleCount();
            files = openFiles();
        }
    }
    EXPECT_EQ(Object::objectCount, objects);
    EXPECT_EQ(bundles.module->Cache().CachedBundleCount(), cached);
    EXPECT_EQ(openFiles(), files);
}

TEST_F(ResourceModuleTest, ReadsTextAssetsAndOtherFiles) {
    bundles.Add("desk", {"note.txt", "lamp.prefab"});
    bundles.Start();
    std::vector<std::string> results;
    auto onText = Bind([&](const std::string& name, const std::optional<std::string>& text) {
        results.push_back(name + ": " + text.value_or("none"));
    });
    ExpectErrorLine("can not find asset: nothing.txt");
    for (auto* name : {"nothing.txt", "lamp.prefab", "note.txt"}) bundles.module->GetString(name, onText);
    bundles.Frames(4);
    EXPECT_EQ(results, (Names{"nothing.txt: none", "lamp.prefab: none", "note.txt: words"}));
    bundles.module->GetString("note.txt", onText);
    EXPECT_EQ(results.size(), 4u) << "a cached text must be returned at once";

    std::optional<std::string> file;
    auto onFile = [&](const std::string&, const std::optional<std::string>& bytes) { file = bytes; };
    bundles.module->GetByteFile("desk.1", Bind(onFile));
    bundles.Frames(2);
    EXPECT_TRUE(file);
    EXPECT_EQ(file, Folders::Packaged().Read("desk.1"));
}

TEST_F(ResourceModuleTest, ProvidesRegisteredAssets) {
    bundles.Add("desk", {"note.txt"});
    bundles.Start();
    auto tea = Make<TextAsset>(), coffee = Make<TextAsset>();
    bundles.module->RegisterAsset("drink.txt", tea);
    requester->Request("drink.txt");
    bundles.module->RegisterAsset("drink.txt", coffee);  // replaces the tea
    requester->Request("drink.txt");
    auto cup = SceneObject::CreateTemplate("cup", /*hasRect=*/false);
    bundles.module->RegisterAsset("cup.prefab", cup);
    requester->Request("cup.prefab");
    bundles.Frame();
    ASSERT_EQ(requester->assets.size(), 3u);
    EXPECT_EQ(requester->assets[0], tea);
    EXPECT_EQ(requester->assets[1], coffee);
    EXPECT_TRUE(requester->assets[2] && requester->assets[2] != cup) << "must be an instance, not the prefab";
}

TEST_F(ResourceModuleTest, DoesNotAnswerCancelledRequests) {
    bundles.Add("desk", {"note.txt", "list.txt"});
    bundles.Start();
    // The second parameter is only there so that this can be the callback of a request.
    auto cancelRequest = [this](const std::string& name, const Ref<Object>& /*asset*/) {
        bundles.module->ReleaseAssetCallback(name, Bind<&Requester::OnAsset>(requester.Get()));
    };
    // Cancels one of two equal requests.
    for (int i = 0; i < 2; ++i) requester->Request("note.txt");
    cancelRequest("note.txt", {});
    // A request can also be cancelled by the callback of another one.
    ResourceEvent::GetAssetEvent("list.txt", Bind(cancelRequest), LoadPriority::Default);
    requester->Request("list.txt");
    bundles.Frames(4);
    EXPECT_EQ(requester->names, (Names{"note.txt"}));
}

TEST_F(ResourceModuleTest, PreloadsDependenciesAndKeepsPersistentAssetsAfterClosingTheirFile) {
    bundles.Add("wood", {"wood.txt"});
    bundles.Add("desk", {"note.txt"}, /*dependencies=*/{"wood"});
    bundles.Start();
    auto& cache = bundles.module->Cache();
    bundles.module->SetAssetPersistent("wood");  // keeps the assets of this bundle
    bundles.module->EnsureDependencies("note.txt");
    bundles.Frames(4);
    EXPECT_TRUE(cache.Find("wood"));
    EXPECT_FALSE(cache.Find("desk")) << "must load only the dependencies";
    Clock::Advance(longUnused);
    cache.ForceGC();
    ASSERT_TRUE(cache.Find("wood"));
    EXPECT_FALSE(cache.Find("wood")->file);
}

}  // namespace
