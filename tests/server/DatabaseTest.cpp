#include <gtest/gtest.h>
#include <linux/filter.h>
#include <linux/seccomp.h>
#include <signal.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/syscall.h>

#include <chrono>
#include <cstddef>
#include <filesystem>
#include <thread>

#include "client/GameHooks.h"
#include "config/db/SqliteDatabase.h"
#include "platform/system/Files.h"
#include "platform/system/Http.h"
#include "protocol/MessageCatalogue.h"
#include "protocol/StatusCodes.h"
#include "server/ServerFixture.h"

using namespace QuarinGame::MsgStatusCodeUtil;
namespace MessageDefine = EngineCore::MessageDefine;

TEST(ServerFile, KeepsPlayersAcrossARestart) {
    World world;
    std::string file = world.contentFolder + "/players.db";
    GameServer server(InTestMode(world.Arguments(file)));
    auto address = server.Address();
    TestClient player(server);
    player.LogIn();
    player.Send(CSPlayerCheckInReq());

    server.Stop();
    EXPECT_FALSE(Platform::Http::Post(address + "/ping/ping", {}, "").Succeeded());
    server.Start();
    EXPECT_EQ(server.Address(), address);
    EXPECT_EQ(player.Send<SCPlayerCheckInInfoResp>(CSPlayerCheckInInfoReq()).status(), claimedToday);
}

TEST(ServerFile, IsWrittenOnlyWhenSomethingChanged) {
    World world;
    std::string file = world.contentFolder + "/players.db";
    GameServer server(InTestMode(world.Arguments(file)));
    TestClient player(server);
    player.LogIn();
    for (int i = 0; i < 3; ++i) player.Send(CSPingRequest());
    // SQLite appends each change to this log.
    auto size = [&] { return std::filesystem::file_size(file + "-wal"); };
    auto before = size();
    for (int i = 0; i < 20; ++i) {
        player.PassTime(4);
        player.Send(CSPingRequest());
        player.Send(CSPlayerInfoRequest());
    }
    EXPECT_EQ(size(), before);
}

// Players back up their progress by copying this one file, without SQLite's log.
TEST(ServerFile, IsCompleteAfterTheServerHasExited) {
    World world;
    std::string file = world.contentFolder + "/players.db";
    GameServer server(InTestMode(world.Arguments(file)));
    TestClient player(server);
    player.LogIn();
    server.Stop();
    for (auto* suffix : {"-wal", "-shm"}) std::filesystem::remove(file + suffix);
    server.Start();
    player.LogIn(player.identity);
    EXPECT_NE(player.token, "");
}

TEST(ServerFile, WaitsForTheLockOfAnotherServer) {
    World world;
    std::string file = world.contentFolder + "/players.db";
    QuarinGame::SqliteDatabase other(file);
    other.Open();
    // The server tries again and again, which can block the COMMIT for a moment.
    other.ExecuteQuery("PRAGMA busy_timeout = 5000");
    other.ExecuteScript("BEGIN IMMEDIATE;");
    GameServer server(InTestMode(world.Arguments(file)));
    std::this_thread::sleep_for(std::chrono::milliseconds(500));
    other.ExecuteScript("COMMIT;");
    TestClient player(server);
    player.LogIn();
    EXPECT_NE(player.token, "");
}

// Simulates a file system without shared mappings, for this process and its children: a system call filter
// lets mmap fail if its flags (argument 3) contain MAP_SHARED and its file descriptor (argument 4) isn't -1.
static void ForbidSharedFileMappings() {
    auto argument = [](int number) {
        return static_cast<uint32_t>(offsetof(seccomp_data, args) + 8 * static_cast<size_t>(number));
    };
    sock_filter steps[] = {BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr)),
                           BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_mmap, 0, 5),
                           BPF_STMT(BPF_LD | BPF_W | BPF_ABS, argument(3)),
                           BPF_JUMP(BPF_JMP | BPF_JSET | BPF_K, MAP_SHARED, 0, 3),
                           BPF_STMT(BPF_LD | BPF_W | BPF_ABS, argument(4)),
                           BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, 0xffffffff, 1, 0),  // memory without a file
                           BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | ENODEV),
                           BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW)};
    sock_fprog filter{std::size(steps), steps};
    ASSERT_EQ(prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0), 0);
    ASSERT_EQ(prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &filter), 0);
}

TEST(ServerFile, WorksWithoutSharedMemoryMappings) {
    World world;
    std::string file = world.contentFolder + "/players.db";
    GameServer server(InTestMode(world.Arguments(file)));
    TestClient player(server);
    player.LogIn();
    player.Send(CSPlayerCheckInReq());
    server.Crash();
    server.Stop();  // Start() needs this even after a crash.
    ASSERT_GT(std::filesystem::file_size(file + "-wal"), 0)
        << "the progress must still be in the log, which needs shared memory";

    ForbidSharedFileMappings();
    server.Start();
    GameServer otherServer(InTestMode(world.Arguments(file)));
    TestClient otherPlayer(otherServer);
    otherPlayer.LogIn();
    EXPECT_EQ(player.Send<SCPlayerCheckInInfoResp>(CSPlayerCheckInInfoReq()).status(), claimedToday);
    server.Crash();
    server.Stop();
    server.Start();
    player.LogIn(otherPlayer.identity);
    EXPECT_NE(player.token, "") << "must find the account that the other server has created";
}

TEST(ServerFile, IsUpgradedFromTheFirstVersion) {
    World world;
    std::string file = world.contentFolder + "/players.db", latest = world.contentFolder + "/latest.db";
    TestClient player = [&] {
        GameServer server(InTestMode(world.Arguments(latest)));
        TestClient player(server);
        player.LogIn();
        player.Send(CSPlayerCheckInReq());
        return player;
    }();
    QuarinGame::SqliteDatabase players(file);
    players.Open();
    players.ExecuteScript(
        "CREATE TABLE player (id INTEGER PRIMARY KEY, identity BLOB UNIQUE, social BLOB, state BLOB);"
        "CREATE INDEX bySocial ON player (social);"
        "CREATE TABLE session (token BLOB PRIMARY KEY, player INTEGER, ended INTEGER);"
        "CREATE TABLE feedback (player INTEGER, time INTEGER, text BLOB);"
        "CREATE TABLE receipt (number BLOB PRIMARY KEY, player INTEGER);"
        "ATTACH '" +
        latest +
        "' AS latest;"
        "INSERT INTO player SELECT id, identity, social, state FROM latest.player;");
    players.Close();

    GameServer server(InTestMode(world.Arguments(file)));
    TestClient reconnected(server);
    reconnected.LogIn(player.identity);
    EXPECT_EQ(reconnected.Send<SCPlayerCheckInInfoResp>(CSPlayerCheckInInfoReq()).status(), claimedToday);
}

// The server is running during the upgrade, and exits at the next request.
TEST(ServerFile, IsRefusedAfterAnUpgradeByANewerVersion) {
    World world;
    std::string file = world.contentFolder + "/players.db";
    GameServer server(InTestMode(world.Arguments(file)));
    server.UseForClient();  // makes RestartIfCrashed() below refer to this server
    QuarinGame::SqliteDatabase players(file);
    players.Open();
    players.ExecuteScript("PRAGMA user_version = 1000;");
    players.Close();
    EXPECT_FALSE(Platform::Http::Post(server.Address() + "/ping/ping", {}, "").Succeeded());
    std::string reason;
    for (int attempt = 0; attempt < 500 && reason.empty(); ++attempt) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));  // until the process is gone
        reason = QuarinGame::GameHooks::LocalServer::RestartIfCrashed();
    }
    EXPECT_EQ(reason, "login.newer_progress");  // the key of the text that the client shows
    auto bytes = [&] { return Platform::Folder(world.contentFolder).Read("players.db"); };
    auto before = bytes();
    EXPECT_EQ(QuarinGame::GameHooks::LocalServer::RestartIfCrashed(), "login.newer_progress");
    EXPECT_EQ(bytes(), before) << "must not change the newer file";
}

// A limit for the size of files simulates the full disk: writing fails, but reading still works.
TEST(ServerFile, SurvivesAFullDisk) {
    World world;
    std::string file = world.contentFolder + "/players.db";
    rlimit normal, full;
    getrlimit(RLIMIT_FSIZE, &normal);
    full = {400'000, normal.rlim_max};  // in bytes
    signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &full);
    GameServer server(InTestMode(world.Arguments(file)));
    setrlimit(RLIMIT_FSIZE, &normal);  // The server has inherited the limit, and keeps it until its restart.

    TestClient player(server);
    player.LogIn();
    AddAttribute(player, masterKey, 1);
    // Renaming costs one diamond each time.
    AddAttribute(player, static_cast<int>(QuarinGame::EUNM_BASE_REWARD::E_CASH), 1000);
    GmAddProp parcel;
    parcel.set_propid(World::parcel);
    parcel.set_count(1);
    player.Send(parcel);
    CSCartoonEnterRequest comic;
    comic.set_sceneid(World::comic);
    player.Send(comic);

    CSRenameRequest rename;
    std::string confirmed;
    int code = 0;
    for (int i = 0; code == 0 && i < 1000; ++i) {
        rename.set_newname("Number " + std::to_string(i));
        code = player.Send<SCRenameResponse>(rename).result();
        if (code == 0) confirmed = rename.newname();
    }
    EXPECT_EQ(code, CANNOT_WRITE);
    auto name = [&] { return player.Send<SCPlayerInfoResponse>(CSPlayerInfoRequest()).playername(); };
    EXPECT_EQ(name(), confirmed);
    EXPECT_EQ(player.Send(CSPingRequest()), MessageDefine::SCPingResponse);

    // Their replies have no status code, and the last one has no reply at all. The client gets an HTTP error
    // instead, and tries again.
    CSDropReq open;
    open.set_propid(World::parcel);
    open.set_count(1);
    CSCartoonRewardRequest comicReward;
    CSPlayerCheckInReq dailyReward;
    CSPlayerRenewIconReq picture;
    picture.set_newicon("image_player_size1_1.png");
    CSPlayerGuildUpdateRequest tutorialProgress;
    tutorialProgress.set_guild("1");
    for (const google::protobuf::Message* claim : std::initializer_list<const google::protobuf::Message*>{
             &open, &comicReward, &dailyReward, &picture, &tutorialProgress}) {
        auto path = "/" + EngineCore::MessageTargetDefine::GetServerUrl(*claim);
        auto reply = Platform::Http::Post(server.Address() + path, {{"accessToken", player.token}},
                                          claim->SerializeAsString());
        EXPECT_EQ(reply.status, 507) << path;
        EXPECT_EQ(reply.body, "") << path;
    }
    server.Stop();
    server.Start();
    EXPECT_EQ(name(), confirmed);
    EXPECT_GT(player.Send<SCDropResp>(open).dropinfos_size(), 0);
    EXPECT_EQ(player.Send<SCCartoonRewardReqsponse>(comicReward).coin(), 60);
}

TEST(ServerFile, CausesAnHttpErrorWhenItIsDamaged) {
    World world;
    std::string file = world.contentFolder + "/players.db";
    GameServer server(InTestMode(world.Arguments(file)));
    TestClient player(server);
    player.LogIn();
    QuarinGame::SqliteDatabase damaged(file);
    damaged.Open();
    damaged.ExecuteScript("DROP TABLE player");
    auto reply =
        Platform::Http::Post(server.Address() + "/player/info/info", {{"accessToken", player.token}}, "");
    EXPECT_EQ(reply.status, 507);
}

// The server must not replace a damaged state by a new one: some of its data might still be recovered.
TEST(ServerFile, RejectsPlayersWhoseStateIsDamaged) {
    World world;
    std::string file = world.contentFolder + "/players.db";
    GameServer server(InTestMode(world.Arguments(file)));
    TestClient player(server);
    player.LogIn();
    server.Stop();
    QuarinGame::SqliteDatabase damaged(file);
    damaged.Open();
    damaged.ExecuteScript("UPDATE player SET state = x'ff' WHERE id = (SELECT max(id) FROM player)");
    server.Start();
    CSIdentifyCheckRequest logIn;
    logIn.set_identify(player.identity);
    // The client's message for this code says that a file may be damaged.
    EXPECT_EQ(player.Send<SCIdentifyCheckRepsonse>(logIn).status().code(), CANNOT_WRITE);
}
