// The overlay window shows what the tutorial ("Guid" in names) requests by events: a dark mask with holes
// over what the player should tap, speech bubbles ("talks"), and effects such as a pointing hand.
#include <gmock/gmock.h>

#include "client/services/PopUpManager.h"
#include "events/UIEvent.h"
#include "events/game/GuidEvents.h"
#include "game/common/GuidTypes.h"
#include "game/guide/GuidFrame.h"
#include "game/guide/GuidTools.h"
#include "platform/canvas/Text.h"
#include "platform/pointer/Gestures.h"
#include "support/Shaders.h"
#include "support/Stage.h"
#include "ui/toolkit/Helpers.h"

using namespace QuarinGame;
using namespace Platform;
using testing::ElementsAre;
using testing::IsEmpty;
namespace Guid = GameEvents::UI_Guid_Event;

namespace {

const std::string overlay = "UI_Guid", game = "test_game";  // windows; the second one stands for the game

// Parts of the overlay. The blocker is invisible. It blocks touches on the game after OnUIEnableClick(false)
// and while a talk waits for a tap anywhere. It also receives the long presses in holes.
constexpr const char *blocker = "maskBG", *darkMask = "guid:mask", *leftTalk = "talk:left",
                     *rightTalk = "talk:right";

// The side and the tap in OnTalkEvent(text, side, start, end, tap). The talk appears on that side, slides
// from the start position to the end position, and waits for that tap.
constexpr int32_t leftSide = 0, rightSide = 1, noTap = 0, tapInHole = 1, anyTap = 2;

// Whether two rectangles overlap. Corners are in the order bottom left, top left, top right, bottom right.
bool DoOverlap(const auto& one, const auto& other) {
    return one[0].x <= other[2].x && other[0].x <= one[2].x && one[0].y <= other[2].y &&
           other[0].y <= one[2].y;
}

struct GameLogic final : EngineCore::UILogicBase {
    Weak<EngineCore::GameButton> play = Make<EngineCore::GameButton>("play");
};
REGISTER_WINDOW(GameLogic, "test_game.prefab")
struct SearchLogic final : EngineCore::UILogicBase {};
REGISTER_WINDOW(SearchLogic, "test_search.prefab")

struct Overlay : testing::Test {
    explicit Overlay(bool draws = false) : stage(draws) {
        auto window = stage.CreateWindowPrefab("test_game.prefab", /*order=*/0);
        AddObject<Image, Button>(*window, "play", {200, -100, 120, 60});
        LoadShaders(stage);
        Open(game);
        Open(overlay);
        PlayButton().onClick = Bind([this](Weak<SceneObject>) { ++presses; });
        Guid::OnMaskClick += Bind([this](const Vec2&, bool isInHole) { maskClicks.push_back(isInHole); });
    }
    void Open(const std::string& window) {
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent(window + ".prefab");
        stage.WaitFor(window);
    }
    KXGUI::EventTriggerListener& PlayButton() {
        return *KXGUI::EventTriggerListener::Get(stage.Find(game, "play"));
    }
    // Corners of a hole over the button. A negative inset makes it larger.
    Corners ButtonCorners(float inset = 0) {
        return GuidTools::getCornPos(*stage.Find(game, "play")->GetRect(), inset);
    }
    // The holes grow from their centres ("ToOut").
    void ShowMask(const std::vector<Corners>& holes, const std::string& target = "play",
                  bool needsLongPress = false, MaskEmptyType shape = MaskEmptyType::Rect) {
        Guid::OnShowMask(holes, std::vector(holes.size(), shape), MaskAnimType::ToOut, target,
                         needsLongPress);
    }
    void ClearMask() { Guid::OnClearMaskEffect(/*destroy=*/false); }  // true would delete the hand
    void TapButton() { stage.TapAt(inButton); }
    Weak<SceneObject> PartOfEffect(int id, const char* part) {
        return EngineCore::KXEGuiExtensions::GetUIObjectByID(
            stage.Find(overlay, "guid:art:" + std::to_string(id)), part);
    }
    bool Shows(const std::string& id) { return stage.Find(overlay, id)->IsActive(); }

    const Vec2 inButton{768, 220}, besideButton{300, 500};  // screen points
    Stage stage;
    int presses = 0;
    std::vector<bool> maskClicks;  // for each OnMaskClick event: whether the touch was in the hole
};

TEST_F(Overlay, OnlyTapsInTheHoleReachTheGame) {
    for (auto shape : {MaskEmptyType::Rect, MaskEmptyType::Circle}) {
        presses = 0;
        maskClicks.clear();
        ShowMask({ButtonCorners()}, "play", /*needsLongPress=*/false, shape);
        stage.WaitSeconds(0.1f);
        stage.TapAt(besideButton);
        TapButton();
        EXPECT_THAT(maskClicks, IsEmpty()) << "taps must be ignored while the hole opens";
        EXPECT_EQ(presses, 0);
        stage.WaitSeconds(0.5f);
        stage.TapAt(besideButton);
        EXPECT_THAT(maskClicks, ElementsAre(false));
        EXPECT_EQ(presses, 0);
        TapButton();
        EXPECT_THAT(maskClicks, ElementsAre(false, true));
        EXPECT_EQ(presses, 1);
        TapButton();
        EXPECT_EQ(presses, 1) << "the second tap of a double tap must be ignored";
        stage.WaitSeconds(0.3f);
        TapButton();
        EXPECT_EQ(presses, 2) << "the mask must no longer block the button";
        stage.WaitSeconds(0.5f);
        EXPECT_FALSE(Shows(darkMask));
    }
}

TEST_F(Overlay, SlidingOutOfTheHoleCancelsTheTap) {
    ShowMask({ButtonCorners()});
    stage.WaitSeconds(0.5f);
    stage.Press(inButton);
    stage.Move(besideButton);
    stage.Release();
    EXPECT_EQ(presses, 0);
    EXPECT_TRUE(Shows(darkMask));
    stage.Press(inButton);
    stage.Move(inButton + Vec2(40, 0));  // still in the hole
    stage.Release();
    EXPECT_EQ(presses, 1);
}

TEST_F(Overlay, TapsInTheHoleCountWhileAnotherFingerRestsOnTheScene) {
    SceneObject::Create("gestures")->Add<GestureRecogniser>();
    stage.Press(besideButton, /*finger=*/1);
    ShowMask({ButtonCorners()});
    stage.WaitSeconds(0.5f);
    TapButton();
    EXPECT_EQ(presses, 1);
}

// A hole is drawn slightly larger than its target.
TEST_F(Overlay, TapsOnTheRimOfTheHoleHitTheTarget) {
    const Vec2 onTheRim{768, 186};  // in the hole, but below the button
    ShowMask({ButtonCorners(-10)});
    stage.WaitSeconds(0.5f);
    stage.TapAt(onTheRim);
    EXPECT_THAT(maskClicks, ElementsAre(true));
    EXPECT_EQ(presses, 1);

    int longPresses = 0;
    PlayButton().OnLongPressEnd = Bind([&](Weak<SceneObject>) { ++longPresses; });
    Guid::OnUIEnableClick(false);  // shows the blocker
    ShowMask({ButtonCorners(-10)}, "play", /*needsLongPress=*/true);
    stage.WaitSeconds(0.5f);
    stage.Press(onTheRim);
    stage.WaitSeconds(0.7f);
    stage.Release();
    stage.WaitSeconds(0.1f);
    EXPECT_EQ(longPresses, 1);
}

TEST_F(Overlay, HolesOverSmallTargetsAreLargeEnoughForAFinger) {
    stage.Find(game, "play")->GetRect()->SetSizeDelta({10, 10});
    for (Vec2 offset : {Vec2(-25), Vec2(25)}) {
        ShowMask({ButtonCorners()});
        stage.WaitSeconds(0.5f);
        stage.TapAt(inButton + offset);
        stage.WaitSeconds(0.5f);
    }
    EXPECT_EQ(presses, 2);
}

TEST_F(Overlay, UnblocksTheGameIfTheMaskIsClearedWhileItsHoleOpens) {
    ShowMask({ButtonCorners()});
    stage.WaitSeconds(0.1f);
    ClearMask();
    stage.WaitSeconds(0.5f);
    TapButton();
    EXPECT_EQ(presses, 1);
}

TEST_F(Overlay, KeepsTheNextMaskIfTheTappedButtonShowsItAtOnce) {
    std::vector<bool> nextStepClicks;
    PlayButton().onClick = Bind([&](Weak<SceneObject>) {
        ShowMask({ButtonCorners()});
        Guid::OnMaskClick += Bind([&](const Vec2&, bool isInHole) { nextStepClicks.push_back(isInHole); });
    });
    ShowMask({ButtonCorners()});
    stage.WaitSeconds(0.5f);
    TapButton();
    stage.WaitSeconds(0.5f);
    EXPECT_TRUE(Shows(darkMask));
    EXPECT_THAT(maskClicks, ElementsAre(true));
    EXPECT_THAT(nextStepClicks, IsEmpty()) << "the tap that started a step must not count for it";
    TapButton();
    EXPECT_THAT(nextStepClicks, ElementsAre(true));
}

// Without a hole or target the player couldn't continue, so the mask must not stay.
TEST_F(Overlay, AnyTapClearsAMaskWithoutAHoleOrTarget) {
    struct {
        std::vector<Corners> holes;
        const char* target;
    } const cases[] = {{{ButtonCorners()}, ""},
                       {{ButtonCorners(), ButtonCorners(-50), ButtonCorners(-90)}, ""},
                       {{}, "play"},
                       {{Corners{{1, 1}}}, "play"}};  // Holes without four corners are ignored.
    for (auto& [holes, target] : cases) {
        maskClicks.clear();
        ShowMask(holes, target);
        stage.WaitSeconds(0.5f);
        EXPECT_TRUE(Shows(darkMask));
        stage.TapAt(besideButton);
        stage.WaitSeconds(0.5f);
        EXPECT_FALSE(Shows(darkMask));
        EXPECT_THAT(maskClicks, ElementsAre(false));
    }
    EXPECT_EQ(presses, 0);
}

TEST_F(Overlay, PassesOnLongPressesInTheHole) {
    std::string events;
    PlayButton().OnLongPress = Bind([&](Weak<SceneObject>, const Vec2&) { events += "begin "; });
    PlayButton().OnLongPressEnd = Bind([&](Weak<SceneObject>) { events += "end"; });
    Guid::OnUIEnableClick(false);  // shows the blocker
    ShowMask({ButtonCorners()}, "play", /*needsLongPress=*/true);
    stage.WaitSeconds(0.5f);

    TapButton();
    stage.Press(besideButton);
    stage.WaitSeconds(0.7f);
    stage.Release();
    stage.WaitSeconds(0.1f);
    EXPECT_THAT(maskClicks, IsEmpty());

    stage.Press(inButton);
    stage.WaitSeconds(0.7f);
    EXPECT_EQ(events, "begin ");
    stage.Release();
    stage.WaitSeconds(0.1f);
    EXPECT_EQ(events, "begin end");
    EXPECT_THAT(maskClicks, ElementsAre(true));
    EXPECT_EQ(presses, 0);
}

TEST_F(Overlay, DialogsTakeTouchesBeforeTheMask) {
    ShowMask({ButtonCorners()});
    stage.WaitSeconds(0.5f);
    int confirmed = 0;
    PopUpManager::OpenPopUp({.content = "level up!", .oneAction = Stage::CountCalls(confirmed)});
    stage.WaitFor("UI_popup_0");
    stage.WaitSeconds(0.5f);
    stage.Tap("UI_popup_0", "Panel_use:one:btn0");
    EXPECT_EQ(confirmed, 1);
    stage.WaitSeconds(0.5f);
    EXPECT_TRUE(Shows(darkMask));
    TapButton();
    EXPECT_THAT(maskClicks, ElementsAre(true));
}

TEST_F(Overlay, HidesTalksWhileAnotherWindowCoversTheGame) {
    auto window = stage.CreateWindowPrefab("test_search.prefab", /*order=*/100);
    Open("test_search");
    Guid::OnTalkEvent("hello", leftSide, {-900, 0}, {-250, 0}, anyTap);
    stage.WaitSeconds(0.5f);
    EXPECT_FALSE(Shows(leftTalk) || Shows(blocker));
    EngineCore::EngineCoreEvents::UIEvent::HideUIEvent("test_search.prefab");
    stage.WaitSeconds(1);
    EXPECT_TRUE(Shows(leftTalk) && Shows(blocker));
    EXPECT_TRUE(Near(stage.Find(overlay, leftTalk)->GetRect()->AnchoredPosition(), {-250, 0}));
}

TEST_F(Overlay, TalksDontCoverTheHole) {
    for (bool isTalkFirst : {true, false})
        for (Vec2 position : {Vec2(250, -130), Vec2(200, -250), Vec2(-300, 110)}) {
            if (!isTalkFirst) ShowMask({ButtonCorners()});
            Guid::OnTalkEvent("here", leftSide, {-900, position.y}, position, tapInHole);
            if (isTalkFirst) ShowMask({ButtonCorners()});
            stage.WaitSeconds(1);
            auto hole = ButtonCorners();
            for (auto* part : {"talk:left:TextGroup", "talk:left:Image_1"}) {
                auto corners = stage.Find(overlay, part)->GetRect()->WorldCorners();
                EXPECT_FALSE(DoOverlap(corners, hole)) << part << " at " << position.x << " " << position.y;
                EXPECT_TRUE(corners[0].y > -320 && corners[2].y < 320) << part << " must be on the screen";
            }
            Guid::OnClearGuid();
            stage.WaitSeconds(1);
        }
}

TEST_F(Overlay, TalksDontCoverText) {
    auto price = AddObject<Text>(*stage.Find(game, "play")->Parent(), "price", {250, -130, 300, 60});
    price->Get<Text>()->SetText("250 coins, and a herring");
    Guid::OnTalkEvent("look at that", rightSide, {900, -130}, {250, -130}, anyTap);
    stage.WaitSeconds(1);
    auto bubble = stage.Find(overlay, "talk:right:TextGroup")->GetRect()->WorldCorners();
    EXPECT_FALSE(DoOverlap(bubble, price->GetRect()->WorldCorners()));
}

TEST_F(Overlay, TalksDontCoverDialogs) {
    auto dialog = AddObject(*stage.Find(game, "play")->Parent(), "dialog", {0, 0, 1136, 640});
    AddObject<Image, KXGUI::Shade>(*dialog, "darkness", {0, 0, 1136, 640});  // marks the window as a dialog
    auto page = AddObject<Image>(*dialog, "page", {0, 20, 640, 320});
    AddObject<Image, Button>(*page, "take", {0, 0, 240, 68});
    Guid::OnTalkEvent("well done", leftSide, {-900, -130}, {-250, -130}, anyTap);
    stage.WaitSeconds(1);
    auto bubble = stage.Find(overlay, "talk:left:TextGroup")->GetRect()->WorldCorners();
    EXPECT_LE(bubble[2].y, page->GetRect()->WorldCorners()[0].y) << "the talk must be below the dialog";
    EXPECT_GT(bubble[0].y, -320) << "the talk must be on the screen";
}

// Steps that show a text in a second hole have no talk. So this one is outdated, and could cover the text.
TEST_F(Overlay, HidesTalksOfEarlierStepsWhileTheMaskShowsAText) {
    auto page = AddObject<Image>(*stage.Find(game, "play")->Parent(), "page", {0, -16, 640, 460});
    auto textHole = GuidTools::getCornPos(*page->GetRect(), 0);
    Guid::OnTalkEvent("tap that", rightSide, {900, -130}, {250, -130}, tapInHole);
    for (bool hasText : {false, true, false}) {
        std::vector<Corners> holes{ButtonCorners()};
        if (hasText) holes.push_back(textHole);
        ShowMask(holes);
        stage.WaitSeconds(1);
        EXPECT_NE(Shows(rightTalk), hasText);
    }
}

TEST_F(Overlay, ClearingTheGuideUnblocksTheGame) {
    Guid::OnLoadEffect(500, "UI_xuanzhong.prefab", {0, 0}, {1, 1}, 0);
    Guid::OnTalkEvent("hello", leftSide, {-900, 0}, {-250, 0}, anyTap);
    Guid::OnUIEnableClick(false);
    ShowMask({ButtonCorners()});
    stage.WaitSeconds(0.1f);
    Guid::OnClearGuid();
    stage.Frame();
    TapButton();
    EXPECT_EQ(presses, 1);
    stage.WaitSeconds(1);
    for (auto* id : {blocker, darkMask, "guid:maskEvent", "guid:art:500", leftTalk})
        EXPECT_FALSE(Shows(id)) << id;
    TapButton();
    EXPECT_EQ(presses, 2);
    EXPECT_FALSE(Guid::OnGetUIMaskStatus());
}

TEST_F(Overlay, ShowsTalksOnTheRequestedSide) {
    constexpr int32_t sameSide = 7;  // any other number means the side of the last talk
    Guid::OnTalkEvent("UI.OK", sameSide, {0, 0}, {0, 0}, noTap);
    EXPECT_FALSE(Shows(leftTalk) || Shows(rightTalk)) << "without an earlier talk, no side is known";
    Guid::OnTalkEvent("no such key", rightSide, {900, -200}, {250, -180}, anyTap);
    stage.WaitSeconds(0.6f);
    EXPECT_EQ(stage.Text(overlay, "talk:right:TextGroup:Text_detail"), "no such key")
        << "a text without a translation must be shown as it is";
    EXPECT_TRUE(Near(stage.Find(overlay, rightTalk)->GetRect()->AnchoredPosition(), {250, -180}));

    Guid::OnTalkEvent("again", sameSide, {900, 0}, {250, 0}, anyTap);
    EXPECT_TRUE(Shows(rightTalk));
    Guid::OnMaskTalkVisible(/*visible=*/false);
    stage.WaitSeconds(0.5f);
    EXPECT_FALSE(Shows(rightTalk)) << "a talk must also disappear while it slides in";
}

TEST_F(Overlay, TalksThatWaitForATapBlockTheGame) {
    int taps = 0;
    Guid::OnTalkClick += Stage::CountCalls(taps);
    Guid::OnTalkEvent("hello", rightSide, {900, -200}, {250, -180}, anyTap);
    stage.WaitSeconds(0.6f);
    TapButton();
    EXPECT_EQ(presses, 0);
    EXPECT_EQ(taps, 1);
    Guid::OnMaskTalkVisible(/*visible=*/false);
    stage.WaitSeconds(0.5f);
    TapButton();
    EXPECT_EQ(presses, 1);

    Guid::OnUIEnableClick(false);
    Guid::OnMaskTalkVisible(/*visible=*/false);
    stage.Frame();
    TapButton();
    EXPECT_EQ(presses, 1) << "the game must stay blocked until OnUIEnableClick(true), also without a talk";
}

TEST_F(Overlay, FindsEffectsByTheirIds) {
    constexpr int marker = 500, missing = 501;
    constexpr int hand = 20000;  // exists from the start; ids from 10000 are hidden together with the mask
    auto isShown = [&](int id) { return Shows("guid:art:" + std::to_string(id)); };
    Guid::OnLoadEffect(marker, "UI_xuanzhong.prefab", {10, 20}, {2, 1}, 90);
    Guid::OnLoadEffect(marker, "UI_tili.prefab", {30, 40}, {1, 1}, 0);
    Guid::OnLoadEffect(hand, "", {50, 60}, {1, 1}, 0);
    stage.WaitSeconds(0.1f);
    EXPECT_TRUE(PartOfEffect(marker, "frame")) << "the effect must keep its first asset";
    EXPECT_EQ(stage.Find(overlay, "guid:art:" + std::to_string(marker))->GetRect()->AnchoredPosition(),
              Vec2(30, 40));
    EXPECT_TRUE(PartOfEffect(hand, "hand")->IsActive());
    ClearMask();
    EXPECT_TRUE(isShown(marker) && !isShown(hand));
    for (int id : {marker, missing, hand}) Guid::OnRemoveEffect(id, /*destroy=*/true);
    // Talks move aside for the hand. They must also work after it was deleted.
    Guid::OnTalkEvent("hello", leftSide, {-900, 0}, {-250, 0}, anyTap);
    Guid::OnLoadEffect(marker, "UI_xunzhao02.prefab", {0, 0}, {1, 1}, 0);
    stage.WaitSeconds(0.1f);
    EXPECT_TRUE(PartOfEffect(marker, "ring"));
}

// The frame around a hole is one of several images. Which one depends on the size of the hole.
TEST_F(Overlay, FramesFitTheirHoles) {
    constexpr float margin = 4;  // between the button and the edges of its hole
    const Vec2 sizes[] = {{200, 40}, {300, 300}, {250, 260}, {820, 80}, {200, 90}, {100, 300}, {60, 60}};
    for (auto& size : sizes) {
        stage.Find(game, "play")->GetRect()->SetSizeDelta(size);
        ShowMask({ButtonCorners(-margin)});
        stage.WaitSeconds(1);
        int frames = 0;
        for (auto& frame : stage.Find(overlay, "guid:art")->GetAllBelow<GuidFrame>(false)) {
            ++frames;
            auto corners = frame->GetRect()->WorldCorners();
            Vec2 drawn(corners[2] - corners[0]);
            EXPECT_NEAR(drawn.x, size.x + 2 * margin, 0.1f);
            EXPECT_NEAR(drawn.y, size.y + 2 * margin, 0.1f);
        }
        EXPECT_EQ(frames, 1) << size.x << " x " << size.y;
    }
}

// Draws the overlay over a white button that fills the screen.
struct DrawnOverlay : Overlay {
    DrawnOverlay() : Overlay(/*draws=*/true) {
        stage.Find(game, "play")->GetRect()->SetSizeDelta({1136, 640});
        stage.Find(game, "play")->GetRect()->SetAnchoredPosition({0, 0});
        stage.WaitSeconds(0.1f);
    }
    int Brightness(int x, int y) {  // of one pixel, 0 to 255
        auto picture = stage.Picture();
        return picture.bytes[(y * picture.width + x) * 4];
    }
};

TEST_F(DrawnOverlay, DarkensEverythingButTheHole) {
    EXPECT_EQ(Brightness(568, 320), 255);
    for (auto shape : {MaskEmptyType::Rect, MaskEmptyType::Circle}) {
        ShowMask({{{-100, -100}, {-100, 100}, {100, 100}, {100, -100}}}, "play", /*needsLongPress=*/false,
                 shape);
        stage.WaitSeconds(1);
        EXPECT_EQ(Brightness(568, 320), 255);
        EXPECT_LT(Brightness(200, 320), 120);
        EXPECT_LT(Brightness(568, 560), 120);
    }
}

// Only the first hole takes taps. The others show something to read.
TEST_F(DrawnOverlay, TextHolesAreBrightButTakeNoTaps) {
    ShowMask({{{-100, -100}, {-100, 100}, {100, 100}, {100, -100}},
              {{200, -100}, {200, 100}, {400, 100}, {400, -100}}});
    stage.WaitSeconds(1);
    EXPECT_EQ(Brightness(868, 320), 255);
    EXPECT_LT(Brightness(720, 320), 120);
    stage.TapAt({868, 320});
    EXPECT_EQ(presses, 0);
    stage.TapAt({568, 320});
    EXPECT_EQ(presses, 1);
    EXPECT_THAT(maskClicks, ElementsAre(false, true));
}

}  // namespace
