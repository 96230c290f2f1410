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

enum class RequestMessageType { ASYNC, SYNC };

struct RequestMessageWrapper {
    int32_t MessageId = 0;
    std::shared_ptr<const google::protobuf::Message> MessageBody;
    RequestMessageType RequestType = RequestMessageType::ASYNC;
};

struct ResponseMessageWrapper {
    int32_t MessageId = 0;
    std::shared_ptr<const google::protobuf::Message> MessageBody;  // none for an id unknown to the client
};

// One POST for each request, on a worker, side by side. Replies queue for the main thread in the order of
// their arrival. What the player waits for is told through the system events, and so is any failure.
class HttpClient {
public:
    explicit HttpClient(std::string serverIp,
                        std::chrono::milliseconds timeout = std::chrono::milliseconds(15000));

    void SendMessage(const RequestMessageWrapper& message);  // returns at once
    ThreadSafeQueue<ResponseMessageWrapper>& MessageQueue() { return *m_messageQueue; }

    // Who hands on each answer that has come, on any thread. The player by script lets some wait.
    using Delivery = void (*)(std::function<void()> answer);
    static void SetDelivery(Delivery delivery);

private:
    std::string m_serverIp;
    std::chrono::milliseconds m_timeout;
    std::shared_ptr<ThreadSafeQueue<ResponseMessageWrapper>> m_messageQueue;  // workers may outlive us
};

}  // namespace EngineCore
