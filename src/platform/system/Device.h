#pragma once
#include <string>
#include <string_view>

namespace Platform {

namespace DeviceInfo {
std::string Id();  // the same at each start; it doesn't reveal the machine's own id
std::string OperatingSystem();
std::string Model();
std::string PlatformName();  // "Linux"
std::string ApplicationId();
std::string Language();                             // "English", "ChineseSimplified", ...
bool IsTranslationLanguage(std::string_view name);  // any that Language() can return, except "English"
}  // namespace DeviceInfo

// Opens an http or https address in the browser, never through a shell. Other addresses are ignored. If
// webAddressHandler is set, as in tests, it gets the address instead.
inline void (*webAddressHandler)(const std::string& address) = nullptr;
void OpenWebAddress(const std::string& address);
std::string StorePage();  // address of the game's page in the store
void OpenStorePage();

void WriteClipboard(const std::string& text);
std::string ReadClipboard();

}  // namespace Platform
