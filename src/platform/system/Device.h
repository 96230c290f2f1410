#pragma once
#include <string>
#include <string_view>

namespace Platform {

namespace DeviceInfo {
std::string Id();  // the same at every start, and says nothing of the machine
std::string OperatingSystem();
std::string Model();
std::string PlatformName();  // "Linux"
std::string ApplicationId();
std::string Language();                  // "English", "ChineseSimplified", ...
bool IsLanguage(std::string_view name);  // of a device, and one that can be shown
}  // namespace DeviceInfo

// http and https only; an empty or other address does nothing. Never through a shell. Tests put their own in
// place.
inline void (*openWebAddress)(const std::string& address) = nullptr;
void OpenWebAddress(const std::string& address);
std::string StorePage();  // where the game and a newer client can be had
void OpenStorePage();

void WriteClipboard(const std::string& text);
std::string ReadClipboard();

}  // namespace Platform
