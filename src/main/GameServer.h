#pragma once
#include <string>
#include <vector>

// The stand-in game server, a process beside this one. However this one ends, it ends, too.
class GameServer {
public:
    // Starts it; whoever needs it waits until it is ready. The arguments are those of server/main.cpp, but
    // for the port.
    explicit GameServer(std::vector<std::string> arguments = {});
    ~GameServer();
    GameServer(const GameServer&) = delete;
    GameServer& operator=(const GameServer&) = delete;

    // What the client asks. The port stays ours while this object lives: with the server away, nobody
    // answers.
    const std::string& Address();
    void ServeClient();  // it plays here, and may ask Above::OwnServer

    // As when the connection is lost; it comes back under the same address.
    void Stop();
    void Start();
    void Crash();
    // Uses the account of this device as if from another one, which ends the session here. False without one.
    bool LogInElsewhere() const;

private:
    void ReservePort();
    void Launch();
    void AwaitReady();
    void End();
    std::string WhyMissing();

    std::vector<std::string> m_arguments;
    std::string m_address;
    int m_port = -1;  // the socket that keeps it
    int m_process = 0;
    int m_life = -1;    // it ends when this pipe does
    int m_speech = -1;  // its one line says that it is ready; none once it was heard
    bool m_isWanted = false;
    int m_exitCode = 0;  // of the last one that ended
};
