#include "config/local/GameConst.h"

#include <algorithm>
#include <string_view>

#include "engine/kernel/SysConf.h"
#include "platform/Log.h"

namespace QuarinGame {

static std::string server = "http://127.0.0.1:18410/api-web", serverName = server;

static bool IsThisMachine(std::string_view address) {
    auto host = address.substr(0, address.find_first_of("/?#"));
    if (host.find('@') != host.npos) return false;  // what stands before it is no host
    // A colon ends the name, but for those inside an address in brackets.
    host = host.substr(0, host.find(':', host.starts_with('[') ? host.find(']') : 0));
    return host == "127.0.0.1" || host == "localhost" || host == "[::1]";
}

const std::string& GameConst::ServerIP() { return server; }
const std::string& GameConst::ServerName() { return serverName; }

// Into the setting that it is meant for.
static bool Take(const std::string& address, std::string& setting) {
    constexpr std::string_view open = "http://", secure = "https://";
    bool isSafe = address.starts_with(secure) ||
                  (address.starts_with(open) && IsThisMachine(std::string_view(address).substr(open.size())));
    if (isSafe)
        setting = address.substr(0, address.find_last_not_of('/') + 1);
    else
        Platform::Log::Fatal("server ", address, ": needs https, since it is another machine");
    return isSafe;
}

bool GameConst::SetServerIP(const std::string& address, bool isOurOwn) {
    if (!Take(address, server)) return false;
    serverName = isOurOwn ? OWN_SERVER : server;
    return true;
}
bool GameConst::SetResourceServer(const std::string& address) {
    return Take(address, EngineCore::SysConf::GAME_RES_URL);
}

void CommonData::SetRecoveryPeriod(int64_t millis) {
    // A second more than the server's own period, so that its point is there when ours comes.
    MillisRecoverOneVit = std::max<int64_t>(millis / 1000 + 1, 1);
}

std::string CommonData::GetLitterHEAD(const std::string& bigHead) {
    for (auto& head : DEFAULT_PLAYER_IMAGE_LIST)
        if (bigHead == head.image) return head.LitterHEAD;
    return bigHead;
}

}  // namespace QuarinGame
