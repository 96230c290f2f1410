#include "support/ScriptedServer.h"

#include <arpa/inet.h>
#include <strings.h>
#include <sys/socket.h>
#include <unistd.h>

#include <stdexcept>
#include <vector>

std::string ScriptedServer::Request::Header(const std::string& name) const {
    auto prefix = name + ": ";
    // The first line is the request line. Each header follows a line break.
    for (size_t lineBreak = head.find("\r\n"); lineBreak != head.npos;) {
        size_t start = lineBreak + 2, valueStart = start + prefix.size();
        lineBreak = head.find("\r\n", start);
        if (strncasecmp(head.c_str() + start, prefix.c_str(), prefix.size()) == 0)
            return head.substr(valueStart, lineBreak - valueStart);
    }
    return "";
}

std::string ScriptedServer::MakeResponse(const std::string& headers, const std::string& body, int status) {
    return "HTTP/1.1 " + std::to_string(status) +
           " scripted\r\nContent-Length: " + std::to_string(body.size()) + "\r\n" + headers + "\r\n" + body;
}

ScriptedServer::ScriptedServer(Script script, bool keepAlive)
    : m_socket(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)),
      m_script(std::move(script)),
      m_keepAlive(keepAlive) {
    sockaddr_in address{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    if (bind(m_socket, reinterpret_cast<sockaddr*>(&address), sizeof address) || listen(m_socket, 128))
        throw std::runtime_error("can't listen on a loopback port");
    m_thread = std::thread([this] { Serve(); });
}

ScriptedServer::~ScriptedServer() {
    shutdown(m_socket, SHUT_RDWR);  // ends the loop in Serve
    m_thread.join();
    close(m_socket);
}

std::string ScriptedServer::Address() const {
    sockaddr_in address{};
    socklen_t size = sizeof address;
    getsockname(m_socket, reinterpret_cast<sockaddr*>(&address), &size);
    return "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port));
}

void ScriptedServer::Serve() {
    std::vector<std::thread> threads;
    for (int connection; (connection = accept(m_socket, nullptr, nullptr)) >= 0;)
        threads.emplace_back([this, connection] {
            // Without a time-out, a client that keeps its connection open would block the destructor.
            timeval timeout{.tv_sec = 5, .tv_usec = 0};
            setsockopt(connection, SOL_SOCKET, SO_RCVTIMEO, &timeout, sizeof timeout);
            while (HandleRequest(connection) && m_keepAlive) {
            }
            close(connection);
        });
    for (auto& thread : threads) thread.join();
}

// Receives a request and sends the script's response. Returns false if the connection must be closed.
bool ScriptedServer::HandleRequest(int connection) const {
    const std::string endOfHead = "\r\n\r\n";
    std::string bytes;
    size_t headSize = bytes.npos, bodySize = 0;  // npos: the head is still incomplete
    char buffer[4096];
    while (headSize == bytes.npos || bytes.size() < headSize + bodySize) {
        ssize_t received = recv(connection, buffer, sizeof buffer, 0);
        if (received <= 0) return false;
        bytes.append(buffer, static_cast<size_t>(received));
        if (headSize == bytes.npos && (headSize = bytes.find(endOfHead)) != bytes.npos) {
            headSize += endOfHead.size();
            auto contentLength = Request{bytes.substr(0, headSize), ""}.Header("Content-Length");
            bodySize = strtoul(contentLength.c_str(), nullptr, 10);
        }
    }
    auto response = m_script({bytes.substr(0, headSize), bytes.substr(headSize)});
    return !response.empty() && send(connection, response.data(), response.size(), MSG_NOSIGNAL) > 0;
}
