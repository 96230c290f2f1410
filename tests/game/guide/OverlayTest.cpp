// The guide's overlay window, controlled by the events that steps raise.
#include <gmock/gmock.h>

#include "client/services/PopUpManager.h"
#include "events/UIEvent.h"
#include "events/game/GuidEvents.h"
#include "game/common/GuidTypes.h"
#include "game/guide/GuidFrame.h"
#include "game/guide/GuidTools.h"
#include "platform/canvas/Text.h"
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

// A window with a button "play".
struct GameLogic final : EngineCore::UILogicBase {
    Weak<EngineCore::GameButton> play = Make<EngineCore::GameButton>("play");
};
REGISTER_WINDOW(GameLogic, "test_game.prefab")
struct SearchLogic final : EngineCore::UILogicBase {};
REGISTER_WINDOW(SearchLogic, "test_search.prefab")

struct Overlay : testing::Test {
    explicit Overlay(bool draws = false) : stage(draws) {
        auto window = stage.Window("test_game.prefab", 0);
        Put<Image, Button>(*window, "play", {200, -100, 120, 60});
        LoadShaders(stage);
        Open(game);
        Open(overlay);
        PlayButton().onClick = Bind(nullptr, [this](Weak<SceneObject>) { ++presses; });
        Guid::OnMaskClick +=
            Bind(nullptr, [this](const Vec2&, bool passed) { maskClicks.push_back(passed); });
    }
    void Open(const std::string& window) {
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent(window + ".prefab");
        stage.WaitFor(window);
    }
    KXGUI::EventTriggerListener& PlayButton() {
        return *KXGUI::EventTriggerListener::Get(stage.Find(game, "play"));
    }
    // A hole over the button. A negative inset makes it larger.
    Corners ButtonCorners(float inset = 0) {
        return GuidTools::getCornPos(*stage.Find(game, "play")->GetRect(), inset);
    }
    void ShowMask(const std::vector<Corners>& holes, const std::string& target = "play",
                  bool needsLongPress = false, MaskEmptyType shape = MaskEmptyType::Rect) {
        Guid::OnShowMask(holes, std::vector(holes.size(), shape), MaskAnimType::ToOut, target,
                         needsLongPress);
    }
    void TapButton() { stage.TapAt(inButton); }
    Weak<SceneObject> PartOfEffect(int id, const char* part) {
        return EngineCore::KXEGuiExtensions::GetUIObjectByID(
            stage.Find(overlay, "guid:art:" + std::to_string(id)), part);
    }
    bool Shows(const std::string& id) { return stage.Find(overlay, id)->IsActive(); }

    const Vec2 inButton{768, 220}, beside{300, 500};
    Stage stage;
    int presses = 0;
    std::vector<bool> maskClicks;  // for each OnMaskClick event: whether the touch reached the target
};

TEST_F(Overlay, OnlyTapsInTheHoleReachTheGame) {
    for (auto shape : {MaskEmptyType::Rect, MaskEmptyType::Circle}) {
        presses = 0;
        maskClicks.clear();
        ShowMask({ButtonCorners()}, "play", false, shape);
        stage.Run(0.1f);
        stage.TapAt(beside);
        TapButton();
        EXPECT_THAT(maskClicks, IsEmpty()) << "taps are ignored while the hole opens";
        EXPECT_EQ(presses, 0);
        stage.Run(0.5f);
        stage.TapAt(beside);
        EXPECT_THAT(maskClicks, ElementsAre(false));
        EXPECT_EQ(presses, 0);
        TapButton();
        EXPECT_THAT(maskClicks, ElementsAre(false, true));
        EXPECT_EQ(presses, 1);
        TapButton();
        EXPECT_EQ(presses, 1) << "the second tap of a double tap is ignored";
        stage.Run(0.3f);
        TapButton();
        EXPECT_EQ(presses, 2) << "the mask no longer blocks it";
        stage.Run(0.5f);
        EXPECT_FALSE(Shows("guid:mask"));
    }
}

// A hole is drawn slightly larger than its target.
TEST_F(Overlay, TapsOnTheRimOfTheHoleHitTheTarget) {
    const Vec2 onTheRim{768, 186};
    ShowMask({ButtonCorners(-10)});
    stage.Run(0.5f);
    stage.TapAt(onTheRim);
    EXPECT_THAT(maskClicks, ElementsAre(true));
    EXPECT_EQ(presses, 1);

    int longPresses = 0;
    PlayButton().OnLongPressEnd = Bind(nullptr, [&](Weak<SceneObject>) { ++longPresses; });
    Guid::OnUIEnableClick(false);
    ShowMask({ButtonCorners(-10)}, "play", true);
    stage.Run(0.5f);
    stage.Press(onTheRim);
    stage.Run(0.7f);
    stage.Release();
    stage.Run(0.1f);
    EXPECT_EQ(longPresses, 1);
}

TEST_F(Overlay, HolesOverSmallTargetsAreLargeEnoughForAFinger) {
    stage.Find(game, "play")->GetRect()->SetSizeDelta({10, 10});
    for (Vec2 offset : {Vec2(-25), Vec2(25)}) {
        ShowMask({ButtonCorners()});
        stage.Run(0.5f);
        stage.TapAt(inButton + offset);
        stage.Run(0.5f);
    }
    EXPECT_EQ(presses, 2);
}

TEST_F(Overlay, UnblocksTheGameIfTheMaskIsClearedWhileOpening) {
    ShowMask({ButtonCorners()});
    stage.Run(0.1f);
    Guid::OnClearMaskEffect(false);  // another guide has ended
    stage.Run(0.5f);
    TapButton();
    EXPECT_EQ(presses, 1);
}

TEST_F(Overlay, KeepsAMaskThatTheTappedButtonShows) {
    std::vector<bool> nextStepClicks;
    PlayButton().onClick = Bind(nullptr, [&](Weak<SceneObject>) {
        ShowMask({ButtonCorners()});
        Guid::OnMaskClick +=
            Bind(nullptr, [&](const Vec2&, bool passed) { nextStepClicks.push_back(passed); });
    });
    ShowMask({ButtonCorners()});
    stage.Run(0.5f);
    TapButton();
    stage.Run(0.5f);
    EXPECT_TRUE(Shows("guid:mask"));
    EXPECT_THAT(maskClicks, ElementsAre(true));
    EXPECT_THAT(nextStepClicks, IsEmpty()) << "the tap that started the step doesn't count for it";
    TapButton();
    EXPECT_THAT(nextStepClicks, ElementsAre(true));
}

TEST_F(Overlay, AnyTapClearsAMaskWithoutOneTarget) {
    struct {
        std::vector<Corners> holes;
        const char* target;
    } const cases[] = {{{ButtonCorners()}, ""},
                       {{ButtonCorners(), ButtonCorners(-50), ButtonCorners(-90)}, ""},
                       {{}, "play"},
                       {{Corners{{1, 1}}}, "play"}};
    for (auto& [holes, target] : cases) {
        maskClicks.clear();
        ShowMask(holes, target);
        stage.Run(0.5f);
        EXPECT_TRUE(Shows("guid:mask"));
        stage.TapAt(beside);
        stage.Run(0.5f);
        EXPECT_FALSE(Shows("guid:mask"));
        EXPECT_THAT(maskClicks, ElementsAre(false));
    }
    EXPECT_EQ(presses, 0);
}

TEST_F(Overlay, PassesOnLongPressesInTheHole) {
    std::string events;
    PlayButton().OnLongPress = Bind(nullptr, [&](Weak<SceneObject>, const Vec2&) { events += "begin "; });
    PlayButton().OnLongPressEnd = Bind(nullptr, [&](Weak<SceneObject>) { events += "end"; });
    Guid::OnUIEnableClick(false);
    ShowMask({ButtonCorners()}, "play", true);
    stage.Run(0.5f);

    TapButton();
    stage.Press(beside);
    stage.Run(0.7f);
    stage.Release();
    stage.Run(0.1f);
    EXPECT_THAT(maskClicks, IsEmpty());

    stage.Press(inButton);
    stage.Run(0.7f);
    EXPECT_EQ(events, "begin ");
    stage.Release();
    stage.Run(0.1f);
    EXPECT_EQ(events, "begin end");
    EXPECT_THAT(maskClicks, ElementsAre(true));
    EXPECT_EQ(presses, 0);
}

TEST_F(Overlay, DialogsTakeTouchesBeforeTheMask) {
    ShowMask({ButtonCorners()});
    stage.Run(0.5f);
    int confirmed = 0;
    PopUpManager::OpenPopUp({.content = "level up!", .oneAction = Stage::Count(confirmed)});
    stage.WaitFor("UI_popup_0");
    stage.Run(0.5f);
    stage.Tap("UI_popup_0", "Panel_use:one:btn0");
    EXPECT_EQ(confirmed, 1);
    stage.Run(0.5f);
    EXPECT_TRUE(Shows("guid:mask"));
    TapButton();
    EXPECT_THAT(maskClicks, ElementsAre(true));
}

TEST_F(Overlay, HidesTalksWhileAnotherWindowCoversTheMainScreen) {
    auto window = stage.Window("test_search.prefab", 100);
    Open("test_search");
    Guid::OnTalkEvent("hello", 0, {-900, 0}, {-250, 0}, 2);
    stage.Run(0.5f);
    EXPECT_FALSE(Shows("talk:left") || Shows("maskBG"));
    EngineCore::EngineCoreEvents::UIEvent::HideUIEvent("test_search.prefab");
    stage.Run(1);
    EXPECT_TRUE(Shows("talk:left") && Shows("maskBG"));
    EXPECT_TRUE(Near(stage.Find(overlay, "talk:left")->GetRect()->AnchoredPosition(), {-250, 0}));
}

TEST_F(Overlay, TalksDontCoverTheHole) {
    for (bool speaksFirst : {true, false})
        for (Vec2 wanted : {Vec2(250, -130), Vec2(200, -250), Vec2(-300, 110)}) {
            if (!speaksFirst) ShowMask({ButtonCorners()});
            Guid::OnTalkEvent("here", 0, {-900, wanted.y}, wanted, 1);
            if (speaksFirst) ShowMask({ButtonCorners()});
            stage.Run(1);
            auto hole = ButtonCorners();
            for (auto* part : {"talk:left:TextGroup", "talk:left:Image_1"}) {
                auto own = stage.Find(overlay, part)->GetRect()->WorldCorners();
                bool isApart = own[2].x < hole[0].x || own[0].x > hole[2].x || own[2].y < hole[0].y ||
                               own[0].y > hole[2].y;
                EXPECT_TRUE(isApart) << part << " at " << wanted.x << " " << wanted.y;
                EXPECT_TRUE(own[0].y > -320 && own[2].y < 320) << part;
            }
            Guid::OnClearGuid();
            stage.Run(1);
        }
}

TEST_F(Overlay, TalksDontCoverText) {
    auto price = Put<Text>(*stage.Find(game, "play")->Parent(), "price", {250, -130, 300, 60});
    price->Get<Text>()->SetText("250 coins, and a herring");
    Guid::OnTalkEvent("look at that", 1, {900, -130}, {250, -130}, 2);
    stage.Run(1);
    auto words = stage.Find(overlay, "talk:right:TextGroup")->GetRect()->WorldCorners();
    auto read = price->GetRect()->WorldCorners();
    EXPECT_TRUE(words[0].y > read[1].y || words[1].y < read[0].y || words[2].x < read[0].x);
}

TEST_F(Overlay, TalksDontCoverDialogs) {
    auto dialog = Put(*stage.Find(game, "play")->Parent(), "dialog", {0, 0, 1136, 640});
    Put<Image, KXGUI::Shade>(*dialog, "darkness", {0, 0, 1136, 640});
    auto page = Put<Image>(*dialog, "page", {0, 20, 640, 320});
    Put<Image, Button>(*page, "take", {0, 0, 240, 68});
    Guid::OnTalkEvent("well done", 0, {-900, -130}, {-250, -130}, 2);
    stage.Run(1);
    auto words = stage.Find(overlay, "talk:left:TextGroup")->GetRect()->WorldCorners();
    EXPECT_LE(words[2].y, page->GetRect()->WorldCorners()[0].y);
    EXPECT_GT(words[0].y, -320);
}

// The player may have moved on before the talk appeared.
TEST_F(Overlay, HidesATalkAboutAHoleIfTheNextOneHasTextToRead) {
    auto page = Put<Image>(*stage.Find(game, "play")->Parent(), "page", {0, -16, 640, 460});
    auto read = GuidTools::getCornPos(*page->GetRect(), 0);
    Guid::OnTalkEvent("tap that", 1, {900, -130}, {250, -130}, 1);
    for (bool hasPage : {false, true, false}) {
        std::vector<Corners> holes{ButtonCorners()};
        if (hasPage) holes.push_back(read);
        ShowMask(holes);
        stage.Run(1);
        EXPECT_NE(Shows("talk:right"), hasPage);
    }
}

TEST_F(Overlay, ClearingTheGuideUnblocksTheGame) {
    Guid::OnLoadEffect(500, "UI_xuanzhong.prefab", {0, 0}, {1, 1}, 0);
    Guid::OnTalkEvent("hello", 0, {-900, 0}, {-250, 0}, 2);
    Guid::OnUIEnableClick(false);
    ShowMask({ButtonCorners()});
    stage.Run(0.1f);
    Guid::OnClearGuid();
    stage.Frame();
    TapButton();
    EXPECT_EQ(presses, 1);
    stage.Run(1);
    for (auto* id : {"maskBG", "guid:mask", "guid:maskEvent", "guid:art:500", "talk:left"})
        EXPECT_FALSE(Shows(id)) << id;
    TapButton();
    EXPECT_EQ(presses, 2);
    EXPECT_FALSE(Guid::OnGetUIMaskStatus());
}

TEST_F(Overlay, ShowsTalksOnEitherSide) {
    int taps = 0;
    Guid::OnTalkClick += Stage::Count(taps);
    Guid::OnTalkEvent("UI.OK", 7, {0, 0}, {0, 0}, 0);
    EXPECT_FALSE(Shows("talk:left") || Shows("talk:right"));

    Guid::OnTalkEvent("no such key", 1, {900, -200}, {250, -180}, 2);
    stage.Run(0.6f);
    EXPECT_EQ(stage.Text(overlay, "talk:right:TextGroup:Text_detail"), "no such key");
    EXPECT_TRUE(Near(stage.Find(overlay, "talk:right")->GetRect()->AnchoredPosition(), {250, -180}));
    TapButton();
    EXPECT_EQ(presses, 0);
    EXPECT_EQ(taps, 1);

    Guid::OnTalkEvent("again", 7, {900, 0}, {250, 0}, 2);
    Guid::OnMaskTalkVisible(false);
    stage.Run(0.5f);
    EXPECT_FALSE(Shows("talk:right"));
    TapButton();
    EXPECT_EQ(presses, 1);

    Guid::OnUIEnableClick(false);
    Guid::OnMaskTalkVisible(true);
    stage.Frame();
    TapButton();
    EXPECT_EQ(presses, 1) << "the game is blocked until OnUIEnableClick(true), also without a talk";
}

TEST_F(Overlay, FindsEffectsByTheirIds) {
    auto shown = [&](int id) { return Shows("guid:art:" + std::to_string(id)); };
    Guid::OnLoadEffect(500, "UI_xuanzhong.prefab", {10, 20}, {2, 1}, 90);
    Guid::OnLoadEffect(500, "UI_tili.prefab", {30, 40}, {1, 1}, 0);
    Guid::OnLoadEffect(20000, "", {50, 60}, {1, 1}, 0);
    stage.Run(0.1f);
    EXPECT_TRUE(PartOfEffect(500, "frame")) << "the effect keeps its first asset";
    EXPECT_EQ(stage.Find(overlay, "guid:art:500")->GetRect()->AnchoredPosition(), Vec2(30, 40));
    EXPECT_TRUE(PartOfEffect(20000, "hand")->IsActive());
    Guid::OnClearMaskEffect(false);
    EXPECT_TRUE(shown(500) && !shown(20000));
    Guid::OnRemoveEffect(500, true);
    Guid::OnRemoveEffect(501, true);
    Guid::OnRemoveEffect(20000, true);
    Guid::OnTalkEvent("hello", 0, {-900, 0}, {-250, 0},
                      2);  // The talk also finds its position without a hand.
    Guid::OnLoadEffect(500, "UI_xunzhao02.prefab", {0, 0}, {1, 1}, 0);
    stage.Run(0.1f);
    EXPECT_TRUE(PartOfEffect(500, "ring"));
}

TEST_F(Overlay, FramesFitTheirHoles) {
    const Vec2 sizes[] = {{200, 40}, {300, 300}, {250, 260}, {820, 80}, {200, 90}, {100, 300}, {60, 60}};
    for (auto& size : sizes) {
        stage.Find(game, "play")->GetRect()->SetSizeDelta(size);
        ShowMask({ButtonCorners(-4)});
        stage.Run(1);
        int frames = 0;
        for (auto& frame : stage.Find(overlay, "guid:art")->GetAllBelow<GuidFrame>(false)) {
            ++frames;
            auto corners = frame->GetRect()->WorldCorners();
            Vec2 drawn(corners[2] - corners[0]);
            EXPECT_NEAR(drawn.x, size.x + 8, 0.1f);
            EXPECT_NEAR(drawn.y, size.y + 8, 0.1f);
        }
        EXPECT_EQ(frames, 1) << size.x << " x " << size.y;
    }
}

struct DrawnOverlay : Overlay {
    DrawnOverlay() : Overlay(true) {
        stage.Find(game, "play")->GetRect()->SetSizeDelta({1136, 640});
        stage.Find(game, "play")->GetRect()->SetAnchoredPosition({0, 0});
        stage.Run(0.1f);
    }
    int Brightness(int x, int y) {
        auto picture = stage.Picture();
        return picture.bytes[(y * picture.width + x) * 4];
    }
};

TEST_F(DrawnOverlay, DarkensEverythingButTheHole) {
    EXPECT_EQ(Brightness(568, 320), 255);
    for (auto shape : {MaskEmptyType::Rect, MaskEmptyType::Circle}) {
        ShowMask({{{-100, -100}, {-100, 100}, {100, 100}, {100, -100}}}, "play", false, shape);
        stage.Run(1);
        EXPECT_EQ(Brightness(568, 320), 255);
        EXPECT_LT(Brightness(200, 320), 120);
        EXPECT_LT(Brightness(568, 560), 120);
    }
}

TEST_F(DrawnOverlay, TextHolesAreBrightButTakeNoTaps) {
    ShowMask({{{-100, -100}, {-100, 100}, {100, 100}, {100, -100}},
              {{200, -100}, {200, 100}, {400, 100}, {400, -100}}});
    stage.Run(1);
    EXPECT_EQ(Brightness(868, 320), 255);
    EXPECT_LT(Brightness(720, 320), 120);
    stage.TapAt({868, 320});
    EXPECT_EQ(presses, 0);
    stage.TapAt({568, 320});
    EXPECT_EQ(presses, 1);
    EXPECT_THAT(maskClicks, ElementsAre(false, true));
}

}  // namespace
