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

void RaiseEvent(benchmark::State& state) {
    auto counter = Make<Counter>();
    SafeAction<int> event;
    event += Bind<&Counter::Add>(counter.Get());
    for (auto _ : state) event(1);
    benchmark::DoNotOptimize(counter->sum);
}
BENCHMARK(RaiseEvent);

void CallStdFunction(benchmark::State& state) {
    auto counter = Make<Counter>();
    std::function<void(int)> function = [c = counter.Get()](int n) { c->Add(n); };
    for (auto _ : state) function(1);
    benchmark::DoNotOptimize(counter->sum);
}
BENCHMARK(CallStdFunction);

}  // namespace
