#include "config/local/GameConst.h"

#include <algorithm>
#include <cctype>
#include <string_view>

#include "engine/kernel/SysConf.h"
#include "platform/Log.h"

namespace QuarinGame {

static std::string serverUrl = "http://127.0.0.1:18410/api-web";  // a test server on this machine
static std::string serverStorageId = serverUrl;  // tells servers apart in the keys of stored values

// Takes a URL without its scheme ("http://").
static bool IsThisComputer(std::string_view hostAndPath) {
    auto host = hostAndPath.substr(0, hostAndPath.find_first_of("/?#"));
    if (host.find('@') != host.npos) return false;  // the part before "@" isn't the host
    // The host ends at the first colon, except for colons within brackets, as in "[::1]:80".
    host = host.substr(0, host.find(':', host.starts_with('[') ? host.find(']') : 0));
    return host == "127.0.0.1" || host == "localhost" || host == "[::1]";
}

static std::string ToLower(std::string text) {
    for (auto& c : text) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
    return text;
}

// Returns the reason why a URL can't be used, or an empty text.
static std::string UrlError(const std::string& url) {
    bool isSecure = url.starts_with("https://");
    if (!isSecure && !url.starts_with("http://")) return "must begin with https:// or http://";
    auto hostAndPath = std::string_view(url).substr(url.find("//") + 2);
    if (hostAndPath.find_first_not_of("/?#:") != 0) return "has no host name";
    return isSecure || IsThisComputer(hostAndPath) ? "" : "must use https, as it is on another computer";
}

const std::string& GameConst::ServerIP() { return serverUrl; }
const std::string& GameConst::ServerStorageId() { return serverStorageId; }

// Stores a URL without "/" at the end. Logs an error and returns false if it is invalid.
static bool SetUrl(const std::string& url, std::string& setting) {
    auto error = UrlError(ToLower(url));
    if (!error.empty()) {
        Platform::Log::Critical("server ", url, ": ", error);  // only writes to the log
        return false;
    }
    setting = url.substr(0, url.find_last_not_of('/') + 1);
    return true;
}

bool GameConst::SetServerIP(const std::string& url, bool isStartedByClient) {
    if (!SetUrl(url, serverUrl)) return false;
    bool hasPath = serverUrl.find('/', serverUrl.find("//") + 2) != serverUrl.npos;
    if (!hasPath) serverUrl += "/api-web";  // the path on every game server
    // A server that the client starts gets any free port, so its URL differs each time.
    serverStorageId = isStartedByClient ? OWN_SERVER : ToLower(serverUrl);
    return true;
}
bool GameConst::SetResourceServer(const std::string& url) {
    return SetUrl(url, EngineCore::SysConf::GAME_RES_URL);
}

void CommonData::SetEnergyRecoveryPeriod(int64_t periodMillis) {
    // The client waits one second longer than the server. So when its countdown ends, the server has already
    // added the point of energy.
    int64_t seconds = periodMillis / 1000 + 1;
    MillisRecoverOneVit = std::max<int64_t>(seconds, 1);  // in seconds, despite its name
}

// Returns the small version ("litter" means little) of a portrait that players can choose.
std::string CommonData::GetLitterHEAD(const std::string& portrait) {
    for (auto& choice : DEFAULT_PLAYER_IMAGE_LIST)
        if (portrait == choice.image) return choice.LitterHEAD;
    return portrait;
}

}  // namespace QuarinGame
