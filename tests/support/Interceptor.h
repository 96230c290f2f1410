#pragma once
#include <functional>
#include <map>
#include <string>

#include "platform/system/Http.h"
#include "protocol/MessageCatalogue.h"
#include "support/ScriptedServer.h"

// A proxy between the client and its game server. It can replace responses, and lose them.
class Interceptor {
public:
    explicit Interceptor(std::string server) : m_server(std::move(server)) {}
    // The client ends after this. Its last requests fail without logging errors.
    ~Interceptor() { Platform::Http::AbortAll(); }
    std::string Address() const { return m_listener.Address() + "/api-web"; }

    // Sets the response to a type of request. Call this before the client sends any requests.
    template <class Request>
    void SetResponse(const google::protobuf::Message& reply) {
        m_responses["/" + EngineCore::MessageTargetDefine::GetServerUrl(Request())] =
            ScriptedServer::MakeResponse(
                "msgId: " + std::to_string(EngineCore::MessageDefine::GetMessageId(reply)) + "\r\n",
                reply.SerializeAsString());
    }

    // Returns whether the response to a request gets lost, after the server has processed it. Called on any
    // thread, with the path after "/api-web/".
    std::function<bool(const std::string& path)> losesResponse;

private:
    std::string Handle(const ScriptedServer::Request& request) const;

    std::string m_server;
    std::map<std::string, std::string> m_responses;
    ScriptedServer m_listener{[this](const ScriptedServer::Request& request) { return Handle(request); }};
};
