#include "engine/resources/KXEAssetBundleCache.h"

#include <gtest/gtest.h>

#include "platform/Asset.h"
#include "platform/Clock.h"
#include "platform/render/Texture.h"

using namespace EngineCore;
using Platform::Clock;

namespace {

constexpr int32_t megabyte = 1 << 20;

struct KXEAssetBundleCacheTest : testing::Test {
    KXEAssetBundleCacheTest() {
        Clock::UseManualTime(0);
        Clock::Advance(10);
        cache.PreferedCacheSize = 16 * megabyte;
    }
    BundleInfoResource& Add(const std::string& name, std::vector<std::string> dependencies = {},
                            int32_t size = megabyte) {
        bundles.RegisterBundleIdx({name, size, false, {}, std::move(dependencies)});
        auto file = std::make_shared<Platform::Bundle>();
        auto& bundle = cache.CacheAssetBundle(*bundles.GetBundle(name), file);
        bundle.AddAsset(name + ".txt", Platform::Make<Platform::TextAsset>());
        return bundle;
    }
    ResBundleList bundles;
    ResIdxMap assets;
    KXEAssetBundleCache cache{assets};
};

TEST_F(KXEAssetBundleCacheTest, ReleasesLeastRecentlyUsedBundlesOverItsBudget) {
    for (int i = 0; i < 20; ++i) {
        Add("bundle" + std::to_string(i));
        Clock::Advance(0.2);
    }
    cache.Find("bundle0")->Touch();
    Clock::Advance(16);
    cache.CollectIfDue();
    EXPECT_EQ(cache.CachedSize(), 12 * megabyte);
    EXPECT_TRUE(cache.Find("bundle0"));
    EXPECT_FALSE(cache.Find("bundle8"));
    EXPECT_TRUE(cache.Find("bundle9"));
}

TEST_F(KXEAssetBundleCacheTest, TryGCReleasesOneUnusedBundle) {
    Add("used").assetList[0]->GetAsset();
    Add("persistent");
    bundles.GetBundle("persistent")->BundlePersistent = true;
    Add("playing").IsSceneBundle = true;
    Add("needed");
    Add("free", {"needed"});
    Clock::Advance(14.9);
    cache.TryGC(true);
    EXPECT_EQ(cache.CachedBundleCount(), 5u);  // not yet 15 s

    Clock::Advance(5.2);
    cache.TryGC(false);
    EXPECT_EQ(cache.CachedBundleCount(), 5u);  // files are being read
    cache.TryGC(true);
    EXPECT_EQ(cache.CachedBundleCount(), 4u);
    EXPECT_FALSE(cache.Find("free"));
    cache.TryGC(true);
    EXPECT_EQ(cache.CachedBundleCount(), 4u);  // too soon
    Clock::Advance(5.1);
    cache.TryGC(true);
    EXPECT_FALSE(cache.Find("needed"));  // no longer
    Clock::Advance(5.1);
    cache.TryGC(true);
    EXPECT_EQ(cache.CachedBundleCount(), 3u);

    cache.ReleaseCacheHasNoReference();  // the scene is left
    Clock::Advance(16);
    cache.TryGC(true);
    EXPECT_FALSE(cache.Find("playing"));
}

TEST_F(KXEAssetBundleCacheTest, CountsDecodedTextures) {
    Add("wall").AddAsset("wall.png", Platform::Make<Platform::Texture>(1024, 1024));
    EXPECT_EQ(cache.CachedSize(), 5 * megabyte);
}

TEST_F(KXEAssetBundleCacheTest, OnlyClosesFilesWithinItsBudget) {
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
    EXPECT_EQ(cache.CachedBundleCount(), 5u);
    for (auto name : {"dear", "needed", "leaning", "new"}) EXPECT_TRUE(cache.Find(name)->file) << name;
    EXPECT_FALSE(cache.Find("old")->file);
}

TEST_F(KXEAssetBundleCacheTest, ReleasesByPriorityWhenASceneEnds) {
    for (int i = 0; i < 14; ++i) Add("bundle" + std::to_string(i));
    cache.Find("bundle0")->releasePriority = ReleasePriority::SaveAsset;
    cache.Find("bundle9")->releasePriority = ReleasePriority(-1);
    cache.Find("bundle13")->IsSceneBundle = true;
    cache.Find("bundle1")->assetList[0]->GetAsset();  // uses don't count when a scene goes
    cache.ReleaseCacheHasNoReference();
    EXPECT_EQ(cache.CachedSize(), 12 * megabyte);
    for (auto name : {"bundle9", "bundle13"}) EXPECT_FALSE(cache.Find(name)) << name;
    for (int i = 0; i < 3; ++i) Add("more" + std::to_string(i));
    cache.ReleaseCacheHasNoReference();
    EXPECT_EQ(cache.CachedSize(), 12 * megabyte);
    EXPECT_TRUE(cache.Find("bundle0"));
    EXPECT_FALSE(cache.Find("bundle1"));
}

TEST_F(KXEAssetBundleCacheTest, ForceGCReleasesAllUnusedBundles) {
    Add("used").assetList[0]->GetAsset();
    Add("needed");
    Add("free", {"needed"});
    Clock::Advance(16);
    Add("new");
    cache.CollectIfDue();
    cache.ForceGC();
    EXPECT_EQ(cache.CachedBundleCount(), 2u);
    EXPECT_TRUE(cache.Find("used") && cache.Find("new"));
}

TEST_F(KXEAssetBundleCacheTest, AppliesItsSettingsAndDumpsItsContents) {
    cache.PreferedCacheSize = 3 * megabyte;
    cache.RegularGCFactor = 0.5;
    for (auto name : {"a", "b", "d"}) Add(name);
    Add("c", {}, 2 * megabyte);
    cache.Find("d")->assetList[0]->GetAsset();
    Clock::Advance(16);
    auto lines = cache.DumpCacheInfo();
    ASSERT_EQ(lines.size(), 5u);
    EXPECT_EQ(lines[0], "5.24 MB in 4 bundles, 3 releasable");
    EXPECT_EQ(lines[1], "c: 2097152 bytes, 1 assets, file open, releasable");
    EXPECT_EQ(lines[4], "d: 1048576 bytes, 1 assets, file open");
    cache.CollectIfDue();
    EXPECT_EQ(cache.CachedSize(), megabyte);
}

}  // namespace
