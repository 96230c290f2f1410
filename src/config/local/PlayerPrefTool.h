#pragma once
#include <cstdint>
#include <optional>
#include <string>

namespace QuarinGame {

// Badges of this device, stored under their own names.
enum class ENUM_PREF_KEY {
    E_NEW_FRIEND,
    E_NEW_APPLY,
    E_NEW_GIFT,
    E_NEW_EMAIL,
    E_NEW_ACTIVITY,
    E_NEW_ACHIEVEMENT,
    E_NEW_NOTICE,
    E_NEW_POLICE
};
enum class ENUM_LOGIN_TYPE { E_GUEST, E_THIRD };

// What this device remembers between runs. Every write is on the disk when the call returns.
namespace PlayerPrefTool {

// Who holds one of these holds the account: they are kept encrypted, never among the preferences, and each
// for the present server alone.
std::optional<std::string> GetUsername(ENUM_LOGIN_TYPE type);
// An empty one forgets it. False when it isn't on the disk.
bool SetUsername(const std::string& identity, ENUM_LOGIN_TYPE type);
// False also when another window has stored somebody else meanwhile.
bool ReplaceGuest(const std::optional<std::string>& former, const std::string& identity);
std::optional<std::string> GetToken();
void SetToken(const std::string& token);

// One that nobody has touched yet is stored when it is on.
bool GetBool(const std::string& key, bool otherwise);
void SetBool(const std::string& key, bool on);

// Whether others may ask to become friends.
bool GetFriendApplication();
void SetFriendApplication(bool on);

// The name of a mark that is stored for this player alone.
std::string OfThisPlayer(const std::string& name);

// Badges: something new waits there.
bool GetIsThereNew(ENUM_PREF_KEY badge);
void SetIsThereNew(ENUM_PREF_KEY badge, bool isNew);
void ForgetNews();  // with the player whom they called

// Whether it is time to remind of friends' applications; at most once in 25 hours.
bool RefreshApplicationNoticeTime();
// Whether this player was told before that the building can be unlocked. From now on, yes.
bool GetBuildLockCache(int64_t buildingId);

}  // namespace PlayerPrefTool
}  // namespace QuarinGame
