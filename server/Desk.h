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
class Desk {
public:
    // isTrusting is for tests: it allows debug commands, and doesn't verify purchases and social logins.
    Desk(Players& players, bool isTrusting) : m_players(players), m_isTrusting(isTrusting) {}

    struct Answer {
        int32_t id = 0;  // message id of the reply; 0 if there is none
        std::string body;
        std::string note;  // Line for the log. Must not contain texts that players wrote.
        int failure = 0;   // HTTP error status, or 0. The client then offers to try again.
    };
    // moment: in milliseconds since 1970. Throws only Players::Newer.
    Answer To(const std::string& path, const std::string& accessToken, std::string_view body, int64_t moment);
    void Close();  // Call before the process exits: later requests block forever.

private:
    using Message = google::protobuf::Message;
    void AnswerInOneGo(const Message& request, const std::string& accessToken, Answer& answer,
                       std::unique_ptr<Message>& reply);
    Player* Recognise(const std::string& accessToken, Answer& answer);

    Players& m_players;
    const bool m_isTrusting;
    std::mutex m_oneAtATime;
};

}  // namespace Server
