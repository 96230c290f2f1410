#include "config/local/PlayerPrefTool.h"

#include "config/local/CurrentPlayer.h"
#include "config/local/GameConst.h"
#include "platform/Clock.h"
#include "platform/Log.h"
#include "platform/system/Format.h"
#include "platform/system/Preferences.h"

using namespace Platform;

namespace QuarinGame {

// Returns the name under which a badge is stored. Badges are red dots that mark something new, such as a
// friend request (APPLY), or an officer whom the player can employ or promote (POLICE).
static std::string NameOf(ENUM_PREF_KEY badge) {
    switch (badge) {
#define NAME(badge)            \
    case ENUM_PREF_KEY::badge: \
        return #badge
        NAME(E_NEW_FRIEND);
        NAME(E_NEW_APPLY);
        NAME(E_NEW_GIFT);
        NAME(E_NEW_EMAIL);
        NAME(E_NEW_ACTIVITY);
        NAME(E_NEW_ACHIEVEMENT);
        NAME(E_NEW_NOTICE);
        NAME(E_NEW_POLICE);
#undef NAME
    }
    return "";
}

// An identity is the secret that the client logs in with. Some names call it "username".
static std::string IdentityKey(ENUM_LOGIN_TYPE type) {
    return type == ENUM_LOGIN_TYPE::E_GUEST ? "E_GUEST_USERNAME" : "E_THIRD_USERNAME";
}

// The keys of values that differ by server end with its id. Older versions stored these values without an id:
// they belong to the client's own server, which it starts itself.
static bool IsOwnServer() { return GameConst::ServerStorageId() == GameConst::OWN_SERVER; }

// "https://host/path" and "https://host:443/path" are the same server. Returns the other one of these two.
static std::string AddOrRemoveDefaultPort(std::string url) {
    std::string port = url.starts_with("https:") ? ":443" : ":80";
    size_t hostEnd = url.find('/', url.find("//") + 2);
    bool hasPort = std::string_view(url).substr(0, hostEnd).ends_with(port);
    return hasPort ? url.erase(hostEnd - port.size(), port.size()) : url.insert(hostEnd, port);
}
static bool HasIdentity(const std::string& serverId) {
    using enum ENUM_LOGIN_TYPE;
    return Secrets::Get(IdentityKey(E_GUEST) + ":" + serverId) ||
           Secrets::Get(IdentityKey(E_THIRD) + ":" + serverId);
}
// Returns which of these two spellings the player's account is stored for. Older versions could create an
// account for each: then each spelling keeps its own.
static std::string ServerId() {
    auto& id = GameConst::ServerStorageId();
    if (IsOwnServer()) return id;
    // Remembered once the account is found: if the player deletes it, the next one must not replace the
    // account of the other spelling.
    static std::string knownId, idOfAccount;
    if (knownId == id) return idOfAccount;
    for (auto& candidate : {id, AddOrRemoveDefaultPort(id)})
        if (HasIdentity(candidate)) {
            knownId = id;
            return idOfAccount = candidate;
        }
    return id;
}
static std::string WithServerId(const std::string& key) { return key + ":" + ServerId(); }
// Badges and players' values still have their old keys on the client's own server.
static std::string WithServerIdUnlessOwn(const std::string& key) {
    return IsOwnServer() ? key : WithServerId(key);
}
// The player's id isn't enough, since two servers can give the same id to different players.
std::string PlayerPrefTool::PlayerKey(const std::string& name) {
    return WithServerIdUnlessOwn(Join(CurrentPlayer::PlayerId(), name));
}

// Gives an identity from an older version its new key.
static void MigrateOldIdentity(ENUM_LOGIN_TYPE type) {
    if (!IsOwnServer()) return;
    auto oldKey = IdentityKey(type), newKey = WithServerId(oldKey);
    auto identity = Secrets::Get(oldKey);
    // Only remove the old entry once the new one exists.
    if (identity && (Secrets::Get(newKey) || Secrets::Set(newKey, *identity))) Secrets::Remove(oldKey);
}

std::optional<std::string> PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE type) {
    MigrateOldIdentity(type);
    return Secrets::Get(WithServerId(IdentityKey(type)));
}
bool PlayerPrefTool::SetUsername(const std::string& identity, ENUM_LOGIN_TYPE type) {
    MigrateOldIdentity(type);
    std::string key = WithServerId(IdentityKey(type));
    return identity.empty() ? Secrets::Remove(key) : Secrets::Set(key, identity);
}
bool PlayerPrefTool::ReplaceGuest(const std::optional<std::string>& expected, const std::string& identity) {
    return Secrets::Replace(WithServerId(IdentityKey(ENUM_LOGIN_TYPE::E_GUEST)), expected, identity);
}
// The access token of the last login. Nothing reads it at present, since each login requests a new one.
std::optional<std::string> PlayerPrefTool::GetToken() { return Secrets::Get(WithServerId("E_TOKEN")); }
void PlayerPrefTool::SetToken(const std::string& token) { Secrets::Set(WithServerId("E_TOKEN"), token); }

bool PlayerPrefTool::GetBool(const std::string& key, bool defaultValue) {
    if (Preferences::Has(key)) return Preferences::Integer(key) == 1;
    if (defaultValue) SetBool(key, true);
    return defaultValue;
}
void PlayerPrefTool::SetBool(const std::string& key, bool on) { Preferences::Set(key, on ? 1 : 0); }

// Whether other players can send friend requests ("applications"). Nothing depends on this setting.
constexpr const char* allowsFriendRequests = "E_FRIEND_UI_APPLICATION_TOGGLE";
bool PlayerPrefTool::GetFriendApplication() { return GetBool(allowsFriendRequests, true); }
void PlayerPrefTool::SetFriendApplication(bool on) { SetBool(allowsFriendRequests, on); }

bool PlayerPrefTool::GetIsThereNew(ENUM_PREF_KEY badge) {
    return ParseIntegerOrZero(Preferences::Text(WithServerIdUnlessOwn(NameOf(badge))).value_or("")) == 1;
}
void PlayerPrefTool::SetIsThereNew(ENUM_PREF_KEY badge, bool isNew) {
    Preferences::Set(WithServerIdUnlessOwn(NameOf(badge)), std::string(isNew ? "1" : "0"));
}

void PlayerPrefTool::ClearBadges() {
    using enum ENUM_PREF_KEY;
    for (auto badge : {E_NEW_FRIEND, E_NEW_APPLY, E_NEW_GIFT, E_NEW_EMAIL, E_NEW_ACTIVITY, E_NEW_ACHIEVEMENT,
                       E_NEW_NOTICE, E_NEW_POLICE})
        if (GetIsThereNew(badge)) SetIsThereNew(badge, false);
}

// Returns whether to remind the player now that friend requests expire. If so, stores the current time.
bool PlayerPrefTool::RefreshApplicationNoticeTime() {
    constexpr const char* key = "E_FRIEND_APPLICATION_TIME";
    constexpr int64_t intervalMillis = 25 * 3600 * 1000;  // a little more than a day
    int64_t now = Clock::UniversalMillis(), last = ParseIntegerOrZero(Preferences::Text(key).value_or(""));
    // If the stored time is in the future, the clock has been set back since then.
    if (last <= now && now - last < intervalMillis) return false;
    Preferences::Set(key, Join(now));
    return true;
}

constexpr const char* BuildKeyLock = "BuildKeyLock_";
// Returns whether the client has already reported that the player can unlock this building. If not, stores
// that it has, so the caller must report it now.
bool PlayerPrefTool::GetBuildLockCache(int64_t buildingId) {
    std::string key = PlayerKey(Join(BuildKeyLock, buildingId));
    if (Preferences::Has(key)) return true;
    Preferences::Set(key, static_cast<int32_t>(buildingId));  // Only the key matters.
    return false;
}

}  // namespace QuarinGame
