#pragma once
#include <cstdint>
#include <optional>
#include <string>

namespace QuarinGame {

// Badges: red dots at buttons that lead to something new. This device stores under these names which badges
// are shown.
enum class ENUM_PREF_KEY {
    E_NEW_FRIEND,  // another player has accepted a friend request
    E_NEW_APPLY,   // another player has sent a friend request
    E_NEW_GIFT,    // from a friend
    E_NEW_EMAIL,
    E_NEW_ACTIVITY,  // an event for a limited time
    E_NEW_ACHIEVEMENT,
    E_NEW_NOTICE,  // not used: LocalDataManager stores which notices are new
    E_NEW_POLICE   // the player can employ or promote an officer
};
enum class ENUM_LOGIN_TYPE { E_GUEST, E_THIRD };  // E_THIRD: with a social account

// Values that are stored on this device. All changes are on the disk when the function returns.
namespace PlayerPrefTool {

// Identities and tokens give full access to an account. So they are stored encrypted, not as preferences,
// and separately for each server. The "username" is the identity that the client logs in with, not the name
// of the player.
std::optional<std::string> GetUsername(ENUM_LOGIN_TYPE type);
// An empty identity deletes the stored one. Returns false if the change can't be stored.
bool SetUsername(const std::string& identity, ENUM_LOGIN_TYPE type);
// Replaces the guest's identity if it is still `expected`. Returns false if another running client has
// changed it, or if the change can't be stored.
bool ReplaceGuest(const std::optional<std::string>& expected, const std::string& identity);
// The access token of the last login. Not used at present, since each login requests a new one.
std::optional<std::string> GetToken();
void SetToken(const std::string& token);

// A setting of this device. GetBool() returns defaultValue if the setting has never been stored.
bool GetBool(const std::string& key, bool defaultValue);
void SetBool(const std::string& key, bool on);

// Whether other players can send friend requests. Nothing depends on this setting.
bool GetFriendApplication();
void SetFriendApplication(bool on);

// Extends a name by the ids of the player and the server, for values that are stored for each player.
std::string PlayerKey(const std::string& name);

// True if the badge is shown, because there is something new.
bool GetIsThereNew(ENUM_PREF_KEY badge);
void SetIsThereNew(ENUM_PREF_KEY badge, bool isNew);
void ClearBadges();  // Call this when the player changes: the badges announce news to the previous one.

// Returns true about once a day: the player should then be reminded that friend requests expire.
bool RefreshApplicationNoticeTime();
// Returns false at the first call for each player and building, then true. So the client reports only once
// that a building can be unlocked.
bool GetBuildLockCache(int64_t buildingId);

}  // namespace PlayerPrefTool
}  // namespace QuarinGame
