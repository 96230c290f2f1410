#include <benchmark/benchmark.h>

#include "net/HttpClient.h"
#include "net/MessageHandler.h"
#include "protocol/MessageCatalogue.h"

using namespace EngineCore;

namespace {

// A reply of the usual size: the bag of a player who has played for a while.
std::string Bag() {
    SCPlayerPropResponse bag;
    for (int prop = 1; prop <= 40; ++prop) {
        auto* entry = bag.add_playerprops();
        entry->set_propid(prop);
        entry->set_count(3 * prop);
    }
    return bag.SerializeAsString();
}

}  // namespace

static void LibraryAlone(benchmark::State& state) {
    auto bytes = Bag();
    for (auto _ : state) {
        SCPlayerPropResponse bag;
        benchmark::DoNotOptimize(bag.ParseFromString(bytes));
    }
}
BENCHMARK(LibraryAlone);

// At most twice as long as the library alone.
static void FromBytesToHandler(benchmark::State& state) {
    auto bytes = Bag();
    int heard = 0;
    MessageHandler::RegisterMessageHandler(MessageDefine::SCPlayerPropResponse,
                                           Platform::Bind(nullptr, [&] { ++heard; }));
    ThreadSafeQueue<ResponseMessageWrapper> queue;
    for (auto _ : state) {
        int id = MessageDefine::SCPlayerPropResponse;
        queue.Enqueue({id, MessageParser::Parse(id, bytes)});
        ResponseMessageWrapper reply;
        queue.Dequeue(reply);
        MessageHandler::Call(reply.messageId, reply.messageBody);
    }
    benchmark::DoNotOptimize(heard);
}
BENCHMARK(FromBytesToHandler);
