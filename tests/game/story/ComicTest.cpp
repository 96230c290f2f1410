// Intro comics and comic puzzles.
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
#include "net/MessageHandler.h"
#include "net/NetworkStatus.h"
#include "platform/canvas/Canvas.h"
#include "platform/canvas/ScreenPoints.h"
#include "platform/render/VideoPlayer.h"
#include "protocol/MessageCatalogue.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"
#include "support/Stage.h"
#include "ui/toolkit/LazyLoad.h"

using namespace QuarinGame;
using namespace GameEvents;
using Platform::Bind;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;

namespace {

const std::string comic = "UI_comics_1";

struct Comic : testing::Test {
    ClientStage stage;
    std::vector<std::string> requests;  // message names, in order

    Comic() {
        stage.EnterCityAndCollectReward();
        NetWorkEvents::SendMsg =
            Bind(nullptr, [this, send = NetWorkEvents::SendMsg](const NetWorkEvents::Request& request) {
                requests.emplace_back(request->GetDescriptor()->name());
                send(request);
            });
    }
    void Turn(int page) {
        stage.Tap(comic, "Panel_" + std::to_string(page) + ":Button_next");
        stage.Run(0.5f);
    }
    void SolvePuzzle(bool losesConnection);
};

TEST_F(Comic, ShowsOnePageAtATimeAndRestarts) {
    for (float secondsBetween : {0, 0, 40}) {
        stage.Run(secondsBetween);
        requests.clear();
        GameHooks::Story::OpenStartCartoon(40001);
        stage.WaitFor(comic);
        stage.Run(0.5f);
        for (int page = 1; page <= 4; ++page) {
            EXPECT_EQ(stage.Text(comic, "Text_pagenumber"), std::to_string(page) + "/4");
            for (int other = 1; other <= 4; ++other)
                EXPECT_EQ(stage.Find(comic, "Panel_" + std::to_string(other))->IsActive(), other == page);
            Turn(page);
        }
        stage.WaitUntilGone(comic);
        EXPECT_THAT(requests,
                    ElementsAre("CSCartoonEnterRequest", "CSCartoonRewardRequest", "CSTaskListRequest"));
    }
}

TEST_F(Comic, CanBeSkippedOnAnyPage) {
    int finished = 0;
    UIEvents::UI_StartCartoon_Event::OnFinish += Bind(nullptr, [&] { ++finished; });
    GameHooks::Story::OpenStartCartoon(40001);
    stage.WaitFor(comic);
    stage.Run(0.5f);
    Turn(1);
    UIEvents::UI_StartCartoon_Event::OnSkipCurrentCapter();
    stage.WaitUntilGone(comic);
    EXPECT_EQ(finished, 1);
    EXPECT_THAT(requests, ElementsAre("CSCartoonEnterRequest", "CSCartoonRewardRequest"));
}

TEST_F(Comic, RepeatsALostRewardRequest) {
    GameHooks::Story::OpenStartCartoon(40001);
    stage.WaitFor(comic);
    stage.Run(0.5f);
    for (int page = 1; page <= 3; ++page) Turn(page);
    AllowConnectionErrors();
    stage.server.Stop();
    Turn(4);
    stage.WaitFor("UI_popup_0");
    stage.server.Start();
    requests.clear();
    stage.Run(0.5f);
    stage.Tap("UI_popup_0", "Panel_use:two:btn0");
    EXPECT_TRUE(stage.Until(
        [this] { return std::ranges::count(requests, std::string("CSCartoonRewardRequest")) == 1; }, 5));
}

TEST_F(Comic, IgnoresRepliesToOtherRequests) {
    GameHooks::Story::OpenStartCartoon(30001);  // a comic puzzle, which has no pages
    GameHooks::Story::OpenStartCartoon(1);
    EXPECT_TRUE(requests.empty());
    NetWorkEvents::SendMsg = {};
    GameHooks::Story::OpenStartCartoon(40001);
    EngineCore::EngineCoreEvents::SystemEvents::OnSendingSyncMsgCallback(
        EngineCore::MessageDefine::CSCartoonEnterRequest, EngineCore::NetworkStatus::TIMEOUT);
    EngineCore::MessageHandler::Call(2102, std::make_shared<const SCCartoonEnterResponse>());
    stage.Run(1);
    EXPECT_THAT(stage.Windows(), Not(Contains(comic)));
}

const std::string puzzle = "UI_Cartoon";

void Drag(AutoPlayer& player, const std::vector<Platform::Vec2>& points) {
    player.Press(points[0]);
    for (auto& point : points) player.Move(point, 0.3f);
    player.Release();
    player.Run(0.6f);
}
Platform::Vec2 Centre(const AutoPlayer& player, const std::string& panel) {
    return AutoPlayer::CentreOf(*player.Find(puzzle, "Play_Rect:" + panel));
}

void Comic::SolvePuzzle(bool losesConnection) {
    requests.clear();
    stage.OpenAllDoors();
    CommonHelper::OpenEnterGameSceneUI(30001, {});
    stage.WaitFor("UI_event_start");
    EXPECT_FALSE(stage.Find("UI_event_start", "Panel_cost")->IsActive()) << "comic puzzles cost no energy";
    stage.Tap("UI_event_start", "Button_action");
    stage.WaitFor(puzzle);
    EXPECT_THAT(stage.Windows(), Not(Contains("UI_comics_1"))) << "only intro comics have pages";
    for (bool isFirst : {true, false}) {
        stage.Run(1);
        // After a failed run, the player can try again.
        stage.Tap(puzzle, "Button");
        stage.Run(8);
        EXPECT_TRUE(stage.Find(puzzle, "no_way")->IsActive());
        EXPECT_TRUE(stage.Find(puzzle, "Play_Rect:5:turn")->IsActive());
        auto at = [&](const char* panel) { return Centre(stage, panel); };
        // One drag puts all panels in order. Panels 1, 5 and 6 keep their places.
        if (isFirst)
            Drag(stage, {at("2"), at("3"), at("6"), at("5"), at("4")});
        else
            Drag(stage, {at("3"), at("2"), at("1"), at("4")});
        auto middle = at("5");
        Drag(stage, {middle + Platform::Vec2(40, 0), middle + Platform::Vec2(0, isFirst ? 40 : -40)});
        EXPECT_FALSE(stage.Find(puzzle, "no_way")->IsActive())
            << "the mark is outdated once a panel has moved";
        EXPECT_THAT(requests, Not(Contains("CSCartoonRewardRequest")));
        stage.Tap(puzzle, "Button");
        if (losesConnection && !isFirst) stage.server.Stop();
        stage.Run(1);
        EXPECT_FALSE(stage.Find(puzzle, "Play_Rect:5:turn")->IsActive())
            << "panels can't be turned during a run";
        stage.Run(7);
    }
    EXPECT_THAT(requests, Contains("CSCartoonRewardRequest"));
    if (losesConnection) {
        stage.server.Start();
        stage.Tap("UI_popup_0", "Panel_use:two:btn0");
        stage.Run(3);
    }
    stage.WaitFor("UI_sence_win");
    stage.WaitUntilGone(puzzle);
    stage.Tap("UI_sence_win", "Panel_win:Button_continue");
    stage.WaitUntilGone("UI_sence_win");
}

TEST_F(Comic, PuzzlesEarnARewardWhenSolved) {
    SolvePuzzle(false);
    stage.Run(40);
    AllowConnectionErrors();
    SolvePuzzle(true);
}

// The panel with the arrows can turn only while the right panel precedes it.
TEST_F(Comic, PuzzlesShowHowPanelsMove) {
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent(puzzle + ".prefab");
    stage.WaitFor(puzzle);
    stage.Run(1);
    auto says = [&](const char* text) {
        return stage.Text(puzzle, "info") == LocalizeModule::GetString(text);
    };
    auto at = [&](const char* panel) { return Centre(stage, panel); };
    enum Sign { None, Swap, Turn };
    auto sign = [&] {
        auto hand = stage.Find(puzzle, "hand");
        if (!hand->IsActive()) return None;
        return glm::distance(AutoPlayer::CentreOf(*hand), at("5")) < 100 ? Turn : Swap;
    };
    EXPECT_EQ(sign(), Swap);

    auto first = at("2"), second = at("3"), third = at("4");
    Drag(stage, {first, second, at("6"), at("5"), third});
    EXPECT_TRUE(Platform::Near(at("2"), third));
    EXPECT_TRUE(Platform::Near(at("3"), first)) << "it keeps its new place when the drag continues";
    EXPECT_TRUE(Platform::Near(at("4"), second));

    auto turn = [&](float up) {
        auto middle = at("5");
        Drag(stage, {middle + Platform::Vec2(40, 0), middle + Platform::Vec2(0, up)});
        return std::lround(stage.Find(puzzle, "Play_Rect:5")->GetTransform()->LocalEuler().z) % 360;
    };
    EXPECT_EQ(sign(), Turn);
    EXPECT_EQ(turn(-40), 0) << "it can't turn clockwise";
    EXPECT_TRUE(says("comic.puzzle.turn"));
    Drag(stage, {at("2"), at("3")});
    EXPECT_EQ(sign(), None);
    stage.TapAt(at("5"));
    EXPECT_TRUE(says("comic.puzzle.early"));
    EXPECT_EQ(sign(), Swap);
    Drag(stage, {at("2"), at("3")});
    stage.TapAt(at("5"));
    EXPECT_TRUE(says("comic.puzzle.turn"));
    EXPECT_EQ(turn(0), 0) << "a tap doesn't turn it";
    auto middle = at("5");
    Drag(stage,
         {middle + Platform::Vec2(40, 0), middle + Platform::Vec2(0, 40), middle + Platform::Vec2(-40, 20)});
    EXPECT_FALSE(says("comic.puzzle.fits")) << "no explanation is needed after a successful turn";
    stage.TapAt(at("5"));
    EXPECT_TRUE(says("comic.puzzle.fits"));
}

TEST(ComicPanels, PlayTheClipOfTheirEntrance) {
    using Direction = ENUM_ITEM_DIRECTION;
    struct {
        std::vector<std::string> names;
        Direction direction;
        int previousExit, exit;  // -1: no clip
    } cases[] = {
        {{"1-1-7-3", "1-1-8-9"}, Direction::E_LEFT, 4, 3},
        {{"1-1-7-3", "1-1-8-9"}, Direction::E_LEFT, 3, 9},
        {{"1-1-7-3", "1-1-8-9"}, Direction::E_UP, 4, -1},
        {{"1-1-5-1"}, Direction::E_UP, 4, 3},
        {{"1-1-5-0"}, Direction::E_UP, 4, 0},
        {{"1-1-1-5"}, Direction::E_DOWN, 4, 3},
        {{"1-1-3-7"}, Direction::E_RIGHT, 4, 3},
    };
    for (auto& [names, direction, previousExit, exit] : cases) {
        auto panel = Platform::Make<CartoonFixed>();
        for (auto& name : names) panel->Add(name, {});
        panel->direction = direction;
        auto item = panel->GetVideo(previousExit);
        EXPECT_EQ(item ? item->m_exit : -1, exit) << names[0] << " " << static_cast<int>(direction);
    }
    auto panel = Platform::Make<CartoonFixed>();
    for (auto* name : {"1-1-7", "1-1-x-3", "1-1-9-3", "1-1-7-12", "1-1-7-3.mp4"}) {
        ExpectErrorLine(std::string("invalid name of a comic panel's clip: ") + name);
        panel->Add(name, {});
    }
    EXPECT_FALSE(panel->GetVideo(4));
}

// The long panel covers the first two cells and turns about the second one. The last panel is fixed.
TEST(ComicPuzzle, LongPanelsTurnWhereOthersCanMakeRoom) {
    Stage stage;
    auto clip = Platform::Make<Platform::VideoClip>();
    clip->pictures = {Platform::Make<Platform::Texture>(Platform::Pixels{1, 1, std::vector<uint8_t>(4)})};
    stage.Serve("1-1-7-3.mp4", clip);
    auto comic = Platform::SceneObject::CreateTemplate("comic", true);
    comic->Add<CartoonTemplate>();
    auto board = Put(*comic, "Play_Rect", {0, 0, 450, 300});
    auto record = std::make_shared<CartoonItemJson>();
    record->Item_id = 1001;
    using enum ENUM_CARTOON_ITEM_TYPE;
    for (auto kind : {E_LONGRECT_ROTATE, E_SQUARE_DRAG, E_SQUARE_DRAG, E_SQUARE_DRAG, E_SQUARE_FIXED}) {
        bool isLong = kind == E_LONGRECT_ROTATE;
        auto name = std::to_string(record->M_cartoons.size() + 1);
        auto panel = Put<CartoonFixed>(*board, name, {0, 0, isLong ? 300.f : 150.f, 150});
        panel->Get<CartoonFixed>()->m_item_type = kind;
        if (isLong) panel->GetRect()->SetPivot({0.75f, 0.5f});
        Put<Platform::VideoPlayer, Platform::RawImage>(*panel, "clip", {0, 0, isLong ? 300.f : 150.f, 150});
        record->M_cartoons.push_back({"1-1-7-3"});
    }
    stage.Serve("cartoon-1000.prefab", comic);
    CartoonDataManager::Instance().AddData(record);
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent("UI_Cartoon.prefab");
    stage.WaitFor(puzzle);
    stage.Run(1);

    auto cellOf = [&](const std::string& panel) {
        auto at = stage.Find(puzzle, "Play_Rect:" + panel)->GetRect()->AnchoredPosition();
        return 3 * std::lround((75 - at.y) / 150) + std::lround((at.x + 150) / 150);
    };
    // Drags the far end of the long panel by a quarter turn. Returns its rotation.
    auto swing = [&](Platform::Vec2 from, Platform::Vec2 to) {
        auto panel = stage.Find(puzzle, "Play_Rect:1");
        auto at = [&](Platform::Vec2 cells) {
            auto point = panel->GetRect()->AnchoredPosition() + cells * 110.f;
            auto world = panel->Parent()->GetTransform()->ToWorld(Platform::Vec3(point, 0));
            return Platform::WorldToScreen(world, KXGUI::KXGUITools::UICamera.Get());
        };
        Drag(stage, {at(from), at(to)});
        return std::lround(panel->GetTransform()->LocalEuler().z) % 360;
    };
    EXPECT_EQ(cellOf("1"), 1);
    EXPECT_EQ(swing({-1, 0}, {0, 1}), 0) << "there are no cells above";
    EXPECT_EQ(swing({-1, 0}, {0, -1}), 90);
    EXPECT_EQ(cellOf("4"), 0) << "it swaps places with the far end";
    EXPECT_EQ(swing({0, -1}, {1, 0}), 180);
    EXPECT_EQ(cellOf("2"), 4);
    EXPECT_EQ(cellOf("1"), 1);
}

}  // namespace
