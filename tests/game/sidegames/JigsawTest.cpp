// Jigsaws, played by dragging their pieces.
#include <SDL2/SDL_keycode.h>
#include <gmock/gmock.h>

#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/services/CommonHelper.h"
#include "client/session/GlobalInfo.h"
#include "events/AudioEvents.h"
#include "events/SystemEvents.h"
#include "events/UIEvent.h"
#include "events/game/GameEntryEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/PauseEvents.h"
#include "main/ReplyDelay.h"
#include "main/SolveJigsaw.h"
#include "net/NetworkStatus.h"
#include "platform/canvas/Canvas.h"
#include "platform/pointer/PointerEvent.h"
#include "platform/system/Format.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"
#include "support/Receive.h"
#include "support/Shaders.h"
#include "ui/windows/FrameMgr.h"

using namespace QuarinGame;
using namespace Platform;
using namespace GameEvents;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;

namespace {

constexpr int64_t scene = 20001, ticket = 501;
const std::string board = "UI_jigsaws_1";

class JigsawStage : public ClientStage {
public:
    Weak<SceneObject> Panel() const { return Find(board, "Panel"); }
    // The piece for a cell such as "03". Its object has no children once it has joined another group.
    Weak<SceneObject> Piece(const std::string& cell) const {
        for (auto& piece : Panel()->Children())
            if (piece->Name() == cell) return piece;
        return {};
    }
    void Drag(const SceneObject& piece, const Vec2& units) {
        auto from = CentreOf(piece), to = from + units * Canvas::ScaleFactor();
        Press(from);
        Move(to + Vec2(60, 0));  // Players rarely hit the place at once.
        Move(to);
        Release();
    }
    void PutTogether(int groupsLeft = 1) { SolveJigsaw(*this, groupsLeft); }
};

int Seconds(const std::string& clock) { return std::stoi(clock) * 60 + std::stoi(clock.substr(3)); }

TEST(Jigsaw, CanBePausedAndEarnsItsReward) {
    JigsawStage stage;
    stage.EnterCity();
    stage.WaitFor("UI_dailyattendance");
    stage.Tap("UI_dailyattendance", "btn_buy");
    stage.WaitFor("UI_GiftResult");
    stage.Tap("UI_GiftResult", "btnSure");
    auto gift = std::make_shared<GmAddProp>();
    gift->set_propid(ticket);
    gift->set_count(2);
    NetWorkEvents::SendAsyncMsg(gift);
    auto tickets = [] {
        auto* prop = GlobalInfo::MY_PLAYER_INFO()->GetBagInfosByID(ticket);
        return prop ? prop->count : 0;
    };
    stage.Run(1);
    GlobalInfo::MY_PLAYER_INFO()->SyncPlayerBag();
    ASSERT_TRUE(stage.Until([&] { return tickets() == 2; }));

    stage.OpenAllDoors();
    stage.Tap("UI_mainpanel_1", "Panel_down:grid:Toggle_1");
    stage.WaitFor("UI_archives_1");
    for (int owned : {2, 1}) {
        CommonHelper::OpenEnterGameSceneUI(scene, {});
        stage.WaitFor("UI_jigsaws_start");
        EXPECT_EQ(stage.Text("UI_jigsaws_start", "Panel_cost:Image:Text"),
                  Platform::Format("{0}/1", {owned}));
        stage.Tap("UI_jigsaws_start", "btn_action");
        stage.WaitFor("UI_jigsaws_2");
        stage.Tap("UI_jigsaws_2", "Button_continue");
        stage.WaitFor(board);
        stage.WaitUntilGone("UI_jigsaws_start");
        stage.WaitUntilGone("UI_archives_1");
        EXPECT_EQ(tickets(), owned - 1);
        stage.Run(3);

        stage.PutTogether(8);
        stage.Tap(board, "Button_pause");
        stage.WaitFor("UI_sence_pause");
        int left = Seconds(stage.Text(board, "Text_time"));
        EXPECT_LT(left, 240);
        stage.Run(60);
        stage.Tap("UI_sence_pause", "Button_continue");
        stage.WaitUntilGone("UI_sence_pause");
        EXPECT_NEAR(Seconds(stage.Text(board, "Text_time")), left, 1);

        int coins = GlobalInfo::MY_PLAYER_INFO()->Coin();
        stage.PutTogether();
        stage.WaitFor("UI_sence_win");
        stage.Run(1);
        EXPECT_EQ(stage.Text("UI_sence_win", "Panel_win:Text_win"), "Well Done");
        stage.Tap("UI_sence_win", "Panel_win:Button_continue");
        stage.WaitUntilGone(board);
        EXPECT_TRUE(stage.Until([&] { return GlobalInfo::MY_PLAYER_INFO()->Coin() > coins; }))
            << "the fastest reward is coins";
        EXPECT_EQ(tickets(), owned - 1) << "the server has the same count";
        EXPECT_EQ(UIEvents::UI_GameEntry_Event::GetCurrentGameEntryUI(), "UI_city.prefab");
        stage.Run(40);
    }
}

TEST(Jigsaw, QuitLeadsFromTheCaseFileToTheCity) {
    JigsawStage stage;
    stage.EnterCityAndCollectReward();
    stage.OpenAllDoors();
    stage.GetProp(ticket, 1);
    stage.Run(1);
    stage.Tap("UI_mainpanel_1", "Panel_down:grid:Toggle_1");
    stage.WaitFor("UI_archives_1");
    CommonHelper::OpenEnterGameSceneUI(scene, {});
    stage.Tap("UI_jigsaws_start", "btn_action");
    stage.WaitFor("UI_jigsaws_2");
    stage.Tap("UI_jigsaws_2", "Button_continue");
    stage.WaitFor(board);
    stage.Run(3);
    stage.Tap(board, "Button_pause");
    stage.WaitFor("UI_sence_pause");
    stage.Tap("UI_sence_pause", "Button_quit");
    stage.WaitUntilGone(board);
    EXPECT_EQ(UIEvents::UI_GameEntry_Event::GetCurrentGameEntryUI(), "UI_city.prefab");
}

// The reply that opens the board arrives after the dialog about another, lost request.
TEST(Jigsaw, WaitsWhileTheConnectionDialogIsOpen) {
    JigsawStage stage;
    stage.EnterCityAndCollectReward();
    stage.OpenAllDoors();
    stage.GetProp(ticket, 1);
    stage.Run(1);
    CommonHelper::OpenEnterGameSceneUI(scene, {});
    stage.Tap("UI_jigsaws_start", "btn_action");
    stage.WaitFor("UI_jigsaws_2");
    stage.Run(1);
    SetReplyDelay(4);
    stage.Tap("UI_jigsaws_2", "Button_continue");
    EngineCore::EngineCoreEvents::SystemEvents::OnSendingSyncMsgCallback(0,
                                                                         EngineCore::NetworkStatus::TIMEOUT);
    stage.WaitFor("UI_popup_0");
    stage.WaitFor(board);
    auto left = [&] { return Seconds(stage.Text(board, "Text_time")); };
    int before = left();
    stage.Run(20);
    EXPECT_EQ(left(), before);
    stage.Tap("UI_popup_0", "Panel_use:two:btn0");
    stage.Run(10);
    EXPECT_LT(left(), before);
}

// The board without a server. The tests send the replies themselves.
struct JigsawBoard : testing::Test {
    JigsawStage stage;
    std::vector<std::string> requests;  // message names, in order
    std::string lastSound;

    JigsawBoard() {
        stage.WaitFor("UI_login_1");
        LoadShaders(stage);
        EngineCore::FrameMgr::Instance().HideAllFrames();
        stage.Run(1);
        NetWorkEvents::SendMsg = Bind(nullptr, [this](const NetWorkEvents::Request& request) {
            requests.emplace_back(request->GetDescriptor()->name());
        });
        NetWorkEvents::SendAsyncMsg = Bind(nullptr, [](const NetWorkEvents::Request&) {});
        EngineCore::EngineCoreEvents::AudioEvents::PlayEffectAudio =
            Bind(nullptr, [this](const std::string& name, Weak<SceneObject>) {
                lastSound = name;
                return Weak<AudioSource>();
            });
        GlobalInfo::MY_PLAYER_ID = 7;
        PlayerInfoManager::Instance().AddPlayerInfo(Platform::Make<PlayerInfo>(7));
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam(
            {.UIName = board + ".prefab", .Param = std::vector<int64_t>{scene, 1}});
        stage.WaitFor(board);
        stage.Run(3);
    }
};

TEST_F(JigsawBoard, JoinsNeighboursNearTheirPlace) {
    struct Case {
        std::string moved, other;
        Vec2 place, off;  // right place beside the other piece, and the offset from it, in canvas units
        bool joins;
    };
    const float w = 120;
    for (auto& [moved, other, place, off, joins] :
         {Case{"01", "00", {w, 0}, {15.9f, 0}, true}, Case{"01", "00", {w, 0}, {0, 16.1f}, false},
          Case{"00", "01", {-w, 0}, {0, -15.9f}, true}, Case{"10", "00", {0, -w}, {11, 11}, true},
          Case{"10", "00", {0, w}, {0, 0}, false}, Case{"11", "00", {w, -w}, {7, 7}, true},
          Case{"11", "00", {w, -w}, {7.2f, 7.2f}, false}, Case{"02", "00", {2 * w, 0}, {0, 0}, false},
          Case{"10", "03", {w, 0}, {0, 0}, false}}) {
        EngineCore::EngineCoreEvents::UIEvent::HideUIEvent(board + ".prefab");
        stage.WaitUntilGone(board);
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam(
            {.UIName = board + ".prefab", .Param = std::vector<int64_t>{scene, 1}});
        stage.WaitFor(board);
        stage.Run(3);
        auto at = [&](const std::string& cell) { return stage.Piece(cell)->GetTransform(); };
        at(other)->SetPosition({0, 0, 0});
        at(moved)->SetPosition({place + off, 0});
        stage.Drag(*stage.Piece(moved), {0, 0});
        EXPECT_EQ(stage.Piece(other)->ChildCount() == 0, joins) << moved << " at " << off.x << " " << off.y;
        EXPECT_EQ(lastSound, joins ? "jigsaw_putdone" : "jigsaw_put");
        if (joins) {
            EXPECT_TRUE(Near(Vec2(at(moved)->Position()), place)) << moved << " snaps into its place";
        }
    }
}

TEST_F(JigsawBoard, JoinsOneNeighbourPerDropAndATapIsADrop) {
    auto at = [&](const std::string& cell) { return stage.Piece(cell)->GetTransform(); };
    at("00")->SetPosition({0, 0, 0});
    at("02")->SetPosition({247, 0, 0});
    at("11")->SetPosition({120, -131, 0});
    at("01")->SetPosition({128, 5, 0});
    stage.Piece("01")->SetSiblingIndex(static_cast<int>(stage.Panel()->ChildCount()));
    for (auto* joined : {"00", "02", "11"}) {
        EXPECT_GT(stage.Piece(joined)->ChildCount(), 0u) << joined;
        stage.TapAt(AutoPlayer::CentreOf(*stage.Piece("01")));
        EXPECT_EQ(stage.Piece(joined)->ChildCount(), 0u) << joined;
        EXPECT_EQ(lastSound, "jigsaw_putdone");
        stage.Run(0.5f);
    }
    stage.TapAt(AutoPlayer::CentreOf(*stage.Piece("01")));
    EXPECT_EQ(lastSound, "jigsaw_put");
}

TEST_F(JigsawBoard, RepeatsRequestsAfterAReconnect) {
    EXPECT_THAT(requests, ElementsAre("CSStartRequest"));
    Receive(SCStartResponse());
    stage.PutTogether();
    EXPECT_THAT(requests, ElementsAre("CSStartRequest", "CSFinishRequest"));
    UIEvents::UI_Jigsaw_Event::OnPause(true);
    Receive(SCJigsawReconnectResponse());
    EXPECT_THAT(requests, ElementsAre("CSStartRequest", "CSFinishRequest", "CSFinishRequest"));
    stage.Run(250);
    EXPECT_THAT(stage.Windows(), Not(Contains("UI_sence_win"))) << "the clock has stopped";

    SCFinishResponse won;
    won.set_propid(ticket);
    Receive(won);
    Receive(won);
    EXPECT_EQ(GlobalInfo::MY_PLAYER_INFO()->GetBagInfosByID(ticket)->count, 1);
    stage.WaitFor("UI_sence_win");
    EXPECT_TRUE(stage.Find("UI_sence_win", "Panel_win")->IsActive());
}

TEST_F(JigsawBoard, GrowsBeforeItsResultOpens) {
    stage.PutTogether();
    Receive(SCFinishResponse());
    stage.Run(1.4f);
    EXPECT_THAT(stage.Windows(), ElementsAre(board));
    EXPECT_FALSE(stage.Find(board, "Button_pause")->IsActive());
    stage.Run(0.4f);
    EXPECT_FLOAT_EQ(stage.Panel()->GetTransform()->LocalScale().x, 1.15f);
    EXPECT_THAT(stage.Windows(), Contains("UI_sence_win"));
}

TEST_F(JigsawBoard, RepeatsARequestThatTheServerCouldNotStore) {
    Receive(SCStartResponse());
    stage.PutTogether();
    SCFinishResponse refused;
    refused.set_result(98);
    for (int i = 0; i < 2; ++i) {
        requests.clear();
        ExpectErrorLine("can't write down");
        Receive(refused);
        stage.WaitFor("UI_popup_0");
        stage.Run(0.5f);
        EXPECT_THAT(stage.Windows(), Not(Contains("UI_sence_win")));
        stage.Tap("UI_popup_0", "Panel_use:two:btn1");
        EXPECT_THAT(requests, ElementsAre("CSFinishRequest"));
        stage.WaitUntilGone("UI_popup_0");
    }
    Receive(SCFinishResponse());
    stage.WaitFor("UI_sence_win");
    EXPECT_TRUE(stage.Find("UI_sence_win", "Panel_win")->IsActive());
}

TEST_F(JigsawBoard, IsLostWhenItsTimeIsOverButNotWhileDisconnected) {
    UIEvents::UI_Jigsaw_Event::OnPause(true);
    stage.Run(250);
    EXPECT_THAT(stage.Windows(), Not(Contains("UI_sence_win")));
    UIEvents::UI_Jigsaw_Event::OnPause(false);
    stage.Run(250);
    EXPECT_THAT(stage.Windows(), Contains("UI_sence_win"));
    EXPECT_FALSE(stage.Find("UI_sence_win", "Panel_win")->IsActive());
    EXPECT_THAT(requests, Not(Contains("CSFinishRequest")));
}

TEST_F(JigsawBoard, AReconnectDoesNotEndThePause) {
    Receive(SCStartResponse());
    stage.Tap(board, "Button_pause");
    stage.WaitFor("UI_sence_pause");
    auto clock = stage.Text(board, "Text_time");
    UIEvents::UI_Jigsaw_Event::OnPause(true);
    Receive(SCJigsawReconnectResponse());
    EXPECT_THAT(requests, ElementsAre("CSStartRequest", "CSSuspendRequest", "CSSuspendRequest"))
        << "the first request may have been lost";
    stage.Run(10);
    EXPECT_EQ(stage.Text(board, "Text_time"), clock);
    Receive(SCResumeResponse());
    stage.Run(10);
    EXPECT_NE(stage.Text(board, "Text_time"), clock);
}

TEST_F(JigsawBoard, PausesWhenTheGameIsMinimised) {
    stage.Minimise(true);
    stage.Minimise(false);
    stage.WaitFor("UI_sence_pause");
    EXPECT_THAT(requests, ElementsAre("CSStartRequest", "CSSuspendRequest"));
    auto clock = stage.Text(board, "Text_time");
    stage.Run(10);
    EXPECT_EQ(stage.Text(board, "Text_time"), clock);
}

TEST_F(JigsawBoard, LongFramesCostNoTime) {
    int before = Seconds(stage.Text(board, "Text_time"));
    stage.Frame(9);
    stage.Frame();
    EXPECT_GE(Seconds(stage.Text(board, "Text_time")), before - 2);
}

TEST_F(JigsawBoard, QuitShowsNoResult) {
    Receive(SCQuitResponse());
    stage.WaitUntilGone(board);
    stage.Run(250);
    EXPECT_THAT(stage.Windows(), Not(Contains("UI_sence_win")));
}

TEST_F(JigsawBoard, IsLostIfTheServerRefusesIt) {
    stage.PutTogether();
    SCFinishResponse refused;
    refused.set_result(1);
    refused.set_propid(ticket);
    ExpectErrorLine("a parameter is wrong");
    Receive(refused);
    stage.WaitFor("UI_sence_win");
    EXPECT_FALSE(stage.Find("UI_sence_win", "Panel_win")->IsActive());
    EXPECT_EQ(GlobalInfo::MY_PLAYER_INFO()->GetBagInfosByID(ticket), nullptr);
}

TEST_F(JigsawBoard, StartsOnlyWithATicketAndAnOpenStartPanel) {
    Receive(SCQuitResponse());
    stage.WaitUntilGone(board);
    requests.clear();
    CommonHelper::OpenEnterGameSceneUI(scene, {});
    stage.WaitFor("UI_jigsaws_start");
    EXPECT_EQ(stage.Text("UI_jigsaws_start", "Panel_cost:Image:Text"), "0/1");
    stage.Tap("UI_jigsaws_start", "btn_action");
    stage.WaitFor("UI_popup_0");
    stage.Tap("UI_popup_0", "Panel_use:one:btn0");
    stage.WaitUntilGone("UI_popup_0");

    SCPlayerPropResponse bag;
    bag.add_playerprops()->set_propid(ticket);
    bag.mutable_playerprops(0)->set_count(1);
    Receive(bag);
    stage.Tap("UI_jigsaws_start", "btn_action");
    stage.WaitFor("UI_jigsaws_2");
    EngineCore::FrameMgr::Instance().HideAllFrames();
    stage.WaitUntilGone("UI_jigsaws_2");
    EXPECT_THAT(requests, Not(Contains("CSEnterRequest")));
}

}  // namespace
