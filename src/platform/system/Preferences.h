#pragma once
#include <cstdint>
#include <optional>
#include <string>

namespace Platform {

// Small values that are stored on this device. Set and Remove return true once the change is on the disk, or
// false if the old value stays. Several clients can use them at the same time.
namespace Preferences {
bool Has(const std::string& key);
std::optional<int32_t> Integer(const std::string& key);
std::optional<std::string> Text(const std::string& key);
bool Set(const std::string& key, int32_t value);
bool Set(const std::string& key, const std::string& value);
bool Remove(const std::string& key);
}  // namespace Preferences

// Identities and tokens. They are encrypted, in a separate file that only its owner can
// read, and never logged. If they can't be decrypted, storing new ones keeps a copy, which
// is used again once its key is back.
namespace Secrets {
std::optional<std::string> Get(const std::string& key);
bool Set(const std::string& key, const std::string& value);
// Stores the value if the current one is still `former`. Returns false if another client has changed it.
bool Replace(const std::string& key, const std::optional<std::string>& former, const std::string& value);
bool Remove(const std::string& key);
bool AreUnreadable();  // secrets were stored, but now their file or their key is missing or damaged
// Earlier versions stored them with the settings. Call at the start; it can be repeated if it fails.
void MoveFromSettings();
}  // namespace Secrets

}  // namespace Platform
