#include "Players.h"

#include <ctime>

#include "Achievements.h"
#include "Player.h"
#include "Titles.h"
#include "platform/system/Digest.h"

namespace Server {

namespace {

constexpr int64_t latestVersion = 1;  // of the database schema
constexpr int secretBytes = 32;       // of identities (login secrets of clients) and access tokens
constexpr int64_t firstPlayerId = 100001;
// Players that the server simulates. They accept every friend request and return every gift.
constexpr struct {
    const char *name, *icon;
    int32_t level;
    int64_t title;
} builtInPlayers[] = {{"Marlowe", "image_player_size2_marlowe.png", 12, 3},
                      {"Ivy Quill", "image_player_size2_ivy.png", 7, 2},
                      {"Old Brandt", "image_player_size2_brandt.png", 27, 4}};

// Earlier identities of each player, which stay valid. The table is created on demand, because a backup that
// the player restores while the server is running can lack it. Older servers ignore it.
constexpr const char* createEarlierIdentities =
    "CREATE TABLE IF NOT EXISTS earlierIdentity (identity BLOB PRIMARY KEY, player INTEGER)";

int64_t now = 0;  // time of the current request, in milliseconds since 1970

std::string Hash(std::string_view secret) { return Platform::KeyedHash("players", secret); }

}  // namespace

int64_t Now() { return now; }

int64_t Today() {
    std::time_t seconds = now / 1000;
    std::tm local{};
    localtime_r(&seconds, &local);
    // timegm takes the local time for UTC, so that days begin at local midnight.
    return timegm(&local) * 1000 / dayMillis;
}

// `day` is when daily limits were last reset. The server runs on the player's computer: if the player has set
// its clock back since then, `day` can be tomorrow. That must not reset the limits again.
bool IsNewDaySince(int64_t day) { return day != Today() && day != Today() + 1; }

Players::Players(const std::string& path, int64_t moment) : m_file(path) {
    s_instance = this;
    Initialize(moment);
}

int64_t Players::Version() {
    Database::Query row(m_file, "PRAGMA user_version");
    return row.Next() ? row.Number(0) : 0;
}

// Runs one step for each schema version that the file is behind.
void Players::Upgrade() {
    if (Version() < 1) {
        // The first release created these tables, but set no version.
        m_file.Run(
            "CREATE TABLE IF NOT EXISTS player (id INTEGER PRIMARY KEY, identity BLOB UNIQUE, social BLOB, "
            "state BLOB)");
        m_file.Run("CREATE INDEX IF NOT EXISTS bySocial ON player (social)");
        m_file.Run(
            "CREATE TABLE IF NOT EXISTS session (token BLOB PRIMARY KEY, player INTEGER, ended INTEGER)");
        m_file.Run("CREATE TABLE IF NOT EXISTS feedback (player INTEGER, time INTEGER, text BLOB)");
        m_file.Run("CREATE TABLE IF NOT EXISTS receipt (number BLOB PRIMARY KEY, player INTEGER)");
        m_file.Run("PRAGMA user_version = 1");
    }
}

void Players::Initialize(int64_t moment) {
    Begin(moment);
    Upgrade();
    if (!Find(firstPlayerId))
        for (auto& [name, icon, level, title] : builtInPlayers) {
            Register();
            auto& player = *m_loaded.rbegin()->second;  // the new one, as it has the highest id
            player.state.set_name(name);
            player.state.set_icon(icon);
            player.state.set_level(level);
            GiveTitle(player, title);
            player.state.mutable_titles()->rbegin()->set_active(true);  // They wear the title.
            // Some progress for their profiles.
            for (auto goal :
                 {AchievementGoal::SearchWon, AchievementGoal::JigsawWon, AchievementGoal::FriendMade})
                AddProgress(player, goal, 4 * level);
            // Mark finished stages as rewarded: bit N is for stage N. finishtime belongs to stage 3.
            for (auto& achievement : *player.state.mutable_achievements())
                achievement.set_submitstatus((achievement.finishtime1() ? 1 << 1 : 0) |
                                             (achievement.finishtime2() ? 1 << 2 : 0) |
                                             (achievement.finishtime() ? 1 << 3 : 0));
        }
    Commit();
}

Players::~Players() { s_instance = nullptr; }

void Players::Begin(int64_t moment, const std::string& accessToken) {
    now = moment;
    m_accessToken = accessToken;
    m_file.Run("BEGIN IMMEDIATE");
    if (Version() > latestVersion)
        throw NewerVersion("a newer version of the game has upgraded the player database");
}

void Players::Commit() {
    for (auto& [id, player] : m_loaded)
        if (auto state = player->StateIfChanged())
            m_file.Run("UPDATE player SET state = ? WHERE id = ?", *state, id);
    m_loaded.clear();
    m_file.Run("COMMIT");
}

void Players::Rollback() {
    m_loaded.clear();
    if (m_file.IsInTransaction()) m_file.Run("ROLLBACK");  // SQLite itself rolls back if the disk is full.
}

void Players::Checkpoint() {
    try {
        m_file.Run("PRAGMA wal_checkpoint(TRUNCATE)");
    } catch (const Database::Failure&) {
        // For example, the disk is full. The log remains valid.
    }
}

std::string Players::Register(std::string_view socialId) {
    int64_t id = firstPlayerId;
    if (Database::Query last(m_file, "SELECT max(id) FROM player"); last.Next() && last.Number(0))
        id = last.Number(0) + 1;
    m_file.Run("INSERT INTO player (id, state) VALUES (?, ?)", id, std::string_view());
    Find(id)->InitializeNewPlayer();  // Commit saves the state.
    return NewIdentity(id, socialId);
}

// Also replaces the social id: that of the player's account in a social network.
std::string Players::NewIdentity(int64_t playerId, std::string_view socialId) {
    // The player's other devices still log in with the earlier identity.
    m_file.Run(createEarlierIdentities);
    m_file.Run(
        "INSERT INTO earlierIdentity SELECT identity, id FROM player WHERE id = ? AND identity NOT NULL",
        playerId);
    auto identity = Platform::RandomToken(secretBytes);  // The database contains only its hash.
    m_file.Run("UPDATE player SET identity = ?, social = ? WHERE id = ?", Hash(identity), socialId, playerId);
    return identity;
}

int64_t Players::FindByIdentity(std::string_view identity) {
    m_file.Run(createEarlierIdentities);
    Database::Query row(m_file,
                        "SELECT id FROM player WHERE identity = ?1 "
                        "UNION ALL SELECT player FROM earlierIdentity WHERE identity = ?1",
                        Hash(identity));
    return row.Next() ? row.Number(0) : 0;
}

int64_t Players::FindBySocialId(std::string_view socialId) {
    Database::Query row(m_file, "SELECT id FROM player WHERE social = ?", socialId);
    return !socialId.empty() && row.Next() ? row.Number(0) : 0;
}

bool Players::HasSocialId(int64_t playerId) {
    Database::Query row(m_file, "SELECT 1 FROM player WHERE id = ? AND length(social) > 0", playerId);
    return row.Next();
}

std::string Players::LogIn(int64_t playerId) {
    auto token = Platform::RandomToken(secretBytes);
    // Keep ended sessions, so that their clients can be told why: a suspended computer only asks when it
    // wakes up. Delete all but the latest 20.
    m_file.Run(
        "DELETE FROM session WHERE player = ?1 AND rowid NOT IN "
        "(SELECT rowid FROM session WHERE player = ?1 ORDER BY rowid DESC LIMIT 20)",
        playerId);
    // A client that links its guest to a social account logs in again during the game, and uses its earlier
    // token until the reply arrives. So it keeps its session.
    if (FindSession(m_accessToken) != std::pair(SessionStatus::Valid, playerId))
        m_file.Run("UPDATE session SET ended = 1 WHERE player = ?", playerId);
    m_file.Run("INSERT INTO session (token, player, ended) VALUES (?, ?, 0)", Hash(token), playerId);
    return token;
}

std::pair<Players::SessionStatus, int64_t> Players::FindSession(std::string_view token) {
    Database::Query row(m_file, "SELECT player, ended FROM session WHERE token = ?", Hash(token));
    if (!row.Next()) return {SessionStatus::Unknown, 0};
    return {row.Number(1) ? SessionStatus::ReplacedByLogin : SessionStatus::Valid, row.Number(0)};
}

int64_t Players::BuyerOf(std::string_view orderNumber) {
    Database::Query row(m_file, "SELECT player FROM receipt WHERE number = ?", orderNumber);
    return row.Next() ? row.Number(0) : 0;
}
void Players::SaveReceipt(std::string_view orderNumber, int64_t playerId) {
    m_file.Run("INSERT INTO receipt (number, player) VALUES (?, ?)", orderNumber, playerId);
}

void Players::SaveFeedback(int64_t playerId, std::string_view text) {
    m_file.Run("INSERT INTO feedback (player, time, text) VALUES (?, ?, ?)", playerId, Now(), text);
}

Player* Players::Find(int64_t id) {
    auto& player = m_loaded[id];
    if (!player) {
        Database::Query row(m_file, "SELECT state FROM player WHERE id = ?", id);
        if (!row.Next()) {
            m_loaded.erase(id);
            return nullptr;
        }
        player = std::make_unique<Player>(id, row.Bytes(0));
    }
    return player.get();
}

}  // namespace Server
