#include "engine/resources/KXEAssetBundleCache.h"

#include <gtest/gtest.h>

#include "platform/Asset.h"
#include "platform/Clock.h"
#include "platform/render/Texture.h"

using namespace EngineCore;
using Platform::Clock;

namespace {

constexpr int32_t megabyte = 1 << 20;

// Unused bundles are released by CollectIfDue() if the cache is over its budget, by TryGC() even if it isn't,
// and by ForceGC(), which releases all. The first two do nothing for 5 s after a collection. When a scene
// ends, the game calls ReleaseCacheHasNoReference(), which can also release bundles in use.
struct KXEAssetBundleCacheTest : testing::Test {
    KXEAssetBundleCacheTest() {
        Clock::UseManualTime(0);
        Clock::Advance(10);  // The cache releases nothing in the first 5 s.
        cache.PreferedCacheSize = 16 * megabyte;
    }
    // Caches a bundle with one text asset. `size` is that of its file, in bytes.
    BundleInfoResource& Add(const std::string& name, std::vector<std::string> dependencies = {},
                            int32_t size = megabyte) {
        bundles.RegisterBundleIdx(
            {name, size, /*CanForceRelease=*/false, /*Assets=*/{}, std::move(dependencies)});
        auto file = std::make_shared<Platform::Bundle>();
        auto& bundle = cache.CacheAssetBundle(*bundles.GetBundle(name), file);
        bundle.AddAsset(name + ".txt", Platform::Make<Platform::TextAsset>());
        return bundle;
    }
    // Takes an asset of the bundle into use. The test never gives it back.
    static void Use(BundleInfoResource& bundle) { bundle.assetList[0]->GetAsset(); }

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
    EXPECT_EQ(cache.CachedSize(), 12 * megabyte) << "must shrink to less than 80 % of the budget";
    EXPECT_TRUE(cache.Find("bundle0"));
    EXPECT_FALSE(cache.Find("bundle8"));
    EXPECT_TRUE(cache.Find("bundle9"));
}

TEST_F(KXEAssetBundleCacheTest, TryGCReleasesOneUnusedBundle) {
    Use(Add("used"));
    Add("persistent");
    bundles.GetBundle("persistent")->BundlePersistent = true;
    Add("scene").IsSceneBundle = true;
    Add("dependency");
    Add("unused", {"dependency"});
    Clock::Advance(14.9);
    cache.TryGC(/*loaderIsFree=*/true);
    EXPECT_EQ(cache.CachedBundleCount(), 5u) << "bundles must stay for 15 s after their last use";

    Clock::Advance(5.2);
    cache.TryGC(/*loaderIsFree=*/false);
    EXPECT_EQ(cache.CachedBundleCount(), 5u) << "must wait until nothing is loading";
    cache.TryGC(/*loaderIsFree=*/true);
    EXPECT_EQ(cache.CachedBundleCount(), 4u);
    EXPECT_FALSE(cache.Find("unused"));
    cache.TryGC(/*loaderIsFree=*/true);
    EXPECT_EQ(cache.CachedBundleCount(), 4u) << "collections must be at least 5 s apart";
    Clock::Advance(5.1);
    cache.TryGC(/*loaderIsFree=*/true);
    EXPECT_FALSE(cache.Find("dependency")) << "must be released once no bundle depends on it";
    Clock::Advance(5.1);
    cache.TryGC(/*loaderIsFree=*/true);
    EXPECT_EQ(cache.CachedBundleCount(), 3u) << "used, persistent and scene bundles must stay";

    cache.ReleaseCacheHasNoReference();  // as at the end of the scene
    Clock::Advance(16);
    cache.TryGC(/*loaderIsFree=*/true);
    EXPECT_FALSE(cache.Find("scene"));
}

TEST_F(KXEAssetBundleCacheTest, CountsDecodedTextures) {
    Add("wall").AddAsset("wall.png", Platform::Make<Platform::Texture>(1024, 1024));
    EXPECT_EQ(cache.CachedSize(), (1 + 4) * megabyte) << "must be the file's size and 4 bytes per pixel";
}

TEST_F(KXEAssetBundleCacheTest, WithinItsBudgetOnlyClosesUnusedFiles) {
    Add("unused");
    Add("prioritised").releasePriority = ReleasePriority::SaveBundle;  // keeps the assets and the open file
    Add("dependency");
    Clock::Advance(14);
    Add("dependent", {"dependency"});
    cache.CollectIfDue();
    EXPECT_TRUE(cache.Find("unused")->file) << "files must stay open for 15 s";
    Clock::Advance(2);
    Add("new");
    cache.CollectIfDue();
    EXPECT_EQ(cache.CachedBundleCount(), 5u);
    for (auto name : {"prioritised", "dependency", "dependent", "new"})
        EXPECT_TRUE(cache.Find(name)->file) << name << " must keep its file open";
    EXPECT_FALSE(cache.Find("unused")->file);
}

TEST_F(KXEAssetBundleCacheTest, ReleasesByPriorityWhenASceneEnds) {
    // 14 MB: the end of a scene shrinks the cache to less than 80 % of its budget of 16 MB.
    for (int i = 0; i < 14; ++i) Add("bundle" + std::to_string(i));
    cache.Find("bundle0")->releasePriority = ReleasePriority::SaveAsset;  // keeps the assets, not the file
    constexpr auto lowerThanDefault = ReleasePriority(-1);  // lower priorities are released first
    cache.Find("bundle9")->releasePriority = lowerThanDefault;
    cache.Find("bundle13")->IsSceneBundle = true;
    Use(*cache.Find("bundle1"));  // doesn't keep the bundle when a scene ends
    cache.ReleaseCacheHasNoReference();
    EXPECT_EQ(cache.CachedSize(), 12 * megabyte);
    for (auto name : {"bundle9", "bundle13"})
        EXPECT_FALSE(cache.Find(name)) << name << " must be released first";
    // With 15 MB, the least recently used bundles are released. The priority of bundle0 keeps it.
    for (int i = 0; i < 3; ++i) Add("more" + std::to_string(i));
    cache.ReleaseCacheHasNoReference();
    EXPECT_EQ(cache.CachedSize(), 12 * megabyte);
    EXPECT_TRUE(cache.Find("bundle0"));
    EXPECT_FALSE(cache.Find("bundle1"));
}

TEST_F(KXEAssetBundleCacheTest, ForceGCReleasesAllUnusedBundles) {
    Use(Add("used"));
    Add("dependency");
    Add("unused", {"dependency"});
    Clock::Advance(16);
    Add("new");
    cache.CollectIfDue();  // From now on, no collection is due. ForceGC() must work nevertheless.
    cache.ForceGC();
    EXPECT_EQ(cache.CachedBundleCount(), 2u);
    EXPECT_TRUE(cache.Find("used") && cache.Find("new"));
}

TEST_F(KXEAssetBundleCacheTest, DumpsItsContentsAndAppliesItsSettings) {
    cache.PreferedCacheSize = 3 * megabyte;
    cache.RegularGCFactor = 0.5;
    for (auto name : {"small1", "small2", "used"}) Add(name);
    Add("large", {}, 2 * megabyte);
    Use(*cache.Find("used"));
    Clock::Advance(16);
    auto lines = cache.DumpCacheInfo();
    ASSERT_EQ(lines.size(), 5u);
    EXPECT_EQ(lines[0], "5.24 MB in 4 bundles, 3 releasable");  // 5 * 2^20 bytes in decimal megabytes
    EXPECT_EQ(lines[1], "large: 2097152 bytes, 1 assets, file open, releasable");
    EXPECT_EQ(lines[4], "used: 1048576 bytes, 1 assets, file open");
    cache.CollectIfDue();
    EXPECT_EQ(cache.CachedSize(), megabyte) << "must shrink to less than half of the budget";
}

}  // namespace
