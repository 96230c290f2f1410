#pragma once
#include <memory>
#include <string>

#include "main/GameServer.h"

namespace google::protobuf {
class Message;
}

// A client for tests of the game server: sends a request and waits for the response.
class TestClient {
public:
    // Requests contain a time that only advances through PassTime.
    explicit TestClient(GameServer& server) : m_address(server.Address()) {}

    void LogIn();  // as a new guest
    void LogIn(const std::string& identity);

    template <class Reply, class Request>
    Reply Send(const Request& request) {
        Reply reply;
        Exchange(request, reply);
        return reply;
    }
    int Send(const google::protobuf::Message& request);  // returns the message id of the response

    void PassTime(double seconds) { now += static_cast<int64_t>(seconds * 1000); }

    static inline int64_t now = 1'800'000'000'000;  // milliseconds since 1970, the same for all callers
    std::string identity, token;

private:
    void Exchange(const google::protobuf::Message& request, google::protobuf::Message& reply);
    std::string m_address;
};
