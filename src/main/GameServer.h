#pragma once
#include <string>
#include <vector>

// Runs the game server of this repository as a child process, which quits when this process ends or crashes.
class GameServer {
public:
    // Starts the server without waiting until it is ready. Takes the arguments of server/main.cpp, except for
    // the port.
    explicit GameServer(std::vector<std::string> arguments = {});
    ~GameServer();
    GameServer(const GameServer&) = delete;
    GameServer& operator=(const GameServer&) = delete;

    // Waits until the server is ready, and returns its base URL. The port stays reserved while this object
    // exists, even if the server is stopped.
    const std::string& Address();
    void UseForClient();  // makes the client use this server, and restart it after a crash

    // To the client, a stopped server looks like a lost connection. Start() uses the same address again.
    void Stop();
    void Start();
    void Crash();  // kills the server; after UseForClient(), the client restarts it
    // Logs in with the stored account as if from another device, which ends the client's session. False if no
    // account is stored.
    bool LogInElsewhere() const;

private:
    void ReservePort();
    void Launch();
    void WaitUntilReady();
    void QuitAndWait();
    std::string RestartIfCrashed();  // returns the key of an error text if the server can't start

    std::vector<std::string> m_arguments;
    std::string m_address;
    int m_portSocket = -1;     // never listens, only reserves the port
    int m_process = 0;         // process id; 0 if there is none
    int m_input = -1;          // pipe to the server's standard input; the server quits when it is closed
    int m_output = -1;         // pipe from the server's standard output; -1 once the server is ready
    bool m_shouldRun = false;  // false after Stop(): then the client must not restart it
    int m_exitCode = 0;        // of the last server process that ended
};
