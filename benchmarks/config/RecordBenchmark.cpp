// Compares the look-up of a table row that is in the cache with a look-up in a plain std::unordered_map.
#include <benchmark/benchmark.h>

#include <unordered_map>

#include "config/tables/AllTables.h"
#include "platform/Log.h"

using namespace QuarinGame;

namespace {

constexpr int rowCount = 1000;

// Creates a table whose keys are whole numbers (ConfKeyWords) and one whose keys are texts (ConfSound), and
// loads all their rows into the cache.
void FillTables() {
    Platform::Log::enabled = false;  // no line for each connection amid the results
    SQLiteHelper::Initialize(":memory:");
    SQLiteHelper::ExecuteQuery("create table conf_KeyWords (id, word)");
    SQLiteHelper::ExecuteQuery("create table conf_Sound (id, SoundPath)");
    auto lastId = std::to_string(rowCount - 1);
    SQLiteHelper::ExecuteQuery(
        "insert into conf_KeyWords with recursive "
        "n(i) as (select 0 union all select i + 1 from n where i < " +
        lastId + ") select i, 'word' from n");
    SQLiteHelper::ExecuteQuery(
        "insert into conf_Sound select 'a key of some length ' || id, 'a' from conf_KeyWords");
    // Array() reads the whole table.
    ConfKeyWords::Array();
    ConfSound::Array();
}

template <class Key>
Key KeyOfRow(int row) {
    if constexpr (std::is_same_v<Key, std::string>)
        return "a key of some length " + std::to_string(row);
    else
        return row;
}
// The keys of all rows, but not in the order of the table.
template <class Key>
std::vector<Key> ShuffledKeys() {
    std::vector<Key> keys;
    for (int i = 0; i < rowCount; ++i) keys.push_back(KeyOfRow<Key>(i * 7 % rowCount));
    return keys;
}

template <class Row>
void LookUpRow(benchmark::State& state) {
    FillTables();
    auto keys = ShuffledKeys<typename Row::Key>();
    for (auto _ : state)
        for (auto& key : keys) benchmark::DoNotOptimize(Row::Get(key));
}
BENCHMARK(LookUpRow<ConfKeyWords>);
BENCHMARK(LookUpRow<ConfSound>);

template <class Row>
void LookUpInMap(benchmark::State& state) {
    std::unordered_map<typename Row::Key, const Row*> map;
    auto keys = ShuffledKeys<typename Row::Key>();
    for (auto& key : keys) map[key] = nullptr;  // only the look-up counts, not the rows
    for (auto _ : state)
        for (auto& key : keys) benchmark::DoNotOptimize(map.find(key)->second);
}
BENCHMARK(LookUpInMap<ConfKeyWords>);
BENCHMARK(LookUpInMap<ConfSound>);

}  // namespace
