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

// The database of accounts and saved states. Each request is one transaction: Begin, then Commit or Rollback.
class Players {
public:
    // A newer version of the game has upgraded the file, possibly while this server was running.
    struct NewerVersion : std::runtime_error {
        using runtime_error::runtime_error;
    };
    // moment: the current time, in milliseconds since 1970. Can throw NewerVersion.
    Players(const std::string& path, int64_t moment);
    ~Players();
    static Players& Instance() { return *s_instance; }

    // Now() returns this moment during the request. Can throw NewerVersion.
    void Begin(int64_t moment);
    void Commit();
    void Rollback();
    void Checkpoint();  // Merges the write-ahead log, so that a copy of the main file is complete.

    // The identity is a client's login secret. Identities and access tokens are stored as hashes only.
    // socialId: the player's id in a social network; empty if there is none.
    std::string Register(std::string_view socialId = "");  // Returns the identity of the new account.
    std::string NewIdentity(int64_t player, std::string_view socialId);  // Invalidates the old one.
    int64_t FindByIdentity(std::string_view identity);                   // player id, or 0
    int64_t FindBySocialId(std::string_view socialId);                   // player id, or 0
    std::string LogIn(int64_t player);  // Returns a new access token and ends the earlier session.

    enum class Session { Unknown, ReplacedByLogin, Valid };
    std::pair<Session, int64_t> FindSession(std::string_view token);  // with the player id, or 0 if unknown

    // Built-in players accept every friend request and return every gift.
    static bool IsBuiltIn(int64_t id) { return id <= lastBuiltIn; }

    // Receipts of purchases for real money, by order number. Each is only credited once.
    int64_t BuyerOf(std::string_view orderNumber);  // player id, or 0 for a new order
    void SaveReceipt(std::string_view orderNumber, int64_t player);

    void SaveFeedback(int64_t player, std::string_view text);

    Player* Find(int64_t id);  // Null if there is none. Valid until the request ends.

private:
    static constexpr int64_t lastBuiltIn = 100003;  // the highest id of a built-in player
    int64_t Version();                              // of the database schema
    void Upgrade();
    void Initialize(int64_t moment);
    static inline Players* s_instance = nullptr;
    Database m_file;
    std::map<int64_t, std::unique_ptr<Player>> m_loaded;  // during the current request, by id
};

}  // namespace Server
