#include "support/Interceptor.h"

std::string Interceptor::Handle(const ScriptedServer::Request& request) const {
    auto address = request.head.substr(0, request.head.find(" HTTP/"));
    auto path = address.substr(address.find("/api-web") + 8);
    // The client checks whether the server can be reached.
    if (address.starts_with("GET")) return ScriptedServer::MakeResponse("", "ok");
    if (auto response = m_responses.find(path); response != m_responses.end()) return response->second;
    auto reply = Platform::Http::Post(
        m_server + path,
        {{"accessToken", request.Header("accessToken")}, {"x-clock", request.Header("x-clock")}},
        request.body);
    if (!reply.failure.empty() || (losesResponse && losesResponse(path.substr(1)))) return "";
    return ScriptedServer::MakeResponse("msgId: " + reply.headers["msgId"] + "\r\n", reply.body,
                                        reply.status);
}
