#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <thread>

// An HTTP server on the loopback address. It sends exactly what a test returns, even if that isn't valid.
class ScriptedServer {
public:
    struct Request {
        std::string head;  // request line and headers
        std::string body;
        std::string Header(const std::string& name) const;  // empty if there is none
    };
    // Returns the response to a request. It is called on threads of the server, several at a time. The
    // connection is closed after the response or, if keepAlive is true, after an empty one.
    using Script = std::function<std::string(const Request&)>;

    explicit ScriptedServer(Script script, bool keepAlive = false);
    ~ScriptedServer();
    std::string Address() const;  // "http://127.0.0.1:port"

    // Returns a complete response. Each header must end in "\r\n".
    static std::string MakeResponse(const std::string& headers, const std::string& body, int status = 200);

private:
    void Serve();
    bool HandleRequest(int connection) const;
    int m_socket;
    Script m_script;
    bool m_keepAlive;
    std::thread m_thread;
};
