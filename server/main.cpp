#include <httplib.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <iostream>
#include <memory>
#include <optional>
#include <thread>

#include "Dispatcher.h"
#include "Handlers.h"
#include "Placement.h"
#include "Player.h"
#include "Players.h"
#include "Settings.h"
#include "Tables.h"
#include "platform/Clock.h"
#include "platform/Log.h"
#include "platform/system/Files.h"
#include "platform/system/Format.h"
#include "platform/system/Random.h"

// The game server. The client starts it on the player's computer and sends each request as an HTTP POST,
// whose path says which message is in the body. Handlers.h describes the functions that handle the messages.
using namespace Server;
using Platform::Clock;

namespace {

// The saved progress comes from a newer version of the game. The client shows a message for this code.
constexpr int newerVersionExitCode = 3;

constexpr const char* usage = R"(usage: server [OPTIONS]
  --port N          port on the loopback address; 0: any free one
  --players FILE    database of the players' progress
  --tables PATH     configuration tables: a database, or a folder with a CSV file for each table
  --content FOLDER  folder of the placement files, which list the hiding places in search scenes
  --guide MASK      tutorial groups that new players have finished; 0: none, 131071: all
  --attached        exit when the standard input is closed
  --log             log each request
  --test            take the time from the header x-clock, allow debug commands, don't verify purchases and
                    social logins
)";

std::string StandardPlayersFile() {
    auto folder = Platform::Folders::StandardDataPath();
    std::filesystem::create_directories(folder);
    return folder + "/players.db";
}

// The folder with the placement files, and with the tables in a subfolder. The build defines CONTENT as its
// path relative to the executable, so that the project's folder can be moved.
std::string StandardContent() {
    return std::filesystem::read_symlink("/proc/self/exe").replace_filename(CONTENT).lexically_normal();
}

struct Options {
    int port = 18410;
    std::string players, content = StandardContent(), tables = content + "/tables";
    bool isAttached = false, isTest = false;
};
// The mask is saved with each new player. The client can't log in players whose mask is invalid.
bool IsTutorialMask(const std::string& text) {
    auto mask = Platform::ParseInteger(text);
    return mask && *mask >= 0 && *mask <= Platform::ParseInteger(fullTutorialMask);
}
bool IsPort(const std::string& text) {
    auto port = Platform::ParseInteger(text);
    return port && *port >= 0 && *port <= 65535;
}
// Empty if an option is unknown or has no valid value. --guide and --log set global variables.
std::optional<Options> ParseOptions(int count, char** arguments) {
    Options options;
    for (int i = 1; i < count; ++i) {
        std::string option = arguments[i];
        bool hasValue = i + 1 < count;
        if (option == "--port" && hasValue && IsPort(arguments[i + 1]))
            options.port = std::atoi(arguments[++i]);
        else if (option == "--players" && hasValue)
            options.players = arguments[++i];
        else if (option == "--tables" && hasValue)
            options.tables = arguments[++i];
        else if (option == "--content" && hasValue)
            options.content = arguments[++i];
        else if (option == "--guide" && hasValue && IsTutorialMask(arguments[i + 1]))
            initialTutorialMask = arguments[++i];
        else if (option == "--attached")
            options.isAttached = true;
        else if (option == "--test")
            options.isTest = true;
        else if (option == "--log")
            Platform::Log::enabled = true;
        else
            return {};
    }
    return options;
}

// The value of the HTTP header Date, from which clients learn the server's time.
std::string HttpDate(int64_t millis) {
    std::time_t seconds = millis / 1000;
    std::tm parts{};
    gmtime_r(&seconds, &parts);
    char text[32];
    std::strftime(text, sizeof text, "%a, %d %b %Y %H:%M:%S GMT", &parts);
    return text;
}

void AddRoutes(httplib::Server& server, Dispatcher& dispatcher, bool isTest) {
    // Close each connection after one request: an idle one would block a worker thread of the library.
    server.set_keep_alive_max_count(1);
    server.set_tcp_nodelay(true);
    server.set_payload_max_length(1 << 20);  // 1 MiB
    // The login screen tests the connection with this request.
    server.Get("/api-web/confirm/api", [](const httplib::Request&, httplib::Response& response) {
        response.set_content("ok", "text/plain");
    });
    server.Post(
        "/api-web/(.+)", [&dispatcher, isTest](const httplib::Request& request, httplib::Response& response) {
            auto clock = isTest ? request.get_header_value("x-clock") : "";
            int64_t nowMillis = clock.empty() ? Clock::UniversalMillis() : std::atoll(clock.c_str());
            Dispatcher::Response result;
            try {
                result = dispatcher.Handle(request.matches[1], request.get_header_value("accessToken"),
                                           request.body, nowMillis);
            } catch (const Players::NewerVersion& error) {
                std::cerr << "server: " << error.what() << std::endl;
                std::_Exit(newerVersionExitCode);
            }
            DebugUtil::Log(result.logLine);
            response.set_header("Date", HttpDate(nowMillis));
            if (result.errorStatus) response.status = result.errorStatus;
            if (result.id) response.set_header("msgId", std::to_string(result.id));  // the message's type
            response.set_content(result.body, "application/x-protobuf");
        });
}

// Returns the port number.
int Bind(httplib::Server& server, int port) {
    // The library's default, SO_REUSEPORT, would let two servers listen on one port. SO_REUSEADDR doesn't,
    // but lets the server use a port that the client has reserved with a socket that doesn't listen.
    auto listener = std::make_shared<socket_t>(INVALID_SOCKET);
    server.set_socket_options([listener](socket_t socket) {
        int yes = 1;
        setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
        *listener = socket;
    });
    if (port == 0)
        port = server.bind_to_any_port("127.0.0.1");
    else if (!server.bind_to_port("127.0.0.1", port))
        throw std::runtime_error("port " + std::to_string(port) + " is already in use");
    // The library's backlog of 5 is too short: further connections would wait for seconds or fail.
    listen(*listener, SOMAXCONN);
    return port;
}

void ExitWhenInputCloses(Dispatcher& dispatcher) {
    std::thread([&dispatcher] {
        char byte;
        while (read(STDIN_FILENO, &byte, 1) > 0) {
        }
        dispatcher.Close();  // waits for the current request, and completes the database file
        std::_Exit(0);
    }).detach();
}

void Serve(const Options& options) {
    OpenTables(options.tables);
    RegisterPlacementFiles(options.content);
    Players players(options.players.empty() ? StandardPlayersFile() : options.players,
                    Clock::UniversalMillis());
    Dispatcher dispatcher(players, options.isTest);
    if (options.isTest) Platform::Random::Seed(1);  // makes failures reproducible

    httplib::Server server;
    AddRoutes(server, dispatcher, options.isTest);
    int port = Bind(server, options.port);
    std::cout << "http://127.0.0.1:" << port << "/api-web" << std::endl;
    if (options.isAttached) {
        ExitWhenInputCloses(dispatcher);
        std::signal(SIGINT, SIG_IGN);  // Ctrl+C also reaches the client, whose last requests need the server.
    }
    server.listen_after_bind();
}

}  // namespace

int main(int count, char** arguments) {
    Platform::Log::enabled = false;
    auto options = ParseOptions(count, arguments);
    if (!options) return std::cerr << usage, 2;
    try {
        Serve(*options);
    } catch (const Players::NewerVersion& error) {
        std::cerr << "server: " << error.what() << std::endl;
        return newerVersionExitCode;
    } catch (const std::exception& error) {
        std::cerr << "server: " << error.what() << std::endl;
        return 1;
    }
}
