// Looks up rows that are in the cache, and compares that with a std::unordered_map.
#include <benchmark/benchmark.h>

#include <unordered_map>

#include "config/tables/AllTables.h"

using namespace QuarinGame;

namespace {

constexpr int rows = 1000;

void Fill() {
    SQLiteHelper::Initialize(":memory:");
    SQLiteHelper::ExecuteQuery("create table conf_KeyWords (id, word)");
    SQLiteHelper::ExecuteQuery("create table conf_Sound (id, SoundPath)");
    SQLiteHelper::ExecuteQuery(
        "insert into conf_KeyWords with recursive n(i) as (select 0 union all select i + 1 from n where i < "
        "999)"
        " select i, 'word' from n");
    SQLiteHelper::ExecuteQuery(
        "insert into conf_Sound select 'a key of some length ' || id, 'a' from conf_KeyWords");
    ConfKeyWords::Array();
    ConfSound::Array();
}

template <class K>
K Key(int i) {
    if constexpr (std::is_same_v<K, std::string>)
        return "a key of some length " + std::to_string(i);
    else
        return i;
}

template <class R>
void LookUpRow(benchmark::State& state) {
    Fill();
    std::vector<typename R::Key> keys;
    for (int i = 0; i < rows; ++i) keys.push_back(Key<typename R::Key>(i * 7 % rows));
    for (auto _ : state)
        for (auto& key : keys) benchmark::DoNotOptimize(R::Get(key));
}
BENCHMARK(LookUpRow<ConfKeyWords>);
BENCHMARK(LookUpRow<ConfSound>);

template <class R>
void LookUpMap(benchmark::State& state) {
    std::unordered_map<typename R::Key, const R*> map;
    std::vector<typename R::Key> keys;
    for (int i = 0; i < rows; ++i) keys.push_back(Key<typename R::Key>(i * 7 % rows));
    for (auto& key : keys) map[key] = nullptr;
    for (auto _ : state)
        for (auto& key : keys) benchmark::DoNotOptimize(map.find(key)->second);
}
BENCHMARK(LookUpMap<ConfKeyWords>);
BENCHMARK(LookUpMap<ConfSound>);

}  // namespace
