#include "engine/resources/BundleCache.h"

#include <gtest/gtest.h>

#include "platform/Asset.h"
#include "platform/Clock.h"

using namespace EngineCore;
using Platform::Clock;

namespace {

constexpr int32_t megabyte = 1 << 20;

struct BundleCacheTest : testing::Test {
    BundleCacheTest() {
        Clock::TurnByHand(0);
        Clock::Advance(10);
    }
    CachedBundle& Add(const std::string& name, std::vector<std::string> dependencies = {}) {
        CachedBundle bundle{
            name, megabyte, std::make_shared<Platform::Bundle>(), {}, std::move(dependencies)};
        auto text = std::make_shared<Platform::AssetLoad>(true, Platform::Make<Platform::TextAsset>());
        bundle.assets.push_back(std::make_unique<AssetRecord>(name + ".txt", text));
        return cache.Add(std::move(bundle));
    }
    BundleCache cache;
};

TEST_F(BundleCacheTest, OverItsBudgetTheLongestUntouchedGo) {
    for (int i = 0; i < 20; ++i) {
        Add("bundle" + std::to_string(i));
        Clock::Advance(0.2);
    }
    cache.Find("bundle0")->Touch();
    Clock::Advance(16);
    cache.CollectIfDue();
    EXPECT_EQ(cache.Size(), 12 * megabyte);
    EXPECT_TRUE(cache.Find("bundle0"));
    EXPECT_FALSE(cache.Find("bundle8"));
    EXPECT_TRUE(cache.Find("bundle9"));
}

TEST_F(BundleCacheTest, AskedToItLetsOneGoThatNobodyUses) {
    struct {
        const char* name;
        void (*hold)(CachedBundle&);
    } const held[]{
        {"used", [](CachedBundle& b) { b.assets[0]->Take(); }},
        {"persistent", [](CachedBundle& b) { b.isPersistent = true; }},
        {"playing", [](CachedBundle& b) { b.isScene = true; }},
        {"needed", [](CachedBundle&) {}},
    };
    for (auto& [name, hold] : held) hold(Add(name));
    Add("free", {"needed"});
    Clock::Advance(14.9);
    cache.TryGC(true);
    EXPECT_EQ(cache.Count(), 5u);  // not yet 15 s

    Clock::Advance(5.2);
    cache.TryGC(false);
    EXPECT_EQ(cache.Count(), 5u);  // files are being read
    cache.TryGC(true);
    EXPECT_EQ(cache.Count(), 4u);
    EXPECT_FALSE(cache.Find("free"));
    cache.TryGC(true);
    EXPECT_EQ(cache.Count(), 4u);  // too soon
    Clock::Advance(5.1);
    cache.TryGC(true);
    EXPECT_FALSE(cache.Find("needed"));  // no longer
    Clock::Advance(5.1);
    cache.TryGC(true);
    EXPECT_EQ(cache.Count(), 3u);
}

TEST_F(BundleCacheTest, WithinItsBudgetItOnlyClosesFiles) {
    Add("old");
    Add("dear").releasePriority = ReleasePriority::SaveBundle;
    Add("needed");
    Clock::Advance(14);
    Add("leaning", {"needed"});
    cache.CollectIfDue();
    EXPECT_TRUE(cache.Find("old")->file);
    Clock::Advance(2);
    Add("new");
    cache.CollectIfDue();
    EXPECT_EQ(cache.Count(), 5u);
    for (auto name : {"dear", "needed", "leaning", "new"}) EXPECT_TRUE(cache.Find(name)->file) << name;
    EXPECT_FALSE(cache.Find("old")->file);
}

TEST_F(BundleCacheTest, WithAFullSceneTheLeastDearGoFirst) {
    for (int i = 0; i < 14; ++i) Add("bundle" + std::to_string(i));
    cache.Find("bundle0")->releasePriority = ReleasePriority::SaveAsset;
    cache.Find("bundle9")->releasePriority = ReleasePriority(-1);
    cache.Find("bundle13")->isScene = true;
    cache.Find("bundle1")->assets[0]->Take();  // uses don't count when a scene goes
    cache.LeaveScene();
    EXPECT_EQ(cache.Size(), 12 * megabyte);
    for (auto name : {"bundle9", "bundle13"}) EXPECT_FALSE(cache.Find(name)) << name;
    for (int i = 0; i < 3; ++i) Add("more" + std::to_string(i));
    cache.LeaveScene();
    EXPECT_EQ(cache.Size(), 12 * megabyte);
    EXPECT_TRUE(cache.Find("bundle0"));
    EXPECT_FALSE(cache.Find("bundle1"));
}

TEST_F(BundleCacheTest, ForcedItLetsAllGoThatNobodyUsesAtOnce) {
    Add("used").assets[0]->Take();
    Add("needed");
    Add("free", {"needed"});
    Clock::Advance(16);
    Add("new");
    cache.CollectIfDue();
    cache.ForceGC();
    EXPECT_EQ(cache.Count(), 2u);
    EXPECT_TRUE(cache.Find("used") && cache.Find("new"));
}

TEST_F(BundleCacheTest, KeepsToTheBudgetThatItIsGivenAndListsWhatItHas) {
    cache.PreferedCacheSize = 3 * megabyte;
    cache.RegularGCFactor = 0.5;
    for (auto name : {"a", "b", "c", "d"}) Add(name);
    cache.Find("c")->size = 2 * megabyte;
    cache.Find("d")->assets[0]->Take();
    Clock::Advance(16);
    auto lines = cache.DumpCacheInfo();
    ASSERT_EQ(lines.size(), 5u);
    EXPECT_EQ(lines[0], "4.19 MB in 4 bundles, 3 can go");
    EXPECT_EQ(lines[1], "c: 2097152 bytes, 1 assets, file open, can go");
    EXPECT_EQ(lines[4], "d: 1048576 bytes, 1 assets, file open");
    cache.Find("c")->size = megabyte;
    cache.CollectIfDue();
    EXPECT_EQ(cache.Size(), megabyte);
}

}  // namespace
