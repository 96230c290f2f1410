#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <thread>

// An HTTP server on the loopback address that answers byte for byte what a test says, however wrong.
class ScriptedServer {
public:
    struct Request {
        std::string head;  // request line and headers
        std::string body;
        std::string Header(const std::string& name) const;  // empty when absent
    };
    // Runs on a thread of the server, several at a time. The connection closes after the answer, or stays
    // open until one is empty.
    using Script = std::function<std::string(const Request&)>;

    explicit ScriptedServer(Script script, bool staysOpen = false);
    ~ScriptedServer();
    std::string Address() const;  // "http://127.0.0.1:port"

    // A whole answer; headers end in "\r\n" each.
    static std::string Answer(const std::string& headers, const std::string& body, int status = 200);

private:
    void Serve();
    bool AnswerNext(int client) const;
    int m_socket;
    Script m_script;
    bool m_staysOpen;
    std::thread m_thread;
};
