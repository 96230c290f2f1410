#pragma once
#include <memory>

#include "engine/kernel/AbstractModule.h"
#include "net/HttpClient.h"
#include "net/NetworkStatus.h"

namespace EngineCore {

// Sends the requests raised through NetWorkEvents, and passes the replies to MessageHandler once per frame.
class NetworkModule final : public SingletonModule<NetworkModule> {
public:
    using NetworkStatus = EngineCore::NetworkStatus;

    void Start() override;
    void Update() override;
    void Dispose() override;

private:
    using Message = std::shared_ptr<const google::protobuf::Message>;
    void SendSyncMessage(const Message& msg);
    void SendAsyncMessage(const Message& msg);
    void SendMessageInternal(const Message& msg, RequestMessageType type);

    // Created by the first request; keeps the server address of that moment.
    std::unique_ptr<HttpClient> m_httpClient;
};

}  // namespace EngineCore
