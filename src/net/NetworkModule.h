#pragma once
#include <memory>

#include "engine/kernel/AbstractModule.h"
#include "net/HttpClient.h"
#include "net/NetworkStatus.h"

namespace EngineCore {

// Sends what the game raises through the two send events, and once a frame hands the replies to whoever
// registered for them.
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

    std::unique_ptr<HttpClient> m_httpClient;  // keeps the server address of the first request
};

}  // namespace EngineCore
