#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

#include "Database.h"

namespace Server {

class Player;

// The database with the accounts and progress of all players. Each request is one transaction: Begin(), then
// Commit() or Rollback(). Clients log in with an identity, the secret text of one account, and get an access
// token for the session, which ends when another client logs in to this account. Only hashes of both are
// stored.
class Players {
public:
    // Thrown if a newer version of the game has upgraded the file, possibly while this server was running.
    struct NewerVersion : std::runtime_error {
        using runtime_error::runtime_error;
    };
    // moment: the current time, in milliseconds since 1970. Can throw NewerVersion.
    Players(const std::string& path, int64_t moment);
    ~Players();
    static Players& Instance() { return *s_instance; }

    // During the request, Server::Now() in Player.h returns `moment`. accessToken: that of the client; empty
    // if it isn't logged in. Can throw NewerVersion.
    void Begin(int64_t moment, const std::string& accessToken = "");
    void Commit();
    void Rollback();
    void Checkpoint();  // Merges SQLite's write-ahead log, so that a copy of the main file is complete.

    // socialId: the id of the player's account in a social network; empty if there is none.
    std::string Register(std::string_view socialId = "");  // Creates an account. Returns its identity.
    // Replaces the account's socialId. Returns a new identity; the earlier ones stay valid.
    std::string NewIdentity(int64_t playerId, std::string_view socialId);
    int64_t FindByIdentity(std::string_view identity);  // player id, or 0
    int64_t FindBySocialId(std::string_view socialId);  // player id, or 0
    bool HasSocialId(int64_t playerId);
    std::string LogIn(int64_t playerId);  // Returns the access token of the new session.

    enum class SessionStatus { Unknown, ReplacedByLogin, Valid };
    // Also returns the player id; 0 if the session is unknown.
    std::pair<SessionStatus, int64_t> FindSession(std::string_view token);

    // The server simulates some players, who accept every friend request and return every gift.
    static bool IsBuiltIn(int64_t id) { return id <= lastBuiltIn; }

    // Receipts of purchases for real money, by order number. Each is only credited once.
    int64_t BuyerOf(std::string_view orderNumber);  // player id, or 0 for a new order
    void SaveReceipt(std::string_view orderNumber, int64_t playerId);

    void SaveFeedback(int64_t playerId, std::string_view text);

    Player* Find(int64_t id);  // Null if there is none. Valid until Commit(), which saves its changes.

private:
    static constexpr int64_t lastBuiltIn = 100003;  // the highest id of a built-in player
    void Initialize(int64_t moment);  // upgrades the file, and adds the built-in players to a new one
    void Upgrade();                   // creates or changes tables, up to the latest schema version
    int64_t Version();                // of the file's schema
    static inline Players* s_instance = nullptr;
    Database m_file;
    std::string m_accessToken;                            // of the current request
    std::map<int64_t, std::unique_ptr<Player>> m_loaded;  // during the current request, by id
};

}  // namespace Server
