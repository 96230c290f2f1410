#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>

#include "config/local/CurrentPlayer.h"
#include "config/local/GameConst.h"
#include "config/local/LocalDataManager.h"
#include "config/local/PlayerPrefTool.h"
#include "engine/kernel/SysConf.h"
#include "platform/Clock.h"
#include "platform/system/Files.h"
#include "platform/system/Preferences.h"
#include "support/ErrorLines.h"

using namespace Platform;
using namespace QuarinGame;
using enum ENUM_PREF_KEY;
using enum ENUM_LOGIN_TYPE;

namespace {

// The values that the client stores on this device. Most belong to a server, and some also to a player.
struct StoredValues : testing::Test, Object {
    std::filesystem::path root =
        std::filesystem::path(testing::TempDir()) / ("local-" + std::to_string(getpid()));
    int64_t player = 7;  // id; 0 if no player is logged in
    int32_t level = 1;

    StoredValues() {
        Folders::Set(root / "packaged", root / "work", root / "settings", root / "data");
        CurrentPlayer::PlayerId = Bind(this, [this] { return player; });
        CurrentPlayer::PlayerLevel = Bind(this, [this] { return level; });
        GameConst::SetServerIP("https://one");
    }
    ~StoredValues() override { std::filesystem::remove_all(root); }
    // The client can start a server of its own, which gets another port each time.
    static void UseOwnServer(int port) {
        GameConst::SetServerIP("http://127.0.0.1:" + std::to_string(port), /*isStartedByClient=*/true);
    }
};

TEST_F(StoredValues, DefaultIsStoredAtTheFirstReadIfItIsTrue) {
    EXPECT_TRUE(PlayerPrefTool::GetBool("E_ENABLE_MUSIC", true));
    EXPECT_EQ(Preferences::Integer("E_ENABLE_MUSIC"), 1);
    EXPECT_FALSE(PlayerPrefTool::GetBool("E_ENABLE_PURCHASE", false));
    EXPECT_FALSE(Preferences::Has("E_ENABLE_PURCHASE"));
    PlayerPrefTool::SetBool("E_ENABLE_MUSIC", false);
    EXPECT_FALSE(PlayerPrefTool::GetBool("E_ENABLE_MUSIC", true));
}

// The "username" is the identity that the client logs in with.
TEST_F(StoredValues, IdentitiesAndTokensAreEncryptedAndSeparateForEachServer) {
    EXPECT_FALSE(PlayerPrefTool::GetUsername(E_GUEST));
    PlayerPrefTool::SetUsername("guest-4711", E_GUEST);
    PlayerPrefTool::SetToken("token-4711");
    GameConst::SetServerIP("https://two");
    EXPECT_FALSE(PlayerPrefTool::GetToken());
    EXPECT_FALSE(PlayerPrefTool::GetUsername(E_GUEST));
    GameConst::SetServerIP("https://one");
    EXPECT_EQ(PlayerPrefTool::GetToken(), "token-4711");
    EXPECT_FALSE(PlayerPrefTool::GetUsername(E_THIRD));
    ASSERT_FALSE(Folders::Data().Files().empty());
    for (auto& file : Folders::Data().Files())
        EXPECT_EQ(Folders::Data().Read(file)->find("4711"), std::string::npos) << file;
    PlayerPrefTool::SetUsername("", E_GUEST);
    EXPECT_FALSE(PlayerPrefTool::GetUsername(E_GUEST));
}

// Older versions stored identities without the id of their server.
TEST_F(StoredValues, IdentitiesWithoutServerBelongToTheClientsOwnServer) {
    Secrets::Set("E_GUEST_USERNAME", "guest");
    Secrets::Set("E_THIRD_USERNAME", "third");
    EXPECT_FALSE(PlayerPrefTool::GetUsername(E_GUEST));
    UseOwnServer(1000);
    EXPECT_EQ(PlayerPrefTool::GetUsername(E_GUEST), "guest");
    PlayerPrefTool::SetUsername("", E_THIRD);
    UseOwnServer(2000);
    EXPECT_EQ(PlayerPrefTool::GetUsername(E_GUEST), "guest");
    EXPECT_FALSE(PlayerPrefTool::GetUsername(E_THIRD)) << "the deleted identity must not come back";
}

TEST_F(StoredValues, DefaultPortDoesNotChangeTheAccount) {
    for (auto& [first, second] : {std::pair{"https://a", "https://a:443"},
                                  {"https://b:443", "https://b"},
                                  {"http://127.0.0.1:80", "http://127.0.0.1"}}) {
        GameConst::SetServerIP(first);
        PlayerPrefTool::SetUsername("guest", E_GUEST);
        GameConst::SetServerIP(second);
        EXPECT_EQ(PlayerPrefTool::GetUsername(E_GUEST), "guest") << second;
        // The player changes to a social account.
        PlayerPrefTool::SetUsername("third", E_THIRD);
        PlayerPrefTool::SetUsername("", E_GUEST);
        GameConst::SetServerIP(first);
        EXPECT_EQ(PlayerPrefTool::GetUsername(E_THIRD), "third") << first;
        EXPECT_FALSE(PlayerPrefTool::GetUsername(E_GUEST)) << first;
    }
    GameConst::SetServerIP("https://a:80");
    EXPECT_FALSE(PlayerPrefTool::GetUsername(E_THIRD)) << "a different port belongs to another server";

    // Older versions created two accounts. The player must still find both.
    Secrets::Set("E_GUEST_USERNAME:https://c/api-web", "without port");
    Secrets::Set("E_GUEST_USERNAME:https://c:443/api-web", "with port");
    GameConst::SetServerIP("https://c");
    EXPECT_EQ(PlayerPrefTool::GetUsername(E_GUEST), "without port");
    GameConst::SetServerIP("https://c:443");
    EXPECT_EQ(PlayerPrefTool::GetUsername(E_GUEST), "with port");
    // The player deletes one of them and creates a new one. That must not replace the other one.
    PlayerPrefTool::SetUsername("", E_GUEST);
    PlayerPrefTool::SetUsername("new", E_GUEST);
    GameConst::SetServerIP("https://c");
    EXPECT_EQ(PlayerPrefTool::GetUsername(E_GUEST), "without port");
}

// GetBuildLockCache() returns false once, when the client must report that a building can be unlocked.
TEST_F(StoredValues, UnlockableBuildingsAreReportedOnceForEachPlayerAndServer) {
    EXPECT_FALSE(PlayerPrefTool::GetBuildLockCache(3));
    EXPECT_TRUE(PlayerPrefTool::GetBuildLockCache(3));
    player = 8;
    EXPECT_FALSE(PlayerPrefTool::GetBuildLockCache(3));
    GameConst::SetServerIP("https://two");  // has its own player 8
    EXPECT_FALSE(PlayerPrefTool::GetBuildLockCache(3));
    UseOwnServer(1000);
    Preferences::Set("8BuildKeyLock_3", 3);  // as older versions stored it for player 8 and building 3
    EXPECT_TRUE(PlayerPrefTool::GetBuildLockCache(3));
}

TEST_F(StoredValues, BadgesAreSeparateForEachServer) {
    PlayerPrefTool::SetIsThereNew(E_NEW_EMAIL, true);
    EXPECT_TRUE(PlayerPrefTool::GetIsThereNew(E_NEW_EMAIL));
    EXPECT_FALSE(PlayerPrefTool::GetIsThereNew(E_NEW_GIFT));
    GameConst::SetServerIP("https://two");
    EXPECT_FALSE(PlayerPrefTool::GetIsThereNew(E_NEW_EMAIL));
}

// RefreshApplicationNoticeTime() returns true when the player should be reminded that friend requests expire.
TEST_F(StoredValues, ReminderOfFriendRequestsComesOnceIn25Hours) {
    Clock::UseManualTime(1'800'000'000'000);
    EXPECT_TRUE(PlayerPrefTool::RefreshApplicationNoticeTime());
    Clock::Advance(24.9 * 3600);
    EXPECT_FALSE(PlayerPrefTool::RefreshApplicationNoticeTime());
    Clock::Advance(0.2 * 3600);
    EXPECT_TRUE(PlayerPrefTool::RefreshApplicationNoticeTime());
    Clock::UseManualTime(1'700'000'000'000);  // The clock has been corrected to an earlier time.
    EXPECT_TRUE(PlayerPrefTool::RefreshApplicationNoticeTime());
}

TEST_F(StoredValues, NoticeIsNewUntilReadIfThePlayerHasItsLevel) {
    auto& notices = LocalDataManager::Instance();
    std::vector<LocalDataManager::Notice> list{{/*updateTime=*/100, /*levelLimit=*/0}, {300, 5}};
    EXPECT_TRUE(notices.HasNewNotic(list));
    notices.ReflashNotic();  // the player reads the notices
    EXPECT_FALSE(notices.HasNewNotic(list));
    EXPECT_EQ(notices.CurNoticTime(), 100);  // the newest notice that the player may read
    EXPECT_TRUE(notices.HasNewNotic(/*updateTime=*/101));
    EXPECT_FALSE(notices.HasNewNotic(std::vector<LocalDataManager::Notice>()));
    level = 5;
    EXPECT_TRUE(notices.HasNewNotic(list));
    notices.ReflashNotic();
    EXPECT_FALSE(notices.HasNewNotic(list));
    list.push_back({400, 0});
    player = 0;  // logged out
    EXPECT_FALSE(notices.HasNewNotic(list));
    player = 7;
    EXPECT_TRUE(notices.HasNewNotic(list));
}

// Stores 1, 2, 3... as a token and as a preference, and reports each number once it is stored.
[[noreturn]] void WriteForever(int pipe) {
    for (int32_t i = 1;; ++i) {
        PlayerPrefTool::SetToken(std::to_string(i));
        Preferences::Set("number", i);
        if (write(pipe, &i, sizeof i) < 0) _exit(1);
    }
}

TEST_F(StoredValues, StayValidIfTheClientIsKilled) {
    for (int round = 1; round <= 12; ++round) {
        int report[2];
        ASSERT_EQ(pipe(report), 0);
        int client = fork();
        if (client == 0) WriteForever(report[1]);
        close(report[1]);
        int32_t stored = 0;  // the last number that the client has reported
        while (stored < 3 && read(report[0], &stored, sizeof stored) > 0) {
        }
        // Kills the client at another moment in each round. The calls of getppid are only a short delay.
        for (int calls = round * 1000; calls > 0; --calls) getppid();
        kill(client, SIGKILL);
        // Reads what the client reported before its end.
        while (read(report[0], &stored, sizeof stored) > 0) {
        }
        close(report[0]);
        waitpid(client, nullptr, 0);

        int nextRun = fork();
        if (nextRun == 0) {
            // The client may have stored the next number without reporting it.
            auto token = PlayerPrefTool::GetToken().value_or("0"), next = std::to_string(stored + 1);
            int32_t number = Preferences::Integer("number").value_or(0);
            _exit((token == std::to_string(stored) || token == next) &&
                          (number == stored || number == stored + 1)
                      ? 0
                      : 1);
        }
        int result = 0;
        waitpid(nextRun, &result, 0);
        ASSERT_EQ(result, 0) << "both values must be readable after a kill that followed number " << stored;
    }
}

TEST_F(StoredValues, StayUnchangedIfTheDiskIsFull) {
    int client = fork();  // a process of its own, because of the file size limit that is set below
    if (client == 0) {
        PlayerPrefTool::SetToken("old");
        PlayerPrefTool::SetBool("E_ENABLE_MUSIC", true);
        std::signal(SIGXFSZ, SIG_IGN);
        rlimit full{10, RLIM_INFINITY};  // From now on, no file can have more than 10 bytes.
        setrlimit(RLIMIT_FSIZE, &full);
        PlayerPrefTool::SetToken("new");
        PlayerPrefTool::SetBool("E_ENABLE_MUSIC", false);
        _exit(0);
    }
    waitpid(client, nullptr, 0);
    EXPECT_EQ(PlayerPrefTool::GetToken(), "old");
    EXPECT_TRUE(PlayerPrefTool::GetBool("E_ENABLE_MUSIC", false));
}

TEST(GameServerAddress, AllowsHttpOnlyForThisComputer) {
    struct {
        const char *address, *error;
    } cases[] = {
        {"https://game.example/api-web", nullptr},
        {"http://127.0.0.1:18410/api-web/", nullptr},
        {"http://localhost", nullptr},
        {"http://[::1]:80/api-web", nullptr},
        {"http://game.example/api-web", "must use https"},
        {"http://127.0.0.1.game.example/api-web", "must use https"},
        {"http://127.0.0.1:80@game.example/api-web", "must use https"},
        {"http://game.example/127.0.0.1", "must use https"},
        {"ftp://127.0.0.1", "must begin with https:// or http://"},
        {"localhost:8080", "must begin with https:// or http://"},
        {"foo", "must begin with https:// or http://"},
        {"", "must begin with https:// or http://"},
        {"http://", "has no host name"},
        {"https://:8080/api-web", "has no host name"},
    };
    for (auto& c : cases) {
        if (c.error) ExpectErrorLine(c.error);
        EXPECT_EQ(GameConst::SetServerIP(c.address), !c.error) << c.address;
    }
    EXPECT_EQ(GameConst::ServerIP(), "http://[::1]:80/api-web") << "invalid addresses must not replace it";
}

// All spellings of an address must give the same storage id, or the values stored for it would be lost.
TEST(GameServerAddress, IsNormalised) {
    for (auto* address : {"https://game.example", "https://game.example/", "https://game.example/api-web",
                          "https://game.example/api-web/", "HTTPS://Game.Example"}) {
        EXPECT_TRUE(GameConst::SetServerIP(address));
        EXPECT_TRUE(GameConst::ServerIP().ends_with("/api-web")) << address;
        EXPECT_EQ(GameConst::ServerStorageId(), "https://game.example/api-web") << address;
    }
    GameConst::SetServerIP("https://game.example/quarin/");
    EXPECT_EQ(GameConst::ServerIP(), "https://game.example/quarin");
    GameConst::SetResourceServer("https://files.example/");
    EXPECT_EQ(EngineCore::SysConf::GAME_RES_URL, "https://files.example");
}

}  // namespace
