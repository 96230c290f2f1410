#include "main/GameServer.h"

#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/socket.h>

#include <fstream>

#include "client/session/HttpPingModule.h"
#include "config/local/PlayerPrefTool.h"
#include "platform/system/Http.h"
#include "protocol/MessageCatalogue.h"
#include "server/ServerFixture.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"

using QuarinGame::HttpPingModule;
namespace MessageDefine = EngineCore::MessageDefine;

TEST(GameServer, KeepsItsPortWhileStopped) {
    GameServer server({"--players", ":memory:"});
    server.Stop();
    EXPECT_NE(Platform::Http::Post(server.Address() + "/ping/ping", {}, "").failure, "")
        << "a stopped server must not reply";

    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    const std::string beforePort = "http://127.0.0.1:";
    address.sin_port = htons(static_cast<uint16_t>(std::stoi(server.Address().substr(beforePort.size()))));
    int otherSocket = socket(AF_INET, SOCK_STREAM, 0);
    EXPECT_NE(bind(otherSocket, reinterpret_cast<sockaddr*>(&address), sizeof address), 0)
        << "other programs must not be able to take the port";
    close(otherSocket);

    server.Start();
    EXPECT_TRUE(Platform::Http::Post(server.Address() + "/ping/ping", {}, "").Succeeded());
}

// The client restarts the server before it opens the offline dialog. The dialog's first button retries.
TEST(GameServer, RestartsAfterACrash) {
    ClientStage stage;
    stage.EnterCity();
    ExpectErrorLine("ping/ping");  // The client logs the failed ping.
    stage.server.Crash();
    stage.WaitFor("UI_popup_0", 20);
    stage.WaitSeconds(1);
    stage.Tap("UI_popup_0", "Panel_use:two:btn0");
    // Enable() tells whether pings are enabled. A failed ping disables them until the client is online again.
    EXPECT_TRUE(stage.Until([] { return HttpPingModule::Instance()->Enable(); }));
    stage.WaitSeconds(10);
    EXPECT_TRUE(HttpPingModule::Instance()->Enable());
}

TEST(GameServer, ExplainsWhyItCantStart) {
    ClientStage stage;
    stage.EnterCity();
    ExpectErrorLine("ping/ping");
    ExpectErrorLine("the game server did not start");
    stage.server.Crash();
    stage.WaitSeconds(0.5f);
    // The client only restarts the server when it opens the offline dialog, some seconds later. Until then,
    // replace the server's database, including SQLite's additional files, with an invalid one.
    auto players = Platform::Folders::Data().PathOf("players.db");
    for (auto* part : {"-wal", "-shm"}) std::filesystem::remove(players + part);
    std::ofstream(players) << "not a database";
    stage.WaitFor("UI_popup_0", 20);
    // The text asks whether the disk is full or the folder can't be used.
    EXPECT_NE(stage.Text("UI_popup_0", "Panel_use:content").find("headquarters will not open"),
              std::string::npos);
}

TEST(GameServer, StartsWithTheFirstTapAfterARepair) {
    ClientStage stage;
    stage.ReachLogin();
    ExpectErrorLine("the game server did not start");
    stage.server.Crash();
    auto players = Platform::Folders::Data().PathOf("players.db");
    std::filesystem::rename(players, players + ".good");
    std::filesystem::create_directory(players);  // can't be opened as a database
    stage.Tap("UI_login_1", "btn_play");
    stage.WaitFor("UI_popup_0");
    stage.WaitSeconds(1);
    stage.Tap("UI_popup_0", "Panel_use:one:btn0");
    stage.WaitUntilGone("UI_popup_0");
    std::filesystem::remove(players);
    std::filesystem::rename(players + ".good", players);
    stage.Tap("UI_login_1", "btn_play");
    stage.WaitFor("UI_mainpanel_1", 20);
}

TEST(GameServer, SimulatesALoginFromAnotherDevice) {
    World world;
    Platform::Folders::Set("", world.contentFolder + "/working", world.contentFolder + "/settings",
                           world.contentFolder + "/data");
    GameServer server(InTestMode(world.Arguments()));
    EXPECT_FALSE(server.LogInElsewhere()) << "must fail while no account is stored";
    TestClient player(server);
    player.LogIn();
    QuarinGame::PlayerPrefTool::SetUsername(player.identity, QuarinGame::ENUM_LOGIN_TYPE::E_GUEST);
    EXPECT_TRUE(server.LogInElsewhere());
    EXPECT_EQ(player.Send(CSPingRequest()), MessageDefine::ExceptionRemoteLoginResponse);
}
