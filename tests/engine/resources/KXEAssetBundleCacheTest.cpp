#include "engine/resources/KXEAssetBundleCache.h"

#include <gtest/gtest.h>

#include "platform/Asset.h"
#include "platform/Clock.h"
#include "platform/render/Texture.h"

using namespace EngineCore;
using Platform::Clock;

namespace {

constexpr int32_t megabyte = 1 << 20;
constexpr double untilUnused = 15.1, untilNextCollection = 5.1;  // in seconds

// The cache keeps bundles (files with assets). A bundle is unused if none of its assets is in use and it
// wasn't accessed for 15 s. A collection releases unused bundles, the least recently accessed first:
//   CollectIfDue(): only if the cache is over its budget, and only until it is below 80 % of that.
//   TryGC(): at least one, even within the budget.
//   ForceGC(): all, at any time. The other two do nothing for 5 s after a collection.
struct KXEAssetBundleCacheTest : testing::Test {
    KXEAssetBundleCacheTest() {
        Clock::UseManualTime(0);
        Clock::Advance(untilNextCollection);      // The first collection also waits for 5 s.
        cache.PreferedCacheSize = 16 * megabyte;  // the budget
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
    // The bundles of the scene are no longer protected. If the cache has reached 80 % of its budget, releases
    // bundles, even those with assets in use.
    void EndScene() { cache.ReleaseCacheHasNoReference(); }

    ResBundleList bundles;
    ResIdxMap assets;
    KXEAssetBundleCache cache{assets};
};

TEST_F(KXEAssetBundleCacheTest, ReleasesLeastRecentlyAccessedBundlesIfOverBudget) {
    for (int i = 0; i < 20; ++i) {
        Add("bundle" + std::to_string(i));
        Clock::Advance(0.2);
    }
    cache.Find("bundle0")->Touch();  // now the most recently accessed
    Clock::Advance(untilUnused);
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
    Add("scene").IsSceneBundle = true;  // A scene from this bundle is loaded.
    Add("dependency");
    Add("unused", {"dependency"});
    Clock::Advance(14.9);
    cache.TryGC(/*loaderIsFree=*/true);
    EXPECT_EQ(cache.CachedBundleCount(), 5u) << "bundles must stay for 15 s after their last access";

    Clock::Advance(untilNextCollection);  // The last one counts, although it released nothing.
    cache.TryGC(/*loaderIsFree=*/false);
    EXPECT_EQ(cache.CachedBundleCount(), 5u) << "must wait until nothing is loading";
    cache.TryGC(/*loaderIsFree=*/true);
    EXPECT_EQ(cache.CachedBundleCount(), 4u);
    EXPECT_FALSE(cache.Find("unused"));
    cache.TryGC(/*loaderIsFree=*/true);
    EXPECT_EQ(cache.CachedBundleCount(), 4u) << "collections must be at least 5 s apart";
    Clock::Advance(untilNextCollection);
    cache.TryGC(/*loaderIsFree=*/true);
    EXPECT_FALSE(cache.Find("dependency")) << "must be released once no bundle depends on it";
    Clock::Advance(untilNextCollection);
    cache.TryGC(/*loaderIsFree=*/true);
    EXPECT_EQ(cache.CachedBundleCount(), 3u) << "used, persistent and scene bundles must stay";

    EndScene();
    Clock::Advance(untilUnused);
    cache.TryGC(/*loaderIsFree=*/true);
    EXPECT_FALSE(cache.Find("scene")) << "must be released after its scene has ended";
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
    Add("new");  // A new bundle makes a collection due.
    cache.CollectIfDue();
    EXPECT_EQ(cache.CachedBundleCount(), 5u);
    for (auto name : {"prioritised", "dependency", "dependent", "new"})
        EXPECT_TRUE(cache.Find(name)->file) << name << " must keep its file open";
    EXPECT_FALSE(cache.Find("unused")->file);
}

TEST_F(KXEAssetBundleCacheTest, ReleasesByPriorityWhenASceneEnds) {
    Add("prioritised").releasePriority = ReleasePriority::SaveAsset;  // keeps the assets, not the file
    Use(Add("used"));
    Clock::Advance(1);  // The first two are now the least recently accessed bundles.
    for (int i = 0; i < 10; ++i) Add("other" + std::to_string(i));
    Add("unimportant").releasePriority = ReleasePriority(-1);  // below the default
    Add("scene").IsSceneBundle = true;
    EndScene();
    EXPECT_EQ(cache.CachedSize(), 12 * megabyte) << "must shrink from 14 MB to less than 80 % of the budget";
    for (auto name : {"scene", "unimportant"})
        EXPECT_FALSE(cache.Find(name)) << name << " must be released first";

    for (int i = 0; i < 3; ++i) Add("more" + std::to_string(i));
    EndScene();
    EXPECT_EQ(cache.CachedSize(), 12 * megabyte);
    EXPECT_TRUE(cache.Find("prioritised"));
    EXPECT_FALSE(cache.Find("used")) << "assets in use must not protect a bundle when a scene ends";
}

TEST_F(KXEAssetBundleCacheTest, ForceGCReleasesAllUnusedBundles) {
    Use(Add("used"));
    Add("dependency");
    Add("unused", {"dependency"});
    Clock::Advance(untilUnused);
    Add("new");
    cache.CollectIfDue();  // From now on, no collection is due. ForceGC() must work nevertheless.
    cache.ForceGC();
    EXPECT_EQ(cache.CachedBundleCount(), 2u);
    EXPECT_TRUE(cache.Find("used") && cache.Find("new"));
}

TEST_F(KXEAssetBundleCacheTest, DumpListsBundlesBySize) {
    for (auto name : {"small1", "small2", "used"}) Add(name);
    Add("large", /*dependencies=*/{}, 2 * megabyte);
    Use(*cache.Find("used"));
    Clock::Advance(untilUnused);
    auto lines = cache.DumpCacheInfo();
    ASSERT_EQ(lines.size(), 5u);
    EXPECT_EQ(lines[0], "5.24 MB in 4 bundles, 3 releasable");  // 5 * 2^20 bytes in decimal megabytes
    EXPECT_EQ(lines[1], "large: 2097152 bytes, 1 assets, file open, releasable");
    EXPECT_EQ(lines[4], "used: 1048576 bytes, 1 assets, file open");
}

TEST_F(KXEAssetBundleCacheTest, RegularGCFactorLimitsTheSizeAfterACollection) {
    cache.PreferedCacheSize = 3 * megabyte;
    cache.RegularGCFactor = 0.5;
    for (auto name : {"a", "b", "c", "d"}) Add(name);
    Clock::Advance(untilUnused);
    cache.CollectIfDue();
    EXPECT_EQ(cache.CachedSize(), megabyte) << "must shrink to less than half of the budget";
}

}  // namespace
