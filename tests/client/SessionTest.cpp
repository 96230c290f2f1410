// A player's way in, out and in again, in the whole client, against the game server.
#include <gmock/gmock.h>

#include <filesystem>

#include "client/player/PlayerInfo.h"
#include "client/session/GameRoot.h"
#include "client/session/GlobalInfo.h"
#include "client/session/HttpPingModule.h"
#include "config/local/PlayerPrefTool.h"
#include "platform/system/Files.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"

using namespace QuarinGame;
namespace Folders = Platform::Folders;
using testing::Contains;
using testing::Not;

namespace {

struct Session : testing::Test {
    ClientStage stage;

    static bool IsIn(ClientFSM::ClientState state) {
        auto current = GameRoot::Instance()->GameFSM().CurrentState();
        return current && current->StateFlag == state;
    }
    void Play() {
        stage.Tap("UI_login_1", "btn_play");
        ASSERT_TRUE(stage.Until([] { return IsIn(ClientFSM::NORMAL); }));
    }
    void Answer(const std::string& button) {
        stage.WaitFor("UI_popup_0");
        stage.Tap("UI_popup_0", "Panel_use:" + button);
        stage.WaitUntilGone("UI_popup_0");
    }
};

TEST_F(Session, ImpatientPlayersGetOneAccount) {
    stage.ReachLogin();
    stage.Tap("UI_login_1", "btn_play");
    for (int i = 0; i < 40 && IsIn(ClientFSM::LOGIN); ++i) {
        stage.TapAt({568, 170});
        stage.Minimise(true);
        stage.Minimise(false);
    }
    ASSERT_TRUE(stage.Until([] { return IsIn(ClientFSM::NORMAL); }));
    auto first = GlobalInfo::MY_PLAYER_ID;
    EXPECT_GT(first, 0);

    // The stored account is the one that plays.
    ASSERT_TRUE(stage.server.LogInElsewhere());
    Answer("one:btn0");
    ASSERT_TRUE(stage.Until([] { return IsIn(ClientFSM::LOGIN); }));
    stage.ReachLogin();
    GlobalInfo::MY_PLAYER_ID = 0;
    Play();
    EXPECT_EQ(GlobalInfo::MY_PLAYER_ID, first);
}

TEST_F(Session, EachEndIsToldEvenWhenTheLastOneWasNeverAnswered) {
    stage.ReachLogin();
    Play();
    ASSERT_TRUE(stage.server.LogInElsewhere());
    stage.WaitFor("UI_popup_0");
    // The line goes dead meanwhile, and the player has enough of it.
    GameRoot::Instance()->GameFSM().GotoState(ClientFSM::LOGIN);
    EngineCore::FrameMgr::Instance().HideAllFrames({UIDefine::UI_GUEST_LOGIN});
    stage.Run(1);
    Play();
    ASSERT_TRUE(stage.server.LogInElsewhere());
    Answer("one:btn0");
    EXPECT_TRUE(stage.Until([] { return IsIn(ClientFSM::LOGIN); }));
}

TEST_F(Session, ALostServerIsFoundAgain) {
    stage.ReachLogin();
    Play();
    stage.Run(1);
    ExpectErrorLine("ping/ping");
    stage.server.Stop();
    stage.WaitFor("UI_popup_0", 20);
    EXPECT_FALSE(HttpPingModule::Instance()->Enable());
    stage.server.Start();
    Answer("two:btn0");
    EXPECT_TRUE(stage.Until([] { return HttpPingModule::Instance()->Enable(); }));
    EXPECT_TRUE(IsIn(ClientFSM::NORMAL));
}

TEST_F(Session, WhoGoesBackToTheLoginFindsItQuiet) {
    stage.ReachLogin();
    Play();
    stage.Run(1);
    ExpectErrorLine("ping/ping");
    stage.server.Stop();
    stage.WaitFor("UI_popup_0", 20);
    stage.server.Start();
    Answer("two:btn1");
    EXPECT_TRUE(IsIn(ClientFSM::LOGIN));
    stage.Run(10);
    EXPECT_FALSE(HttpPingModule::Instance()->Enable());
    EXPECT_THAT(stage.Windows(), Contains("UI_login_1"));
    EXPECT_THAT(stage.Windows(), Not(Contains("UI_Loading_1")));
    Play();
}

TEST_F(Session, WhoFindsTheCityInRuinsIsToldAndComesBack) {
    namespace fs = std::filesystem;
    stage.ReachLogin();
    auto whole = Folders::Packaged().Path(), ruins = Folders::Persistent().Path() + "/ruins";
    auto set = [](const std::string& packaged) {
        Folders::Set(packaged, Folders::Persistent().Path(), Folders::Settings().Path());
    };
    fs::create_directory(ruins);
    for (auto& file : fs::directory_iterator(whole))
        if (file.path().filename() != "ChengShiDiTu_01.bundle")
            fs::create_symlink(file, fs::path(ruins) / file.path().filename());
    set(ruins);
    ExpectErrorLine("ChengShiDiTu_01.bundle");
    Play();
    Answer("one:btn0");
    ASSERT_TRUE(stage.Until([] { return IsIn(ClientFSM::LOGIN); }));
    EXPECT_THAT(stage.Windows(), Not(Contains("UI_Loading_1")));

    set(whole);
    stage.ReachLogin();
    Play();
    stage.WaitFor("UI_mainpanel_1", 60);
}

TEST_F(Session, AnHourLeavesNothingBehind) {
    auto live = [&](float seconds) {
        for (float t = 0; t < seconds; t += 0.25f) stage.Frame(0.25f);
        return Platform::Object::live;
    };
    stage.ReachLogin();
    int atLogin = live(60);
    EXPECT_EQ(live(3600), atLogin);
    Play();
    stage.WaitFor("UI_mainpanel_1", 60);
    int inCity = live(60);
    EXPECT_EQ(live(3600), inCity);
}

}  // namespace
