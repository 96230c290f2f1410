#include <benchmark/benchmark.h>

#include "support/TestBundles.h"

using namespace Platform;
using namespace EngineCore;
using namespace EngineCoreEvents;

namespace {

// 40 bundles with 520 assets.
struct ManyBundles : TestBundles {
    ManyBundles() {
        for (int b = 0; b < 40; ++b) {
            std::vector<std::string> assets;
            for (int a = 0; a < 13; ++a)
                assets.push_back(std::to_string(b) + "-" + std::to_string(a) + ".prefab");
            Add("bundle" + std::to_string(b), assets);
            all.insert(all.end(), assets.begin(), assets.end());
        }
        Start();
    }
    // Loads all assets. Returns the duration of the longest frame, in seconds.
    double LoadAll() {
        size_t loaded = 0;
        auto count = Bind(nullptr, [&](const std::string& name, const Ref<Object>& asset) {
            ++loaded;
            ResourceEvent::ReleaseAssetEvent(name, asset);
        });
        for (auto& name : all) ResourceEvent::GetAssetEvent(name, count, LoadPriority::Default);
        double longest = 0;
        while (loaded < all.size()) {
            auto start = std::chrono::steady_clock::now();
            FrameLoop::RunFrame();
            module->Update();
            longest = std::max(
                longest, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
        }
        return longest;
    }
    std::vector<std::string> all;
};

void LoadAssetsFirstTime(benchmark::State& state) {
    double longest = 0;
    for (auto _ : state) {
        state.PauseTiming();
        auto bundles = std::make_unique<ManyBundles>();
        state.ResumeTiming();
        longest = std::max(longest, bundles->LoadAll());
        state.PauseTiming();
        bundles.reset();
        state.ResumeTiming();
    }
    state.counters["longest frame, ms"] = longest * 1000;
}
BENCHMARK(LoadAssetsFirstTime)->Unit(benchmark::kMillisecond);

void LoadCachedAssets(benchmark::State& state) {
    ManyBundles bundles;
    bundles.LoadAll();
    for (auto _ : state) bundles.LoadAll();
}
BENCHMARK(LoadCachedAssets)->Unit(benchmark::kMicrosecond);

}  // namespace
