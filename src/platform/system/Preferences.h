#pragma once
#include <cstdint>
#include <optional>
#include <string>

namespace Platform {

// Small values of this device. Every write is on the disk when the call returns, or leaves the old value and
// gives false. Several windows of the game may write side by side.
namespace Preferences {
bool Has(const std::string& key);
std::optional<int32_t> Integer(const std::string& key);
std::optional<std::string> Text(const std::string& key);
bool Set(const std::string& key, int32_t value);
bool Set(const std::string& key, const std::string& value);
bool Remove(const std::string& key);
}  // namespace Preferences

// Identities and tokens. Encrypted, in a file of their own that only its owner may read; never logged. What
// can't be read is put aside when new ones are stored, and is back as soon as its key is.
namespace Secrets {
std::optional<std::string> Get(const std::string& key);
bool Set(const std::string& key, const std::string& value);
// False also when another window has stored something else there meanwhile: that stays.
bool Replace(const std::string& key, const std::optional<std::string>& former, const std::string& value);
bool Remove(const std::string& key);
bool AreUnreadable();  // there are some, but their key is gone or their file damaged
// Earlier versions stored them with the settings. Call at the start; it can be repeated if it fails.
void MoveFromSettings();
}  // namespace Secrets

}  // namespace Platform
