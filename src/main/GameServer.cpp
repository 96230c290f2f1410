#include "main/GameServer.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>

#include "config/local/PlayerPrefTool.h"
#include "platform/Log.h"
#include "platform/system/Http.h"
#include "protocol/MessageCatalogue.h"

using Platform::Log;

GameServer::GameServer(std::vector<std::string> arguments) : m_arguments(std::move(arguments)) { Start(); }

void GameServer::Start() {
    if (m_process) return;
    auto arguments = m_arguments;
    auto program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("server").string();
    arguments.insert(arguments.begin(), program);
    arguments.push_back("--attached");
    if (size_t port = m_address.rfind(':'); port != m_address.npos) {
        arguments.push_back("--port");
        arguments.push_back(m_address.substr(port + 1, m_address.find('/', port) - port - 1));
    }
    std::vector<char*> words;
    for (auto& argument : arguments) words.push_back(argument.data());
    words.push_back(nullptr);

    int life[2], speech[2];
    ASSERT(pipe2(life, O_CLOEXEC) == 0 && pipe2(speech, O_CLOEXEC) == 0);
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, life[0], STDIN_FILENO);
    posix_spawn_file_actions_adddup2(&actions, speech[1], STDOUT_FILENO);
    bool isStarted = posix_spawn(&m_process, program.c_str(), &actions, nullptr, words.data(), environ) == 0;
    posix_spawn_file_actions_destroy(&actions);
    close(life[0]);
    close(speech[1]);
    m_life = life[1];
    if (!isStarted) m_process = 0;

    // Its one line is the address; with it the server is ready.
    m_address.clear();
    for (char letter; isStarted && read(speech[0], &letter, 1) == 1 && letter != '\n';) m_address += letter;
    close(speech[0]);
    if (m_address.empty()) Log::Error("the game server did not start");
}

bool GameServer::LogInElsewhere() const {
    using namespace QuarinGame;
    auto identity = PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_THIRD);
    if (!identity) identity = PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_GUEST);
    if (!identity) return false;
    CSIdentifyCheckRequest request;
    request.set_identify(*identity);
    SCIdentifyCheckRepsonse answer;
    auto reply =
        Platform::Http::Post(m_address + "/" + EngineCore::MessageTargetDefine::GetServerUrl(request), {},
                             request.SerializeAsString());
    return reply.Succeeded() && answer.ParseFromString(reply.body) && !answer.accesstoken().empty();
}

void GameServer::Stop() {
    if (m_life >= 0) close(m_life);
    if (m_process) waitpid(m_process, nullptr, 0);
    m_life = -1;
    m_process = 0;
}
