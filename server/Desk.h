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

// Answers the clients' requests, one at a time.
class Desk {
public:
    // One that trusts takes a client's word for what only a store or a social network could confirm, and
    // obeys debug commands: for tests.
    Desk(Players& players, bool isTrusting) : m_players(players), m_isTrusting(isTrusting) {}

    struct Answer {
        int32_t id = 0;  // of the message; 0: there is none
        std::string body;
        std::string note;  // for the log: who asked what, and how it ended. Never what was written
        int failure = 0;   // the HTTP status of a failed exchange: the client lets the player ask again
    };
    // The moment is in milliseconds since 1970. Throws only Players::Newer.
    Answer To(const std::string& path, const std::string& accessToken, std::string_view body, int64_t moment);
    void Close();  // for good: nobody is answered any more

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
