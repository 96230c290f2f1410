#include "main/GameServer.h"

#include <fcntl.h>
#include <netinet/in.h>
#include <signal.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <system_error>

#include "client/GameHooks.h"
#include "config/local/GameConst.h"
#include "config/local/PlayerPrefTool.h"
#include "platform/Log.h"
#include "platform/system/Http.h"
#include "protocol/MessageCatalogue.h"

using Platform::Log;

GameServer::GameServer(std::vector<std::string> arguments) : m_arguments(std::move(arguments)) {
    if (Log::enabled) m_arguments.push_back("--log");
    ReservePort();
    Launch();
}
GameServer::~GameServer() {
    Stop();
    close(m_portSocket);
}

// Binds a socket that never listens. While no server runs, connections are refused at once, and no other
// program can take the port. The server can still listen on it, as it also sets SO_REUSEADDR.
void GameServer::ReservePort() {
    m_portSocket = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    int yes = 1;
    setsockopt(m_portSocket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    auto* genericAddress = reinterpret_cast<sockaddr*>(&address);
    if (bind(m_portSocket, genericAddress, size) != 0 ||
        getsockname(m_portSocket, genericAddress, &size) != 0)
        throw std::system_error(errno, std::generic_category(), "127.0.0.1");
    auto port = std::to_string(ntohs(address.sin_port));
    m_address = "http://127.0.0.1:" + port + "/api-web";
    // With --attached, the server quits when its standard input is closed.
    m_arguments.insert(m_arguments.end(), {"--attached", "--port", port});
}

void GameServer::Start() {
    Launch();
    WaitUntilReady();
}
const std::string& GameServer::Address() {
    WaitUntilReady();
    return m_address;
}

void GameServer::Launch() {
    if (m_process) return;
    m_shouldRun = true;
    auto arguments = m_arguments;
    auto program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("server").string();
    arguments.insert(arguments.begin(), program);
    std::vector<char*> words;
    for (auto& argument : arguments) words.push_back(argument.data());
    words.push_back(nullptr);

    int input[2], output[2];  // each pipe's read end and write end
    ASSERT(pipe2(input, O_CLOEXEC) == 0 && pipe2(output, O_CLOEXEC) == 0);
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, input[0], STDIN_FILENO);
    posix_spawn_file_actions_adddup2(&actions, output[1], STDOUT_FILENO);
    bool isStarted = posix_spawn(&m_process, program.c_str(), &actions, nullptr, words.data(), environ) == 0;
    posix_spawn_file_actions_destroy(&actions);
    close(input[0]);
    close(output[1]);
    m_input = input[1];
    m_output = output[0];
    if (!isStarted) m_process = 0;
}

// The server prints one line when it is ready.
void GameServer::WaitUntilReady() {
    if (m_output < 0) return;
    char character = 0;
    while (character != '\n' && read(m_output, &character, 1) == 1) {
    }
    close(std::exchange(m_output, -1));
    if (character == '\n') return;
    QuitAndWait();
    DebugUtil::LogError("the game server did not start");
}

// Closes the pipes, which makes the server quit if it is still running.
void GameServer::QuitAndWait() {
    if (m_output >= 0) close(m_output);
    if (m_input >= 0) close(m_input);
    int status = 0;
    if (m_process) waitpid(m_process, &status, 0);
    m_exitCode = WIFEXITED(status) ? WEXITSTATUS(status) : 0;
    m_input = m_output = -1;
    m_process = 0;
}

void GameServer::Stop() {
    m_shouldRun = false;
    QuitAndWait();
}

// For tests: kills the server, as if it had crashed.
void GameServer::Crash() {
    siginfo_t exitInfo;
    // WNOWAIT keeps the exit status, so that RestartIfCrashed() notices the crash.
    if (m_process && kill(m_process, SIGKILL) == 0) waitid(P_PID, m_process, &exitInfo, WEXITED | WNOWAIT);
}

// If the server can't start, returns the key of the text that tells the player why, or else an empty string.
std::string GameServer::RestartIfCrashed() {
    if (!m_shouldRun) return "";  // A test has stopped the server to simulate a lost connection.
    siginfo_t exitInfo{};         // si_pid stays 0 while the process is running
    bool isRunning = m_process && waitid(P_PID, m_process, &exitInfo, WEXITED | WNOHANG | WNOWAIT) == 0 &&
                     !exitInfo.si_pid;
    if (!isRunning && m_process) QuitAndWait();
    // The server exits with this code if a newer version of the game has saved the player's progress. Don't
    // restart it then: an update may have replaced the server's program file. The restart would succeed, but
    // the new server may not suit this old client.
    constexpr int newerVersionExitCode = 3;  // the same value as in server/main.cpp
    if (m_exitCode == newerVersionExitCode) return "login.newer_progress";
    Start();  // has no effect if the server is running
    if (m_process) return "";
    return m_exitCode == newerVersionExitCode ? "login.newer_progress" : "own_server_missing";
}

void GameServer::UseForClient() {
    QuarinGame::GameConst::SetServerIP(Address(), /*isStartedByClient=*/true);
    QuarinGame::GameHooks::LocalServer::RestartIfCrashed =
        Platform::Bind([this] { return RestartIfCrashed(); });
}

// For tests: logs in as another device would, so that the server ends the client's session.
bool GameServer::LogInElsewhere() const {
    using namespace QuarinGame;
    auto identity = PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_THIRD);  // the social account, if any
    if (!identity) identity = PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_GUEST);
    if (!identity) return false;
    CSIdentifyCheckRequest request;
    request.set_identify(*identity);
    SCIdentifyCheckRepsonse reply;
    auto response =
        Platform::Http::Post(m_address + "/" + EngineCore::MessageTargetDefine::GetServerUrl(request), {},
                             request.SerializeAsString());
    return response.Succeeded() && reply.ParseFromString(response.body) && !reply.accesstoken().empty();
}
