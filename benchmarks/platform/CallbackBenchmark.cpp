// Raises an event of a hub, and compares that with a call of a std::function.
#include <benchmark/benchmark.h>

#include <functional>

#include "events/SafeAction.h"

using namespace Platform;

namespace {

struct Counter : Object {
    int64_t sum = 0;
    void Add(int n) { sum += n; }
};

void RaiseHub(benchmark::State& state) {
    auto counter = Make<Counter>();
    SafeAction<int> hub;
    hub += Bind<&Counter::Add>(counter.Get());
    for (auto _ : state) hub(1);
    benchmark::DoNotOptimize(counter->sum);
}
BENCHMARK(RaiseHub);

void CallStdFunction(benchmark::State& state) {
    auto counter = Make<Counter>();
    std::function<void(int)> call = [c = counter.Get()](int n) { c->Add(n); };
    for (auto _ : state) call(1);
    benchmark::DoNotOptimize(counter->sum);
}
BENCHMARK(CallStdFunction);

}  // namespace
