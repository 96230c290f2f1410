#pragma once
#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>

namespace google::protobuf {
class Message;
}

namespace Server {

class Player;
class Players;

// Parses client requests, runs their handlers and serializes the replies. Handles one request at a time.
class Dispatcher {
public:
    // With isTest, debug commands work, and purchases and social logins aren't verified.
    Dispatcher(Players& players, bool isTest) : m_players(players), m_isTest(isTest) {}

    struct Response {
        int32_t id = 0;  // message id of the reply; 0 if there is none
        std::string body;
        std::string logLine;  // Must not contain texts that players wrote.
        int errorStatus = 0;  // HTTP error status, or 0. The client then offers to try again.
    };
    // moment: in milliseconds since 1970. Throws only Players::NewerVersion.
    Response Handle(const std::string& path, const std::string& accessToken, std::string_view body,
                    int64_t moment);
    // Call before the process exits. Completes the database file and blocks later requests forever.
    void Close();

private:
    using Message = google::protobuf::Message;
    // Creates the reply before the handler runs, as it is also sent if the handler throws.
    void RunHandler(const Message& request, const std::string& accessToken, Response& response,
                    std::unique_ptr<Message>& reply);
    Player* Authenticate(const std::string& accessToken, Response& response);

    Players& m_players;
    const bool m_isTest;
    std::mutex m_mutex;
};

}  // namespace Server
