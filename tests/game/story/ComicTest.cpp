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

const std::string comicWindow = "UI_comics_1", startPanel = "UI_event_start", connectionDialog = "UI_popup_0";
constexpr int64_t introComic = 40001, firstPuzzle = 30001;

struct Comic : testing::Test {
    ClientStage stage;
    std::vector<std::string> requests;  // message names, in order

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
        GameHooks::Story::OpenStartCartoon(introComic);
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
    GameHooks::Story::OpenStartCartoon(introComic);
    stage.WaitFor(comicWindow);
    stage.WaitSeconds(0.5f);
    TapNext(1);
    UIEvents::UI_StartCartoon_Event::OnSkipCurrentCapter();
    stage.WaitUntilGone(comicWindow);
    EXPECT_EQ(finished, 1);
    // No CSTaskListRequest: after a skip, only the next ping reports completed tasks.
    EXPECT_THAT(requests, ElementsAre("CSCartoonEnterRequest", "CSCartoonRewardRequest"));
}

TEST_F(Comic, SendsALostRewardRequestAgain) {
    GameHooks::Story::OpenStartCartoon(introComic);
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

TEST_F(Comic, SendsNoRequestWithoutPages) {
    GameHooks::Story::OpenStartCartoon(firstPuzzle);  // not an intro comic
    GameHooks::Story::OpenStartCartoon(1);            // doesn't exist
    EXPECT_TRUE(requests.empty());
}

TEST_F(Comic, DoesNotOpenIfTheReplyComesAfterTheTimeout) {
    NetWorkEvents::SendMsg = {};
    GameHooks::Story::OpenStartCartoon(introComic);
    EngineCore::EngineCoreEvents::SystemEvents::OnSendingSyncMsgCallback(
        EngineCore::MessageDefine::CSCartoonEnterRequest, EngineCore::NetworkStatus::TIMEOUT);
    Receive(SCCartoonEnterResponse());
    stage.WaitSeconds(1);
    EXPECT_THAT(stage.Windows(), Not(Contains(comicWindow)));
}

const std::string puzzleWindow = "UI_Cartoon";

// Puts a finger on the first point, and moves it to the others in turn.
void Drag(AutoPlayer& player, const std::vector<Platform::Vec2>& points) {
    player.Press(points[0]);
    for (auto& point : points) player.Move(point, 0.3f);
    player.Release();
    player.WaitSeconds(0.6f);  // until the dragged panel has come to rest
}
// Centre of a panel on the screen. The panels are named "1" to "6". At first 1 to 3 are in the upper row, and
// 4 to 6 in the lower one.
Platform::Vec2 PanelCentre(const AutoPlayer& player, const std::string& panel) {
    return AutoPlayer::CentreOf(*player.Find(puzzleWindow, "Play_Rect:" + panel));
}

void Comic::SolvePuzzle(Connection connection) {
    requests.clear();
    stage.UnlockAllScenes();  // also this puzzle
    CommonHelper::OpenEnterGameSceneUI(firstPuzzle, /*chapter=*/{});
    stage.WaitFor(startPanel);
    EXPECT_FALSE(stage.Find(startPanel, "Panel_cost")->IsActive()) << "comic puzzles must cost no energy";
    stage.Tap(startPanel, "Button_action");
    stage.WaitFor(puzzleWindow);
    EXPECT_THAT(stage.Windows(), Not(Contains(comicWindow))) << "the window of intro comics must not open";
    for (int level : {1, 2}) {  // The puzzle has two levels, played one after the other.
        stage.WaitSeconds(1);
        // The button plays one video clip of each panel in turn, up to a panel that the figure in the clips
        // can't enter. A cross ("no_way") marks that panel.
        stage.Tap(puzzleWindow, "Button");
        stage.WaitSeconds(8);
        EXPECT_TRUE(stage.Find(puzzleWindow, "no_way")->IsActive());
        EXPECT_TRUE(stage.Find(puzzleWindow, "Play_Rect:5:turn")->IsActive())
            << "arrows must show that panel 5 can be turned";

        // Solves the puzzle. The first drag puts all panels in order: the dragged panel swaps with each of
        // the movable panels 2, 3 and 4 that it passes. The second drag turns panel 5.
        auto centre = [&](const char* panel) { return PanelCentre(stage, panel); };
        if (level == 1)
            Drag(stage, {centre("2"), centre("3"), centre("6"), centre("5"), centre("4")});
        else
            Drag(stage, {centre("3"), centre("2"), centre("1"), centre("4")});
        Drag(stage,
             {centre("5") + Platform::Vec2(40, 0), centre("5") + Platform::Vec2(0, level == 1 ? 40 : -40)});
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

// Panels 2, 3 and 4 can be swapped. Panel 5 can only be turned, and only while panel 2 is to the left of it.
// A tap on panel 5 explains how to turn it, or why that isn't possible or needed.
TEST_F(Comic, PuzzlesShowHowPanelsMove) {
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent(puzzleWindow + ".prefab");
    stage.WaitFor(puzzleWindow);
    stage.WaitSeconds(1);
    auto showsInfo = [&](const char* textKey) {
        return stage.Text(puzzleWindow, "info") == LocalizeModule::GetString(textKey);
    };
    auto centre = [&](const char* panel) { return PanelCentre(stage, panel); };
    // A moving hand shows a swap at the start, and after a tap on panel 5 that comes too early. It shows a
    // turn as soon as panel 5 can be turned.
    enum Hint { None, Swap, Turn };
    auto hint = [&] {
        auto hand = stage.Find(puzzleWindow, "hand");
        if (!hand->IsActive()) return None;
        // To show a turn, the hand moves around panel 5.
        return glm::distance(AutoPlayer::CentreOf(*hand), centre("5")) < 100 ? Turn : Swap;
    };
    EXPECT_EQ(hint(), Swap);

    auto cellOf2 = centre("2"), cellOf3 = centre("3"), cellOf4 = centre("4");
    Drag(stage, {cellOf2, cellOf3, centre("6"), centre("5"), cellOf4});
    EXPECT_TRUE(Platform::Near(centre("2"), cellOf4));
    EXPECT_TRUE(Platform::Near(centre("3"), cellOf2)) << "must keep its new cell when the drag continues";
    EXPECT_TRUE(Platform::Near(centre("4"), cellOf3));

    // Drags from the right of panel 5 to above it (positive y) or below it. Returns the panel's rotation.
    auto turn = [&](float y) {
        auto middle = centre("5");
        Drag(stage, {middle + Platform::Vec2(40, 0), middle + Platform::Vec2(0, y)});
        return std::lround(stage.Find(puzzleWindow, "Play_Rect:5")->GetTransform()->LocalEuler().z) % 360;
    };
    EXPECT_EQ(hint(), Turn);
    EXPECT_EQ(turn(-40), 0) << "must not turn clockwise";
    EXPECT_TRUE(showsInfo("comic.puzzle.turn"));

    Drag(stage, {centre("2"), centre("3")});  // now panel 3 is to the left of panel 5
    EXPECT_EQ(hint(), None);
    stage.TapAt(centre("5"));
    EXPECT_TRUE(showsInfo("comic.puzzle.early"));
    EXPECT_EQ(hint(), Swap);

    Drag(stage, {centre("2"), centre("3")});  // swaps them back
    stage.TapAt(centre("5"));
    EXPECT_TRUE(showsInfo("comic.puzzle.turn"));
    EXPECT_EQ(turn(0), 0) << "a drag to the centre must not turn the panel";

    // Turns panel 5 anticlockwise, so that the figure in the clips can enter it.
    auto middle = centre("5");
    Drag(stage,
         {middle + Platform::Vec2(40, 0), middle + Platform::Vec2(0, 40), middle + Platform::Vec2(-40, 20)});
    EXPECT_FALSE(showsInfo("comic.puzzle.fits")) << "a successful turn must not be explained";
    stage.TapAt(centre("5"));
    EXPECT_TRUE(showsInfo("comic.puzzle.fits"));
}

using Panel = CartoonFixed;  // the component of all panels, not only of fixed ones

// In each clip of a panel, a figure enters through one of eight doors and leaves through another. The doors
// turn with the panel. Their places ("slots") don't turn, and always have these numbers:
//      1 2
//    8     3
//    7     4
//      6 5
TEST(ComicPanels, ChooseTheClipByEntranceAndDirection) {
    // In the order of quarter turns anticlockwise: E_LEFT, E_DOWN, E_RIGHT, E_UP. With E_LEFT, the panel
    // isn't turned, and each door is in the slot with its own number.
    using Direction = ENUM_ITEM_DIRECTION;
    constexpr int noClip = -1;
    struct {
        std::vector<std::string> clips;  // The names consist of page, panel, entrance door and exit door.
        Direction direction;
        int previousExitSlot;  // From slot 4 of the previous panel, the figure enters slot 7 of this one.
        int exitSlot;          // of the chosen clip; 0 (lost) and 9 (won) end the game
    } cases[] = {
        {{"1-1-7-3", "1-1-8-9"}, Direction::E_LEFT, 4, 3},
        {{"1-1-7-3", "1-1-8-9"}, Direction::E_LEFT, 3, 9},
        {{"1-1-7-3", "1-1-8-9"}, Direction::E_UP, 4, noClip},
        {{"1-1-5-1"}, Direction::E_UP, 4, 3},
        {{"1-1-5-0"}, Direction::E_UP, 4, 0},
        {{"1-1-1-5"}, Direction::E_DOWN, 4, 3},
        {{"1-1-3-7"}, Direction::E_RIGHT, 4, 3},
    };
    for (auto& [clips, direction, previousExitSlot, exitSlot] : cases) {
        auto panel = Platform::Make<Panel>();
        for (auto& name : clips) panel->Add(name, {});
        panel->direction = direction;
        auto item = panel->GetVideo(previousExitSlot);
        EXPECT_EQ(item ? item->m_exit : noClip, exitSlot)
            << clips[0] << " in direction " << static_cast<int>(direction);
    }
}

TEST(ComicPanels, IgnoreClipsWithInvalidNames) {
    auto panel = Platform::Make<Panel>();
    for (auto* name : {"1-1-7", "1-1-x-3", "1-1-9-3", "1-1-7-12", "1-1-7-3.mp4"}) {
        ExpectErrorLine(std::string("invalid name of a comic panel's clip: ") + name);
        panel->Add(name, {});
    }
    EXPECT_FALSE(panel->GetVideo(4));
}

// A board of 3 x 2 cells, numbered from 0 at the top left. Panel 1 is long: it covers cells 0 and 1 and turns
// about cell 1. Panels 2 to 4 are on cells 2 to 4 and can be moved. Panel 5 on cell 5 is fixed.
TEST(ComicPuzzle, ALongPanelTurnsAndSwapsCellsWithPanelsThatCanMove) {
    Stage stage;  // only the window system, unlike ClientStage
    auto clip = Platform::Make<Platform::VideoClip>();
    clip->pictures = {Platform::Make<Platform::Texture>(Platform::Pixels{1, 1, std::vector<uint8_t>(4)})};
    stage.AddAsset("1-1-7-3.mp4", clip);
    constexpr float cell = 150;
    auto comicPrefab = Platform::SceneObject::CreateTemplate("comic", true);
    comicPrefab->Add<CartoonTemplate>();
    auto board = AddObject(*comicPrefab, "Play_Rect", {0, 0, 3 * cell, 2 * cell});
    auto record = std::make_shared<CartoonItemJson>();
    record->Item_id = 1001;  // the first level, which the window shows by default
    using enum ENUM_CARTOON_ITEM_TYPE;
    for (auto type : {E_LONGRECT_ROTATE, E_SQUARE_DRAG, E_SQUARE_DRAG, E_SQUARE_DRAG, E_SQUARE_FIXED}) {
        bool isLong = type == E_LONGRECT_ROTATE;
        Platform::Rectangle rect{0, 0, isLong ? 2 * cell : cell, cell};  // The window sets the position.
        auto name = std::to_string(record->M_cartoons.size() + 1);
        auto panel = AddObject<Panel>(*board, name, rect);
        panel->Get<Panel>()->m_item_type = type;
        if (isLong) panel->GetRect()->SetPivot({0.75f, 0.5f});  // the centre of the right cell
        AddObject<Platform::VideoPlayer, Platform::RawImage>(*panel, "clip", rect);
        record->M_cartoons.push_back({"1-1-7-3"});
    }
    stage.AddAsset("cartoon-1000.prefab", comicPrefab);  // the prefab of the levels 1000 to 1999
    CartoonDataManager::Instance().AddData(record);
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent("UI_Cartoon.prefab");
    stage.WaitFor(puzzleWindow);
    stage.WaitSeconds(1);

    // The cell on which the panel is; for the long panel the cell about which it turns.
    auto cellOf = [&](const std::string& panel) {
        auto position = stage.Find(puzzleWindow, "Play_Rect:" + panel)->GetRect()->AnchoredPosition();
        return 3 * std::lround((cell / 2 - position.y) / cell) + std::lround((position.x + cell) / cell);
    };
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
    EXPECT_EQ(cellOf("1"), 1);
    EXPECT_EQ(turn(left, above), 0) << "must not turn out of the board";
    EXPECT_EQ(turn(left, below), 90);
    EXPECT_EQ(cellOf("4"), 0) << "the panel from below must move to the cell that became free";
    EXPECT_EQ(turn(below, right), 180);
    EXPECT_EQ(cellOf("2"), 4) << "the panel from the right must move to the cell that became free";
    EXPECT_EQ(cellOf("1"), 1);
}

}  // namespace
