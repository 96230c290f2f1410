#include "net/HttpClient.h"

#include <atomic>
#include <charconv>
#include <stdexcept>
#include <vector>

#include "events/SystemEvents.h"
#include "net/NetworkStatus.h"
#include "net/ServerClock.h"
#include "platform/Clock.h"
#include "platform/Log.h"
#include "platform/system/Http.h"
#include "platform/system/Workers.h"
#include "protocol/MessageCatalogue.h"

namespace EngineCore {

using namespace EngineCoreEvents;
using Platform::Clock;

// RawSend() sends each request on a worker thread, and queues the response message for the main thread. Even
// a synchronous request doesn't block the main thread: it only shows the waiting overlay until it has ended.

namespace {

// Raises the events that show and hide the waiting overlay.
void WorkQueueCallback(int32_t messageId, NetworkStatus status) {
    if (status == NetworkStatus::WAITING_SYNC)
        SystemEvents::OnSendingSyncMsg(messageId);
    else
        SystemEvents::OnSendingSyncMsgCallback(messageId, status);
}

struct Request : RequestMessageWrapper {
    std::string serverIp, path;  // serverIp is the server's URL
    std::vector<std::pair<std::string, std::string>> headers;
    std::chrono::milliseconds timeout;
    int64_t number = 0;  // unique, for SystemEvents

    // Asynchronous requests report only failures. TIMEOUT means any failure.
    void Report(NetworkStatus status) const {
        bool isSync = RequestType == RequestMessageType::SYNC;
        if (!isSync && status != NetworkStatus::TIMEOUT) return;
        Platform::MainThread::Post([id = MessageId, status] { WorkQueueCallback(id, status); });
    }
    void Fail(const std::string& reason) const {
        DebugUtil::LogError(path, ": ", reason);
        Report(NetworkStatus::TIMEOUT);
    }
    void ReportEnd() const {
        Platform::MainThread::Post([number = number] { SystemEvents::OnRequestEnded(number); });
    }
};

int32_t ReadNumber(const std::string& name, const std::string& text) {
    int32_t number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size())
        throw std::runtime_error(name + " is not a number: \"" + text + "\"");
    return number;
}

// Parses a reply. Returns null if it has no message for the game, and throws if it is invalid.
std::shared_ptr<ResponseMessageWrapper> Read(const Platform::Http::Reply& reply,
                                             const std::string& serverIp) {
    auto id = reply.headers["msgId"];
    if (id.empty()) {
        DebugUtil::Log("error message no message id on response header");
        // Ignored if it is empty or has an error code. Any other reply without an id isn't from the game
        // server: it can be the login page of a public network.
        if (!reply.body.empty() && reply.headers["errorCode"].empty())
            throw std::runtime_error("the response is not from the game server");
        return nullptr;
    }
    if (int64_t date = reply.Date()) Platform::MainThread::Post([date] { ServerClock::Synchronize(date); });
    auto response = std::make_shared<ResponseMessageWrapper>();
    response->MessageId = ReadNumber("msgId", id);
    // Both of these messages end the session. Remote login: the player logged in on another device.
    if (response->MessageId == MessageDefine::ExceptionRemoteLoginResponse)
        DebugUtil::Log("server error == 1  ,remote login");
    if (response->MessageId == MessageDefine::ExceptionResponse)
        DebugUtil::Log("server error == 400  ,server ip:", serverIp);

    ReadNumber("Content-Length", reply.headers["Content-Length"]);  // throws if it is missing
    if (!reply.complete) throw std::runtime_error("the response body is incomplete");
    if (auto error = reply.headers["errorCode"]; !error.empty()) {
        Platform::MainThread::Post([code = ReadNumber("errorCode", error), text = reply.body] {
            SystemEvents::NetWorkError(code, text);
        });
        return nullptr;
    }
    response->MessageBody = MessageParser::Parse(response->MessageId, reply.body);
    return response;
}

using ResponseQueue = ThreadSafeQueue<ResponseMessageWrapper>;

void HandleReply(const Request& request, const Platform::Http::Reply& reply, ResponseQueue& responses) {
    std::string failure;
    // Queue the response before reporting success, so that the game has it when the waiting overlay closes.
    try {
        if (auto response = Read(reply, request.serverIp)) responses.Enqueue(std::move(*response));
    } catch (const std::exception& error) {
        failure = error.what();
    }
    // An invalid response is reported twice: as a success, since the server has replied, and as a failure.
    request.Report(NetworkStatus::SYNC_SUCCEED);
    if (!failure.empty()) request.Fail(failure);
    request.ReportEnd();
}

// Handles a reply or failure at once. SetDelivery() can replace this function to simulate a slow connection.
std::atomic<HttpClient::Delivery> deliver{[](std::function<void()> handleResult) { handleResult(); }};

void RawSend(const std::shared_ptr<const Request>& request, const std::shared_ptr<ResponseQueue>& responses) {
    Platform::Http::Reply reply;
    std::string failure;
    try {
        reply = Platform::Http::Post(request->serverIp + "/" + request->path, request->headers,
                                     request->MessageBody->SerializeAsString(), request->timeout);
        failure = reply.failure;
        // Also a redirect, which isn't followed: it usually leads to the login page of a public network.
        if (failure.empty() && reply.status >= 300) failure = "status " + std::to_string(reply.status);
    } catch (const std::exception& error) {
        failure = error.what();
    }
    if (failure.empty())
        return deliver.load()([=, reply = std::move(reply)] { HandleReply(*request, reply, *responses); });
    if (Platform::Http::IsAborted()) return;  // The client is shutting down.
    deliver.load()([=, status = reply.status] {
        if (status >= 400) Platform::MainThread::Post([status] { SystemEvents::NetWorkError(status, ""); });
        request->Fail(failure);
        request->ReportEnd();
    });
}

}  // namespace

HttpClient::HttpClient(std::string serverIp, std::chrono::milliseconds timeout)
    : m_serverIp(std::move(serverIp)),
      m_timeout(timeout),
      m_messageQueue(std::make_shared<ThreadSafeQueue<ResponseMessageWrapper>>()) {}

void HttpClient::SetDelivery(Delivery delivery) { deliver = delivery; }

void HttpClient::SendMessage(const RequestMessageWrapper& message) {
    static int64_t lastNumber = 0;
    Request request{
        message, m_serverIp, /*path=*/MessageTargetDefine::GetServerUrl(*message.MessageBody), {}, m_timeout};
    if (request.path.empty()) return;  // The server has no path for this type of message.
    request.headers = {{"Content-Type", "application/x-protobuf"}, {"Accept", "application/x-protobuf"}};
    if (std::string token = SystemEvents::FetchUserIdentification(); !token.empty())
        request.headers.emplace_back("accessToken", token);
    // Manual time passes only when a test or script advances it. The test server follows it by this header.
    if (Clock::IsTimeManual())
        request.headers.emplace_back("x-clock", std::to_string(Clock::UniversalMillis()));
    request.number = ++lastNumber;
    request.Report(NetworkStatus::WAITING_SYNC);
    SystemEvents::OnRequestSent(request.number);
    Platform::Workers::Queue([request = std::make_shared<const Request>(std::move(request)),
                              responses = m_messageQueue] { RawSend(request, responses); });
}

}  // namespace EngineCore
