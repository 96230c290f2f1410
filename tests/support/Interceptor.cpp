#include "support/Interceptor.h"

std::string Interceptor::Pass(const ScriptedServer::Request& request) const {
    auto address = request.head.substr(0, request.head.find(" HTTP/"));
    auto path = address.substr(address.find("/api-web") + 8);
    // The client checks whether the server can be reached.
    if (address.starts_with("GET")) return ScriptedServer::Answer("", "ok");
    if (auto own = m_answers.find(path); own != m_answers.end()) return own->second;
    auto reply = Platform::Http::Post(
        m_server + path,
        {{"accessToken", request.Header("accessToken")}, {"x-clock", request.Header("x-clock")}},
        request.body);
    if (!reply.failure.empty() || (loses && loses(path.substr(1)))) return "";
    return ScriptedServer::Answer("msgId: " + reply.headers["msgId"] + "\r\n", reply.body, reply.status);
}
