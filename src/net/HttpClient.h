#pragma once
#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "engine/kernel/ThreadSafeQueue.h"

namespace google::protobuf {
class Message;
}

namespace EngineCore {

// SYNC: the waiting overlay is shown until the request has ended.
enum class RequestMessageType { ASYNC, SYNC };

struct RequestMessageWrapper {
    int32_t MessageId = 0;
    std::shared_ptr<const google::protobuf::Message> MessageBody;
    RequestMessageType RequestType = RequestMessageType::ASYNC;
};

struct ResponseMessageWrapper {
    int32_t MessageId = 0;
    std::shared_ptr<const google::protobuf::Message> MessageBody;  // null if the id is unknown
};

// Sends each request as an HTTP POST on a worker thread; requests run in parallel. Replies are queued for the
// main thread in order of arrival. SystemEvents report the progress of synchronous requests, and failures of
// all requests.
class HttpClient {
public:
    // serverIp: the server's URL, despite its name.
    explicit HttpClient(std::string serverIp,
                        std::chrono::milliseconds timeout = std::chrono::milliseconds(15000));

    void SendMessage(const RequestMessageWrapper& message);  // returns at once
    ThreadSafeQueue<ResponseMessageWrapper>& MessageQueue() { return *m_messageQueue; }

    // Sets a function that can simulate a slow connection. It is called on a worker thread for each response
    // or failure, and must call handleResult, at once or later.
    using Delivery = void (*)(std::function<void()> handleResult);
    static void SetDelivery(Delivery delivery);

private:
    std::string m_serverIp;
    std::chrono::milliseconds m_timeout;
    // Shared with the workers, which can outlive this object.
    std::shared_ptr<ThreadSafeQueue<ResponseMessageWrapper>> m_messageQueue;
};

}  // namespace EngineCore
