#include <benchmark/benchmark.h>

#include "net/HttpClient.h"
#include "net/MessageHandler.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/system/Workers.h"
#include "protocol/MessageCatalogue.h"

using namespace EngineCore;

namespace {

// A reply of typical size: the bag of an experienced player.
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

// From the bytes of a reply to the call of its handler. Should take at most twice as long as LibraryAlone.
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
        MessageHandler::Call(reply.MessageId, reply.MessageBody);
    }
    benchmark::DoNotOptimize(heard);
}
BENCHMARK(FromBytesToHandler);

// Time that the main thread needs to send 200 requests at once. A frame lasts 16 ms.
static void SendTwoHundred(benchmark::State& state) {
    auto ping = std::make_shared<CSPingRequest>();
    HttpClient client("http://127.0.0.1:1", std::chrono::milliseconds(100));
    Platform::Log::enabled = false;
    for (auto _ : state) {
        for (int i = 0; i < 200; ++i) client.SendMessage({1901, ping, RequestMessageType::ASYNC});
        state.PauseTiming();
        while (Platform::Workers::ActiveCount()) Platform::FrameLoop::RunFrame();
        state.ResumeTiming();
    }
}
BENCHMARK(SendTwoHundred)->Unit(benchmark::kMillisecond);
