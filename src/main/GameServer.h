#pragma once
#include <string>
#include <vector>

// The stand-in game server, a process beside this one. However this one ends, it ends, too.
class GameServer {
public:
    // Starts it. The arguments are those of server/main.cpp.
    explicit GameServer(std::vector<std::string> arguments = {});
    ~GameServer() { Stop(); }
    GameServer(const GameServer&) = delete;

    const std::string& Address() const {
        return m_address;
    }  // what the client asks; empty when it did not start

    // As when the connection is lost; it comes back under the same address.
    void Stop();
    void Start();
    // Uses the account of this device as if from another one, which ends the session here. False without one.
    bool LogInElsewhere() const;

private:
    std::vector<std::string> m_arguments;
    std::string m_address;
    int m_process = 0;
    int m_life = -1;  // it ends when this pipe does
};
