#include "main/ReplyDelay.h"
#include "net/HttpClient.h"

#include <dlfcn.h>
#include <gtest/gtest.h>
#include <netdb.h>

#include <atomic>
#include <future>
#include <thread>

#include "events/SystemEvents.h"
#include "net/NetworkStatus.h"
#include "net/ServerClock.h"
#include "platform/Clock.h"
#include "platform/FrameLoop.h"
#include "platform/system/HttpRequest.h"
#include "platform/system/Workers.h"
#include "protocol/MessageCatalogue.h"
#include "support/ErrorLines.h"
#include "support/ScriptedServer.h"

using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;
using Platform::Bind;
using Platform::FrameLoop;

namespace {

// HttpClient sends requests in the background, and queues the messages that the server returns. A Recorder
// notes what it reports, such as "ws 1402": "w" when a request is sent, "s" when the server has responded
// (even with an error code), "f" for a failure ("wsf": the response was invalid), then the ids of the
// messages: 1402 is an SCPlayerInfoResponse, 1902 an SCPingResponse.
class Recorder {
public:
    explicit Recorder(const std::string& address,
                      std::chrono::milliseconds timeout = std::chrono::seconds(10))
        : m_client(address, timeout) {
        SystemEvents::OnSendingSyncMsg = Bind([this] { m_events += 'w'; });
        SystemEvents::OnSendingSyncMsgCallback = Bind([this](int, NetworkStatus status) {
            m_events += status == NetworkStatus::SYNC_SUCCEED ? 's' : 'f';
        });
    }
    void Send(std::shared_ptr<const google::protobuf::Message> message,
              RequestMessageType type = RequestMessageType::SYNC) {
        m_client.SendMessage({MessageDefine::GetMessageId(*message), message, type});
    }
    // Waits for the responses, but not for those that SetReplyDelay() delays. Returns the record.
    std::string WaitAndGetRecord() {
        while (Platform::Workers::ActiveCount()) FrameLoop::RunFrame();
        std::string result = m_events;
        for (ResponseMessageWrapper reply; m_client.MessageQueue().Dequeue(reply); last = reply)
            result += " " + std::to_string(reply.MessageId);
        return result;
    }
    ResponseMessageWrapper last;  // the last received message

private:
    HttpClient m_client;
    std::string m_events;
};

std::string Reply(const std::string& id, const std::string& body = "") {
    return ScriptedServer::MakeResponse("msgId: " + id + "\r\n", body);
}

// Platform::Http is what HttpClient uses to send a request.
TEST(Http, UsesNoProxyForTheLoopbackAddress) {
    std::string requestLine;
    ScriptedServer proxy([&](auto& request) {
        requestLine = request.head.substr(0, request.head.find(" HTTP"));
        return ScriptedServer::MakeResponse("", "by proxy");
    });
    ScriptedServer server([](auto&) { return ScriptedServer::MakeResponse("", "directly"); });
    setenv("http_proxy", proxy.Address().c_str(), 1);
    setenv("no_proxy", "intranet.example", 1);
    EXPECT_EQ(Platform::Http::Post(server.Address(), {}, "").body, "directly");
    EXPECT_EQ(Platform::Http::Post("http://game.example/ping", {}, "").body, "by proxy");
    EXPECT_EQ(requestLine, "POST http://game.example/ping");
}

TEST(Http, RejectsResponsesAboveTheSizeLimit) {
    std::string oversized(20 << 20, 'x');
    ScriptedServer server([&](auto&) { return ScriptedServer::MakeResponse("", oversized); });
    auto reply = Platform::Http::Post(server.Address(), {}, "");
    EXPECT_FALSE(reply.Succeeded());
    EXPECT_EQ(reply.failure, "larger than allowed");
}

TEST(Http, TimesOutWhenNoDataArrives) {
    std::promise<void> release;  // lets the server respond
    auto isReleased = release.get_future().share();
    ScriptedServer server([isReleased](const ScriptedServer::Request&) {
        isReleased.wait_for(std::chrono::seconds(10));
        return ScriptedServer::MakeResponse("", "too late");
    });
    EXPECT_FALSE(Platform::Http::Run({.address = server.Address(), .stallTimeout = std::chrono::seconds(1)})
                     .Succeeded());
    release.set_value();
}

}  // namespace

TEST(HttpClient, PostsTheSerializedMessageToItsPath) {
    SCPlayerInfoResponse player;
    player.set_playerid(7);
    ScriptedServer::Request received;
    ScriptedServer server([&](auto& request) {
        received = request;
        return Reply("1402", player.SerializeAsString());
    });
    Recorder client(server.Address() + "/api-web");
    client.Send(std::make_shared<CSTitleActiveRequest>());
    EXPECT_EQ(client.WaitAndGetRecord(), "ws 1402");
    EXPECT_EQ(dynamic_cast<const SCPlayerInfoResponse&>(*client.last.MessageBody).playerid(), 7);
    // The path of this message begins with "/" itself.
    EXPECT_TRUE(received.head.starts_with("POST /api-web//player/title/active ")) << received.head;
    EXPECT_EQ(received.Header("Content-Type"), "application/x-protobuf");
    EXPECT_EQ(received.head.find("accessToken"), std::string::npos);

    SystemEvents::FetchUserIdentification = Bind([] { return std::string("secret"); });
    auto request = std::make_shared<CSEnterRequest>();
    request->set_sceneid(20001);
    client.Send(request);
    client.WaitAndGetRecord();
    EXPECT_EQ(received.Header("accessToken"), "secret");
    EXPECT_EQ(received.Header("x-clock"), "");     // only sent if the clock is manual
    EXPECT_EQ(received.body, "\x10\xA1\x9C\x01");  // field 2 is 20001
}

TEST(HttpClient, SendsTheTimeIfTheClockIsManual) {
    std::string time;
    ScriptedServer server([&](auto& request) {
        time = request.Header("x-clock");
        return Reply("1902");
    });
    Platform::Clock::UseManualTime(1'800'000'000'000);
    Platform::Clock::Advance(2.5);
    Recorder client(server.Address());
    client.Send(std::make_shared<CSPingRequest>());
    client.WaitAndGetRecord();
    EXPECT_EQ(time, "1800000002500");
}

TEST(HttpClient, SynchronizesTheServerClockWithTheDateHeader) {
    std::string date;
    ScriptedServer server([&](auto&) { return ScriptedServer::MakeResponse("msgId: 1902\r\n" + date, ""); });
    Platform::Clock::UseManualTime(1'800'000'000'000);  // Fri, 15 Jan 2027 08:00:00 GMT
    Recorder client(server.Address());
    struct {
        const char* date;
        int hoursAhead;  // server time minus local time; an invalid date leaves it unchanged
    } cases[] = {{"", 0},
                 {"Date: Fri, 15 Jan 2027 07:59:50 GMT\r\n", 0},  // ignores 10 s, since responses take time
                 {"Date: Sat, 16 Jan 2027 08:00:00 GMT\r\n", 24},
                 {"Date: soon\r\n", 24},
                 {"Date: Fri, 15 Jan 2027 05:00:00 GMT\r\n", -3},
                 {"Date: Fri, 15 Jan 2027 08:00:00 GMT\r\n", 0}};
    for (auto& c : cases) {
        date = c.date;
        client.Send(std::make_shared<CSPingRequest>());
        client.WaitAndGetRecord();
        EXPECT_EQ(ServerClock::UniversalMillis() - Platform::Clock::UniversalMillis(),
                  c.hoursAhead * 3'600'000)
            << c.date;
    }
}

TEST(HttpClient, ReportsTheResultOfEachRequest) {
    struct Case {
        const char* what;
        std::string response, syncEvents, asyncEvents;  // asynchronous requests report no "w" and no "s"
        const char* errorLine = nullptr;                // part of the logged error
    } cases[] = {
        {"an empty body is a message", Reply("1402"), "ws 1402", " 1402"},
        {"the player logged in on another device", Reply("1"), "ws 1", " 1"},
        {"an unknown id", Reply("2", "\xFF"), "ws 2", " 2"},
        {"no id", ScriptedServer::MakeResponse("", ""), "ws", ""},
        {"no id, but an error code", ScriptedServer::MakeResponse("errorCode: 5\r\n", "oh"), "ws", ""},
        {"the log-in page of a hotel's network", ScriptedServer::MakeResponse("", "Which room are you in?"),
         "wsf", "f", "not from the game server"},
        {"a redirect to that page", ScriptedServer::MakeResponse("Location: /login\r\n", "", 302), "wf", "f",
         "status 302"},
        {"an error code and text", ScriptedServer::MakeResponse("msgId: 1402\r\nerrorCode: 5\r\n", "oh"),
         "ws", ""},
        {"an id that is not a number", Reply("14o2"), "wsf", "f", "msgId is not a number"},
        {"an invalid message", Reply("1402", "\xFF"), "wsf", "f", "invalid SCPlayerInfoResponse"},
        {"an incomplete body", "HTTP/1.1 200 OK\r\nmsgId: 1402\r\nContent-Length: 9\r\n\r\n\x08", "wsf", "f",
         "response body is incomplete"},
        {"a body longer than announced", "HTTP/1.1 200 OK\r\nmsgId: 1402\r\nContent-Length: 0\r\n\r\n\xFF",
         "ws 1402", " 1402"},
        {"a body without its length", "HTTP/1.1 200 OK\r\nmsgId: 1402\r\n\r\n", "wsf", "f", "Content-Length"},
        {"an HTTP error", ScriptedServer::MakeResponse("msgId: 1402\r\n", "", 500), "wf", "f", "status 500"},
        {"no response", "", "wf", "f", "player/info/info"},  // the path of the request
    };
    for (auto& [what, response, syncEvents, asyncEvents, errorLine] : cases) {
        SCOPED_TRACE(what);
        ScriptedServer server([&](auto&) { return response; });
        for (auto type : {RequestMessageType::SYNC, RequestMessageType::ASYNC}) {
            if (errorLine) ExpectErrorLine(errorLine);
            Recorder client(server.Address());
            client.Send(std::make_shared<CSPlayerInfoRequest>(), type);
            EXPECT_EQ(client.WaitAndGetRecord(), type == RequestMessageType::SYNC ? syncEvents : asyncEvents);
        }
    }
}

// A server can close a kept-alive connection just when the next request arrives, and may have processed that
// request. Sending it again could make the player pay twice.
TEST(HttpClient, NeverRetriesARequest) {
    std::atomic<int> requests = 0;
    ScriptedServer server([&](auto&) { return requests++ == 0 ? Reply("1402") : ""; },
                          /*keepAlive=*/true);
    auto post = [&] { return Platform::Http::Post(server.Address() + "/scene/enter", {}, "5 energy"); };
    EXPECT_TRUE(post().Succeeded());
    EXPECT_FALSE(post().Succeeded());
    EXPECT_EQ(requests, 2);
}

TEST(HttpClient, ReportsServerErrorsOnTheMainThread) {
    ScriptedServer server(
        [&](auto&) { return ScriptedServer::MakeResponse("msgId: 1402\r\nerrorCode: 5\r\n", "oh"); });
    std::string error;
    auto mainThread = std::this_thread::get_id();
    SystemEvents::NetWorkError += Bind([&](int code, const std::string& text) {
        error = std::to_string(code) + text;
        EXPECT_EQ(std::this_thread::get_id(), mainThread);
    });
    Recorder client(server.Address());
    client.Send(std::make_shared<CSPlayerInfoRequest>());
    client.WaitAndGetRecord();
    EXPECT_EQ(error, "5oh");
}

TEST(HttpClient, IgnoresMessagesWithoutAServerPath) {
    Recorder client("http://127.0.0.1:1");
    client.Send(std::make_shared<GiftItem>());  // only a part of other messages
    EXPECT_EQ(client.WaitAndGetRecord(), "");
}

TEST(HttpClient, ReportsServersThatAreSlowOrUnreachable) {
    std::promise<void> release;  // lets the slow server respond
    ScriptedServer slow([isReleased = release.get_future().share()](auto&) {
        isReleased.wait();
        return "";
    });
    for (auto& address : {slow.Address(), std::string("http://127.0.0.1:1"), std::string("not an address")}) {
        ExpectErrorLine("player/info/info");
        Recorder client(address, std::chrono::milliseconds(50));
        client.Send(std::make_shared<CSPlayerInfoRequest>());
        EXPECT_EQ(client.WaitAndGetRecord(), "wf") << address;
    }
    release.set_value();
}

TEST(HttpClient, SendsRequestsInParallel) {
    std::atomic<int> arrived = 0;
    ScriptedServer server([&](auto&) {
        ++arrived;
        while (arrived < 50) std::this_thread::yield();  // No request ends before all have arrived.
        return Reply("1902");
    });
    Recorder client(server.Address());
    for (int i = 0; i < 50; ++i) client.Send(std::make_shared<CSPingRequest>(), RequestMessageType::ASYNC);
    EXPECT_EQ(client.WaitAndGetRecord().size(), 50 * std::string(" 1902").size());
}

// The clock is manual, so that replies only arrive when the test advances it.
TEST(HttpClient, DelaysRepliesByTheSimulatedLatency) {
    ScriptedServer server([](auto&) { return Reply("1902"); });
    Platform::Clock::UseManualTime(0);
    std::string ended;  // the numbers of the requests that have ended
    SystemEvents::OnRequestEnded = Bind([&](int64_t request) { ended += " " + std::to_string(request); });
    Recorder client(server.Address());
    auto repliesAfter = [&](double seconds) {
        Platform::Clock::Advance(seconds);
        FrameLoop::RunFrame();
        return client.WaitAndGetRecord();
    };
    // The requests have the numbers 1 and 2, then 3 and 4. With mixed delays, the second one waits only half
    // a second, and so ends first.
    for (bool isMixed : {false, true}) {
        QuarinGame::SetReplyDelay(/*seconds=*/1, isMixed);
        ended.clear();
        for (int i = 0; i < 2; ++i) {
            client.Send(std::make_shared<CSPingRequest>(), RequestMessageType::ASYNC);
            EXPECT_EQ(client.WaitAndGetRecord(), "");
        }
        EXPECT_EQ(repliesAfter(0.75), isMixed ? " 1902" : "");
        EXPECT_EQ(ended, isMixed ? " 4" : "");
        repliesAfter(0.5);
        EXPECT_EQ(ended, isMixed ? " 4 3" : " 1 2");
    }
}

TEST(HttpClient, EndsPendingRequestsWhenTheWorkersStop) {
    std::promise<void> received;  // set when the server has the request
    std::promise<void> release;   // lets the server respond
    ScriptedServer slow([&, isReleased = release.get_future().share()](auto&) {
        received.set_value();
        isReleased.wait();
        return "";
    });
    Recorder client(slow.Address());
    client.Send(std::make_shared<CSPlayerInfoRequest>());
    received.get_future().wait();
    Platform::Workers::Stop();  // must not wait for the server's response
    release.set_value();
    client.WaitAndGetRecord();
}

// Replaces the function with which curl looks up hosts: the name server doesn't answer for "slow.example".
static std::atomic<bool> hasLookupStarted = false;
extern "C" int getaddrinfo(const char* host, const char* service, const addrinfo* hints, addrinfo** result) {
    if (host && std::string_view(host) == "slow.example") {
        hasLookupStarted = true;
        hasLookupStarted.notify_all();
        std::this_thread::sleep_for(std::chrono::seconds(20));
    }
    static auto* original = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    return original(host, service, hints, result);
}

TEST(HttpClient, EndsPendingLookupsWhenTheWorkersStop) {
    setenv("no_proxy", "*", /*overwrite=*/1);
    Recorder client("http://slow.example");
    client.Send(std::make_shared<CSPlayerInfoRequest>());
    hasLookupStarted.wait(false);
    auto start = std::chrono::steady_clock::now();
    Platform::Workers::Stop();  // must not wait for the name server
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10));
}
