#include "support/ScriptedServer.h"

#include <arpa/inet.h>
#include <strings.h>
#include <sys/socket.h>
#include <unistd.h>

#include <stdexcept>
#include <vector>

std::string ScriptedServer::Request::Header(const std::string& name) const {
    for (size_t line = head.find("\r\n"); line != head.npos; line = head.find("\r\n", line + 2)) {
        auto start = head.c_str() + line + 2;
        if (strncasecmp(start, (name + ": ").c_str(), name.size() + 2) == 0)
            return {start + name.size() + 2, head.find("\r\n", line + 2) - line - name.size() - 4};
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
        throw std::runtime_error("no loopback port");
    m_thread = std::thread([this] { Serve(); });
}

ScriptedServer::~ScriptedServer() {
    shutdown(m_socket, SHUT_RDWR);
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
            timeval timeout{.tv_sec = 5, .tv_usec = 0};
            setsockopt(connection, SOL_SOCKET, SO_RCVTIMEO, &timeout, sizeof timeout);
            while (HandleRequest(connection) && m_keepAlive) {
            }
            close(connection);
        });
    for (auto& thread : threads) thread.join();
}

bool ScriptedServer::HandleRequest(int connection) const {
    std::string bytes;
    size_t end = bytes.npos, length = 0;
    char buffer[4096];
    while (end == bytes.npos || bytes.size() < end + length) {
        ssize_t received = recv(connection, buffer, sizeof buffer, 0);
        if (received <= 0) return false;
        bytes.append(buffer, static_cast<size_t>(received));
        if (end == bytes.npos && (end = bytes.find("\r\n\r\n")) != bytes.npos) {
            end += 4;
            length = strtoul(Request{bytes.substr(0, end), ""}.Header("Content-Length").c_str(), nullptr, 10);
        }
    }
    auto response = m_script({bytes.substr(0, end), bytes.substr(end)});
    return !response.empty() && send(connection, response.data(), response.size(), MSG_NOSIGNAL) > 0;
}
