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

// Everybody's accounts and states, on the disk. What one request reads and changes is one transaction: all of
// it is kept, or nothing.
class Players {
public:
    // A later version of the game has written the file, maybe while this one ran: it isn't ours any more.
    struct Newer : std::runtime_error {
        using runtime_error::runtime_error;
    };
    Players(const std::string& path, int64_t moment);
    ~Players();
    static Players& All() { return *s_all; }

    void Begin(int64_t moment);  // milliseconds since 1970: what Now() says until the end
    void Keep();
    void Forget();
    void GatherInOneFile();  // whoever copies that alone, or throws the others away, keeps the players

    // Secrets are stored as hashes only.
    std::string Register(std::string_view socialId = "");                // gives the new account's identity
    std::string NewIdentity(int64_t player, std::string_view socialId);  // the old one is void
    int64_t WithIdentity(std::string_view identity);                     // 0: nobody
    int64_t WithSocialId(std::string_view socialId);
    std::string LogIn(int64_t player);  // gives the new access token and ends the earlier one

    enum class Session { Unknown, EndedElsewhere, Valid };
    std::pair<Session, int64_t> WithToken(std::string_view token);

    // Detectives who live on the server: they take every friend, and return every gift.
    static bool IsOfTheHouse(int64_t id) { return id <= lastOfTheHouse; }

    // Of purchases, by the numbers of their orders.
    int64_t BuyerOf(std::string_view order);  // 0: nobody
    void KeepReceipt(std::string_view order, int64_t player);

    void KeepFeedback(int64_t player, std::string_view text);

    Player* Find(int64_t id);  // until the request ends; none for a stranger

private:
    static constexpr int64_t lastOfTheHouse = 100003;
    int64_t Version();
    void Upgrade();
    void Settle(int64_t moment);
    static inline Players* s_all = nullptr;
    Database m_file;
    std::map<int64_t, std::unique_ptr<Player>> m_present;
};

}  // namespace Server
