#include "config/local/GameConst.h"

#include <algorithm>
#include <cctype>
#include <string_view>

#include "engine/kernel/SysConf.h"
#include "platform/Log.h"

namespace QuarinGame {

static std::string server = "http://127.0.0.1:18410/api-web", serverName = server;

static bool IsThisComputer(std::string_view address) {
    auto host = address.substr(0, address.find_first_of("/?#"));
    if (host.find('@') != host.npos) return false;  // the part before "@" isn't the host
    // The host ends at the first colon, except for colons within brackets, as in "[::1]:80".
    host = host.substr(0, host.find(':', host.starts_with('[') ? host.find(']') : 0));
    return host == "127.0.0.1" || host == "localhost" || host == "[::1]";
}

static std::string ToLower(std::string text) {
    for (auto& c : text) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
    return text;
}

// Returns why an address can't be used; empty if it can.
static std::string AddressError(const std::string& address) {
    bool isSecure = address.starts_with("https://");
    if (!isSecure && !address.starts_with("http://")) return "must begin with https:// or http://";
    auto rest = std::string_view(address).substr(address.find("//") + 2);
    if (rest.find_first_not_of("/?#:") != 0) return "has no host name";
    return isSecure || IsThisComputer(rest) ? "" : "must use https, as it is on another computer";
}

const std::string& GameConst::ServerIP() { return server; }
const std::string& GameConst::ServerName() { return serverName; }

// Checks an address and stores it in the given setting.
static bool SetAddress(const std::string& address, std::string& setting) {
    auto error = AddressError(ToLower(address));
    if (error.empty())
        setting = address.substr(0, address.find_last_not_of('/') + 1);
    else
        Platform::Log::Fatal("server ", address, ": ", error);
    return error.empty();
}

bool GameConst::SetServerIP(const std::string& address, bool isOurOwn) {
    if (!SetAddress(address, server)) return false;
    bool hasPath = server.find('/', server.find("//") + 2) != server.npos;
    if (!hasPath) server += "/api-web";  // the path on every game server
    serverName = isOurOwn ? OWN_SERVER : ToLower(server);
    return true;
}
bool GameConst::SetResourceServer(const std::string& address) {
    return SetAddress(address, EngineCore::SysConf::GAME_RES_URL);
}

void CommonData::SetRecoveryPeriod(int64_t millis) {
    // One second longer than the server's period: the server has then already added the point.
    MillisRecoverOneVit = std::max<int64_t>(millis / 1000 + 1, 1);
}

std::string CommonData::GetLitterHEAD(const std::string& bigHead) {
    for (auto& head : DEFAULT_PLAYER_IMAGE_LIST)
        if (bigHead == head.image) return head.LitterHEAD;
    return bigHead;
}

}  // namespace QuarinGame
