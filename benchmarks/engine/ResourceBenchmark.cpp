// Time to load many assets: from the bundle files, and again when they are in the cache.
#include <benchmark/benchmark.h>

#include "support/TestBundles.h"

using namespace Platform;
using namespace EngineCore;
using namespace EngineCoreEvents;

namespace {

// 40 bundles with 520 assets. The inherited `module` loads them.
struct ManyBundles : TestBundles {
    ManyBundles() {
        for (int bundle = 0; bundle < 40; ++bundle) {
            std::vector<std::string> assets;
            for (int asset = 0; asset < 13; ++asset)
                assets.push_back(std::to_string(bundle) + "-" + std::to_string(asset) + ".prefab");
            Add("bundle" + std::to_string(bundle), assets);
            assetNames.insert(assetNames.end(), assets.begin(), assets.end());
        }
        Start();
    }
    // Loads all assets. Returns the duration of the longest frame, in seconds.
    double LoadAll() {
        size_t loadedCount = 0;
        auto onLoaded = Bind([&](const std::string& name, const Ref<Object>& asset) {
            ++loadedCount;
            ResourceEvent::ReleaseAssetEvent(name, asset);
        });
        for (auto& name : assetNames) ResourceEvent::GetAssetEvent(name, onLoaded, LoadPriority::Default);
        double longestFrame = 0;
        while (loadedCount < assetNames.size()) {
            auto frameStart = std::chrono::steady_clock::now();
            FrameLoop::RunFrame();
            module->Update();
            longestFrame = std::max(
                longestFrame,
                std::chrono::duration<double>(std::chrono::steady_clock::now() - frameStart).count());
        }
        return longestFrame;
    }
    std::vector<std::string> assetNames;
};

void LoadAssetsFirstTime(benchmark::State& state) {
    double longestFrame = 0;
    for (auto _ : state) {
        state.PauseTiming();
        auto bundles = std::make_unique<ManyBundles>();
        state.ResumeTiming();
        longestFrame = std::max(longestFrame, bundles->LoadAll());
        state.PauseTiming();
        bundles.reset();
        state.ResumeTiming();
    }
    state.counters["longest frame, ms"] = longestFrame * 1000;
}
BENCHMARK(LoadAssetsFirstTime)->Unit(benchmark::kMillisecond);

void LoadCachedAssets(benchmark::State& state) {
    ManyBundles bundles;
    bundles.LoadAll();  // fills the cache
    for (auto _ : state) bundles.LoadAll();
}
BENCHMARK(LoadCachedAssets)->Unit(benchmark::kMicrosecond);

}  // namespace
