// Steps that show masks, talks and effects, with the overlay window.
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

const std::string game = "test_guided.prefab", notice = "test_notice.prefab";
struct NoticeLogic final : EngineCore::UILogicBase {};
REGISTER_WINDOW(NoticeLogic, "test_notice.prefab")

// Parameters of "LoadSingleMask": a rectangular hole over a button, and a hand that points at it. The hole
// appears after the delay, in seconds.
std::vector<std::string> HoleOver(const std::string& button, const std::string& delay = "0") {
    const std::string rectangle = "2", opensFromCentre = "1", plainMode = "0", inset = "0",
                      handRotation = "30";
    return {game, button, rectangle, opensFromCentre, button, plainMode, inset, delay, handRotation};
}
// Parameters of "LoadTalk": a talk on the left side. The last one tells what ends the step: 1 a tap in the
// hole, 2 any tap, 3 that the talk is hidden. With 0 the step doesn't wait.
std::vector<std::string> Talk(const std::string& delay, const std::string& endsWith) {
    return {delay, "login.play", "0", "-400", "0", "0", "0", endsWith};
}

struct MaskSteps : testing::Test {
    GuideStage stage;
    int presses = 0;  // of the button "play"

    MaskSteps() {
        auto window = stage.Window(game, 0);
        Put<Platform::Image, Platform::Button>(*window, "play", {200, -100, 120, 60});
        Put<Platform::Image, Platform::Button>(*window, "next", {0, -200, 120, 60});
        Put<Platform::Image, Platform::Toggle>(*window, "tab", {-200, 100, 120, 60})
            ->Get<Platform::Toggle>()
            ->SetOn(true);
        LoadShaders(stage);
    }
    // Starts the guides and waits for the overlay window.
    void Load() {
        stage.Load();
        stage.WaitFor("UI_Guid");
    }
    // Opens the window with the buttons.
    void Open() {
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent(game);
        stage.WaitFor("test_guided");
        KXGUI::EventTriggerListener::Get(stage.Find("test_guided", "play"))->onClick =
            Bind(nullptr, [this](Platform::Weak<Platform::SceneObject>) { ++presses; });
        stage.Frames(1.5f);
    }
    // Plays a guide with one step.
    void Play(const std::string& name, const std::vector<std::string>& params) {
        stage.Guide(1, 3, {stage.Step(name, params, {stage.Mark(name)})});
        Load();
    }
    void Tap(const Vec2& at) {
        stage.TapAt(at);
        stage.Frames(0.1f);
    }
    // Whether the overlay shows its mask, or an effect such as the hand with the id 20000.
    bool Shows(const std::string& id) {
        auto part = EngineCore::KXEGuiExtensions::GetUIObjectByID(stage.Find("UI_Guid", "guid"), id);
        return part && part->IsActive();
    }
    const Vec2 inButton{768, 220}, beside{300, 500};
};

TEST_F(MaskSteps, ShowAHoleAndAHandOverAButton) {
    int sceneTaps = 0;
    EngineCore::EngineCoreEvents::InputEvent::OnOneFingerTouchup =
        Bind(nullptr, [&](const Platform::Gesture& tap) { sceneTaps += tap.position == inButton; });
    // Mode 1 also sends the tap to the scene. The button "next" gets a hole, too, which only shows it.
    Play("LoadSingleMask", {game, "play", "2", "1", "play", "1", "-4", "0", "30", "next"});
    EXPECT_FALSE(Shows("mask")) << "the button's window isn't open yet";
    Open();
    EXPECT_TRUE(Shows("mask") && Shows("20000"));
    auto hand = stage.Find("UI_Guid", "guid:art:20000")->GetRect();
    EXPECT_TRUE(Platform::Near(hand->AnchoredPosition(), {200, -100}))
        << "it points at the centre of the button";
    EXPECT_NEAR(hand->LocalEuler().z, 30, 0.01f);
    Tap(beside);
    EXPECT_THAT(stage.marks, IsEmpty());
    Tap(inButton);
    EXPECT_THAT(stage.marks, ElementsAre("LoadSingleMask"));
    EXPECT_EQ(presses, 1);
    EXPECT_EQ(sceneTaps, 1) << "the scene below gets the tap too";
    EXPECT_FALSE(Shows("20000"));
}

// If the hole followed the icon, it would block taps each time it opens.
TEST_F(MaskSteps, KeepTheHoleOverAPulsingIcon) {
    int holes = 0;
    UI_Guid_Event::OnShowMask +=
        Bind(nullptr, [&](const std::vector<Corners>&, const std::vector<MaskEmptyType>&, MaskAnimType,
                          const std::string&, bool) { ++holes; });
    Play("LoadSingleMask", HoleOver("play"));
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent("UI_mainpanel_1.prefab");
    stage.WaitFor("UI_mainpanel_1");
    Open();
    auto icon = stage.Find("test_guided", "play")->GetTransform();
    for (int frame = 0; frame < 80; ++frame) {
        icon->SetLocalScale(Platform::Vec3(frame % 40 < 20 ? 1.15f : 1));
        stage.Frames(0.05f);
    }
    EXPECT_EQ(holes, 1);
}

TEST_F(MaskSteps, HideWhileAnotherWindowCoversTheTarget) {
    auto cover = stage.Window(notice, 60);
    Put<Platform::Image, Platform::Button>(*cover, "read", {150, -80, 400, 300});
    auto mask = stage.Step("LoadSingleMask", HoleOver("play"), {stage.Mark("pressed")});
    auto talk = stage.Step("LoadTalk", Talk("0.5", "1"));
    stage.Guide(1, 3, {mask, talk});
    Load();
    stage.Frames(1);
    EXPECT_FALSE(stage.Find("UI_Guid", "talk:left")->IsActive()) << "the hole isn't shown yet";
    Open();
    for (bool isCovered : {true, false}) {
        if (isCovered) {
            EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent(notice);
            stage.WaitFor("test_notice");
        } else {
            EngineCore::EngineCoreEvents::UIEvent::HideUIEvent(notice);
        }
        stage.Frames(1);
        EXPECT_EQ(stage.CanTap("test_guided", "play"), !isCovered);
        EXPECT_EQ(stage.Find("UI_Guid", "talk:left")->IsActive(), !isCovered);
        if (!isCovered) continue;
        EXPECT_TRUE(stage.CanTap("test_notice", "read"));
    }
    stage.Tap("test_guided", "play");
    EXPECT_THAT(stage.marks, ElementsAre("pressed"));
}

TEST_F(MaskSteps, HideWhileTheTargetCantBeTapped) {
    Play("LoadSingleMask", HoleOver("play"));
    Open();
    auto button = stage.Find("test_guided", "play");
    std::function<void(bool)> changes[] = {
        [&](bool answers) { button->SetActive(answers); },
        [&](bool answers) { button->Get<Platform::Button>()->SetInteractable(answers); },
        [&](bool answers) {
            button->GetRect()->SetAnchoredPosition({answers ? 200 : 2000, -100});
        }};
    for (auto& change : changes)
        for (bool answers : {false, true}) {
            change(answers);
            stage.Frames(0.8f);
            EXPECT_EQ(Shows("mask"), answers);
            EXPECT_EQ(Shows("20000"), answers);
        }
    Tap(inButton);
    EXPECT_THAT(stage.marks, ElementsAre("LoadSingleMask"));
}

TEST_F(MaskSteps, CompleteIfThePlayerHasTappedTheTargetBefore) {
    auto button = stage.Step("LoadSingleMask", HoleOver("play", /*delay=*/"1"), {stage.Mark("pressed")});
    auto talk = stage.Step("LoadTalk", Talk("0", "1"), {stage.Mark("answered")});
    auto tab = stage.Step("LoadSingleMask", HoleOver("tab"), {stage.Mark("chosen")});
    stage.Guide(1, 3, {button, talk, stage.Wait("tabs", {tab})});
    Load();
    Open();
    Tap(inButton);
    EXPECT_EQ(presses, 1);
    EXPECT_THAT(stage.marks, testing::UnorderedElementsAre("pressed", "answered"));
    Tap(inButton);
    EXPECT_EQ(stage.marks.size(), 2u);

    stage.Signal("tabs");
    stage.Frames(1);
    EXPECT_FALSE(Shows("mask"));
    EXPECT_THAT(stage.marks, testing::Contains("chosen"));
}

TEST_F(MaskSteps, CompleteWhenTheNextHoleAppears) {
    auto first = stage.Step("LoadSingleMask", HoleOver("play"), {stage.Mark("first")});
    auto next = stage.Step("LoadSingleMask", HoleOver("next"), {stage.Mark("next")});
    stage.Guide(1, 3, {first, stage.Wait("faster", {next})});
    Load();
    Open();
    stage.Signal("faster");
    stage.Frames(1);
    EXPECT_THAT(stage.marks, ElementsAre("faster", "first"));
    stage.Tap("test_guided", "next");
    EXPECT_THAT(stage.marks, ElementsAre("faster", "first", "next"));
    stage.Frames(1);
    EXPECT_FALSE(Shows("mask"));
}

// Icons over buildings move while the camera flies over the city.
TEST_F(MaskSteps, FollowAMovingTargetOnceItRests) {
    Play("LoadSingleMask", HoleOver("play"));
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent("UI_mainpanel_1.prefab");
    stage.WaitFor("UI_mainpanel_1");
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent(game);
    stage.WaitFor("test_guided");
    auto button = stage.Find("test_guided", "play")->GetRect();
    auto fly = [&](float from, float by) {
        for (int i = 0; i < 20; ++i) {
            button->SetAnchoredPosition({from + by * static_cast<float>(i), -100});
            stage.Frames(0.05f);
        }
    };
    fly(-200, 20);
    EXPECT_FALSE(Shows("mask"));
    Open();
    EXPECT_TRUE(Shows("mask"));
    fly(200, -20);
    stage.Frames(1.5f);
    Tap(inButton);
    EXPECT_THAT(stage.marks, IsEmpty()) << "the button has moved away";
    Tap(stage.CentreOf(*button->Owner()));
    EXPECT_THAT(stage.marks, ElementsAre("LoadSingleMask"));
    EXPECT_EQ(presses, 1);
}

TEST_F(MaskSteps, AcceptTapsOnATargetThatHasLeftItsHole) {
    auto mask = stage.Step("LoadSingleMask", HoleOver("play"), {stage.Mark("pressed")});
    auto talk = stage.Step("LoadTalk", Talk("0", "1"), {stage.Mark("answered")});
    stage.Guide(1, 3, {mask, talk});
    Load();
    Open();
    auto button = stage.Find("test_guided", "play");
    button->GetRect()->SetAnchoredPosition({-200, -100});
    Tap(stage.CentreOf(*button));
    EXPECT_THAT(stage.marks, testing::UnorderedElementsAre("pressed", "answered"));
    EXPECT_EQ(presses, 1);
    EXPECT_FALSE(Shows("20000"));
}

TEST_F(MaskSteps, ShowSeveralHolesAndSkipMissingObjects) {
    std::vector<MaskEmptyType> shapes;
    UI_Guid_Event::OnShowMask +=
        Bind(nullptr, [&](const std::vector<Corners>& holes, const std::vector<MaskEmptyType>& given,
                          MaskAnimType, const std::string&, bool) {
            EXPECT_EQ(holes.size(), given.size());
            shapes = given;
        });
    auto all =
        stage.Step("LoadMutilMask", {game, "none", "2", "0", game, "play", "1", "0"}, {stage.Mark("seen")});
    auto none = stage.Step("LoadMutilMask", {game, "none", "2", "0"}, {stage.Mark("nothing to see")});
    stage.Guide(1, 3, {stage.Wait("go", {none, all})});
    Load();
    Open();
    ExpectErrorLine("guid mask itemName error  none");
    ExpectErrorLine("guid mask itemName error  none");
    stage.Signal("go");
    EXPECT_THAT(shapes, ElementsAre(MaskEmptyType::Circle));
    stage.Frames(0.6f);
    Tap(beside);
    EXPECT_THAT(stage.marks, ElementsAre("go", "nothing to see", "seen"));
}

TEST_F(MaskSteps, ShowTalksUntilThePlayerHasAnswered) {
    struct Case {
        std::string click;  // its type
        std::function<void()> answer;
        bool hidesTalk = true;
    } cases[] = {{"1",
                  [] {
                      UI_Guid_Event::OnClearMaskEffect(false);
                      UI_Guid_Event::OnMaskClick({}, true);
                  }},
                 {"2", [this] { Tap(beside); }},
                 {"2", [] { UI_Guid_Event::OnEnableClick(true); }},
                 {"3", [] { UI_Guid_Event::OnMaskTalkVisible(false); }},
                 {"0", [] {}, false}};
    std::vector<int64_t> talks;
    for (size_t i = 0; i < std::size(cases); ++i)
        talks.push_back(
            stage.Wait("talk" + std::to_string(i),
                       {stage.Step("LoadTalk", Talk("0.5", cases[i].click), {stage.Mark("answered")})}));
    stage.Guide(1, 3, talks);
    Load();
    auto isTalkShown = [this] { return stage.Find("UI_Guid", "talk:left")->IsActive(); };
    for (size_t i = 0; i < std::size(cases); ++i) {
        stage.marks.clear();
        stage.Signal("talk" + std::to_string(i));
        bool waits = cases[i].click != "0";
        EXPECT_EQ(stage.marks.size(), waits ? 1u : 2u) << i;
        stage.Frames(0.3f);
        EXPECT_FALSE(isTalkShown());
        if (cases[i].click == "1")
            UI_Guid_Event::OnShowMask({{{0, 0}, {0, 90}, {90, 90}, {90, 0}}}, {MaskEmptyType::Rect},
                                      MaskAnimType::ToOut, "", false);
        stage.Frames(1.5f);
        EXPECT_TRUE(isTalkShown()) << i;
        cases[i].answer();
        EXPECT_EQ(stage.marks.size(), 2u) << i;
        stage.Frames(1);
        EXPECT_EQ(isTalkShown(), !cases[i].hidesTalk) << i;
        EXPECT_FALSE(stage.Find("UI_Guid", "maskBG")->IsActive()) << i;
    }
}

// Otherwise the talk's touch blocker would appear after the step has ended, and stay for ever.
TEST_F(MaskSteps, DontShowATalkThatHasBeenAnswered) {
    Play("LoadTalk", Talk("1", "2"));
    UI_Guid_Event::OnEnableClick(true);
    EXPECT_THAT(stage.marks, ElementsAre("LoadTalk"));
    stage.Frames(3);
    EXPECT_FALSE(stage.Find("UI_Guid", "maskBG")->IsActive());
}

TEST_F(MaskSteps, DontShowATalkAfterTheGuideHasEnded) {
    auto talk = [&](const char* click) { return stage.Step("LoadTalk", Talk("1", click)); };
    stage.Guide(1, 3, {talk("1"), talk("2")});
    Load();
    stage.Run(0.5f);
    UI_Guid_Event::OnGuidNewEnd(1);
    stage.Run(1);
    EXPECT_FALSE(stage.Find("UI_Guid", "talk:left")->IsActive());
}

TEST_F(MaskSteps, IgnoreTapsOnATalkUntilOneSecondAfterItsDelay) {
    Play("LoadTalk", Talk("0.5", "2"));
    stage.Run(1.4f);
    UI_Guid_Event::OnTalkClick();
    stage.Run(1);
    EXPECT_THAT(stage.marks, IsEmpty());
    UI_Guid_Event::OnTalkClick();
    EXPECT_THAT(stage.marks, ElementsAre("LoadTalk"));
}

TEST_F(MaskSteps, ShowAndRemoveEffects) {
    const char* hand = "UI_xinshouyindao_shou.prefab";
    stage.Guide(
        1, 3,
        {stage.Wait(
             "go",
             {stage.Step("LoadEffect", {"5", hand, "10", "20"}),
              stage.Step("LoadEffectByFrame", {"6", hand, game, "play", "true", "1"}, {stage.Mark("gone")}),
              stage.Step("LoadEffectByFrame", {"7", hand, game, "none"}, {stage.Mark("never there")})}),
         stage.Wait("end", {stage.Step("RemoveEffect", {"5"})})});
    Load();
    Open();
    ExpectErrorLine("guid mask itemName error  none");
    stage.Signal("go");
    EXPECT_THAT(stage.marks, ElementsAre("go", "never there"));
    EXPECT_TRUE(Shows("art:5") && Shows("art:6"));
    auto place = stage.Find("UI_Guid", "guid:art:6")->GetRect()->AnchoredPosition();
    EXPECT_NEAR(place.x, 200, 1);
    EXPECT_NEAR(place.y, -100, 1);
    stage.Frames(1.1f);
    EXPECT_THAT(stage.marks, ElementsAre("go", "never there", "gone"));
    EXPECT_FALSE(Shows("art:6"));
    stage.Signal("end");
    EXPECT_FALSE(Shows("art:5"));
}

TEST_F(MaskSteps, BlockTouchesOnTheGame) {
    struct {
        const char *step, *sheet;
    } cases[] = {{"EnableClick", "maskEvent"}, {"EnableUIClick", "maskBG"}};
    std::vector<int64_t> steps;
    for (auto& c : cases)
        steps.push_back(stage.Step(c.step, {"false"}, {stage.Wait(c.step, {stage.Step(c.step, {"true"})})}));
    steps.push_back(
        stage.Step("MaskEnable", {"True"}, {stage.Step("CloseTalk", {}, {stage.Mark("closed")})}));
    stage.Guide(1, 3, steps);
    Load();
    stage.Frames(0.1f);
    EXPECT_THAT(stage.marks, ElementsAre("closed"));
    for (auto& c : cases) {
        EXPECT_TRUE(stage.Find("UI_Guid", c.sheet)->IsActive());
        stage.Signal(c.step);
        stage.Frames(0.1f);
        EXPECT_FALSE(stage.Find("UI_Guid", c.sheet)->IsActive());
    }
}

}  // namespace
