#include <SDL2/SDL_keycode.h>
#include <gtest/gtest.h>

#include "platform/Clock.h"
#include "platform/Log.h"
#include "platform/pointer/EscapeKey.h"
#include "platform/pointer/PointerScene.h"
#include "support/ErrorLines.h"

using namespace Platform;

namespace {

std::string events;
std::string TakeEvents() { return std::exchange(events, ""); }

// Logs the events of its object, such as "row.down ". "up*" is the end of a press that can't be a click: the
// event system has set `dragging`.
struct EventRecorder : Component,
                       PointerDownHandler,
                       PointerUpHandler,
                       PointerClickHandler,
                       PointerEnterHandler,
                       PointerExitHandler,
                       SelectHandler,
                       DeselectHandler {
    std::function<void()> onDown, onClick;
    PointerRecord lastPress;  // a shared pointer: the event system updates its data until the release

    void Add(const std::string& what) { events += Owner()->Name() + "." + what + " "; }
    void OnPointerDown(const PointerRecord& event) override {
        Add("down");
        lastPress = event;
        if (onDown) onDown();
    }
    void OnPointerUp(const PointerRecord& event) override { Add(event->dragging ? "up*" : "up"); }
    void OnPointerClick(const PointerRecord&) override {
        Add("click");
        if (onClick) onClick();
    }
    void OnPointerEnter(const PointerRecord&) override { Add("enter"); }
    void OnPointerExit(const PointerRecord&) override { Add("exit"); }
    void OnSelect() override { Add("select"); }
    void OnDeselect() override { Add("deselect"); }
};

// Logs drags. "drag12": 12 pixels to the right since the last drag event or, for the first one, the press.
struct DragRecorder : Component, BeginDragHandler, DragHandler, EndDragHandler {
    void Add(const std::string& what) { events += Owner()->Name() + "." + what + " "; }
    void OnBeginDrag(const PointerRecord&) override { Add("begin"); }
    void OnDrag(const PointerRecord& event) override { Add("drag" + ToText(event->delta.x)); }
    void OnEndDrag(const PointerRecord& event) override { Add(event->dragging ? "end" : "unexpectedEnd"); }
};

REGISTER_COMPONENT(EventRecorder)
REGISTER_COMPONENT(DragRecorder)

// A panel with a list, which has a row with a label. Only the panel and the row handle events. All are
// centred at (0, 0), where the label is in front. Press(), Move() and Release() run a frame each, while the
// functions of PointerInput only queue the input for the next frame.
class EventSystemTest : public testing::Test, protected PointerScene {
protected:
    EventSystemTest() {
        panel = &AddObject("panel", {0, 0, 800, 600});
        list = &AddObject("list", {0, 0, 400, 400}, panel.Get());
        row = &AddObject("row", {0, 0, 400, 100}, list.Get());
        for (auto& object : {panel, list, row}) object->Add<Image>();
        AddWidget<Text>("label", {0, 0, 100, 100}, row.Get());
        panel->Add<EventRecorder>();
        rowRecorder = row->Add<EventRecorder>();
        Frame();
    }

    Weak<SceneObject> panel, list, row;
    Weak<EventRecorder> rowRecorder;
};

TEST_F(EventSystemTest, APressSendsDownUpAndClick) {
    Press(0, 0);
    EXPECT_EQ(TakeEvents(), "row.enter panel.enter row.down row.select ");
    Release(5, 5);
    EXPECT_EQ(TakeEvents(), "row.up row.click ");
    Tap(0, 0);
    EXPECT_EQ(TakeEvents(), "row.down row.select row.up row.click ") << "each press must send a select event";

    Press(0, 0);
    TakeEvents();
    Release(0, 150);  // on the list, whose events go to the panel
    EXPECT_EQ(TakeEvents(), "row.exit row.up* ");
    Tap(0, 150);
    EXPECT_EQ(TakeEvents(), "panel.down row.deselect panel.select panel.up panel.click ");
    Press(500, 0);  // outside of everything
    EXPECT_EQ(TakeEvents(), "panel.exit panel.deselect ");
}

TEST_F(EventSystemTest, ObjectsChangingUnderARestingPointerAreEnteredAndExited) {
    auto window = AddWindow("window", /*sortingOrder=*/10);
    window->Add<Raycaster>();
    auto button = AddWidget<Image>("button", {300, 0, 100, 100}, window.Get());
    button->Owner()->Add<EventRecorder>();
    auto rect = button->GetRect();
    auto carrier = SceneObject::Create("carrier");
    struct Change {
        const char* name;                       // "it" is the button
        std::function<void(bool isHit)> apply;  // isHit: whether the button is then under the pointer
    };
    auto moveTo = [](const Weak<RectTransform>& moved, float x) {
        return [=](bool isHit) { moved->SetAnchoredPosition({isHit ? x : 300.0f, 0}); };
    };
    const Change changes[] = {
        {"it moves", moveTo(rect, 0)},
        {"its window moves", moveTo(window->GetRect(), 0)},
        {"it grows",
         [&](bool isHit) {
             rect->SetSizeDelta({isHit ? 100.0f : 0.0f, 100});
         }},
        {"it is scaled", [&](bool isHit) { rect->SetLocalScale(Vec3(isHit ? 1.0f : 0.0f)); }},
        {"it is shown", [&](bool isHit) { button->SetEnabled(isHit); }},
        {"it becomes a ray target", [&](bool isHit) { button->SetRayTarget(isHit); }},
        {"its window gets a raycaster", [&](bool isHit) { window->Get<Raycaster>()->SetEnabled(isHit); }},
        {"its window is shown",
         [&](bool isHit) { window->SetLayer(isHit ? LayerDefine::UIShowLayer : LayerDefine::UIHideLayer); }},
        {"its window comes to the front",
         [&](bool isHit) { window->Get<Canvas>()->SetSortingOrder(isHit ? 10 : -10); }},
        {"the parent of its window moves",
         [&](bool isHit) {
             window->SetParent(carrier.Get());
             carrier->GetTransform()->SetLocalPosition({isHit ? 0 : 3000, 0, 0});
         }},
        {"the camera moves",
         [&](bool isHit) {
             camera->GetTransform()->SetLocalPosition({isHit ? 0 : 3000, 0, -100});
         }},
    };
    // A frame handles the pointer before the layout, so some changes reach the pointer one frame later.
    auto runTwoFrames = [] {
        Frame();
        Frame();
    };
    Move(0, 0);
    for (auto& [name, apply] : changes) {
        SCOPED_TRACE(name);
        apply(false);
        runTwoFrames();
        TakeEvents();
        Frame();
        EXPECT_EQ(TakeEvents(), "") << "without a change, there must be no events";
        apply(true);
        runTwoFrames();
        EXPECT_NE(TakeEvents().find("button.enter"), std::string::npos);
        apply(false);
        runTwoFrames();
        EXPECT_NE(TakeEvents().find("button.exit"), std::string::npos);
        apply(true);  // the next change needs a button that can be hit
    }
    runTwoFrames();
    TakeEvents();
    PointerInput::Leave(/*finger=*/0);
    Frame();
    EXPECT_EQ(TakeEvents(), "button.exit ");
    Move(0, 0);
    EXPECT_EQ(TakeEvents(), "button.enter ")
        << "coming back at the same position must send an enter event, too";
}

// The window opens and closes within one frame. Though the canvas looks the same before and after that frame,
// the pointer has entered the button, and must leave it.
TEST_F(EventSystemTest, ClosingAWindowByATapUpdatesTheHoveredObjects) {
    auto window = AddWindow("window", /*sortingOrder=*/10);
    window->Add<Raycaster>();
    window->SetLayer(LayerDefine::UIHideLayer);
    auto button = AddWidget<Image>("button", {0, 0, 100, 100}, window.Get());
    button->Owner()->Add<EventRecorder>()->onClick = [&] { window->SetLayer(LayerDefine::UIHideLayer); };
    Move(0, 0);
    Frame();
    TakeEvents();
    window->SetLayer(LayerDefine::UIShowLayer);
    PointerInput::Down(/*finger=*/0, At(0, 0));
    PointerInput::Up(/*finger=*/0, At(0, 0));
    Frame();
    EXPECT_EQ(TakeEvents(),
              "row.exit panel.exit button.enter button.down button.select button.up button.click "
              "button.exit row.enter panel.enter ");
}

TEST_F(EventSystemTest, DraggingAListEndsThePressOfItsRow) {
    list->Add<DragRecorder>();
    Press(0, 0);
    TakeEvents();
    Move(10, 0);
    EXPECT_EQ(TakeEvents(), "") << "up to 10 pixels must not start a drag";
    PointerInput::Move(/*finger=*/0, At(15, 0));
    Move(12, 0);
    EXPECT_EQ(TakeEvents(), "list.begin row.up* list.drag12 ");
    PointerInput::Move(/*finger=*/0, At(30, 0));
    Move(20, 0);
    EXPECT_EQ(TakeEvents(), "list.drag8 ") << "there must be one event per frame, with the total movement";
    Frame();
    EXPECT_EQ(TakeEvents(), "");
    Release(20, 0);
    EXPECT_EQ(TakeEvents(), "list.end ");
}

TEST_F(EventSystemTest, ADraggedObjectStaysPressed) {
    row->Add<DragRecorder>();
    Press(0, 0);
    Move(20, 0);
    TakeEvents();
    Release(25, 0);
    EXPECT_EQ(TakeEvents(), "row.drag5 row.up* row.end ");
    EXPECT_TRUE(rowRecorder->lastPress->dragging) << "lastPress must still describe the press";
    EXPECT_EQ(rowRecorder->lastPress->pressHit->Name(), "label");
}

TEST_F(EventSystemTest, ObjectsRemovedDuringAPressGetNoEvents) {
    row->Add<DragRecorder>();
    struct Case {
        const char* name;
        void (*remove)(SceneObject& row);
    };
    for (auto& [name, remove] : {
             Case{"switched off", [](SceneObject& o) { o.SetActive(false); }},
             {"disabled",
              [](SceneObject& o) {
                  o.Get<EventRecorder>()->SetEnabled(false);
                  o.Get<DragRecorder>()->SetEnabled(false);
              }},
             {"destroyed at the end of the frame", [](SceneObject& o) { Destroy(&o); }},
             {"destroyed immediately", [](SceneObject& o) { DestroyNow(&o); }},
         })
        for (bool inDownHandler : {false, true}) {                   // false: between press and release
            Weak<SceneObject> copy = Instantiate(*row, list.Get());  // named "row(Clone)"
            auto removeCopy = [copy, remove = remove] { remove(*copy); };
            if (inDownHandler) copy->Get<EventRecorder>()->onDown = removeCopy;
            Frame();
            Press(0, 0);
            if (!inDownHandler) removeCopy();
            TakeEvents();
            Move(100, 0);
            Release(100, 0);
            EXPECT_EQ(TakeEvents().find("row(Clone)"), std::string::npos) << name;
            if (copy) DestroyNow(copy.Get());
        }
    TakeEvents();
    Tap(0, 0);
    EXPECT_EQ(TakeEvents(), "row.down row.select row.up row.click ");
}

TEST_F(EventSystemTest, EachFingerHasItsOwnPress) {
    constexpr int first = 0, second = 1;
    Press(0, 0, first);
    Press(0, 150, second);
    TakeEvents();
    Release(0, 0, first);
    EXPECT_EQ(TakeEvents(), "row.up row.click ");
    Release(0, 150, second);
    EXPECT_EQ(TakeEvents(), "panel.up panel.click ");
    PointerInput::Leave(second);
    Frame();
    EXPECT_EQ(TakeEvents(), "panel.exit ");
}

TEST_F(EventSystemTest, TheSecondTapOfADoubleTapIgnoresNewObjects) {
    auto next = Instantiate(*row, list.Get());
    next->SetName("next");
    struct Case {
        const char* name;
        double wait;     // between the taps, in seconds
        float x;         // of the second tap
        int finger;      // makes the second tap; finger 0 made the first
        bool isClicked;  // whether the second tap clicks the new object
    };
    for (auto& [name, wait, x, finger, isClicked] : {
             Case{"at once", 0, 0, 0, false},
             {"some pixels away", 0.1, 8, 0, false},
             {"as late as desktops allow", 0.4, 0, 0, false},
             {"too late for a double tap", 0.5, 0, 0, true},
             {"too far away for a double tap", 0, 60, 0, true},
             {"with another finger", 0, 0, 1, true},
         }) {
        row->SetActive(true);
        next->SetActive(false);
        Frame(/*seconds=*/1);  // ends the time for a double tap with the previous case
        Tap(0, 0);
        EXPECT_FALSE(EventSystem::IgnoresPressAt(At(0, 0))) << "the same object must react to the second tap";
        row->SetActive(false);
        next->SetActive(true);
        Frame(wait);
        Frame(0);  // The second tap is made after the long frame, not during it.
        TakeEvents();
        EXPECT_EQ(EventSystem::IgnoresPressAt(At(x, 0), finger), !isClicked) << name;
        Press(x, 0, finger);
        Release(x, 0, finger);
        EXPECT_EQ(TakeEvents().find("next.click") != std::string::npos, isClicked) << name;
    }
    Frame(/*seconds=*/1);  // ends the time for a double tap with the last case
    Tap(0, 0);
    EventSystem::IgnoreSecondTapOn(*list);  // called when a list shows something new
    TakeEvents();
    Tap(0, 0);
    EXPECT_EQ(TakeEvents(), "")
        << "after IgnoreSecondTapOn(), all descendants of the list must ignore the second tap";
    Frame(0.35);
    Tap(0, 0);
    EXPECT_NE(TakeEvents(), "") << "for players who tap again and again, the third tap must work sooner";
}

TEST_F(EventSystemTest, QuickTapsTurnPagesButADoubleTapTurnsOnlyOne) {
    struct {
        const char* name;
        std::vector<double> waits;  // between the taps, in seconds
        int pages;                  // that the taps turn
    } cases[] = {{"double taps", {0.1, 2, 0.3, 2, 0.4}, 3},
                 {"quick taps", {0.2, 0.2, 0.2, 0.2, 0.2}, 5},
                 {"about two taps a second", {0.48, 0.52, 0.48, 0.52, 0.48}, 5}};
    for (auto& [name, waits, expectedPages] : cases) {
        int pages = 0;
        auto tap = [&](double wait) {
            Frame(wait);
            Frame(0);  // The tap is made after the long frame, not during it.
            TakeEvents();
            Tap(0, 0);
            if (TakeEvents().find("row.click") == std::string::npos) return;
            ++pages;
            EventSystem::OnNewPage();
        };
        tap(/*wait=*/3);
        for (double wait : waits) tap(wait);
        EXPECT_EQ(pages, expectedPages) << name;
    }
}

// In a long frame, the second tap is made before the player can see what the first one has changed.
TEST_F(EventSystemTest, TheSecondTapOfADoubleTapIgnoresNewObjectsOnASlowComputer) {
    auto next = Instantiate(*row, list.Get());
    next->SetName("next");
    next->SetActive(false);
    Frame();
    auto queueTap = [] {
        PointerInput::Down(/*finger=*/0, At(0, 0));
        PointerInput::Up(/*finger=*/0, At(0, 0));
    };
    constexpr double longFrame = 0.5;  // in seconds
    queueTap();
    Frame(longFrame);
    row->SetActive(false);
    next->SetActive(true);
    Frame(0);
    TakeEvents();
    queueTap();
    Frame(longFrame);
    EXPECT_EQ(TakeEvents().find("next.click"), std::string::npos);
    queueTap();
    Frame(longFrame);
    EXPECT_NE(TakeEvents().find("next.click"), std::string::npos) << "a later tap must work";
}

// Players who tap quickly through a comic may tap once too often. That tap must not hit what was behind the
// last page. So if the last page was closed soon after it appeared, the time for a double tap is longer.
TEST_F(EventSystemTest, ALateTapAfterTheLastPageIsIgnored) {
    auto behind = Instantiate(*row, list.Get());
    behind->SetName("behind");
    auto lastPage = row;
    struct {
        double readingTime;  // until the tap that closes the last page, in seconds
        double wait;         // until the next tap
        bool isClicked;      // whether the next tap clicks what was behind the page
    } cases[] = {{0.8, 0.8, false}, {0.8, 1.6, true}, {5, 0.8, true}};
    for (auto& c : cases) {
        lastPage->SetActive(true);
        behind->SetActive(false);
        EventSystem::OnNewPage();
        Frame(c.readingTime);
        Tap(0, 0);
        lastPage->SetActive(false);
        behind->SetActive(true);
        Frame(c.wait);
        TakeEvents();
        Tap(0, 0);
        EXPECT_EQ(TakeEvents().find("behind.click") != std::string::npos, c.isClicked)
            << "reading time " << c.readingTime << ", wait " << c.wait;
    }
}

TEST_F(EventSystemTest, EscapeTapsTheFrontMostReachableButton) {
    auto pressEscape = [] {
        PointerInput::Key(SDLK_ESCAPE, /*modifiers=*/0);
        Frame();     // handles the key, which queues a tap
        Frame();     // handles the tap
        Frame(0.5);  // the next tap is no double tap
        return TakeEvents();
    };
    row->Add<EscapeKey>();
    TakeEvents();
    EXPECT_EQ(pressEscape(),
              "row.enter panel.enter row.down row.select row.up row.click row.exit panel.exit ");
    // A close button, in front of the row.
    auto cross = AddObject("cross", {300, 200, 50, 50}, panel.Get()).Add<Image>()->Owner();
    cross->Add<EventRecorder>();
    cross->Add<EscapeKey>();
    Frame();
    EXPECT_EQ(pressEscape(),
              "cross.enter panel.enter cross.down row.deselect cross.select cross.up cross.click cross.exit "
              "panel.exit ");
    AddObject("overlay", {0, 0, 1136, 640}).Add<Image>();  // covers the screen
    Frame();
    EXPECT_EQ(pressEscape(), "");
}

TEST_F(EventSystemTest, APressWithoutReleaseIsNoClick) {
    Press(0, 0);
    TakeEvents();
    Press(0, 0);
    EXPECT_EQ(TakeEvents(), "row.up* row.down row.select ") << "the second press must cancel the first";
    FrameLoop::Pause(/*paused=*/true);
    FrameLoop::Pause(/*paused=*/false);
    Frame();
    EXPECT_EQ(TakeEvents(), "row.up* ") << "a pause must cancel the press";
    Release(0, 0);
    EXPECT_EQ(TakeEvents(), "");
}

TEST_F(EventSystemTest, AFailingHandlerLogsAnError) {
    rowRecorder->onDown = [] { throw std::runtime_error("bang"); };
    ExpectErrorLine("row: bang");
    Tap(0, 0);
    EXPECT_TRUE(TakeEvents().ends_with("row.down row.select row.up row.click "))
        << "the other events must still be sent";
}

}  // namespace
