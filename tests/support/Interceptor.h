#pragma once
#include <functional>
#include <map>
#include <string>

#include "platform/system/Http.h"
#include "protocol/MessageCatalogue.h"
#include "support/ScriptedServer.h"

// Stands between the client and its game server. It gives some answers in the server's place, and loses
// others.
class Interceptor {
public:
    explicit Interceptor(std::string server) : m_server(std::move(server)) {}
    // The client ends next; what it is still asking fails without a word.
    ~Interceptor() { Platform::Http::AbortAll(); }
    std::string Address() const { return m_front.Address() + "/api-web"; }

    // To a request of that class. Before the client starts to ask.
    template <class Request>
    void Answer(const google::protobuf::Message& reply) {
        m_answers["/" + EngineCore::MessageTargetDefine::GetServerUrl(Request())] = ScriptedServer::Answer(
            "msgId: " + std::to_string(EngineCore::MessageDefine::GetMessageId(reply)) + "\r\n",
            reply.SerializeAsString());
    }

    // Whether the answer to a request gets lost, after the server has acted. Asked on any thread, by the path
    // behind "/api-web/".
    std::function<bool(const std::string& path)> loses;

private:
    std::string Pass(const ScriptedServer::Request& request) const;

    std::string m_server;
    std::map<std::string, std::string> m_answers;
    ScriptedServer m_front{[this](const ScriptedServer::Request& request) { return Pass(request); }};
};
