// How fast the client handles a reply of the game server, and how fast it sends requests. Names of messages
// begin with "SC" (server to client) or "CS" (client to server).
#include <benchmark/benchmark.h>

#include "net/HttpClient.h"
#include "net/MessageHandler.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/system/Workers.h"
#include "protocol/MessageCatalogue.h"

using namespace EngineCore;

namespace {

// A serialized reply of typical size: an experienced player's bag with 40 kinds of items ("props").
std::string SerializedBag() {
    SCPlayerPropResponse bag;
    for (int prop = 1; prop <= 40; ++prop) {
        auto* entry = bag.add_playerprops();
        entry->set_propid(prop);
        entry->set_count(3 * prop);
    }
    return bag.SerializeAsString();
}

}  // namespace

static void ParseWithProtobufAlone(benchmark::State& state) {
    auto bytes = SerializedBag();
    for (auto _ : state) {
        SCPlayerPropResponse bag;
        benchmark::DoNotOptimize(bag.ParseFromString(bytes));
    }
}
BENCHMARK(ParseWithProtobufAlone);

// All that the client does with the bytes of a reply: parses them, queues the message and calls its handler.
// Should take at most twice as long as ParseWithProtobufAlone.
static void HandleReply(benchmark::State& state) {
    auto bytes = SerializedBag();
    int handled = 0;
    MessageHandler::RegisterMessageHandler(MessageDefine::SCPlayerPropResponse,
                                           Platform::Bind([&] { ++handled; }));
    // In the client, worker threads fill this queue, and the main thread empties it.
    ThreadSafeQueue<ResponseMessageWrapper> queue;
    for (auto _ : state) {
        int id = MessageDefine::SCPlayerPropResponse;
        queue.Enqueue({id, MessageParser::Parse(id, bytes)});
        ResponseMessageWrapper reply;
        queue.Dequeue(reply);
        MessageHandler::Call(reply.MessageId, reply.MessageBody);
    }
    benchmark::DoNotOptimize(handled);
}
BENCHMARK(HandleReply);

// Time that the main thread needs to send 200 requests at once. Should be short compared to a frame (16 ms).
static void Send200Requests(benchmark::State& state) {
    auto ping = std::make_shared<CSPingRequest>();
    // No server listens on port 1, so all requests fail soon.
    HttpClient client("http://127.0.0.1:1", std::chrono::milliseconds(100));
    Platform::Log::enabled = false;  // no error line for each of them
    for (auto _ : state) {
        for (int i = 0; i < 200; ++i)
            client.SendMessage({MessageDefine::CSPingRequest, ping, RequestMessageType::ASYNC});
        state.PauseTiming();  // until all requests have failed
        while (Platform::Workers::ActiveCount()) Platform::FrameLoop::RunFrame();
        state.ResumeTiming();
    }
}
BENCHMARK(Send200Requests)->Unit(benchmark::kMillisecond);
