#include "engine/resources/KXEAssetBundleCache.h"

#include <gtest/gtest.h>

#include "platform/Asset.h"
#include "platform/Clock.h"
#include "platform/render/Texture.h"

using namespace EngineCore;
using Platform::Clock;

namespace {

// The cache keeps bundles (files with assets). To free memory, a garbage collection (GC) closes files, but
// keeps the loaded assets, or releases whole bundles. During a scene, it only releases "releasable" bundles.
// A bundle is releasable if
//   - it wasn't added or accessed in the last 15 s,
//   - none of its assets is in use, and no other cached bundle depends on it, and
//   - it isn't protected: by a flag (persistent), by its priority, or because a scene from it is loaded.

constexpr int32_t megabyte = 1 << 20;
// In seconds, slightly longer than the cache demands:
constexpr double survivalTime = 15.1;  // from the last access to a bundle until it is releasable
constexpr double gcInterval = 5.1;     // between two searches for releasable bundles

struct KXEAssetBundleCacheTest : testing::Test {
    KXEAssetBundleCacheTest() {
        Clock::UseManualTime(0);                  // From now on, only Advance() changes the time.
        Clock::Advance(gcInterval);               // also needed before the first search
        cache.PreferedCacheSize = 16 * megabyte;  // the budget
    }
    // Caches a bundle with one text asset. `size` is that of its file, in bytes.
    BundleInfoResource& Add(const std::string& name, std::vector<std::string> dependencies = {},
                            int32_t size = megabyte) {
        bundles.RegisterBundleIdx({.Name = name, .Size = size, .Dependencies = std::move(dependencies)});
        auto file = std::make_shared<Platform::Bundle>();
        auto& bundle = cache.CacheAssetBundle(*bundles.GetBundle(name), file);
        bundle.AddAsset(name + ".txt", Platform::Make<Platform::TextAsset>());
        return bundle;
    }
    // Takes the bundle's asset into use until the test ends.
    static void Use(BundleInfoResource& bundle) { bundle.assetList[0]->GetAsset(); }
    // Tells the cache that the scene has ended.
    void EndScene() { cache.ReleaseCacheHasNoReference(); }

    ResBundleList bundles;    // descriptions of the cached bundles
    ResIdxMap bundleOfAsset;  // stays empty, since these tests request no assets by name
    KXEAssetBundleCache cache{bundleOfAsset};
};

// CollectIfDue() is called whenever nothing is loading. A collection is due once a bundle was added. It
// closes the files of bundles that weren't accessed for 15 s, unless other bundles depend on them. If the
// cache is over its budget, it also releases bundles until it is below 80 % of the budget.
TEST_F(KXEAssetBundleCacheTest, OverBudgetReleasesLeastRecentlyAccessedBundles) {
    for (int i = 0; i < 20; ++i) {
        Add("bundle" + std::to_string(i));
        Clock::Advance(0.2);
    }
    cache.Find("bundle0")->Touch();  // now the most recently accessed
    Clock::Advance(survivalTime);
    cache.CollectIfDue();
    EXPECT_EQ(cache.CachedSize(), 12 * megabyte) << "must shrink to less than 80 % of 16 MB";
    EXPECT_TRUE(cache.Find("bundle0"));
    EXPECT_FALSE(cache.Find("bundle8"));
    EXPECT_TRUE(cache.Find("bundle9"));
}

TEST_F(KXEAssetBundleCacheTest, OverBudgetShrinksToRegularGCFactor) {
    cache.PreferedCacheSize = 3 * megabyte;
    cache.RegularGCFactor = 0.5;  // instead of 80 %
    for (auto name : {"a", "b", "c", "d"}) Add(name);
    Clock::Advance(survivalTime);
    cache.CollectIfDue();
    EXPECT_EQ(cache.CachedSize(), megabyte) << "must shrink to less than half of 3 MB";
}

TEST_F(KXEAssetBundleCacheTest, WithinBudgetOnlyClosesFiles) {
    Add("old");
    Add("old protected").releasePriority = ReleasePriority::SaveBundle;  // keeps the bundle and its open file
    Add("old dependency");
    Clock::Advance(14);
    Add("dependent", {"old dependency"});
    cache.CollectIfDue();
    EXPECT_TRUE(cache.Find("old")->file) << "must stay open for 15 s";
    Clock::Advance(2);  // Less than gcInterval is enough, since the cache only looks for files to close.
    Add("new");
    cache.CollectIfDue();
    EXPECT_FALSE(cache.Find("old")->file) << "must be closed after 15 s";
    for (auto name : {"old protected", "old dependency", "dependent", "new"})
        EXPECT_TRUE(cache.Find(name)->file) << name << " must keep its file open";
    EXPECT_EQ(cache.CachedBundleCount(), 5u) << "must not release bundles";
}

// TryGC() releases one bundle even if the cache is within its budget. It releases more only while the cache
// is at 80 % of the budget or above, which it never is in these tests.
TEST_F(KXEAssetBundleCacheTest, TryGCReleasesOneBundlePerCall) {
    Add("dependency");
    Add("dependent", {"dependency"});
    Clock::Advance(14.9);
    cache.TryGC(/*loaderIsFree=*/true);
    EXPECT_EQ(cache.CachedBundleCount(), 2u) << "bundles must stay for 15 s after their last access";

    Clock::Advance(gcInterval);  // also needed after a search that found nothing
    cache.TryGC(/*loaderIsFree=*/false);
    EXPECT_EQ(cache.CachedBundleCount(), 2u) << "must not release bundles while others are loading";
    cache.TryGC(/*loaderIsFree=*/true);
    EXPECT_FALSE(cache.Find("dependent"));
    EXPECT_TRUE(cache.Find("dependency")) << "must release only one bundle";
    cache.TryGC(/*loaderIsFree=*/true);
    EXPECT_TRUE(cache.Find("dependency")) << "must wait for 5 s after the last release";
    Clock::Advance(gcInterval);
    cache.TryGC(/*loaderIsFree=*/true);
    EXPECT_FALSE(cache.Find("dependency")) << "must be released once no bundle depends on it";
}

TEST_F(KXEAssetBundleCacheTest, TryGCKeepsUsedPersistentAndSceneBundles) {
    Use(Add("used"));
    Add("persistent");
    bundles.GetBundle("persistent")->BundlePersistent = true;
    Add("scene").IsSceneBundle = true;  // A scene from this bundle is loaded.
    Clock::Advance(survivalTime);
    cache.TryGC(/*loaderIsFree=*/true);
    EXPECT_EQ(cache.CachedBundleCount(), 3u);

    EndScene();
    Clock::Advance(survivalTime);  // The end of its scene counts as an access to the bundle.
    cache.TryGC(/*loaderIsFree=*/true);
    EXPECT_FALSE(cache.Find("scene")) << "must be releasable after its scene has ended";
}

TEST_F(KXEAssetBundleCacheTest, ForceGCReleasesAllReleasableBundles) {
    Use(Add("used"));
    Add("dependency");
    Add("dependent", {"dependency"});
    Clock::Advance(survivalTime);
    Add("new");
    cache.CollectIfDue();  // After this, no collection is due until another bundle is added.
    cache.ForceGC();       // must work nevertheless
    EXPECT_EQ(cache.CachedBundleCount(), 2u) << "must release the dependent bundle, then its dependency";
    EXPECT_TRUE(cache.Find("used") && cache.Find("new"));
}

// If the cache is at 80 % of its budget or above when a scene ends, it releases the bundles of the finished
// scene, then others until it is below 80 %: the lowest priority first, then the least recently accessed.
// Recent accesses and assets in use don't protect a bundle then.
TEST_F(KXEAssetBundleCacheTest, SceneEndFirstReleasesSceneAndLowPriorityBundles) {
    for (int i = 0; i < 12; ++i) Add("other" + std::to_string(i));
    Clock::Advance(1);  // The next two are the most recently accessed, but must be released first.
    Add("low priority").releasePriority = ReleasePriority(-1);  // The default is 0.
    Add("scene").IsSceneBundle = true;
    EndScene();
    EXPECT_EQ(cache.CachedSize(), 12 * megabyte) << "must shrink from 14 MB to less than 80 % of 16 MB";
    for (auto name : {"scene", "low priority"}) EXPECT_FALSE(cache.Find(name)) << name;
}

TEST_F(KXEAssetBundleCacheTest, SceneEndReleasesUsedBundlesButNotProtectedOnes) {
    Add("protected").releasePriority = ReleasePriority::SaveAsset;  // keeps the bundle, but not its open file
    Use(Add("used"));
    Clock::Advance(1);  // These two are now the least recently accessed.
    for (int i = 0; i < 13; ++i) Add("other" + std::to_string(i));
    EndScene();
    EXPECT_EQ(cache.CachedSize(), 12 * megabyte) << "must shrink from 15 MB to less than 80 % of 16 MB";
    EXPECT_TRUE(cache.Find("protected"));
    EXPECT_FALSE(cache.Find("used")) << "assets in use must not protect a bundle when a scene ends";
}

TEST_F(KXEAssetBundleCacheTest, CachedSizeIncludesDecodedTextures) {
    Add("wall").AddAsset("wall.png", Platform::Make<Platform::Texture>(1024, 1024));
    EXPECT_EQ(cache.CachedSize(), (1 + 4) * megabyte) << "must be the file's size and 4 bytes per pixel";
}

TEST_F(KXEAssetBundleCacheTest, DumpListsBundlesBySize) {
    for (auto name : {"small1", "small2", "used"}) Add(name);
    Add("large", /*dependencies=*/{}, 2 * megabyte);
    Use(*cache.Find("used"));
    Clock::Advance(survivalTime);
    auto lines = cache.DumpCacheInfo();
    ASSERT_EQ(lines.size(), 5u);
    EXPECT_EQ(lines[0], "5.24 MB in 4 bundles, 3 releasable");  // 5 * 2^20 bytes in decimal megabytes
    EXPECT_EQ(lines[1], "large: 2097152 bytes, 1 assets, file open, releasable");
    EXPECT_EQ(lines[4], "used: 1048576 bytes, 1 assets, file open");
}

}  // namespace
