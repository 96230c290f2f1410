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

// Requests assets and records the answers.
struct Customer : Object {
    void Ask(const std::string& name, LoadPriority priority = LoadPriority::Default) {
        ResourceEvent::GetAssetEvent(name, Bind<&Customer::OnAsset>(this), priority);
    }
    void OnAsset(const std::string& name, const Ref<Object>& asset) {
        names.push_back(asset ? name : "no " + name);
        assets.push_back(asset);
    }
    std::vector<std::string> names;
    std::vector<Ref<Object>> assets;
};
using Names = std::vector<std::string>;

struct ResourceModuleTest : testing::Test {
    TestBundles bundles;
    Ref<Customer> customer = Make<Customer>();

    void Enter(const std::string& scene) {
        bool entered = false;
        ResourceEvent::LoadAdditiveScene(scene, Bind(nullptr, [&] { entered = true; }));
        for (int i = 0; i < 6 && !entered; ++i) bundles.Frame();
        ASSERT_TRUE(entered) << scene;
        EXPECT_EQ(Scenes::Active().name, scene);
    }
};

TEST_F(ResourceModuleTest, SharesAssetsAndInstantiatesPrefabs) {
    bundles.Add("desk", {"note.txt", "lamp.prefab"});
    bundles.Start();
    for (auto name : {"lamp.prefab", "lamp.prefab", "note.txt", "note.txt"}) customer->Ask(name);
    EXPECT_TRUE(customer->names.empty());
    for (int i = 0; i < 5 && customer->names.size() < 3; ++i) bundles.Frame();
    EXPECT_EQ(customer->names, (Names{"lamp.prefab", "note.txt", "note.txt"}));
    EXPECT_EQ(customer->assets[1], customer->assets[2]);
    bundles.Frame();  // one instance per frame
    ASSERT_EQ(customer->names.size(), 4u);
    auto lamp = customer->assets[0];
    EXPECT_NE(lamp, customer->assets[3]);

    // Changes to a released instance don't affect the next one.
    auto nameOf = [](const Ref<Object>& asset) { return static_cast<SceneObject&>(*asset).Name(); };
    auto name = nameOf(lamp);
    static_cast<SceneObject&>(*lamp).SetName("broken");
    ResourceEvent::ReleaseAssetEvent("lamp.prefab", lamp);
    customer->Ask("lamp.prefab");
    bundles.Frame();
    ASSERT_EQ(customer->assets.size(), 5u);
    EXPECT_FALSE(lamp);
    EXPECT_EQ(nameOf(customer->assets[4]), name);
}

TEST_F(ResourceModuleTest, AnswersByPriority) {
    bundles.Add("desk", {"lamp.prefab", "list.txt", "note.txt"});
    bundles.Start();
    customer->Ask("note.txt", LoadPriority::PostLoad);
    customer->Ask("lamp.prefab");
    customer->Ask("list.txt", LoadPriority::HighPrior);
    bundles.Frames(5);
    EXPECT_EQ(customer->names, (Names{"list.txt", "lamp.prefab", "note.txt"}));
}

TEST_F(ResourceModuleTest, LoadsBundlesByPriority) {
    const Names files{"lamp.1", "rug.1", "tea.1", "hinge.1", "door.1"};
    for (std::string name : {"lamp", "rug", "tea", "hinge"}) bundles.Add(name, {name + ".txt"});
    bundles.Add("door", {"door.txt"}, {"hinge"});  // loads first
    bundles.Start();
    // Reading a pipe blocks until it is opened for writing.
    for (auto& file : files) {
        std::filesystem::remove(bundles.PathOf(file));
        ASSERT_EQ(mkfifo(bundles.PathOf(file).c_str(), 0600), 0);
        ExpectErrorLine(file);
    }
    auto goOnUntil = [&](size_t answers, const Names& written) {
        while (customer->names.size() < answers) {
            for (auto& file : written) close(open(bundles.PathOf(file).c_str(), O_WRONLY | O_NONBLOCK));
            FrameLoop::RunFrame();
            bundles.module->Update();
        }
    };
    for (auto name : {"lamp.txt", "rug.txt", "tea.txt", "door.txt"}) customer->Ask(name);
    bundles.module->Update();
    customer->Ask("door.txt", LoadPriority::MostPrior);
    goOnUntil(1, {"lamp.1"});
    goOnUntil(2, {"tea.1", "hinge.1", "door.1"});
    EXPECT_EQ(customer->names, (Names{"no lamp.txt", "no door.txt", "no door.txt"}));
    goOnUntil(5, files);
}

// The number of bytes that this thread has read from files.
long BytesRead() {
    std::ifstream account("/proc/thread-self/io");
    std::string name;
    long bytes = 0;
    account >> name >> bytes;
    return bytes;
}

TEST_F(ResourceModuleTest, LoadsFiveHundredAssetsWithinAFewFrames) {
    std::vector<std::string> all;
    for (int b = 0; b < 40; ++b) {
        std::vector<std::string> assets;
        for (int a = 0; a < 13; ++a)
            assets.push_back(std::to_string(b) + "-" + std::to_string(a) + (a % 4 == 3 ? ".png" : ".prefab"));
        bundles.Add("bundle" + std::to_string(b), assets);
        all.insert(all.end(), assets.begin(), assets.end());
    }
    long before = BytesRead();
    bundles.Start();
    customer->Ask("39-0.prefab");
    int frames = 0;
    for (; customer->names.empty() && frames < 20; ++frames) bundles.Frame();
    EXPECT_LE(frames, 5);

    for (auto& name : all) customer->Ask(name);
    customer->Ask("20-0.prefab", LoadPriority::MostPrior);
    for (int i = 0; customer->names.size() < all.size() + 2 && i < 100; ++i) bundles.Frame();
    ASSERT_EQ(customer->names.size(), all.size() + 2);
    // Only assets that were loaded or loading already come before the one with the highest priority.
    auto wanted = std::find(customer->names.begin(), customer->names.end(), "20-0.prefab");
    EXPECT_LE(wanted - customer->names.begin(), 1 + 3 * 13);

    customer->names.clear();
    customer->Ask("7-6.prefab");
    bundles.Frame();
    EXPECT_EQ(customer->names, Names{"7-6.prefab"});
    EXPECT_LT(BytesRead() - before, 1000);  // files are read on worker threads
}

TEST_F(ResourceModuleTest, LogsBrokenFilesAndAnswersTheirRequests) {
    for (auto name : {"torn", "changed", "missing", "whole"}) bundles.Add(name, {name + std::string(".txt")});
    bundles.Add("leaning", {"leaning.txt"}, {"missing", "whole"});
    auto torn = *Folders::Packaged().Read("torn.1");
    torn.resize(torn.size() / 2);
    bundles.Write("torn.1", torn);
    bundles.map.Items[0].MD5.clear();
    bundles.Write("changed.1", *Folders::Packaged().Read("whole.1"));
    std::filesystem::remove(bundles.PathOf("missing.1"));
    bundles.Start();

    for (auto name : {"torn.1", "changed.1", "missing.1"}) ExpectErrorLine(bundles.PathOf(name));
    ExpectErrorLine("can not find asset: unheard.txt");
    for (auto name : {"torn", "changed", "missing", "leaning", "whole", "unheard"})
        customer->Ask(name + std::string(".txt"));
    std::map<std::string, bool> preloaded;
    for (std::string name : {"torn.txt", "whole.txt"})
        ResourceEvent::PreloadAssetEvent(
            name, Bind(nullptr, [&preloaded, name](bool there) { preloaded[name] = there; }));
    bundles.Frames(10);
    EXPECT_EQ(preloaded, (std::map<std::string, bool>{{"torn.txt", false}, {"whole.txt", true}}));
    std::sort(customer->names.begin(), customer->names.end());
    EXPECT_EQ(customer->names, (Names{"leaning.txt", "no changed.txt", "no missing.txt", "no torn.txt",
                                      "no unheard.txt", "whole.txt"}));
}

TEST_F(ResourceModuleTest, LoadsOtherAssetsOfABundleWithABrokenOne) {
    bundles.Add("box", {"broken.png", "note.txt"});
    bundles.Add("desk", {"desk.prefab"});
    bundles.Add("brokenAttic.bundle", {"brokenAttic"});
    bundles.Start();
    ExpectErrorLine("broken.png can't be read");
    for (auto name : {"broken.png", "note.txt", "desk.prefab"}) customer->Ask(name);
    bundles.Frames(8);
    std::sort(customer->names.begin(), customer->names.end());
    EXPECT_EQ(customer->names, (Names{"desk.prefab", "no broken.png", "note.txt"}));

    std::vector<bool> preloaded;
    ExpectErrorLine("Cannot find asset:sofa.prefab");
    ResourceEvent::PreloadAssetEvent("sofa.prefab",
                                     Bind(nullptr, [&](bool isThere) { preloaded.push_back(isThere); }));
    EXPECT_EQ(preloaded, std::vector{false});

    // Broken and missing scenes are reported.
    std::vector<std::string> closed;
    BridgeEvent::OnAssetBroken = Bind(nullptr, [&](const std::string& scene) { closed.push_back(scene); });
    ExpectErrorLine("brokenAttic:1: syntax error");
    ExpectErrorLine("brokenAttic can't be read");
    ExpectErrorLine("can not find scene: Cellar");
    for (auto scene : {"brokenAttic", "Cellar"}) {
        ResourceEvent::LoadAdditiveScene(scene, Bind(nullptr, [] { FAIL(); }));
        bundles.Frames(6);
    }
    EXPECT_EQ(closed, (Names{"brokenAttic", "Cellar"}));
}

TEST_F(ResourceModuleTest, UsesTheValidPartsOfABrokenMap) {
    bundles.Add("desk", {"desk.prefab"}, {"lamp"});
    bundles.Add("lamp", {"lamp.prefab"}, {"desk"});
    bundles.Add("rug", {"rug.prefab"});
    bundles.Write(SysConf::BUNDLEMAP_FILE, "rug:rug\n" + bundles.map.ToString());
    for (auto fault : {"bundlemap.map.txt: a broken line: rug:rug",
                       "bundlemap.map.txt: the bundle lamp depends on itself, through desk"})
        ExpectErrorLine(fault);
    bundles.StartModule();
    for (auto name : {"desk.prefab", "lamp.prefab", "rug.prefab"}) customer->Ask(name);
    bundles.Frames(8);
    EXPECT_EQ(customer->names.size(), 3u);
}

TEST_F(ResourceModuleTest, ReportsItsStartAfterReadingTheMap) {
    bundles.Add("desk", {"note.txt"});
    bundles.Write(SysConf::BUNDLEMAP_FILE, bundles.map.ToString());
    bundles.module = Make<ResourceModule>();
    bundles.module->Start();
    ExpectErrorLine("can not find asset: note.txt");
    customer->Ask("note.txt");
    EXPECT_FALSE(bundles.module->IsModuleStarted());
    bundles.Frame();
    EXPECT_TRUE(bundles.module->IsModuleStarted());
    customer->Ask("note.txt");
    bundles.Frames(5);
    EXPECT_EQ(customer->names, (Names{"no note.txt", "note.txt"}));
}

TEST_F(ResourceModuleTest, ReadsTextFiles) {
    bundles.Start();
    bundles.Write("rules.txt", "be kind");
    std::vector<std::string> came;
    for (auto name : {"rules.txt", "rules.txt", "none.txt", "../rules.txt", ""})
        ResourceEvent::GetTextAssetEvent(
            name,
            Bind(nullptr, [&](const std::string& name,
                              const auto& text) { came.push_back(name + "=" + text.value_or("none")); }),
            false);
    EXPECT_TRUE(came.empty());
    bundles.Frame();
    EXPECT_EQ(came, (Names{"rules.txt=be kind", "rules.txt=be kind", "none.txt=none", "../rules.txt=none"}));
}

TEST_F(ResourceModuleTest, LoadsRemovedAssetsAgain) {
    bundles.Add("desk", {"note.txt", "lamp.prefab"});
    bundles.Start();
    customer->Ask("note.txt");
    customer->Ask("lamp.prefab");
    bundles.Frames(5);
    auto note = customer->assets[0], lamp = customer->assets[1];
    ResourceEvent::RemoveAssetEvent("lamp.prefab", true, true);  // ignored: in use
    customer->Ask("lamp.prefab");
    bundles.Frame();
    ASSERT_EQ(customer->assets.size(), 3u);

    for (bool closed : {false, true}) {
        ResourceEvent::ReleaseAssetEvent("note.txt", note);
        if (closed) {
            Clock::Advance(20);
            ResourceEvent::TryGCCacheEvent();
        }
        ResourceEvent::RemoveAssetEvent("note.txt", false, true);
        customer->Ask("note.txt");
        customer->Ask("lamp.prefab");
        bundles.Frames(5);
        ASSERT_EQ(customer->assets.size(), closed ? 7u : 5u) << closed;
        auto again = std::find(customer->names.begin() + (closed ? 5 : 3), customer->names.end(), "note.txt");
        auto fresh = customer->assets[again - customer->names.begin()];
        EXPECT_NE(fresh, note);
        EXPECT_EQ(static_cast<TextAsset&>(*fresh).text, "words");
        note = fresh;
    }

    // The asset of this instance has been removed.
    ResourceEvent::ReleaseAndRemoveAssetEvent("lamp.prefab", lamp);
    bundles.Frame();
    EXPECT_FALSE(lamp);
}

TEST_F(ResourceModuleTest, ReleasePriorityKeepsBundlesInAFullCache) {
    for (auto name : {"desk", "lamp"}) bundles.Add(name, {name + std::string(".txt")}, {}, 20 << 20);
    bundles.Start();
    customer->Ask("desk.txt");
    customer->Ask("lamp.txt");
    bundles.Frames(5);
    bundles.module->SetAssetReleasePriority("desk.txt", ReleasePriority::SaveAsset, customer->assets[0]);
    ResourceEvent::ReleaseAssetEvent("lamp.txt", customer->assets[1]);
    Clock::Advance(20);
    ResourceEvent::RemoveAllAssetEvent();
    EXPECT_TRUE(bundles.module->Cache().Find("desk"));
    EXPECT_FALSE(bundles.module->Cache().Find("lamp"));
}

TEST_F(ResourceModuleTest, QuitsWithoutABundleMap) {
    Log::enabled = false;
    ExpectErrorLine("bundlemap.map.txt is missing");
    bundles.StartModule();
    EXPECT_EQ(std::exchange(FrameLoop::exitCode, 0), 1);
    EXPECT_FALSE(bundles.module->IsModuleStarted());

    bundles.Add("desk", {"note.txt"});
    auto map = bundles.map.ToString();
    bundles.Write(SysConf::BUNDLEMAP_FILE, map.substr(0, map.size() - 9));
    ExpectErrorLine("bundlemap.map.txt is broken");
    bundles.StartModule();
    EXPECT_EQ(FrameLoop::exitCode, 1);
    Log::enabled = true;
}

TEST_F(ResourceModuleTest, EndingASceneDropsOnlyRequestsOfRetiredReceivers) {
    bundles.Add("Attic.bundle", {"Attic"});
    bundles.Add("lamp", {"lamp.prefab"});
    bundles.Add("desk", {"desk.prefab"}, {"lamp"});
    bundles.Start();
    Enter("Attic");

    auto gone = Make<Customer>();
    customer->Ask("desk.prefab");
    gone->Ask("desk.prefab");
    int preloaded = 0;
    ResourceEvent::PreloadAssetEvent("lamp.prefab", Bind(nullptr, [&](bool) { ++preloaded; }));
    bundles.module->Update();
    gone->Retire();
    ResourceEvent::LeaveScene();
    bundles.Frames(6);
    EXPECT_EQ(customer->names, Names{"desk.prefab"});
    EXPECT_TRUE(gone->names.empty());
    EXPECT_EQ(preloaded, 1);
}

TEST_F(ResourceModuleTest, LoadsBundlesAgainThatWereReleasedWithAScene) {
    bundles.Add("Attic.bundle", {"Attic"});
    bundles.Add("desk", {"desk.prefab"}, {}, 20 << 20);
    bundles.Start();
    // The first callback leaves the scene while other requests are waiting.
    for (int leaves = 0; leaves < 2; ++leaves) {
        Enter("Attic");
        ResourceEvent::GetAssetEvent("desk.prefab", Bind(nullptr, [] { ResourceEvent::LeaveScene(); }),
                                     LoadPriority::HighPrior);
        for (int i = 0; i < 3; ++i) customer->Ask("desk.prefab");
        bundles.Frames(12);
        EXPECT_EQ(customer->names.size(), 3u * (leaves + 1));
    }
}

TEST_F(ResourceModuleTest, RestartsStalledReads) {
    bundles.Add("lamp", {"lamp.prefab"});
    bundles.Add("desk", {"desk.prefab"}, {"lamp"});
    bundles.Add("rug", {"rug.prefab"});
    auto path = bundles.PathOf("lamp.1"), other = bundles.PathOf("pipe");
    auto bytes = *Folders::Packaged().Read("lamp.1");
    bundles.Start();
    std::filesystem::remove(path);
    ASSERT_EQ(mkfifo(path.c_str(), 0600), 0);  // reading it blocks until it is opened for writing
    std::filesystem::create_hard_link(path, other);
    for (auto name : {"desk.prefab", "rug.prefab"}) customer->Ask(name);
    auto runFor = [&](double seconds) {
        Clock::Advance(seconds);
        for (int i = 0; i < 5; ++i) {
            while (Workers::ActiveCount() > 1) FrameLoop::RunFrame();
            FrameLoop::RunFrame();
            bundles.module->Update();
        }
    };
    runFor(29);
    // The stalled read still uses the pipe; the next read finds a file.
    while (Workers::ActiveCount() > 1) FrameLoop::RunFrame();
    ASSERT_EQ(Workers::ActiveCount(), 1);
    std::filesystem::remove(path);
    bundles.Write("lamp.1", bytes);
    EXPECT_EQ(customer->names, Names{"rug.prefab"});
    runFor(31);
    for (int i = 0; i < 2000 && customer->names.size() < 2; ++i) runFor(0);
    EXPECT_EQ(customer->names, (Names{"rug.prefab", "desk.prefab"}));
    close(open(other.c_str(), O_WRONLY));  // ends the stalled read, which must have no effect
    bundles.Frames(2);
    EXPECT_EQ(customer->names.size(), 2u);
}

TEST_F(ResourceModuleTest, LoadsASceneAgainAfterALongTime) {
    bundles.Add("Attic.bundle", {"Attic", "chest.prefab"});
    bundles.Add("desk", {"note.txt"});
    bundles.Start();
    customer->Ask("chest.prefab");  // before the scene is loaded
    bundles.Frames(5);
    auto waitLong = [&] {
        Clock::Advance(20);
        customer->Ask("note.txt");
        bundles.Frames(5);
        ResourceEvent::TryGCCacheEvent();
        bundles.Frames(5);
    };
    waitLong();
    for (int i = 0; i < 3; ++i) {
        Enter("Attic");
        EXPECT_TRUE(Scenes::FindObject("room"));
        ResourceEvent::LeaveScene();
        waitLong();
    }
}

TEST_F(ResourceModuleTest, LoadsSingleAssetsFromBundlesWithScenes) {
    bundles.Add("Attic.bundle", {"Attic", "photo.png", "wall.png"});
    bundles.Start();
    customer->Ask("photo.png");
    bundles.Frames(5);
    EXPECT_EQ(customer->names, Names{"photo.png"});
    EXPECT_EQ(bundles.module->Cache().Find("Attic.bundle")->assetList.size(), 1u);
    Enter("Attic");
}

TEST_F(ResourceModuleTest, UnloadsAReplacedScene) {
    bundles.Add("Attic.bundle", {"Attic"});
    bundles.Add("Cellar.bundle", {"Cellar"});
    bundles.Start();
    Enter("Cellar");
    ResourceEvent::LoadAdditiveScene("Attic", Bind(nullptr, [] { FAIL(); }));
    while (!Bundle::ActiveCount()) {  // until the scene is being built
        FrameLoop::RunFrame();
        if (!Bundle::ActiveCount()) bundles.module->Update();
    }
    Enter("Cellar");
    bundles.Frames(3);
    EXPECT_FALSE(Scenes::Find("Attic"));
    EXPECT_EQ(Scenes::All().size(), 2u);
}

TEST_F(ResourceModuleTest, NeverActivatesACancelledScene) {
    bundles.Add("Attic.bundle", {"Attic"});
    bundles.Start();
    for (int frames = 0, came = 0; !came; ++frames) {
        ResourceEvent::LoadAdditiveScene("Attic", Bind(nullptr, [&] { ++came; }));
        bundles.Frames(frames);
        int before = came;
        ResourceEvent::LeaveScene();
        bundles.Frames(6);
        EXPECT_EQ(came, before) << frames;
        EXPECT_EQ(Scenes::Active().name, "GameClient");
        EXPECT_EQ(Scenes::All().size(), 1u);
    }
}

// Records that it has started.
struct Bell final : Component {
    static inline bool rang = false;
    void Start() override { rang = true; }
};
REGISTER_COMPONENT(Bell)

TEST_F(ResourceModuleTest, CallsBackBeforeObjectsOfASceneStart) {
    bundles.room = R"({ "name": "room", "components": [ { "Bell": {} } ] })";
    bundles.Add("Attic.bundle", {"Attic"});
    bundles.Start();
    Weak<SceneObject> brought;
    ResourceEvent::LoadAdditiveScene("Attic", Bind(nullptr, [&] {
                                         EXPECT_TRUE(Scenes::FindObject("room"));
                                         EXPECT_FALSE(Bell::rang);
                                         brought = SceneObject::Create("lamp");
                                     }));
    bundles.Frames(6);
    EXPECT_TRUE(Bell::rang);
    ASSERT_TRUE(brought);
    EXPECT_EQ(brought->GetScene()->name, "Attic");
}

TEST_F(ResourceModuleTest, TwoHundredScenesLeakNothing) {
    bundles.Add("Attic.bundle", {"Attic"});
    bundles.Add("Cellar.bundle", {"Cellar"});
    bundles.Add("things", {"chest.prefab", "note.txt"}, {}, 5 << 20);
    bundles.Start();
    auto openFiles = [] { return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {}); };
    int objects = 0;
    size_t cached = 0;
    long files = 0;
    for (int i = 0; i < 200; ++i) {
        Enter(i % 2 ? "Attic" : "Cellar");
        customer->Ask("chest.prefab");
        for (int frame = 0; frame < 5 && customer->assets.empty(); ++frame) bundles.Frame();
        ASSERT_EQ(customer->assets.size(), 1u);
        ResourceEvent::ReleaseAssetEvent("chest.prefab", customer->assets[0]);
        customer->assets.clear();
        ResourceEvent::LeaveScene();
        Clock::Advance(i % 7);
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

TEST_F(ResourceModuleTest, ReadsTextAssets) {
    bundles.Add("desk", {"note.txt", "lamp.prefab"});
    bundles.Start();
    std::vector<std::string> read;
    auto take = Bind(nullptr, [&](const std::string& name, const std::optional<std::string>& text) {
        read.push_back(name + ": " + text.value_or("none"));
    });
    ExpectErrorLine("can not find asset: nothing.txt");
    for (auto* name : {"nothing.txt", "lamp.prefab", "note.txt"}) bundles.module->GetString(name, take);
    bundles.Frames(4);
    EXPECT_EQ(read, (Names{"nothing.txt: none", "lamp.prefab: none", "note.txt: words"}));
    // The text is cached until the scene ends.
    bundles.module->GetString("note.txt", take);
    EXPECT_EQ(read.size(), 4u);
    auto compare = [&](const std::string&, const std::optional<std::string>& bytes) {
        EXPECT_EQ(bytes, Folders::Packaged().Read("desk.1"));
        read.clear();
    };
    bundles.module->GetByteFile("desk.1", Bind(nullptr, compare));
    bundles.Frames(2);
    EXPECT_TRUE(read.empty());
}

TEST_F(ResourceModuleTest, ServesRegisteredAssets) {
    bundles.Add("desk", {"note.txt"});
    bundles.Start();
    auto tea = Make<TextAsset>(), coffee = Make<TextAsset>();
    bundles.module->RegisterAsset("drink.txt", tea);
    customer->Ask("drink.txt");
    bundles.module->RegisterAsset("drink.txt", coffee);
    customer->Ask("drink.txt");
    auto cup = SceneObject::CreateTemplate("cup", false);
    bundles.module->RegisterAsset("cup.prefab", cup);
    customer->Ask("cup.prefab");
    bundles.Frame();
    ASSERT_EQ(customer->assets.size(), 3u);
    EXPECT_EQ(customer->assets[0], tea);
    EXPECT_EQ(customer->assets[1], coffee);
    EXPECT_TRUE(customer->assets[2] && customer->assets[2] != cup) << "an instance, not the prefab";
}

TEST_F(ResourceModuleTest, DoesNotAnswerCancelledRequests) {
    bundles.Add("desk", {"note.txt", "list.txt"});
    bundles.Start();
    auto withdraw = [this](const std::string& name, const Ref<Object>&) {
        bundles.module->ReleaseAssetCallback(name, Bind<&Customer::OnAsset>(customer.Get()));
    };
    for (int i = 0; i < 2; ++i) customer->Ask("note.txt");
    withdraw("note.txt", {});
    // A request can also be cancelled by the callback of another one.
    ResourceEvent::GetAssetEvent("list.txt", Bind(nullptr, withdraw), LoadPriority::Default);
    customer->Ask("list.txt");
    bundles.Frames(4);
    EXPECT_EQ(customer->names, (Names{"note.txt"}));
}

TEST_F(ResourceModuleTest, PreloadsDependenciesAndKeepsPersistentAssets) {
    bundles.Add("wood", {"wood.txt"});
    bundles.Add("desk", {"note.txt"}, {"wood"});
    bundles.Start();
    auto& cache = bundles.module->Cache();
    bundles.module->SetAssetPersistent("wood");
    bundles.module->EnsureDependencies("note.txt");
    bundles.Frames(4);
    EXPECT_TRUE(cache.Find("wood"));
    EXPECT_FALSE(cache.Find("desk"));
    Clock::Advance(20);
    cache.ForceGC();
    ASSERT_TRUE(cache.Find("wood"));
    EXPECT_FALSE(cache.Find("wood")->file);
}

}  // namespace
