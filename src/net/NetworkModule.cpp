#include "net/NetworkModule.h"

#include "events/BridgeEvent.h"
#include "events/game/NetWorkEvents.h"
#include "net/MessageHandler.h"
#include "platform/Log.h"
#include "protocol/MessageCatalogue.h"

namespace EngineCore {

using Platform::Bind;
using namespace QuarinGame::GameEvents;

void NetworkModule::Start() {
    AbstractModule::Start();
    NetWorkEvents::SendMsg += Bind<&NetworkModule::SendSyncMessage>(this);
    NetWorkEvents::SendAsyncMsg += Bind<&NetworkModule::SendAsyncMessage>(this);
}

void NetworkModule::Dispose() {
    NetWorkEvents::SendMsg -= Bind<&NetworkModule::SendSyncMessage>(this);
    NetWorkEvents::SendAsyncMsg -= Bind<&NetworkModule::SendAsyncMessage>(this);
}

// Doesn't wait for the reply. "Sync" only means that the waiting overlay is shown until it arrives.
void NetworkModule::SendSyncMessage(const Message& msg) {
    if (MessageDefine::GetMessageId(*msg))
        SendMessageInternal(msg, RequestMessageType::SYNC);
    else
        DebugUtil::LogError(msg->GetTypeName(), " no message Id");
}

// Messages without an id aren't reported here: HttpClient ignores them.
void NetworkModule::SendAsyncMessage(const Message& msg) {
    SendMessageInternal(msg, RequestMessageType::ASYNC);
}

void NetworkModule::SendMessageInternal(const Message& msg, RequestMessageType type) {
    std::string address = EngineCoreEvents::BridgeEvent::GetServerAddress();
    if (address.empty()) {
        DebugUtil::LogError("no server ip");
        return;
    }
    if (!m_httpClient) m_httpClient = std::make_unique<HttpClient>(address);
    m_httpClient->SendMessage({MessageDefine::GetMessageId(*msg), msg, type});
}

void NetworkModule::Update() {
    ResponseMessageWrapper reply;
    while (m_httpClient && m_httpClient->MessageQueue().Dequeue(reply))
        MessageHandler::Call(reply.MessageId, reply.MessageBody);
}

}  // namespace EngineCore
