#include "platform/system/Device.h"

#include <SDL2/SDL.h>
#include <sys/utsname.h>

#include <fstream>

#include "platform/Log.h"
#include "platform/system/Digest.h"

namespace Platform {

// Empty if the file can't be read.
static std::string FirstLine(const char* path) {
    std::ifstream file(path);
    std::string line;
    std::getline(file, line);
    return line;
}

namespace DeviceInfo {

std::string ApplicationId() { return "game.quarin.client"; }
std::string PlatformName() { return "Linux"; }

std::string Id() {
    auto machine = FirstLine("/etc/machine-id");
    if (machine.empty()) machine = FirstLine("/var/lib/dbus/machine-id");
    if (machine.empty()) {
        utsname name{};
        uname(&name);
        machine = name.nodename;  // the host name
    }
    // The machine's id is confidential: only a hash of it may be sent to servers.
    return KeyedHash(machine, ApplicationId()).substr(0, 32);
}

std::string OperatingSystem() {
    std::ifstream release("/etc/os-release");
    constexpr std::string_view start = "PRETTY_NAME=\"";  // as in PRETTY_NAME="Debian 12"
    for (std::string line; std::getline(release, line);)
        if (line.starts_with(start) && line.size() > start.size() + 1)
            return line.substr(start.size(), line.size() - start.size() - 1);  // without the closing quote
    return "Linux";
}

std::string Model() {
    auto model = FirstLine("/sys/class/dmi/id/product_name");
    return model.empty() ? "PC" : model;
}

}  // namespace DeviceInfo

// Tests set webAddressHandler to receive the links instead.
static void OpenLink(const std::string& link) {
    if (webAddressHandler) return webAddressHandler(link);
    if (SDL_OpenURL(link.c_str()) != 0) DebugUtil::LogWarning("can't open the link: ", SDL_GetError());
}
void OpenWebAddress(const std::string& address) {
    if (address.starts_with("http://") || address.starts_with("https://")) OpenLink(address);
}
// The desktop opens "market:" links in an app store program, if one is installed, and not in the browser.
std::string StorePage() { return "market://details?id=" + DeviceInfo::ApplicationId(); }
void OpenStorePage() { OpenLink(StorePage()); }

// The text that the game copied last. ReadClipboard() returns it if the desktop's clipboard has no text, or
// if SDL can't access that clipboard because its video system is off.
static std::string fallbackClipboard;

void WriteClipboard(const std::string& text) {
    fallbackClipboard = text;
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_SetClipboardText(text.c_str());
}

std::string ReadClipboard() {
    if (!SDL_WasInit(SDL_INIT_VIDEO) || !SDL_HasClipboardText()) return fallbackClipboard;
    char* text = SDL_GetClipboardText();
    std::string copy = text ? text : "";
    SDL_free(text);
    return copy;
}

}  // namespace Platform
