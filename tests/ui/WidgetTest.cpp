#include <gtest/gtest.h>
#include <malloc.h>

#include <cmath>

#include "events/UIEvent.h"
#include "platform/system/Device.h"
#include "support/ErrorLines.h"
#include "support/Stage.h"

using namespace Platform;
using namespace EngineCore;

namespace {

// An empty window. Each test adds objects to the window's prefab, `board`, and then opens the window. The
// open window has copies of these objects.
class BoardUILogic final : public UILogicBase {
public:
    BoardUILogic() { NeedUpdateByFrame = true; }  // Some widgets need OnUpdate().
};
REGISTER_WINDOW(BoardUILogic, "test_board.prefab")

class WidgetTest : public testing::Test {
protected:
    Weak<BoardUILogic> Open() {
        EngineCoreEvents::UIEvent::ShowUIEvent("test_board.prefab");
        stage.WaitFor("test_board");  // Like Tap() and Text(), it expects the name without ".prefab".
        stage.Frame();
        return dynamic_cast<BoardUILogic*>(
            FrameMgr::Instance().GetFrame("test_board.prefab")->LogicHandler().Get());
    }
    static void Close() { EngineCoreEvents::UIEvent::HideUIEvent("test_board.prefab"); }

    Stage stage;
    Ref<SceneObject> board = stage.CreateWindowPrefab("test_board.prefab", /*order=*/1);
};

TEST_F(WidgetTest, FindsObjectsById) {
    auto left = AddObject(*board, "left"), right = AddObject(*board, "right");
    auto leftLamp = AddObject(*AddObject(*left, "box"), "lamp");
    auto rightLamp = AddObject(*right, "lamp");
    auto bulb = AddObject(*rightLamp, "bulb");
    for (auto& [id, expected] : std::vector<std::pair<const char*, Weak<SceneObject>>>{
             {"test_board.prefab", board},
             {"lamp", leftLamp},  // the first one, at any depth
             {"right:lamp", rightLamp},
             {"lamp:bulb", bulb},
             {"test_board.prefab:right:lamp", rightLamp},
             {"test_board.prefab:lamp", {}},  // A path that starts with the root's name must be complete.
             {"sofa", {}},
         })
        EXPECT_EQ(KXEGuiExtensions::GetUIObjectByID(board, id), expected) << id;
}

TEST_F(WidgetTest, LogsMissingObjects) {
    auto logic = Open();
    // The message means "widget not found".
    ExpectErrorLine("sofa控件未找到 rootname=test_board");
    EXPECT_FALSE(logic->Make<GameLabel>("sofa"));
}

TEST_F(WidgetTest, ANewHandlerReplacesTheOldOneExceptForDrags) {
    AddObject<Image>(*board, "bell");
    auto bell = Open()->Make<GameUIComponent>("bell");
    std::string calls;
    auto record = [&](const char* name) { return Bind([&calls, name] { calls += name; }); };
    bell->AddClickCallBack(record("old "));
    bell->AddClickCallBack(record("new "));
    stage.Tap("test_board", "bell");
    bell->AddDragCallBack(record("one "));
    bell->AddDragCallBack(record("two "));
    stage.Press(*bell->gameObject());
    stage.Move({700, 400});
    stage.Release();
    EXPECT_EQ(calls, "new one two ");
    EXPECT_EQ(KXEGuiExtensions::ToGameUIComponent(bell->gameObject()), bell)
        << "widgets with handlers must be found by their object";
}

TEST_F(WidgetTest, StaysVisibleUntilItsTweenForHidingEnds) {
    auto drawer = AddObject<Image>(*board, "drawer");
    auto slide = drawer->Add<KXGUI::TweenPosition>();
    slide->style = KXGUI::UITweener::Style::OnHide;
    slide->to = Vec3(300, 0, 0);
    slide->duration = 0.5f;
    auto widget = Open()->Make<GameUIComponent>("drawer");
    widget->SetVisible(false);
    stage.WaitSeconds(0.3f);
    EXPECT_TRUE(widget->Visible()) << "must stay visible until the tween ends";
    EXPECT_GT(widget->X(), 100);
    stage.WaitSeconds(0.3f);
    EXPECT_FALSE(widget->Visible());
    widget->SetVisible(true);
    EXPECT_TRUE(widget->Visible());
    EXPECT_EQ(widget->X(), 0) << "must be back where it was before the tween";
}

TEST_F(WidgetTest, StaysVisibleIfShownAgainWhileHiding) {
    auto drawer = AddObject<Image>(*board, "drawer");
    auto slide = drawer->Add<KXGUI::TweenPosition>();
    slide->style = KXGUI::UITweener::Style::OnHide;
    slide->duration = 0.2f;
    auto widget = Open()->Make<GameUIComponent>("drawer");
    for (int frames = 0; frames < 20; ++frames) {
        widget->SetVisible(false);
        for (int i = 0; i < frames; ++i) stage.Frame();
        widget->SetVisible(true);
        stage.WaitSeconds(1);
        EXPECT_TRUE(widget->Visible()) << "shown " << frames << " frames after it was hidden";
    }
}

// Counts the calls of its OnShow().
class CountingWidget final : public GameUIComponent {
public:
    int showCalls = 0;
    std::string param;  // of the last call
    std::function<void()> duringOnShow;

private:
    void OnShow(const Value& value) override {
        ++showCalls;
        param = value.Text();
        if (duringOnShow) duringOnShow();
    }
};

TEST_F(WidgetTest, CallsOnShowOnceWhenAWidgetBecomesVisible) {
    auto list = AddObject(*board, "list"), hiddenList = AddObject(*board, "hiddenList");
    AddObject<Image>(*list, "Template");
    // New rows are visible only if the template is active in the prefab.
    AddObject<Image>(*hiddenList, "Template")->SetActive(false);
    auto logic = Open();
    auto row = logic->Make<GameUIContainer>("list")->AddChild<CountingWidget>(),
         hiddenRow = logic->Make<GameUIContainer>("hiddenList")->AddChild<CountingWidget>();
    EXPECT_EQ(row->showCalls, 1);
    EXPECT_EQ(hiddenRow->showCalls, 0);
    row->SetVisible(true);
    EXPECT_EQ(row->showCalls, 1) << "was visible already, so there must be no call";
    hiddenRow->Parameter = "from widget";
    hiddenRow->SetVisible(true);
    EXPECT_EQ(hiddenRow->showCalls, 1);
    EXPECT_EQ(hiddenRow->param, "from widget");

    Close();
    hiddenRow->SetVisible(false);
    hiddenRow->SetVisible(true);
    EXPECT_EQ(hiddenRow->showCalls, 1) << "must not be called while the window is closed";
    EngineCoreEvents::UIEvent::ShowUIEventWithParam({.UIName = "test_board.prefab", .Param = "from window"});
    EXPECT_EQ(row->showCalls, 2);
    EXPECT_EQ(hiddenRow->showCalls, 2);
    EXPECT_EQ(hiddenRow->param, "from window");
}

TEST_F(WidgetTest, CallsOnShowOnceIfAnotherWidgetShowsItWhileTheWindowOpens) {
    AddObject<Image>(*board, "door");
    AddObject<Image>(*board, "lamp")->SetActive(false);
    auto logic = Open();
    auto door = logic->Make<CountingWidget>("door"), lamp = logic->Make<CountingWidget>("lamp");
    door->duringOnShow = [lamp] { lamp->SetVisible(true); };
    Close();
    Open();
    EXPECT_EQ(lamp->showCalls, 1);

    // Now the lamp is visible already when the window opens, but the door hides it and shows it again.
    door->duringOnShow = [lamp] {
        lamp->SetActive(false);  // hides it without tweens or callbacks
        lamp->SetVisible(true);
    };
    Close();
    Open();
    EXPECT_EQ(lamp->showCalls, 2);
}

TEST_F(WidgetTest, ItsCloseButtonHidesItWithASound) {
    AddObject<Image, Button>(*AddObject<Image>(*board, "card"), "close");
    auto widget = Open()->Make<GameUIComponent>("card");
    widget->SetCloseBtnID("close");
    stage.Tap("test_board", "card:close");
    EXPECT_FALSE(widget->Visible());
    EXPECT_EQ(stage.lastSound, "Close_Window");
}

// PlayTweenFowrard (sic) plays all tweens of the widget.
TEST_F(WidgetTest, CallsBackWhenTheLastTweenEnds) {
    auto card = AddObject<Image>(*board, "card");
    for (float duration : {0.4f, 0.2f}) {
        auto tween = card->Add<KXGUI::TweenScale>();
        tween->duration = duration;
        tween->SetEnabled(false);
    }
    auto widget = Open()->Make<GameUIComponent>("card");
    int ends = 0;
    SafeAction<> count = Stage::CountCalls(ends);
    for (int round = 1; round <= 2; ++round) {
        widget->PlayTweenFowrard(count);
        stage.WaitSeconds(0.1f);
        EXPECT_EQ(ends, round - 1);
        for (int i = 0; i < 2; ++i) {  // The first tween, which takes longer, must not call back, too.
            stage.WaitSeconds(0.2f);
            EXPECT_EQ(ends, round);
        }
    }
}

TEST_F(WidgetTest, InterruptedSlidesEndAtTheirTarget) {
    auto note = AddObject<Image>(*board, "note");
    note->GetRect()->SetAnchorMin(Vec2(0));
    note->GetRect()->SetAnchorMax(Vec2(0));
    auto slide = note->Add<KXGUI::TweenPosition>();
    slide->style = KXGUI::UITweener::Style::OnShow;
    slide->to = Vec3(50, 60, 0);
    slide->duration = 0.2f;
    auto widget = Open()->Make<GameUIComponent>("note");
    widget->SetVisible(true);
    slide = widget->gameObject()->Get<KXGUI::TweenPosition>();  // the tween of the copy
    stage.WaitSeconds(0.1f);
    slide->SetEnabled(false);  // interrupts the tween
    stage.WaitSeconds(0.3f);   // When the tween should have ended, the widget corrects its position.
    EXPECT_EQ(widget->Widget()->AnchoredPosition(), Vec2(50, 60));
}

// A row of a list, with a label.
class Row final : public GameUIComponent {
public:
    static inline int alive = 0;  // number of existing Row widgets
    Row() { ++alive; }
    ~Row() override { --alive; }
    Weak<GameLabel> name = Make<GameLabel>("name");
};

TEST_F(WidgetTest, ContainersHaveTheRequestedRows) {
    auto list = AddObject(*board, "list");
    AddObject<Text>(*AddObject<Image>(*list, "Template"), "name");
    auto logic = Open();
    auto container = logic->Make<GameUIContainer>("list");
    EXPECT_FALSE(container->GetTemplate()->IsActive());
    container->EnsureSize<Row>(5);
    for (int i = 0; i < 5; ++i) container->GetChild<Row>(i)->name->SetText(i);
    stage.Frame();
    EXPECT_EQ(stage.Text("test_board", "list[2]:name"), "2");

    container->EnsureSize<Row>(2);  // removes rows from the front
    EXPECT_EQ(container->ChildCount(), 2);
    EXPECT_EQ(container->GetChild<Row>(0)->name->Text(), "3");
    EXPECT_FALSE(container->GetChild<Row>(2)) << "must be null: there is no such row";
    EXPECT_FALSE(container->GetChild<GameButton>(0)) << "must be null: the widget has another class";
    for (int i = 0; i < 100; ++i) container->EnsureSize<Row>(i % 7);
    stage.Frame();
    EXPECT_EQ(Row::alive, container->ChildCount()) << "widgets of removed rows must be destroyed";
    container->EnsureSize<Row>(-1);
    EXPECT_EQ(container->ChildCount(), 0);
}

TEST_F(WidgetTest, RefillingAContainerLeaksNothing) {
    AddObject<Text>(*AddObject(*board, "list"), "Template");
    auto list = Open()->Make<GameUIContainer>("list");
    auto refill = [&](int times) {
        for (int i = 0; i < times; ++i) {
            list->EnsureSize<GameLabel>(0);
            list->EnsureSize<GameLabel>(1);
            if (i % 100 == 0) stage.Frame();
        }
        return mallinfo2().uordblks;  // allocated memory, in bytes
    };
    auto before = refill(100);
    EXPECT_LT(refill(5000), before + 50'000) << "must be less than 10 bytes per refill";
}

TEST_F(WidgetTest, NewRowsPlayTheirShowTweens) {
    auto row = AddObject<Image>(*AddObject(*board, "list"), "Template");
    AddObject<Text>(*row, "name");
    auto grow = row->Add<KXGUI::TweenScale>();
    grow->style = KXGUI::UITweener::Style::OnShow;
    grow->from = Vec3(0);
    grow->duration = 0.2f;
    auto list = Open()->Make<GameUIContainer>("list");
    list->EnsureSize<Row>(2);
    auto scale = [&] { return list->GetChildByIndex(1)->GetTransform()->LocalScale().x; };
    EXPECT_LT(scale(), 0.2f);
    stage.WaitSeconds(0.3f);
    EXPECT_EQ(scale(), 1);
}

// A widget with a handler for presses.
class Drum final : public GameUIComponent {
public:
    Drum() {
        AddPressDownCallBack(Platform::Bind(this, [this] { ++beats; }));
    }
    int beats = 0;
};

TEST_F(WidgetTest, APressHandlerReplacesThePressEffect) {
    // Both widgets have a press effect, which doubles their size for good. Only the drum has a handler, too.
    for (auto [name, x] : {std::pair("drum", -200.f), {"bell", 200.f}}) {
        auto effect = AddObject<Image>(*board, name, {x, 0, 100, 40})->Add<KXGUI::TweenScale>();
        effect->style = KXGUI::UITweener::Style::OnPress;
        effect->to = Vec3(2);
    }
    auto logic = Open();
    auto drum = logic->Make<Drum>("drum");
    logic->Make<GameUIComponent>("bell");
    for (auto [name, scale] : {std::pair("drum", 1), {"bell", 2}}) {
        auto object = drum->gameObject()->Parent()->Find(name);
        stage.Tap(*object);
        stage.WaitSeconds(2);
        EXPECT_EQ(object->GetTransform()->LocalScale().x, scale) << name;
    }
    EXPECT_EQ(drum->beats, 1);
}

TEST_F(WidgetTest, DisabledButtonsIgnoreTaps) {
    auto object = AddObject<Image, Button>(*board, "buy");
    AddObject<Text>(*object, "Text");
    auto press = object->Add<KXGUI::TweenScale>();
    press->style = KXGUI::UITweener::Style::OnPress;
    press->to = Vec3(0.9f);
    auto buy = Open()->Make<GameButton>("buy");
    object = buy->gameObject();  // the copy in the window
    int bought = 0;
    buy->AddClickCallBack(Bind([&] { ++bought; }));
    // SetEnable() and SetGrayAndUnClick() both disable the button. The second one also turns it grey.
    buy->SetEnable(false);
    stage.Tap(*object);
    buy->SetEnable(true);
    buy->SetGrayAndUnClick(/*enabled=*/false);
    stage.Tap(*object);
    stage.WaitSeconds(2);
    EXPECT_EQ(bought, 0);
    EXPECT_EQ(object->GetTransform()->LocalScale().x, 1) << "disabled buttons must have no press effect";
    buy->SetGrayAndUnClick(/*enabled=*/true);
    stage.Tap(*object);
    EXPECT_EQ(bought, 1);

    // Now the button is disabled while it is pressed.
    stage.Press(*object);
    stage.WaitSeconds(0.1f);
    buy->SetGrayAndUnClick(/*enabled=*/false);
    stage.Release();
    stage.WaitSeconds(2);
    EXPECT_EQ(object->GetTransform()->LocalScale().x, 1) << "disabling must undo the press effect";
}

TEST_F(WidgetTest, TabsReportEachChangeOnce) {
    auto group = board->Add<ToggleGroup>();
    for (auto name : {"tab0", "tab1"}) AddObject<Image, Toggle>(*board, name)->Get<Toggle>()->SetGroup(group);
    auto logic = Open();
    std::string changes;  // number of the tab, then "+" if it has been checked or "-" if unchecked
    auto first = logic->Make<GameToggleButton>("tab0"), second = logic->Make<GameToggleButton>("tab1");
    SafeAction<bool> firstChanged = Bind([&](bool on) { changes += on ? "0+" : "0-"; });
    first->AddChangeCallBack(firstChanged);
    first->AddChangeCallBack(firstChanged);  // the same callback again: no effect
    second->AddChangeCallBack(Bind([&](bool on) { changes += on ? "1+" : "1-"; }));
    first->SetChecked(true);
    second->SetChecked(true);
    second->SetChecked(true);
    EXPECT_EQ(changes, "0+0-1+");

    EXPECT_EQ(KXEGuiExtensions::ToGameUIComponent(second->gameObject()), second);
    // Unlike other widgets, tabs can have several click handlers.
    VoidDelegate one = Bind([&] { changes += " one"; }), two = Bind([&] { changes += " two"; });
    second->AddClickCallBack(one);
    second->AddClickCallBack(two);
    second->RemoveClickCallBack(one);
    stage.Tap("test_board", "tab1");
    EXPECT_EQ(changes, "0+0-1+ two1+") << "click handlers must run before the change";
}

TEST_F(WidgetTest, SwitchesMoveTheirKnobBothWays) {
    auto box = AddObject<Image, Toggle>(*board, "switch");
    box->Get<Toggle>()->SetOn(true);
    auto slide = AddObject<Image>(*box, "knob")->Add<KXGUI::TweenPosition>();
    slide->to = Vec3(-44, 0, 0);  // the position of the knob while the switch is off
    slide->duration = 0.2f;
    slide->SetEnabled(false);
    auto logic = Open();
    auto button = logic->Make<GameSliderButton>("switch");
    auto knob = logic->Make<GameUIComponent>("switch:knob");
    for (auto [on, x] : {std::pair{false, -44.0f}, {true, 0.0f}, {false, -44.0f}}) {
        button->SetChecked(on);
        stage.WaitSeconds(0.3f);
        EXPECT_EQ(knob->X(), x);
    }
    button->SetActivated(false);  // The switch ignores taps from now on.
    stage.Tap("test_board", "switch");
    EXPECT_FALSE(button->Checked());
}

TEST_F(WidgetTest, ButtonsCanHaveABadgeAndBeGrey) {
    auto bag = AddObject<Image, Button>(*board, "bag");
    AddObject<KXGUI::LazyLoadImage>(*bag, "dot");
    auto button = Open()->Make<GameButton>("bag");
    auto dot = button->gameObject()->Find("dot");
    for (bool on : {false, true}) {
        button->SetRedPoint(on, "dot");  // shows or hides the badge
        EXPECT_EQ(dot->IsActive(), on);
        button->SetGray(on);
        EXPECT_EQ(bool(button->GetComponent<Image>()->GetMaterial()), on)
            << "only grey images may have a material";
    }
}

TEST_F(WidgetTest, ProgressBarsShowNaNAsZero) {
    auto bar = AddObject<Image, Slider>(*board, "bar");
    auto widget = Open()->Make<GameProgressBar>("bar");
    widget->SetValue(0.4f);
    EXPECT_FLOAT_EQ(widget->Value(), 0.4f);
    widget->SetValue(std::nanf(""));
    EXPECT_EQ(widget->Value(), 0);
}

TEST_F(WidgetTest, NumbersRollToTheirNewValueWithinASecond) {
    AddObject<Text>(*board, "coins");
    auto coins = Open()->Make<GameLabelExtend>("coins");
    coins->SetText(7);
    stage.WaitSeconds(0.1f);
    EXPECT_EQ(coins->Text(), "7") << "SetText() must change the number at once";
    coins->SetChangeTextRoll(/*from=*/10, /*to=*/5);
    EXPECT_EQ(coins->Text(), "10");
    stage.WaitSeconds(0.5f);
    EXPECT_EQ(coins->Text(), "8");
    stage.WaitSeconds(0.6f);
    EXPECT_EQ(coins->Text(), "5");
    coins->SetChangeTextRoll(/*from=*/0, /*to=*/5000);
    stage.WaitSeconds(0.5f);
    EXPECT_EQ(coins->Text(), "30") << "must grow by 1 in each of the 30 frames";
    stage.WaitSeconds(0.6f);
    EXPECT_EQ(coins->Text(), "5000");
}

TEST_F(WidgetTest, FilledImagesEmptyInTheGivenTimeButNotWhilePaused) {
    AddObject<Image>(*board, "cooling");
    auto cooling = Open()->Make<GameFilledImage>("cooling");
    cooling->SetFillTime(4);  // The image is full now, and will be empty after 4 s.
    stage.WaitSeconds(1);
    cooling->SetGameStatus(QuarinGame::GameStatus::PAUSE);
    stage.WaitSeconds(10);
    EXPECT_NEAR(cooling->FillAmmount(), 0.75f, 0.01f);
    cooling->SetGameStatus(QuarinGame::GameStatus::GAMING);
    stage.WaitSeconds(3.1f);
    EXPECT_EQ(cooling->FillAmmount(), 0);
    cooling->SetFillTime(4);
    cooling->SetFillTime(0);
    EXPECT_EQ(cooling->FillAmmount(), 0) << "a time of 0 must empty it at once";
}

TEST_F(WidgetTest, LinkButtonsOpenOnlyWebAddresses) {
    static std::string opened;  // static, since webAddressHandler is a function pointer
    webAddressHandler = [](const std::string& address) { opened += address + " "; };
    AddObject<Text>(*AddObject<Image, Button>(*board, "link"), "Text")
        ->Get<Text>()
        ->SetText("https://quarin.example/privacy");
    AddObject<Text>(*AddObject<Image, Button>(*board, "file", {0, 100, 100, 40}), "Text")
        ->Get<Text>()
        ->SetText("file:///etc/passwd");
    auto logic = Open();
    logic->Make<GameHyperlinkButton>("link");
    ExpectErrorLine("file:///etc/passwd is not valid url");
    logic->Make<GameHyperlinkButton>("file");
    stage.Tap("test_board", "file");
    stage.Tap("test_board", "link");
    EXPECT_EQ(opened, "https://quarin.example/privacy ");
}

}  // namespace
