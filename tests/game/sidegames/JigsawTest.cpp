// Jigsaws. The start panel leads to the instructions, and these to the board, where the player puts a picture
// together against the clock. Its 4 x 4 pieces are named by row and column, such as "03".
#include <SDL2/SDL_keycode.h>
#include <gmock/gmock.h>

#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/services/CommonHelper.h"
#include "client/services/LocalizeModule.h"
#include "client/session/GlobalInfo.h"
#include "config/tables/SceneTables.h"
#include "events/AudioEvents.h"
#include "events/SystemEvents.h"
#include "events/UIEvent.h"
#include "events/game/GameEntryEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/PauseEvents.h"
#include "main/MainScreenNavigator.h"
#include "main/ReplyDelay.h"
#include "main/SolveJigsaw.h"
#include "net/NetworkStatus.h"
#include "platform/canvas/Canvas.h"
#include "platform/pointer/PointerEvent.h"
#include "platform/system/Format.h"
#include "protocol/MessageCatalogue.h"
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

constexpr int64_t scene = 20001;  // a key of ConfJigsawScene
constexpr int64_t ticket = 501;   // the prop that each start costs
const std::string startPanel = "UI_jigsaws_start", instructions = "UI_jigsaws_2", board = "UI_jigsaws_1",
                  resultWindow = "UI_sence_win", pauseWindow = "UI_sence_pause", caseFile = "UI_archives_1";
// All dialogs open in the same window. After a lost connection, its left button retries, and if the reward
// couldn't be saved, its right one.
const std::string dialog = "UI_popup_0", reconnectButton = "Panel_use:two:btn0",
                  retryRewardButton = "Panel_use:two:btn1";
constexpr int32_t invalidParameter = 1, cannotSave = 98;  // error codes in replies

// The seconds that the player has for the jigsaw.
float TimeLimit() { return static_cast<float>(ConfJigsawScene::Get(scene)->TimedRewards().back().seconds); }

class JigsawStage : public ClientStage {
public:
    Weak<SceneObject> Panel() const { return Find(board, "Panel"); }
    Weak<SceneObject> Piece(const std::string& name) const {
        for (auto& piece : Panel()->Children())
            if (piece->Name() == name) return piece;
        return {};
    }
    // Whether a joined neighbour has taken over this piece's picture. The piece's object stays, but is empty.
    bool IsTakenOver(const std::string& piece) const { return Piece(piece)->ChildCount() == 0; }
    // Picks a piece up and drops it at the same position.
    void PickUpAndDrop(const std::string& piece) {
        auto position = CentreOf(*Piece(piece));
        Press(position);
        Move(position + Vec2(60, 0));
        Move(position);
        Release();
    }
    // Joins pieces until this number of groups is left.
    void PutTogether(int groupsLeft = 1) { SolveJigsaw(*this, groupsLeft); }
};

// Converts a time such as "03:59" to seconds.
int ToSeconds(const std::string& time) { return std::stoi(time) * 60 + std::stoi(time.substr(3)); }

// With the real game server.
TEST(Jigsaw, TakesATicketCanBePausedAndGivesAReward) {
    JigsawStage stage;
    stage.EnterCityAndCollectReward();
    auto addTickets = std::make_shared<GmAddProp>();  // a request for tests
    addTickets->set_propid(ticket);
    addTickets->set_count(2);
    NetWorkEvents::SendAsyncMsg(addTickets);
    auto tickets = [] {
        auto* prop = GlobalInfo::MY_PLAYER_INFO()->GetBagInfosByID(ticket);
        return prop ? prop->count : 0;
    };
    stage.WaitSeconds(1);
    GlobalInfo::MY_PLAYER_INFO()->SyncPlayerBag();
    ASSERT_TRUE(stage.Until([&] { return tickets() == 2; }));

    stage.UnlockAllScenes();
    stage.Tap("UI_mainpanel_1", "Panel_down:grid:Toggle_1");  // the case file: a chapter's games
    stage.WaitFor(caseFile);
    for (int ticketsBefore : {2, 1}) {
        CommonHelper::OpenEnterGameSceneUI(scene, /*chapter=*/{});
        stage.WaitFor(startPanel);
        EXPECT_EQ(stage.Text(startPanel, "Panel_cost:Image:Text"),
                  Platform::Format("{0}/1", {ticketsBefore}));
        stage.Tap(startPanel, "btn_action");
        stage.WaitFor(instructions);
        stage.Tap(instructions, "Button_continue");
        stage.WaitFor(board);
        stage.WaitUntilGone(startPanel);
        stage.WaitUntilGone(caseFile);
        EXPECT_EQ(tickets(), ticketsBefore - 1);
        stage.WaitSeconds(3);  // until the pieces have arrived

        stage.PutTogether(/*groupsLeft=*/8);
        stage.Tap(board, "Button_pause");
        stage.WaitFor(pauseWindow);
        int secondsLeft = ToSeconds(stage.Text(board, "Text_time"));
        EXPECT_LT(secondsLeft, TimeLimit()) << "the clock must run";
        stage.WaitSeconds(60);
        stage.Tap(pauseWindow, "Button_continue");
        stage.WaitUntilGone(pauseWindow);
        EXPECT_NEAR(ToSeconds(stage.Text(board, "Text_time")), secondsLeft, 1);

        int coins = GlobalInfo::MY_PLAYER_INFO()->Coin();
        stage.PutTogether();
        stage.WaitFor(resultWindow);
        stage.WaitSeconds(1);
        EXPECT_EQ(stage.Text(resultWindow, "Panel_win:Text_win"),
                  LocalizeModule::GetString("UI_sence_win.normalwin"));
        stage.Tap(resultWindow, "Panel_win:Button_continue");
        stage.WaitUntilGone(board);
        EXPECT_TRUE(stage.Until([&] { return GlobalInfo::MY_PLAYER_INFO()->Coin() > coins; }))
            << "the reward for such a fast solution must include coins";
        EXPECT_EQ(tickets(), ticketsBefore - 1) << "the server must have taken one ticket, too";
        EXPECT_EQ(UIEvents::UI_GameEntry_Event::GetCurrentGameEntryUI(), "UI_city.prefab");
        stage.WaitSeconds(40);  // until the closed windows are unloaded
    }
}

TEST(Jigsaw, QuittingAJigsawStartedFromTheCaseFileLeadsToTheCity) {
    JigsawStage stage;
    stage.EnterCityAndCollectReward();
    stage.UnlockAllScenes();
    stage.AddProp(ticket, 1);
    stage.WaitSeconds(1);
    stage.Tap("UI_mainpanel_1", "Panel_down:grid:Toggle_1");  // the case file
    stage.WaitFor(caseFile);
    CommonHelper::OpenEnterGameSceneUI(scene, /*chapter=*/{});  // as a button in the case file does
    stage.Tap(startPanel, "btn_action");
    stage.WaitFor(instructions);
    stage.Tap(instructions, "Button_continue");
    stage.WaitFor(board);
    stage.WaitSeconds(3);  // until the pieces have arrived
    stage.Tap(board, "Button_pause");
    stage.WaitFor(pauseWindow);
    stage.Tap(pauseWindow, "Button_quit");
    stage.WaitUntilGone(board);
    EXPECT_EQ(UIEvents::UI_GameEntry_Event::GetCurrentGameEntryUI(), "UI_city.prefab");
}

// While a jigsaw is starting, another request times out. This opens the dialog about the lost connection.
TEST(Jigsaw, WaitsWhileTheConnectionDialogIsOpen) {
    JigsawStage stage;
    stage.EnterCityAndCollectReward();
    stage.UnlockAllScenes();
    stage.AddProp(ticket, 1);
    stage.WaitSeconds(1);
    CommonHelper::OpenEnterGameSceneUI(scene, /*chapter=*/{});
    stage.Tap(startPanel, "btn_action");
    stage.WaitFor(instructions);
    stage.WaitSeconds(1);
    SetReplyDelay(/*seconds=*/4);  // so that the board opens after the dialog
    stage.Tap(instructions, "Button_continue");
    constexpr int anyRequest = 0;
    EngineCore::EngineCoreEvents::SystemEvents::OnSendingSyncMsgCallback(anyRequest,
                                                                         EngineCore::NetworkStatus::TIMEOUT);
    stage.WaitFor(dialog);
    stage.WaitFor(board);
    auto secondsLeft = [&] { return ToSeconds(stage.Text(board, "Text_time")); };
    int before = secondsLeft();
    stage.WaitSeconds(20);
    EXPECT_EQ(secondsLeft(), before);
    stage.Tap(dialog, reconnectButton);
    stage.WaitSeconds(10);
    EXPECT_LT(secondsLeft(), before);
}

// The connection is lost when the player joins the last pieces. Then they log in again, and a second outage
// loses the claim.
TEST(Jigsaw, AJigsawThatWasSolvedOfflineIsRewardedOnceAtTheNextLogin) {
    JigsawStage stage;
    stage.EnterCityAndCollectReward();
    stage.UnlockAllScenes();
    stage.AddProp(ticket, 2);
    stage.WaitSeconds(1);
    int coins = GlobalInfo::MY_PLAYER_INFO()->Coin();
    CommonHelper::OpenEnterGameSceneUI(scene, /*chapter=*/{});
    stage.Tap(startPanel, "btn_action");
    stage.Tap(instructions, "Button_continue");
    stage.WaitFor(board);
    stage.WaitSeconds(3);  // until the pieces have arrived
    AllowConnectionErrors();
    int claims = 0;
    for (auto* event : {&NetWorkEvents::SendMsg, &NetWorkEvents::SendAsyncMsg})
        *event = Bind([&, send = *event](const NetWorkEvents::Request& request) {
            if (dynamic_cast<const CSFinishRequest*>(request.get()) && ++claims <= 2) stage.server.Stop();
            send(request);
        });
    stage.PutTogether();
    stage.WaitFor(dialog);
    stage.server.Start();
    stage.Tap(dialog, "Panel_use:two:btn1");  // "Sign in again"
    stage.WaitFor("UI_login_1");
    stage.WaitSeconds(1);
    stage.Tap("UI_login_1", "btn_play");
    stage.WaitFor(dialog);
    stage.server.Start();
    stage.Tap(dialog, reconnectButton);
    int reward = ConfJigsawScene::Get(scene)->TimedRewards()[0].amount;
    for (int logins = 1; logins <= 2; ++logins) {
        ReturnToMainScreen(stage);
        stage.WaitSeconds(5);  // until the reward has arrived
        EXPECT_EQ(GlobalInfo::MY_PLAYER_INFO()->Coin(), coins + reward) << "login " << logins;
        auto* tickets = GlobalInfo::MY_PLAYER_INFO()->GetBagInfosByID(ticket);
        EXPECT_EQ(tickets ? tickets->count : 0, 1) << "login " << logins;
        stage.server.LogInElsewhere();  // ends the client's session
        stage.WaitSeconds(5);
    }
}

// Starts with the board of a jigsaw. The test takes the place of the game server.
struct JigsawWithoutServer : testing::Test {
    JigsawStage stage;
    std::vector<std::string> requests;  // message names, in order
    std::string lastSound;

    JigsawWithoutServer() {
        stage.WaitFor("UI_login_1");
        LoadShaders(stage);  // for the outlines and shadows of the pieces
        EngineCore::FrameMgr::Instance().HideAllFrames();
        stage.WaitSeconds(1);
        NetWorkEvents::SendMsg = Bind([this](const NetWorkEvents::Request& request) {
            requests.emplace_back(request->GetDescriptor()->name());
        });
        NetWorkEvents::SendAsyncMsg = Bind([](const NetWorkEvents::Request&) {});
        EngineCore::EngineCoreEvents::AudioEvents::PlayEffectAudio =
            Bind([this](const std::string& name, Weak<SceneObject>) {
                lastSound = name;
                return Weak<AudioSource>();
            });
        GlobalInfo::MY_PLAYER_ID = 7;
        PlayerInfoManager::Instance().AddPlayerInfo(Platform::Make<PlayerInfo>(7));
        OpenBoard();
    }
    void OpenBoard() {
        constexpr int64_t jigsawId = 1;  // Its data lists the pieces with their textures.
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam(
            {.UIName = board + ".prefab", .Param = std::vector<int64_t>{scene, jigsawId}});
        stage.WaitFor(board);
        stage.WaitSeconds(3);  // until the pieces have arrived
    }
    void ReturnToStartPanel() {
        Receive(SCQuitResponse());
        stage.WaitUntilGone(board);
        requests.clear();
        CommonHelper::OpenEnterGameSceneUI(scene, /*chapter=*/{});
        stage.WaitFor(startPanel);
    }
    void SetPosition(const std::string& piece, const Vec2& position) {
        stage.Piece(piece)->GetTransform()->SetPosition({position, 0});
    }
    void PutPiece01BesideThreeNeighbours() {
        SetPosition("00", {0, 0});
        SetPosition("02", {247, 0});
        SetPosition("11", {120, -131});
        SetPosition("01", {128, 5});
        stage.Piece("01")->SetSiblingIndex(static_cast<int>(stage.Panel()->ChildCount()));  // in front
    }
};

// Pieces snap together within 16 units, diagonal neighbours within 10.
TEST_F(JigsawWithoutServer, JoinsNeighboursThatAreDroppedCloseEnough) {
    struct Case {
        std::string moved, other;
        Vec2 target;  // the position that is tried; the other piece is at {0, 0}
        Vec2 offset;  // how far from the target the moved piece is dropped
        bool joins;
    };
    const float size = 120;  // of a piece
    for (auto& [moved, other, target, offset, joins] : {
             Case{"01", "00", {size, 0}, {15.9f, 0}, true},
             Case{"01", "00", {size, 0}, {0, 16.1f}, false},
             Case{"00", "01", {-size, 0}, {0, -15.9f}, true},
             Case{"10", "00", {0, -size}, {11, 11}, true},
             Case{"10", "00", {0, size}, {0, 0}, false},  // the wrong side
             Case{"11", "00", {size, -size}, {7, 7}, true},
             Case{"11", "00", {size, -size}, {7.2f, 7.2f}, false},
             Case{"02", "00", {2 * size, 0}, {0, 0}, false},  // not neighbours, like the next pair
             Case{"10", "03", {size, 0}, {0, 0}, false},
         }) {
        EngineCore::EngineCoreEvents::UIEvent::HideUIEvent(board + ".prefab");
        stage.WaitUntilGone(board);
        OpenBoard();
        SetPosition(other, {0, 0});
        SetPosition(moved, target + offset);
        stage.PickUpAndDrop(moved);
        EXPECT_EQ(stage.IsTakenOver(other), joins)
            << moved << " and " << other << ", offset " << offset.x << " " << offset.y;
        EXPECT_EQ(lastSound, joins ? "jigsaw_putdone" : "jigsaw_put");
        if (joins) {
            EXPECT_TRUE(Near(Vec2(stage.Piece(moved)->GetTransform()->Position()), target))
                << moved << " must move to its exact position";
        }
    }
}

// Piece 01 is close to three neighbours. Each tap joins one of them.
TEST_F(JigsawWithoutServer, ATapOnAPieceJoinsOneNeighbour) {
    PutPiece01BesideThreeNeighbours();
    auto tap = [&] { stage.TapAt(AutoPlayer::CentreOf(*stage.Piece("01"))); };
    for (auto* neighbour : {"00", "02", "11"}) {
        EXPECT_FALSE(stage.IsTakenOver(neighbour)) << neighbour;
        tap();
        EXPECT_TRUE(stage.IsTakenOver(neighbour)) << neighbour;
        EXPECT_EQ(lastSound, "jigsaw_putdone");
        stage.WaitSeconds(0.5f);
    }
    tap();
    EXPECT_EQ(lastSound, "jigsaw_put") << "no neighbour is left to join";
}

TEST_F(JigsawWithoutServer, ADropJoinsOneNeighbourEvenIfAnotherFingerDragsToo) {
    PutPiece01BesideThreeNeighbours();
    SetPosition("33", {-200, 100});
    auto position = AutoPlayer::CentreOf(*stage.Piece("01")),
         other = AutoPlayer::CentreOf(*stage.Piece("33"));
    stage.Press(position);
    stage.Press(other, /*finger=*/1);
    stage.Move(position + Vec2(60, 0));
    stage.Move(other + Vec2(0, 60), /*seconds=*/0, /*finger=*/1);
    stage.Release(/*finger=*/1);
    stage.Move(position);
    stage.Release();
    int joined = 0;
    for (auto* neighbour : {"00", "02", "11"}) joined += stage.IsTakenOver(neighbour);
    EXPECT_EQ(joined, 1);
}

TEST_F(JigsawWithoutServer, IsCompleteWhenOnlySmallGapsAreLeft) {
    const float size = 120;  // of a piece
    auto place = [&](int row, int column, float gap) {
        SetPosition(std::to_string(row) + std::to_string(column), {size * column + gap, -size * row});
    };
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column) place(row, column, /*gap=*/(row + column) % 2 ? 9 : 0);
    place(3, 3, /*gap=*/40);
    stage.PickUpAndDrop("00");
    EXPECT_THAT(requests, Not(Contains("CSFinishRequest"))) << "piece 33 is too far away";
    place(3, 3, /*gap=*/9);
    stage.PickUpAndDrop("33");
    EXPECT_THAT(requests, Contains("CSFinishRequest"));
}

// Row 1 is dropped between two parts that are 12 units off from each other. It is near enough only to row 0,
// but fits to both parts when it has joined that one.
TEST_F(JigsawWithoutServer, IsCompleteIfTheLastJoinClosesTheGaps) {
    const float size = 120;  // of a piece
    auto place = [&](int row, int column, const Vec2& position) {
        SetPosition(std::to_string(row) + std::to_string(column), position);
    };
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            place(row, column, row == 1 ? Vec2(size * column, 0) : Vec2(5000 + 1000 * row + 300 * column, 0));
    for (auto* piece : {"11", "12", "13"}) stage.PickUpAndDrop(piece);
    for (int row : {0, 2, 3})
        for (int column = 0; column < 4; ++column)
            place(row, column, {size * column + (row == 0 ? 8 : 20), size - size * row});
    stage.PickUpAndDrop("13");
    EXPECT_THAT(requests, Contains("CSFinishRequest"));
}

TEST_F(JigsawWithoutServer, SendsUnansweredRequestsAgainAfterAReconnect) {
    EXPECT_THAT(requests, ElementsAre("CSStartRequest"));  // starts the server's clock
    Receive(SCStartResponse());
    stage.PutTogether();
    EXPECT_THAT(requests, ElementsAre("CSStartRequest", "CSFinishRequest"));
    UIEvents::UI_Jigsaw_Event::OnPause(/*isConnectionLost=*/true);
    Receive(SCJigsawReconnectResponse());
    EXPECT_THAT(requests, ElementsAre("CSStartRequest", "CSFinishRequest", "CSFinishRequest"));
    stage.WaitSeconds(TimeLimit() + 10);
    EXPECT_THAT(stage.Windows(), Not(Contains(resultWindow)))
        << "the clock must stop when the jigsaw is complete";

    SCFinishResponse reply;
    reply.set_propid(ticket);  // the reward
    Receive(reply);
    Receive(reply);
    EXPECT_EQ(GlobalInfo::MY_PLAYER_INFO()->GetBagInfosByID(ticket)->count, 1)
        << "the second reply must not give a second reward";
    stage.WaitFor(resultWindow);
    EXPECT_TRUE(stage.Find(resultWindow, "Panel_win")->IsActive());
}

TEST_F(JigsawWithoutServer, EnlargesTheCompletePictureBeforeTheResultOpens) {
    stage.PutTogether();
    Receive(SCFinishResponse());
    stage.WaitSeconds(1.4f);  // The picture grows for 1.5 s.
    EXPECT_THAT(stage.Windows(), ElementsAre(board));
    EXPECT_FALSE(stage.Find(board, "Button_pause")->IsActive());
    stage.WaitSeconds(0.4f);
    EXPECT_FLOAT_EQ(stage.Panel()->GetTransform()->LocalScale().x, 1.15f);
    EXPECT_THAT(stage.Windows(), Contains(resultWindow));
}

TEST_F(JigsawWithoutServer, CannotBePausedWhileItsResultIsLoading) {
    stage.PutTogether();
    Receive(SCFinishResponse());
    stage.WaitSeconds(1);
    ASSERT_TRUE(stage.Until([&] { return stage.Find(board, "Button_pause")->IsActive(); }));
    stage.Tap(board, "Button_pause");
    stage.WaitFor(resultWindow);
    stage.WaitSeconds(1);
    EXPECT_THAT(stage.Windows(), Not(Contains(pauseWindow)))
        << "a pause window would stay after the result has closed";
}

TEST_F(JigsawWithoutServer, OffersToRetryIfTheServerCannotSaveTheReward) {
    Receive(SCStartResponse());
    stage.PutTogether();
    SCFinishResponse rejection;
    rejection.set_result(cannotSave);
    for (int i = 0; i < 2; ++i) {
        requests.clear();
        ExpectErrorLine("can't save the reward");
        Receive(rejection);
        stage.WaitFor(dialog);
        stage.WaitSeconds(0.5f);
        EXPECT_THAT(stage.Windows(), Not(Contains(resultWindow)));
        stage.Tap(dialog, retryRewardButton);
        EXPECT_THAT(requests, ElementsAre("CSFinishRequest"));
        stage.WaitUntilGone(dialog);
    }
    Receive(SCFinishResponse());
    stage.WaitFor(resultWindow);
    EXPECT_TRUE(stage.Find(resultWindow, "Panel_win")->IsActive());
}

TEST_F(JigsawWithoutServer, IsLostWhenItsTimeIsOverButNotWhileDisconnected) {
    UIEvents::UI_Jigsaw_Event::OnPause(/*isConnectionLost=*/true);
    stage.WaitSeconds(TimeLimit() + 10);
    EXPECT_THAT(stage.Windows(), Not(Contains(resultWindow)));
    UIEvents::UI_Jigsaw_Event::OnPause(/*isConnectionLost=*/false);  // The connection is back.
    stage.WaitSeconds(TimeLimit() + 10);
    EXPECT_THAT(stage.Windows(), Contains(resultWindow));
    EXPECT_FALSE(stage.Find(resultWindow, "Panel_win")->IsActive());
    EXPECT_THAT(requests, Not(Contains("CSFinishRequest")));
}

TEST_F(JigsawWithoutServer, AReconnectDoesNotEndThePause) {
    Receive(SCStartResponse());
    stage.Tap(board, "Button_pause");
    stage.WaitFor(pauseWindow);
    auto timeLeft = stage.Text(board, "Text_time");
    UIEvents::UI_Jigsaw_Event::OnPause(/*isConnectionLost=*/true);
    Receive(SCJigsawReconnectResponse());
    EXPECT_THAT(requests, ElementsAre("CSStartRequest", "CSSuspendRequest", "CSSuspendRequest"))
        << "the first request to pause may have been lost";
    stage.WaitSeconds(10);
    EXPECT_EQ(stage.Text(board, "Text_time"), timeLeft);
    Receive(SCResumeResponse());
    stage.WaitSeconds(10);
    EXPECT_NE(stage.Text(board, "Text_time"), timeLeft);
}

TEST_F(JigsawWithoutServer, PausesWhenTheGameIsMinimised) {
    stage.Minimise(true);
    stage.Minimise(false);
    stage.WaitFor(pauseWindow);
    EXPECT_THAT(requests, ElementsAre("CSStartRequest", "CSSuspendRequest"));
    auto timeLeft = stage.Text(board, "Text_time");
    stage.WaitSeconds(10);
    EXPECT_EQ(stage.Text(board, "Text_time"), timeLeft);
}

// A frame counts as at most 1 s: if the computer is too busy to draw, the player can't play either. Since the
// next frame counts, too, the clock runs for slightly over 1 s, and its whole seconds can drop by 2.
TEST_F(JigsawWithoutServer, AVeryLongFrameCostsAtMostTwoSeconds) {
    int secondsLeft = ToSeconds(stage.Text(board, "Text_time"));
    stage.Frame(/*seconds=*/9);
    stage.Frame();  // must not count the lost time either
    EXPECT_GE(ToSeconds(stage.Text(board, "Text_time")), secondsLeft - 2);
}

TEST_F(JigsawWithoutServer, ClosesWithoutAResultWhenThePlayerQuits) {
    Receive(SCQuitResponse());
    stage.WaitUntilGone(board);
    stage.WaitSeconds(TimeLimit() + 10);
    EXPECT_THAT(stage.Windows(), Not(Contains(resultWindow)));
}

TEST_F(JigsawWithoutServer, QuitsAfterAReconnectIfTheRequestToQuitWasLost) {
    stage.Tap(board, "Button_pause");
    stage.WaitFor(pauseWindow);
    stage.WaitSeconds(1);
    stage.Tap(pauseWindow, "Button_quit");
    requests.clear();
    NetWorkEvents::OnReconnected({EngineCore::MessageDefine::CSQuitRequest});
    EXPECT_THAT(requests, Contains("CSQuitRequest"));
}

TEST_F(JigsawWithoutServer, ItsClockRunsAfterThePlayerHasQuitTheLastOneDuringAPause) {
    stage.Tap(board, "Button_pause");
    stage.WaitFor(pauseWindow);
    stage.WaitSeconds(1);
    stage.Tap(pauseWindow, "Button_quit");
    Receive(SCQuitResponse());
    stage.WaitUntilGone(board);
    OpenBoard();
    int secondsLeft = ToSeconds(stage.Text(board, "Text_time"));
    stage.WaitSeconds(10);
    EXPECT_NEAR(ToSeconds(stage.Text(board, "Text_time")), secondsLeft - 10, 1);
}

TEST_F(JigsawWithoutServer, IsLostIfTheServerRejectsTheSolution) {
    stage.PutTogether();
    SCFinishResponse rejection;
    rejection.set_result(invalidParameter);
    rejection.set_propid(ticket);
    ExpectErrorLine("a parameter is wrong");
    Receive(rejection);
    stage.WaitFor(resultWindow);
    EXPECT_FALSE(stage.Find(resultWindow, "Panel_win")->IsActive());
    EXPECT_EQ(GlobalInfo::MY_PLAYER_INFO()->GetBagInfosByID(ticket), nullptr);
}

TEST_F(JigsawWithoutServer, DoesNotStartWithoutATicket) {
    ReturnToStartPanel();
    EXPECT_EQ(stage.Text(startPanel, "Panel_cost:Image:Text"), "0/1");
    stage.Tap(startPanel, "btn_action");
    stage.WaitFor(dialog);
    EXPECT_THAT(requests, Not(Contains("CSEnterRequest")));  // takes the ticket and opens the board
}

TEST_F(JigsawWithoutServer, DoesNotStartIfAllWindowsCloseDuringTheInstructions) {
    ReturnToStartPanel();
    SCPlayerPropResponse bag;
    bag.add_playerprops()->set_propid(ticket);
    bag.mutable_playerprops(0)->set_count(1);
    Receive(bag);
    stage.Tap(startPanel, "btn_action");
    stage.WaitFor(instructions);
    EngineCore::FrameMgr::Instance().HideAllFrames();
    stage.WaitUntilGone(instructions);
    EXPECT_THAT(requests, Not(Contains("CSEnterRequest")));
}

}  // namespace
