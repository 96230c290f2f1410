// Intro comics, which have pages to read, and comic puzzles, in which the player swaps and turns panels.
#include <gmock/gmock.h>

#include "client/GameHooks.h"
#include "client/services/CommonHelper.h"
#include "client/services/LocalizeModule.h"
#include "events/SystemEvents.h"
#include "events/UIEvent.h"
#include "events/game/CartoonEvents.h"
#include "events/game/NetWorkEvents.h"
#include "game/common/TimedGames.h"
#include "game/story/CartoonDataManager.h"
#include "game/story/CartoonPanels.h"
#include "net/NetworkStatus.h"
#include "platform/canvas/Canvas.h"
#include "platform/canvas/ScreenPoints.h"
#include "platform/render/VideoPlayer.h"
#include "protocol/MessageCatalogue.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"
#include "support/Receive.h"
#include "support/Stage.h"
#include "ui/toolkit/LazyLoad.h"

using namespace QuarinGame;
using namespace GameEvents;
using Platform::Bind;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;

namespace {

const std::string comicWindow = "UI_comics_1", startWindow = "UI_event_start",
                  connectionDialog = "UI_popup_0";
constexpr int64_t introComic = 40001, firstPuzzle = 30001;

struct Comic : testing::Test {
    ClientStage stage;
    std::vector<std::string> requests;  // names of the messages to the server, in order

    Comic() {
        stage.EnterCityAndCollectReward();
        NetWorkEvents::SendMsg =
            Bind([this, send = NetWorkEvents::SendMsg](const NetWorkEvents::Request& request) {
                requests.emplace_back(request->GetDescriptor()->name());
                send(request);
            });
    }
    void TapNext(int page) {
        stage.Tap(comicWindow, "Panel_" + std::to_string(page) + ":Button_next");
        stage.WaitSeconds(0.5f);
    }
    enum class Connection { Stable, LostBeforeReward };  // during the puzzle
    void SolvePuzzle(Connection connection);
};

TEST_F(Comic, ShowsOnePageAtATimeAndRestarts) {
    // The third time, the window must load again: closed windows are unloaded within 40 s.
    for (float secondsBefore : {0, 0, 40}) {
        stage.WaitSeconds(secondsBefore);
        requests.clear();
        GameHooks::Story::OpenIntroComic(introComic);
        stage.WaitFor(comicWindow);
        stage.WaitSeconds(0.5f);
        for (int page = 1; page <= 4; ++page) {
            EXPECT_EQ(stage.Text(comicWindow, "Text_pagenumber"), std::to_string(page) + "/4");
            for (int other = 1; other <= 4; ++other)
                EXPECT_EQ(stage.Find(comicWindow, "Panel_" + std::to_string(other))->IsActive(),
                          other == page);
            TapNext(page);
        }
        stage.WaitUntilGone(comicWindow);
        EXPECT_THAT(requests,
                    ElementsAre("CSCartoonEnterRequest", "CSCartoonRewardRequest", "CSTaskListRequest"));
    }
}

TEST_F(Comic, CanBeSkippedBeforeTheLastPage) {
    int finished = 0;
    UIEvents::UI_StartCartoon_Event::OnFinish += Bind([&] { ++finished; });
    GameHooks::Story::OpenIntroComic(introComic);
    stage.WaitFor(comicWindow);
    stage.WaitSeconds(0.5f);
    TapNext(1);
    UIEvents::UI_StartCartoon_Event::OnSkipCurrentCapter();
    stage.WaitUntilGone(comicWindow);
    EXPECT_EQ(finished, 1);
    // No CSTaskListRequest: after a skip, only the next ping reports completed tasks.
    EXPECT_THAT(requests, ElementsAre("CSCartoonEnterRequest", "CSCartoonRewardRequest"));
}

TEST_F(Comic, RequestsThePlayersNewValuesIfAnIntroHasAReward) {
    GameHooks::Story::OpenIntroComic(introComic);
    stage.WaitFor(comicWindow);
    stage.WaitSeconds(0.5f);
    for (int page = 1; page <= 3; ++page) TapNext(page);
    // Keep the requests from the server, whose intros have no rewards.
    NetWorkEvents::SendMsg = Bind([this](const NetWorkEvents::Request& request) {
        requests.emplace_back(request->GetDescriptor()->name());
    });
    TapNext(4);
    SCCartoonRewardReqsponse reply;
    reply.set_cash(7);
    Receive(reply);
    EXPECT_THAT(requests, Contains("CSPlayerInfoRequest"));
}

TEST_F(Comic, SendsALostRewardRequestAgain) {
    GameHooks::Story::OpenIntroComic(introComic);
    stage.WaitFor(comicWindow);
    stage.WaitSeconds(0.5f);
    for (int page = 1; page <= 3; ++page) TapNext(page);
    AllowConnectionErrors();
    stage.server.Stop();
    TapNext(4);
    stage.WaitFor(connectionDialog);
    stage.server.Start();
    requests.clear();
    stage.WaitSeconds(0.5f);
    stage.Tap(connectionDialog, "Panel_use:two:btn0");  // retry
    EXPECT_TRUE(stage.Until(
        [this] { return std::ranges::count(requests, std::string("CSCartoonRewardRequest")) == 1; }, 5));
}

TEST_F(Comic, SendsNoRequestForComicsWithoutPages) {
    GameHooks::Story::OpenIntroComic(firstPuzzle);  // not an intro comic
    GameHooks::Story::OpenIntroComic(1);            // doesn't exist
    EXPECT_TRUE(requests.empty());
}

TEST_F(Comic, DoesNotOpenIfTheReplyComesAfterTheTimeout) {
    NetWorkEvents::SendMsg = {};
    GameHooks::Story::OpenIntroComic(introComic);
    EngineCore::EngineCoreEvents::SystemEvents::OnSendingSyncMsgCallback(
        EngineCore::MessageDefine::CSCartoonEnterRequest, EngineCore::NetworkStatus::TIMEOUT);
    Receive(SCCartoonEnterResponse());
    stage.WaitSeconds(1);
    EXPECT_THAT(stage.Windows(), Not(Contains(comicWindow)));
}

const std::string puzzleWindow = "UI_Cartoon";

// A comic puzzle has two levels, played one after the other. Each begins with six panels in this order:
//    1 2 3
//    4 5 6
// The player can swap panels 2, 3 and 4, and turn panel 5. Then the button lets a figure walk through the
// panels in order: each one plays a video clip, up to a panel that the figure can't enter.

// Puts a finger on the first point, and moves it to the others in turn. At 0 seconds, each movement takes one
// frame, as on a slow computer.
void Drag(AutoPlayer& player, const std::vector<Platform::Vec2>& points, float seconds = 0.3f) {
    player.Press(points[0]);
    for (auto& point : points) player.Move(point, seconds);
    player.Release();
    player.WaitSeconds(0.6f);  // until the dragged panel has come to rest
}
Platform::Vec2 PanelCentre(const AutoPlayer& player, const std::string& panel) {  // on the screen
    return AutoPlayer::CentreOf(*player.Find(puzzleWindow, "Play_Rect:" + panel));
}
// Drags the first panel over the others to the last one. It swaps cells with each of the panels 2, 3 and 4
// that it passes. The others only lead it around a panel with which it has already swapped.
void DragPanel(AutoPlayer& player, const std::vector<std::string>& panels, float seconds = 0.3f) {
    std::vector<Platform::Vec2> points;
    for (auto& panel : panels) points.push_back(PanelCentre(player, panel));
    Drag(player, points, seconds);
}
// Drags from point to point on panel 5, to turn it about its centre. The points are relative to the centre.
// Returns the panel's rotation in degrees anticlockwise.
const Platform::Vec2 rightSide{40, 0}, topSide{0, 40}, bottomSide{0, -40}, centre{0, 0};
long DragOnPanel5(AutoPlayer& player, std::vector<Platform::Vec2> points, float seconds = 0.3f) {
    for (auto& point : points) point += PanelCentre(player, "5");
    Drag(player, points, seconds);
    return std::lround(player.Find(puzzleWindow, "Play_Rect:5")->GetTransform()->LocalEuler().z) % 360;
}

void Comic::SolvePuzzle(Connection connection) {
    requests.clear();
    stage.UnlockAllScenes();  // including this puzzle
    CommonHelper::OpenEnterGameSceneUI(firstPuzzle, /*chapter=*/{});
    stage.WaitFor(startWindow);
    EXPECT_FALSE(stage.Find(startWindow, "Panel_cost")->IsActive()) << "comic puzzles must cost no energy";
    stage.Tap(startWindow, "Button_action");
    stage.WaitFor(puzzleWindow);
    EXPECT_THAT(stage.Windows(), Not(Contains(comicWindow))) << "the window of intro comics must not open";
    for (int level : {1, 2}) {
        stage.WaitSeconds(1);
        stage.Tap(puzzleWindow, "Button");
        stage.WaitSeconds(8);
        EXPECT_TRUE(stage.Find(puzzleWindow, "no_way")->IsActive())
            << "a cross must mark the panel that the figure can't enter";
        EXPECT_TRUE(stage.Find(puzzleWindow, "Play_Rect:5:turn")->IsActive())
            << "arrows must show that panel 5 can be turned";

        if (level == 1) {  // solved by the order 1 3 4 2 5 6, with panel 5 turned anticlockwise
            DragPanel(stage, {"2", "3", "6", "5", "4"});
            DragOnPanel5(stage, {rightSide, topSide});
        } else {  // solved by the order 1 4 2 3 5 6, with panel 5 turned clockwise
            DragPanel(stage, {"3", "2", "1", "4"}, /*seconds=*/0);
            DragOnPanel5(stage, {rightSide, bottomSide}, /*seconds=*/0);
        }
        EXPECT_FALSE(stage.Find(puzzleWindow, "no_way")->IsActive())
            << "the cross must disappear once a panel has moved";
        EXPECT_THAT(requests, Not(Contains("CSCartoonRewardRequest")));

        stage.Tap(puzzleWindow, "Button");
        if (connection == Connection::LostBeforeReward && level == 2) stage.server.Stop();
        stage.WaitSeconds(1);
        EXPECT_FALSE(stage.Find(puzzleWindow, "Play_Rect:5:turn")->IsActive())
            << "the arrows must be hidden while the clips are played";
        stage.WaitSeconds(7);
    }
    EXPECT_THAT(requests, Contains("CSCartoonRewardRequest"));
    if (connection == Connection::LostBeforeReward) {
        stage.server.Start();
        stage.Tap(connectionDialog, "Panel_use:two:btn0");  // retry
        stage.WaitSeconds(3);
    }
    stage.WaitFor("UI_sence_win");
    stage.WaitUntilGone(puzzleWindow);
    stage.Tap("UI_sence_win", "Panel_win:Button_continue");
    stage.WaitUntilGone("UI_sence_win");
}

TEST_F(Comic, PuzzlesGiveARewardEvenIfTheConnectionIsLost) {
    SolvePuzzle(Connection::Stable);
    stage.WaitSeconds(40);  // until the closed window is unloaded
    AllowConnectionErrors();
    SolvePuzzle(Connection::LostBeforeReward);
}

// The player can only turn panel 5 so that the figure can enter it from the panel to the left. In the first
// level this takes a quarter turn anticlockwise, and is impossible while panel 3 is to the left.
TEST_F(Comic, PuzzlesExplainHowToSwapAndTurnPanels) {
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent(puzzleWindow + ".prefab");  // shows the first level
    stage.WaitFor(puzzleWindow);
    stage.WaitSeconds(1);
    // A tap on panel 5, or a turn that isn't possible, shows a text about turning it.
    auto showsInfo = [&](const char* textKey) {
        return stage.Text(puzzleWindow, "info") == LocalizeModule::GetString(textKey);
    };
    auto positionOf = [&](const char* panel) { return PanelCentre(stage, panel); };
    // A moving hand shows how to swap panels, at the start and after a tap on panel 5 that comes too early,
    // or how to turn panel 5, once a swap has made that possible.
    enum Hint { None, Swap, Turn };
    auto hint = [&] {
        auto hand = stage.Find(puzzleWindow, "hand");
        if (!hand->IsActive()) return None;
        // To show a turn, the hand moves around panel 5.
        return glm::distance(AutoPlayer::CentreOf(*hand), positionOf("5")) < 100 ? Turn : Swap;
    };
    EXPECT_EQ(hint(), Swap);

    auto cellOf2 = positionOf("2"), cellOf3 = positionOf("3"), cellOf4 = positionOf("4");
    DragPanel(stage, {"2", "3", "6", "5", "4"});
    EXPECT_TRUE(Platform::Near(positionOf("2"), cellOf4));
    EXPECT_TRUE(Platform::Near(positionOf("3"), cellOf2)) << "must keep its new cell when the drag continues";
    EXPECT_TRUE(Platform::Near(positionOf("4"), cellOf3));

    EXPECT_EQ(hint(), Turn);
    EXPECT_EQ(DragOnPanel5(stage, {rightSide, bottomSide}), 0) << "must not turn clockwise";
    EXPECT_TRUE(showsInfo("comic.puzzle.turn"));

    DragPanel(stage, {"2", "3"});  // now panel 3 is to the left of panel 5
    EXPECT_EQ(hint(), None);
    stage.TapAt(positionOf("5"));
    EXPECT_TRUE(showsInfo("comic.puzzle.early"));
    EXPECT_EQ(hint(), Swap);

    DragPanel(stage, {"2", "3"});  // swaps them back
    stage.TapAt(positionOf("5"));
    EXPECT_TRUE(showsInfo("comic.puzzle.turn"));
    EXPECT_EQ(DragOnPanel5(stage, {rightSide, centre}), 0) << "a drag to the centre must not turn the panel";

    // Makes the needed quarter turn, and goes on towards the left side. That would turn the panel too far.
    DragOnPanel5(stage, {rightSide, topSide, {-40, 20}});
    EXPECT_FALSE(showsInfo("comic.puzzle.fits")) << "must explain nothing after a successful turn";
    stage.TapAt(positionOf("5"));
    EXPECT_TRUE(showsInfo("comic.puzzle.fits"));
}

using Panel = CartoonFixed;  // the component of all panels, not only of fixed ones

// Each clip of a panel leads the figure from one of eight doors to another. The doors are numbered clockwise,
// two on each side, from the top left. They turn with the panel. Their places ("slots") keep their numbers.
TEST(ComicPanels, ChooseTheClipByEntranceAndDirection) {
    using Direction = ENUM_ITEM_DIRECTION;
    constexpr int noClip = -1;
    struct {
        std::vector<std::string> clips;  // The names consist of page, panel, entrance door and exit door.
        Direction direction;
        int previousExitSlot;  // Slot 4 of the previous panel leads to slot 7 of this one, and 3 to 8.
        int exitSlot;          // of the chosen clip; 0 (lost) and 9 (won) end the game
    } cases[] = {
        // Not turned: each door is in the slot with the same number.
        {{"1-1-7-3", "1-1-8-9"}, Direction::E_LEFT, 4, 3},
        {{"1-1-7-3", "1-1-8-9"}, Direction::E_LEFT, 3, 9},
        // Turned a quarter clockwise: door 5 is in slot 7, and door 1 in slot 3.
        {{"1-1-7-3", "1-1-8-9"}, Direction::E_UP, 4, noClip},
        {{"1-1-5-1"}, Direction::E_UP, 4, 3},
        {{"1-1-5-0"}, Direction::E_UP, 4, 0},
        // Turned a quarter anticlockwise: door 1 is in slot 7, and door 5 in slot 3.
        {{"1-1-1-5"}, Direction::E_DOWN, 4, 3},
        // Turned by half: door 3 is in slot 7, and door 7 in slot 3.
        {{"1-1-3-7"}, Direction::E_RIGHT, 4, 3},
    };
    for (auto& [clips, direction, previousExitSlot, exitSlot] : cases) {
        auto panel = Platform::Make<Panel>();
        for (auto& name : clips) panel->Add(name, {});
        panel->doorDirection = direction;
        auto clip = panel->GetVideo(previousExitSlot);
        EXPECT_EQ(clip ? clip->exitSlot : noClip, exitSlot)
            << clips[0] << " in direction " << static_cast<int>(direction);
    }
}

TEST(ComicPanels, IgnoreClipsWithInvalidNames) {
    auto panel = Platform::Make<Panel>();
    for (auto* name : {"1-1-7", "1-1-x-3", "1-1-9-3", "1-1-7-12", "1-1-7-3.mp4"}) {
        ExpectErrorLine(std::string("invalid name of a comic panel's clip: ") + name);
        panel->Add(name, {});
    }
    EXPECT_FALSE(panel->GetVideo(/*previousExitSlot=*/4));
}

// A puzzle whose board has any size. Its cells are numbered from 0 at the top left, and its panels from 1.
struct Puzzle {
    struct StartPanel {
        ENUM_CARTOON_ITEM_TYPE type;
        float degrees = 0;  // how far the template turns it anticlockwise
    };
    static constexpr float cell = 150;
    Stage stage;  // only the window system, without the game and its server
    int columns, rows;

    // clipName: the clip of all panels
    Puzzle(int columns, int rows, const std::vector<StartPanel>& panels,
           const std::string& clipName = "1-1-7-3")
        : columns(columns), rows(rows) {
        auto clip = Platform::Make<Platform::VideoClip>();
        clip->pictures = {Platform::Make<Platform::Texture>(Platform::Pixels{1, 1, std::vector<uint8_t>(4)})};
        stage.AddAsset("1-1-7-3.mp4", clip);
        auto comicPrefab = Platform::SceneObject::CreateTemplate("comic", true);
        comicPrefab->Add<CartoonTemplate>();
        auto board = AddObject(*comicPrefab, "Play_Rect",
                               {0, 0, static_cast<float>(columns) * cell, static_cast<float>(rows) * cell});
        auto record = std::make_shared<CartoonItemJson>();
        record->Item_id = 1001;  // the first level, which the window shows by default
        for (auto& [type, degrees] : panels) {
            bool isLong = type == ENUM_CARTOON_ITEM_TYPE::E_LONGRECT_ROTATE;
            Platform::Rectangle rect{0, 0, isLong ? 2 * cell : cell, cell};  // The window sets the position.
            auto name = std::to_string(record->M_cartoons.size() + 1);
            auto panel = AddObject<Panel>(*board, name, rect);
            panel->Get<Panel>()->m_item_type = type;
            if (isLong) panel->GetRect()->SetPivot({0.75f, 0.5f});  // the centre of the right cell
            panel->GetTransform()->SetLocalEuler({0, 0, degrees});
            AddObject<Platform::VideoPlayer, Platform::RawImage>(*panel, "clip", rect);
            record->M_cartoons.push_back({clipName});
        }
        stage.AddAsset("cartoon-1000.prefab", comicPrefab);  // the prefab of the levels 1000 to 1999
        CartoonDataManager::Instance().AddData(record);
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent("UI_Cartoon.prefab");
        stage.WaitFor(puzzleWindow);
        stage.WaitSeconds(1);
    }
    // The cell on which the panel is; for a long panel the cell about which it turns.
    long CellOf(int panel) {
        auto position =
            stage.Find(puzzleWindow, "Play_Rect:" + std::to_string(panel))->GetRect()->AnchoredPosition();
        // Positions are relative to the centre of the board.
        return std::lround(position.x / cell + static_cast<float>(columns - 1) / 2) +
               columns * std::lround(static_cast<float>(rows - 1) / 2 - position.y / cell);
    }
};

TEST(ComicPuzzle, LongPanelsStartInTheDirectionOfTheTemplate) {
    using enum ENUM_CARTOON_ITEM_TYPE;
    // The free end of the panels points to the left, downwards, upwards and to the right.
    Puzzle puzzle(4, 3,
                  {{E_LONGRECT_ROTATE, 0},
                   {E_LONGRECT_ROTATE, 90},
                   {E_LONGRECT_ROTATE, 270},
                   {E_LONGRECT_ROTATE, 180},
                   {E_SQUARE_FIXED},
                   {E_SQUARE_FIXED},
                   {E_SQUARE_FIXED},
                   {E_SQUARE_FIXED}});
    std::vector<long> cells;
    for (int panel = 1; panel <= 8; ++panel) cells.push_back(puzzle.CellOf(panel));
    EXPECT_THAT(cells, ElementsAre(1, 2, 7, 4, 8, 9, 10, 11));
}

TEST(ComicPuzzle, PanelsCanBeDraggedBeforeTheirClipsHaveLoaded) {
    using enum ENUM_CARTOON_ITEM_TYPE;
    for (int i = 0; i < 2; ++i) ExpectErrorLine("can not find asset: missing.mp4");
    Puzzle puzzle(3, 2, {{E_LONGRECT_ROTATE}, {E_SQUARE_DRAG}}, "missing");
    for (auto* panel : {"2", "1"}) {  // Both are still in the middle of the board, panel 2 in front.
        auto leftHalf = PanelCentre(puzzle.stage, panel) - Platform::Vec2(50, 0);
        Drag(puzzle.stage, {leftHalf, leftHalf + Platform::Vec2(0, 100)});
    }
}

// Panel 1 is long: it covers cells 0 and 1 and turns about cell 1. Panels 2 to 4 are on cells 2 to 4 and can
// be moved. Panel 5 on cell 5 is fixed.
TEST(ComicPuzzle, ALongPanelTurnsOntoCellsWhosePanelsCanMove) {
    using enum ENUM_CARTOON_ITEM_TYPE;
    Puzzle puzzle(3, 2,
                  {{E_LONGRECT_ROTATE}, {E_SQUARE_DRAG}, {E_SQUARE_DRAG}, {E_SQUARE_DRAG}, {E_SQUARE_FIXED}});
    auto& stage = puzzle.stage;
    // Drags the end of the long panel from one side of cell 1 to another. Returns the panel's rotation.
    using Side = Platform::Vec2;
    const Side left{-1, 0}, right{1, 0}, above{0, 1}, below{0, -1};
    auto turn = [&](Side from, Side to) {
        auto panel = stage.Find(puzzleWindow, "Play_Rect:1");
        auto screenPoint = [&](Side side) {
            constexpr float distance = 110;  // from the centre of cell 1 into the neighbouring cell
            auto point = panel->GetRect()->AnchoredPosition() + side * distance;
            auto world = panel->Parent()->GetTransform()->ToWorld(Platform::Vec3(point, 0));
            return Platform::WorldToScreen(world, KXGUI::KXGUITools::UICamera.Get());
        };
        Drag(stage, {screenPoint(from), screenPoint(to)});
        return std::lround(panel->GetTransform()->LocalEuler().z) % 360;
    };
    EXPECT_EQ(puzzle.CellOf(1), 1);
    EXPECT_EQ(turn(left, above), 0) << "must not turn out of the board";
    EXPECT_EQ(turn(left, below), 90);
    EXPECT_EQ(puzzle.CellOf(4), 0) << "the panel from below must move to the cell that became free";
    EXPECT_EQ(turn(below, right), 180);
    EXPECT_EQ(puzzle.CellOf(2), 4) << "the panel from the right must move to the cell that became free";
    EXPECT_EQ(puzzle.CellOf(1), 1);
}

}  // namespace
