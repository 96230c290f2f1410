// Steps of the tutorial's guides ("Guid" in names) that show masks, talks and effects, or block taps. A mask
// darkens the screen except for holes over what the player should tap. A talk is a speech bubble. All this
// appears in the overlay window "UI_Guid". Steps and overlay exchange events (UI_Guid_Event). A test can also
// raise one: UI_Guid_Event::OnTalkClick() reports a tap.
//
// Each test has a `stage`, which runs the tutorial without the rest of the game. stage.Step(name, parameters,
// next steps) creates a step; the next ones start when it ends. PlayGuide() starts a guide with its first
// steps. Two steps are only for tests: Mark(name) records its name in stage.marks, which shows that the step
// before it has ended. Wait(name) ends with stage.Signal(name), which records the name, too.
#include <gmock/gmock.h>

#include "events/InputEvent.h"
#include "events/UIEvent.h"
#include "game/guide/GuidTools.h"
#include "game/guide/GuideStage.h"
#include "platform/pointer/Gestures.h"
#include "support/ErrorLines.h"
#include "support/Shaders.h"
#include "ui/toolkit/EventTriggerListener.h"

using namespace QuarinGame;
using namespace GameEvents;
using Platform::Bind;
using Platform::Vec2;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Windows: one with the buttons that the guide explains, and one that covers it.
const std::string guidedWindow = "test_guided.prefab", notice = "test_notice.prefab";
// Parts of the overlay: the mask, the effects by id, the hand that points at a target, and a talk. The
// blockers are invisible layers that block taps on the game, or on everything.
const std::string mask = "guid:mask", effects = "guid:art:", hand = effects + "20000", leftTalk = "talk:left",
                  gameBlocker = "maskBG", allBlocker = "guid:maskEvent";
struct NoticeLogic final : EngineCore::UILogicBase {};
REGISTER_WINDOW(NoticeLogic, "test_notice.prefab")

// Parameters of steps with masks: the hole's shape, its animation, and what receives the taps in the hole.
const std::string circle = "1", rectangle = "2", opensFromCentre = "1", buttonOnly = "0", alsoScene = "1";

// Parameters of "LoadSingleMask": a rectangular hole over a button, and a hand that points at it. The hole
// appears after the delay, in seconds. The button is passed twice, as it also gets the taps in the hole.
std::vector<std::string> HoleOver(const std::string& button, const std::string& delay = "0") {
    const std::string inset = "0", handRotation = "30";
    return {guidedWindow, button, rectangle, opensFromCentre, button, buttonOnly, inset, delay, handRotation};
}

// What ends a "LoadTalk" step.
const std::string doesntWait = "0",  // The step ends at once, and the talk stays visible.
    tapInHole = "1",                 // The talk is about a hole, and only visible together with it.
    anyTap = "2",                    // Until then, taps don't reach the game.
    talkHidden = "3";                // Something else hides the talk, such as the step "CloseTalk".

// Parameters of "LoadTalk": a talk on the left side, which appears after the delay, in seconds.
std::vector<std::string> Talk(const std::string& delay, const std::string& endedBy) {
    const std::string text = "login.play", leftSide = "0", startX = "-400", startY = "0", endX = "0",
                      endY = "0";
    return {delay, text, leftSide, startX, startY, endX, endY, endedBy};
}

struct MaskSteps : testing::Test {
    static constexpr int64_t guide = 1;  // the id of each test's guide
    static constexpr float timeToShowHole = 1.5f;
    GuideStage stage;
    int presses = 0;  // of the button "play"

    MaskSteps() {
        auto window = stage.CreateWindowPrefab(guidedWindow, /*order=*/0);
        AddObject<Platform::Image, Platform::Button>(*window, "play", {200, -100, 120, 60});
        AddObject<Platform::Image, Platform::Button>(*window, "shop", {0, -200, 120, 60});
        AddObject<Platform::Image, Platform::Toggle>(*window, "tab", {-200, 100, 120, 60})
            ->Get<Platform::Toggle>()
            ->SetOn(true);
        LoadShaders(stage);
    }
    void PlayGuide(const std::vector<int64_t>& firstSteps) {
        constexpr int32_t anyGroup = 3;  // Groups only matter if there are several guides.
        stage.Guide(guide, anyGroup, firstSteps);
        stage.Load();
        stage.WaitFor("UI_Guid");
    }
    // Plays a guide with one step, and marks the step's name when it ends.
    void PlayStep(const std::string& name, const std::vector<std::string>& params) {
        PlayGuide({stage.Step(name, params, {stage.Mark(name)})});
    }
    // On the main screen, a guide restarts if it has shown nothing to tap for some seconds. Tests open this
    // screen to check that the guide doesn't restart without need.
    void OpenMainScreen() {
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent("UI_mainpanel_1.prefab");
        stage.WaitFor("UI_mainpanel_1");
    }
    void OpenGuidedWindow() {
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent(guidedWindow);
        stage.WaitFor("test_guided");
        KXGUI::EventTriggerListener::Get(stage.Find("test_guided", "play"))->onClick =
            Bind([this](Platform::Weak<Platform::SceneObject>) { ++presses; });
    }
    void OpenGuidedWindowAndWaitForHole() {
        OpenGuidedWindow();
        stage.WaitSeconds(timeToShowHole);
    }
    void Tap(const Vec2& at) {
        stage.TapAt(at);
        stage.WaitSeconds(0.1f);
    }
    // Whether a part of the overlay is visible.
    bool Shows(const std::string& id) {
        auto part = EngineCore::KXEGuiExtensions::GetUIObjectByID(stage.Find("UI_Guid", "all"), id);
        return part && part->IsActive();
    }
    // The button "play": its centre in its window, and screen points in and beside it.
    const Vec2 buttonCentre{200, -100}, inButton{768, 220}, besideButton{300, 500};
};

TEST_F(MaskSteps, ShowAHoleAndAHandOverAButton) {
    int sceneTaps = 0;
    EngineCore::EngineCoreEvents::InputEvent::OnOneFingerTouchup =
        Bind([&](const Platform::Gesture& tap) { sceneTaps += tap.position == inButton; });
    // The last parameter opens a second hole, which only shows the button "shop" and takes no taps.
    PlayStep("LoadSingleMask",
             {guidedWindow, "play", rectangle, opensFromCentre, "play", alsoScene, /*inset=*/"-4",
              /*delay=*/"0", /*handRotation=*/"30", "shop"});
    EXPECT_FALSE(Shows(mask)) << "must wait for the button's window";
    OpenGuidedWindowAndWaitForHole();
    EXPECT_TRUE(Shows(mask) && Shows(hand));
    auto handRect = stage.Find("UI_Guid", hand)->GetRect();
    EXPECT_TRUE(Platform::Near(handRect->AnchoredPosition(), buttonCentre))
        << "the hand must point at the centre of the button";
    EXPECT_NEAR(handRect->LocalEuler().z, 30, 0.01f);
    Tap(besideButton);
    EXPECT_THAT(stage.marks, IsEmpty());
    Tap(inButton);
    EXPECT_THAT(stage.marks, ElementsAre("LoadSingleMask"));
    EXPECT_EQ(presses, 1);
    EXPECT_EQ(sceneTaps, 1) << "the scene below must get the tap, too";
    EXPECT_FALSE(Shows(hand));
}

// Taps are blocked while a hole opens. If one opened with each pulse, the icon could hardly be tapped.
TEST_F(MaskSteps, KeepTheHoleOverAPulsingIcon) {
    int holes = 0;
    UI_Guid_Event::OnShowMask += Bind([&](const std::vector<Corners>&, const std::vector<MaskEmptyType>&,
                                          MaskAnimType, const std::string&, bool) { ++holes; });
    PlayStep("LoadSingleMask", HoleOver("play"));
    OpenMainScreen();
    OpenGuidedWindowAndWaitForHole();
    auto icon = stage.Find("test_guided", "play")->GetTransform();
    for (int frame = 0; frame < 80; ++frame) {
        icon->SetLocalScale(Platform::Vec3(frame % 40 < 20 ? 1.15f : 1));
        stage.WaitSeconds(0.05f);
    }
    EXPECT_EQ(holes, 1);
}

TEST_F(MaskSteps, HideWhileAnotherWindowCoversTheTarget) {
    auto cover = stage.CreateWindowPrefab(notice, /*order=*/60);  // in front of the other window
    AddObject<Platform::Image, Platform::Button>(*cover, "read", {150, -80, 400, 300});
    PlayGuide({stage.Step("LoadSingleMask", HoleOver("play"), {stage.Mark("pressed")}),
               stage.Step("LoadTalk", Talk("0.5", tapInHole))});
    stage.WaitSeconds(1);
    EXPECT_FALSE(Shows(leftTalk)) << "the talk must wait for the hole";
    OpenGuidedWindowAndWaitForHole();
    for (bool isCovered : {true, false}) {
        if (isCovered) {
            EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent(notice);
            stage.WaitFor("test_notice");
        } else {
            EngineCore::EngineCoreEvents::UIEvent::HideUIEvent(notice);
        }
        stage.WaitSeconds(1);
        EXPECT_EQ(stage.CanTap("test_guided", "play"), !isCovered);
        EXPECT_EQ(Shows(leftTalk), !isCovered);
        if (isCovered) {
            EXPECT_TRUE(stage.CanTap("test_notice", "read"));
        }
    }
    stage.Tap("test_guided", "play");
    EXPECT_THAT(stage.marks, ElementsAre("pressed"));
}

TEST_F(MaskSteps, HideWhileTheTargetCantBeTapped) {
    PlayStep("LoadSingleMask", HoleOver("play"));
    OpenGuidedWindowAndWaitForHole();
    auto button = stage.Find("test_guided", "play");
    std::function<void(bool)> waysToDisable[] = {
        [&](bool isTappable) { button->SetActive(isTappable); },
        [&](bool isTappable) { button->Get<Platform::Button>()->SetInteractable(isTappable); },
        [&](bool isTappable) {
            const float onScreen = 200, offScreen = 2000;
            button->GetRect()->SetAnchoredPosition({isTappable ? onScreen : offScreen, -100});
        }};
    for (auto& setTappable : waysToDisable)
        for (bool isTappable : {false, true}) {
            setTappable(isTappable);
            stage.WaitSeconds(0.8f);
            EXPECT_EQ(Shows(mask), isTappable);
            EXPECT_EQ(Shows(hand), isTappable);
        }
    Tap(inButton);
    EXPECT_THAT(stage.marks, ElementsAre("LoadSingleMask"));
}

TEST_F(MaskSteps, EndIfTheTargetIsTappedBeforeTheHoleAppears) {
    auto tapButton = stage.Step("LoadSingleMask", HoleOver("play", /*delay=*/"3"), {stage.Mark("pressed")});
    auto readTalk = stage.Step("LoadTalk", Talk("0", tapInHole), {stage.Mark("talk ended")});
    auto tapTab = stage.Step("LoadSingleMask", HoleOver("tab"), {stage.Mark("chosen")});
    PlayGuide({tapButton, readTalk, stage.Wait("tabs", {tapTab})});
    OpenGuidedWindowAndWaitForHole();
    Tap(inButton);
    EXPECT_EQ(presses, 1);
    EXPECT_THAT(stage.marks, testing::UnorderedElementsAre("pressed", "talk ended"));
    Tap(inButton);
    EXPECT_EQ(stage.marks.size(), 2u) << "the second tap must have no effect";

    stage.Signal("tabs");  // This tab is already selected, so the player doesn't need to tap it.
    stage.WaitSeconds(1);
    EXPECT_FALSE(Shows(mask));
    EXPECT_THAT(stage.marks, testing::Contains("chosen"));
}

TEST_F(MaskSteps, EndWhenAnotherStepShowsAHole) {
    auto tapPlay = stage.Step("LoadSingleMask", HoleOver("play"), {stage.Mark("play ended")});
    auto tapShop = stage.Step("LoadSingleMask", HoleOver("shop"), {stage.Mark("shop ended")});
    PlayGuide({tapPlay, stage.Wait("start shop", {tapShop})});
    OpenGuidedWindowAndWaitForHole();
    stage.Signal("start shop");
    stage.WaitSeconds(1);
    EXPECT_THAT(stage.marks, ElementsAre("start shop", "play ended"));
    stage.Tap("test_guided", "shop");
    EXPECT_THAT(stage.marks, ElementsAre("start shop", "play ended", "shop ended"));
    stage.WaitSeconds(1);
    EXPECT_FALSE(Shows(mask));
}

// Icons over buildings move while the camera flies over the city.
TEST_F(MaskSteps, FollowAMovingTargetOnceItRests) {
    PlayStep("LoadSingleMask", HoleOver("play"));
    OpenMainScreen();
    OpenGuidedWindow();
    auto button = stage.Find("test_guided", "play")->GetRect();
    auto moveButton = [&](float startX, float step) {
        for (int i = 0; i < 20; ++i) {
            button->SetAnchoredPosition({startX + step * static_cast<float>(i), -100});
            stage.WaitSeconds(0.05f);
        }
    };
    moveButton(-200, 20);
    EXPECT_FALSE(Shows(mask)) << "the hole must wait until the button rests";
    stage.WaitSeconds(timeToShowHole);
    EXPECT_TRUE(Shows(mask));
    moveButton(200, -20);
    stage.WaitSeconds(1.5f);
    Tap(inButton);
    EXPECT_THAT(stage.marks, IsEmpty()) << "a tap on the button's old position must not count";
    Tap(stage.CentreOf(*button->Owner()));
    EXPECT_THAT(stage.marks, ElementsAre("LoadSingleMask"));
    EXPECT_EQ(presses, 1);
}

TEST_F(MaskSteps, AcceptTapsOnATargetThatHasLeftItsHole) {
    PlayGuide({stage.Step("LoadSingleMask", HoleOver("play"), {stage.Mark("pressed")}),
               stage.Step("LoadTalk", Talk("0", tapInHole), {stage.Mark("talk ended")})});
    OpenGuidedWindowAndWaitForHole();
    auto button = stage.Find("test_guided", "play");
    button->GetRect()->SetAnchoredPosition({-200, -100});
    Tap(stage.CentreOf(*button));
    EXPECT_THAT(stage.marks, testing::UnorderedElementsAre("pressed", "talk ended"));
    EXPECT_EQ(presses, 1);
    EXPECT_FALSE(Shows(hand));
}

TEST_F(MaskSteps, ShowSeveralHolesAndSkipMissingObjects) {
    std::vector<MaskEmptyType> shapes;
    UI_Guid_Event::OnShowMask +=
        Bind([&](const std::vector<Corners>& holes, const std::vector<MaskEmptyType>& newShapes, MaskAnimType,
                 const std::string&, bool) {
            EXPECT_EQ(holes.size(), newShapes.size());
            shapes = newShapes;
        });
    // Each hole has four parameters: window, object, shape and inset. There is no object "missing".
    auto oneExists = stage.Step("LoadMutilMask",
                                {guidedWindow, "missing", rectangle, "0", guidedWindow, "play", circle, "0"},
                                {stage.Mark("seen")});
    auto noneExists = stage.Step("LoadMutilMask", {guidedWindow, "missing", rectangle, "0"},
                                 {stage.Mark("nothing to see")});
    PlayGuide({stage.Wait("go", {noneExists, oneExists})});
    OpenGuidedWindowAndWaitForHole();
    ExpectErrorLine("guid mask itemName error  missing");
    ExpectErrorLine("guid mask itemName error  missing");
    stage.Signal("go");
    EXPECT_THAT(shapes, ElementsAre(MaskEmptyType::Circle));
    stage.WaitSeconds(0.6f);  // Taps are blocked while holes open.
    Tap(besideButton);        // Any tap ends this step.
    EXPECT_THAT(stage.marks, ElementsAre("go", "nothing to see", "seen"));
}

TEST_F(MaskSteps, ShowTalksUntilTheyAreEnded) {
    struct Case {
        std::string endedBy;
        std::function<void()> end;
        bool hidesTalk = true;
    } cases[] = {{tapInHole,
                  [] {  // A tap in a hole raises these events.
                      UI_Guid_Event::OnClearMaskEffect(/*destroy=*/false);
                      UI_Guid_Event::OnMaskClick({}, /*isInHole=*/true);
                  }},
                 {anyTap, [this] { Tap(besideButton); }},
                 // Such a talk also ends when a step allows or blocks taps.
                 {anyTap, [] { UI_Guid_Event::OnEnableClick(true); }},
                 {talkHidden, [] { UI_Guid_Event::OnMaskTalkVisible(false); }},
                 {doesntWait, [] {}, /*hidesTalk=*/false}};
    std::vector<int64_t> talks;
    for (size_t i = 0; i < std::size(cases); ++i)
        talks.push_back(
            stage.Wait("talk" + std::to_string(i),
                       {stage.Step("LoadTalk", Talk("0.5", cases[i].endedBy), {stage.Mark("talk ended")})}));
    PlayGuide(talks);
    for (size_t i = 0; i < std::size(cases); ++i) {
        stage.marks.clear();
        stage.Signal("talk" + std::to_string(i));
        bool waits = cases[i].endedBy != doesntWait;
        EXPECT_EQ(stage.marks.size(), waits ? 1u : 2u) << i;  // the signal, and perhaps "talk ended"
        stage.WaitSeconds(0.3f);
        EXPECT_FALSE(Shows(leftTalk));
        if (cases[i].endedBy == tapInHole)  // This talk is only visible together with a hole.
            UI_Guid_Event::OnShowMask({{{0, 0}, {0, 90}, {90, 90}, {90, 0}}}, {MaskEmptyType::Rect},
                                      MaskAnimType::ToOut, /*target=*/"", /*needsLongPress=*/false);
        stage.WaitSeconds(1.5f);
        EXPECT_TRUE(Shows(leftTalk)) << i;
        cases[i].end();
        EXPECT_EQ(stage.marks.size(), 2u) << i;
        stage.WaitSeconds(1);
        EXPECT_EQ(Shows(leftTalk), !cases[i].hidesTalk) << i;
        EXPECT_FALSE(Shows(gameBlocker)) << i;
    }
}

// A talk that waits for any tap blocks taps on the game until its step ends. If the talk appeared after that,
// the game would stay blocked.
TEST_F(MaskSteps, DontShowATalkThatWasEndedDuringItsDelay) {
    PlayStep("LoadTalk", Talk("1", anyTap));
    UI_Guid_Event::OnEnableClick(true);  // ends the talk, like a tap
    EXPECT_THAT(stage.marks, ElementsAre("LoadTalk"));
    stage.WaitSeconds(3);
    EXPECT_FALSE(Shows(gameBlocker));
}

TEST_F(MaskSteps, DontShowATalkAfterTheGuideHasEnded) {
    PlayGuide({stage.Step("LoadTalk", Talk("1", tapInHole)), stage.Step("LoadTalk", Talk("1", anyTap))});
    stage.WaitSeconds(0.5f);
    UI_Guid_Event::OnGuidNewEnd(guide);
    stage.WaitSeconds(1);
    EXPECT_FALSE(Shows(leftTalk));
}

TEST_F(MaskSteps, DontRestartTheGuideDuringADelay) {
    auto wait = stage.Step("DelayTime", {/*seconds=*/"12"}, {stage.Mark("waited")});
    PlayGuide({stage.Step("LoadTalk", Talk("0", anyTap), {wait})});
    OpenMainScreen();
    UI_Guid_Event::OnEnableClick(true);  // ends the talk, like a tap
    stage.WaitSeconds(12.1f);
    EXPECT_THAT(stage.marks, ElementsAre("waited"));
}

TEST_F(MaskSteps, IgnoreTapsOnATalkUntilOneSecondAfterItsDelay) {
    PlayStep("LoadTalk", Talk("0.5", anyTap));
    stage.WaitSeconds(1.4f);
    UI_Guid_Event::OnTalkClick();
    stage.WaitSeconds(1);
    EXPECT_THAT(stage.marks, IsEmpty());
    UI_Guid_Event::OnTalkClick();
    EXPECT_THAT(stage.marks, ElementsAre("LoadTalk"));
}

TEST_F(MaskSteps, ShowAndRemoveEffects) {
    const std::string asset = "UI_xinshouyindao_shou.prefab", isTemporary = "true", seconds = "1";
    // "LoadEffect" shows an effect at a position, "LoadEffectByFrame" over an object in a window ("frame").
    // The first step starts before the overlay window is open, and must wait for it.
    PlayGuide({stage.Step("LoadEffect", {"5", asset, /*x=*/"10", /*y=*/"20"}),
               stage.Wait("go", {stage.Step("LoadEffectByFrame",
                                            {"6", asset, guidedWindow, "play", isTemporary, seconds},
                                            {stage.Mark("gone")}),
                                 stage.Step("LoadEffectByFrame", {"7", asset, guidedWindow, "missing"},
                                            {stage.Mark("no target")})}),
               stage.Wait("end", {stage.Step("RemoveEffect", {"5"})})});
    OpenGuidedWindowAndWaitForHole();
    ExpectErrorLine("guid mask itemName error  missing");
    stage.Signal("go");
    EXPECT_THAT(stage.marks, ElementsAre("go", "no target"));
    EXPECT_TRUE(Shows(effects + "5") && Shows(effects + "6"));
    auto position = stage.Find("UI_Guid", effects + "6")->GetRect()->AnchoredPosition();
    EXPECT_NEAR(position.x, buttonCentre.x, 1);
    EXPECT_NEAR(position.y, buttonCentre.y, 1);
    stage.WaitSeconds(1.1f);
    EXPECT_THAT(stage.marks, ElementsAre("go", "no target", "gone"));
    EXPECT_FALSE(Shows(effects + "6"));
    stage.Signal("end");
    EXPECT_FALSE(Shows(effects + "5"));
}

TEST_F(MaskSteps, BlockTapsAndAllowThemAgain) {
    // "EnableUIClick" only blocks taps on the game; the mask still takes taps. "EnableClick" blocks all taps.
    struct {
        std::string step, shownBlocker;
    } cases[] = {{"EnableClick", allBlocker}, {"EnableUIClick", gameBlocker}};
    std::vector<int64_t> steps;
    for (auto& c : cases)  // Each step blocks taps with "false". After a signal, another allows them again.
        steps.push_back(stage.Step(c.step, {"false"}, {stage.Wait(c.step, {stage.Step(c.step, {"true"})})}));
    PlayGuide(steps);
    stage.WaitSeconds(0.1f);
    for (auto& c : cases) {
        EXPECT_TRUE(Shows(c.shownBlocker));
        stage.Signal(c.step);
        stage.WaitSeconds(0.1f);
        EXPECT_FALSE(Shows(c.shownBlocker));
    }
}

TEST_F(MaskSteps, AllowTapsAgainAfterALostSearch) {
    PlayGuide({stage.Step("EnableClick", {"false"}), stage.Step("EnableUIClick", {"false"}),
               stage.Step("SceneFindComplete")});
    stage.WaitSeconds(0.1f);
    EXPECT_TRUE(Shows(allBlocker) && Shows(gameBlocker));
    UI_Guid_Event::OnFindSceneResult(/*isWon=*/false);
    EXPECT_FALSE(Shows(allBlocker) || Shows(gameBlocker));
}

// The event that allows taps again also completes talks, but not those of a guide that has ended.
TEST_F(MaskSteps, DontContinueAfterATalkIfTheGuideEndsWhileTapsAreBlocked) {
    PlayGuide({stage.Step("EnableClick", {"false"},
                          {stage.Step("LoadTalk", Talk("0", anyTap), {stage.Mark("read")})})});
    stage.WaitSeconds(0.5f);
    EXPECT_TRUE(Shows(allBlocker) && Shows(leftTalk));
    UI_Guid_Event::OnGuidNewEnd(guide);
    EXPECT_FALSE(Shows(allBlocker));
    EXPECT_THAT(stage.marks, IsEmpty());
}

TEST_F(MaskSteps, EndEvenIfThereIsNoMaskOrTalkToChange) {
    PlayGuide({stage.Step("MaskEnable", {"True"}, {stage.Step("CloseTalk", {}, {stage.Mark("closed")})})});
    stage.WaitSeconds(0.1f);
    EXPECT_THAT(stage.marks, ElementsAre("closed"));
}

}  // namespace
