#include <SDL2/SDL_keycode.h>
#include <gtest/gtest.h>

#include "platform/Clock.h"
#include "platform/Log.h"
#include "platform/pointer/EscapeKey.h"
#include "platform/pointer/PointerScene.h"
#include "support/ErrorLines.h"

using namespace Platform;

namespace {

std::string diary;
std::string Read() { return std::exchange(diary, ""); }

// Logs the events of its object.
struct Ear : Component,
             PointerDownHandler,
             PointerUpHandler,
             PointerClickHandler,
             PointerEnterHandler,
             PointerExitHandler,
             SelectHandler,
             DeselectHandler {
    std::function<void()> atDown;
    PointerRecord kept;

    void Write(const std::string& what) { diary += Owner()->Name() + "." + what + " "; }
    void OnPointerDown(const PointerRecord& event) override {
        Write("down");
        kept = event;
        if (atDown) atDown();
    }
    void OnPointerUp(const PointerRecord& event) override { Write(event->dragging ? "up*" : "up"); }
    void OnPointerClick(const PointerRecord&) override { Write("click"); }
    void OnPointerEnter(const PointerRecord&) override { Write("enter"); }
    void OnPointerExit(const PointerRecord&) override { Write("exit"); }
    void OnSelect() override { Write("select"); }
    void OnDeselect() override { Write("deselect"); }
};

struct DragEar : Component, BeginDragHandler, DragHandler, EndDragHandler {
    void Write(const std::string& what) { diary += Owner()->Name() + "." + what + " "; }
    void OnBeginDrag(const PointerRecord&) override { Write("begin"); }
    void OnDrag(const PointerRecord& event) override { Write("drag" + ToText(event->delta.x)); }
    void OnEndDrag(const PointerRecord& event) override { Write(event->dragging ? "end*" : "end"); }
};

REGISTER_COMPONENT(Ear)
REGISTER_COMPONENT(DragEar)

// A page with a list, which has a row with a label. The label handles no events itself.
class EventSystemTest : public testing::Test, protected PointerScene {
protected:
    EventSystemTest() {
        page = &Place("page", {0, 0, 800, 600});
        list = &Place("list", {0, 0, 400, 400}, page.Get());
        row = &Place("row", {0, 0, 400, 100}, list.Get());
        for (auto& object : {page, list, row}) object->Add<Image>();
        Put<Text>("label", {0, 0, 100, 100}, row.Get());
        page->Add<Ear>();
        ear = row->Add<Ear>();
        Frame();
    }

    Weak<SceneObject> page, list, row;
    Weak<Ear> ear;
};

TEST_F(EventSystemTest, OnePressFromDownToClick) {
    Press(0, 0);
    EXPECT_EQ(Read(), "row.enter page.enter row.down row.select ");
    Release(5, 5);
    EXPECT_EQ(Read(), "row.up row.click ");
    Tap(0, 0);
    EXPECT_EQ(Read(), "row.down row.select row.up row.click ") << "selected at every press";

    Press(0, 0);
    Read();
    Release(0, 150);  // on the page, but not on the row
    EXPECT_EQ(Read(), "row.exit row.up ");
    Tap(0, 150);
    EXPECT_EQ(Read(), "page.down row.deselect page.select page.up page.click ");
    Press(500, 0);  // outside of everything
    EXPECT_EQ(Read(), "page.exit page.deselect ");
}

// A resting pointer gets enter and exit events when the objects below it change.
TEST_F(EventSystemTest, APointerThatRestsHearsOfWhatComesAndGoesBelowIt) {
    auto window = Window("window", 10);
    window->Add<Raycaster>();
    auto button = Put<Image>("button", {300, 0, 100, 100}, window.Get());
    button->Owner()->Add<Ear>();
    auto rect = button->GetRect();
    auto boat = SceneObject::Create("boat");
    struct Change {
        const char* name;
        std::function<void(bool)> make;  // whether the button is then under the pointer
    };
    auto moveTo = [](const Weak<RectTransform>& moved, float x) {
        return [=](bool meets) { moved->SetAnchoredPosition({meets ? x : 300.0f, 0}); };
    };
    const Change changes[] = {
        {"it moves", moveTo(rect, 0)},
        {"its window moves", moveTo(window->GetRect(), 0)},
        {"it grows",
         [&](bool meets) {
             rect->SetSizeDelta({meets ? 100.0f : 0.0f, 100});
         }},
        {"it swells", [&](bool meets) { rect->SetLocalScale(Vec3(meets ? 1.0f : 0.0f)); }},
        {"it is shown", [&](bool meets) { button->SetEnabled(meets); }},
        {"it heeds pointers", [&](bool meets) { button->SetRayTarget(meets); }},
        {"its window does", [&](bool meets) { window->Get<Raycaster>()->SetEnabled(meets); }},
        {"its window hides",
         [&](bool meets) { window->SetLayer(meets ? LayerDefine::UIShowLayer : LayerDefine::UIHideLayer); }},
        {"its window comes to the front",
         [&](bool meets) { window->Get<Canvas>()->SetSortingOrder(meets ? 10 : -10); }},
        {"what carries its window moves",
         [&](bool meets) {
             window->SetParent(boat.Get());
             boat->GetTransform()->SetLocalPosition({meets ? 0 : 3000, 0, 0});
         }},
        {"the camera turns away",
         [&](bool meets) {
             camera->GetTransform()->SetLocalPosition({meets ? 0 : 3000, 0, -100});
         }},
    };
    Move(0, 0);
    for (auto& [name, make] : changes) {
        SCOPED_TRACE(name);
        make(false);
        Frame();
        Frame();
        Read();
        Frame();
        EXPECT_EQ(Read(), "");
        make(true);
        Frame();
        Frame();
        EXPECT_NE(Read().find("button.enter"), std::string::npos);
        make(false);
        Frame();
        Frame();
        EXPECT_NE(Read().find("button.exit"), std::string::npos);
        make(true);
    }
    Frame();
    Frame();
    Read();
    PointerInput::Leave(0);
    Frame();
    EXPECT_EQ(Read(), "button.exit ");
    Move(0, 0);
    EXPECT_EQ(Read(), "button.enter ") << "back where it left";
}

TEST_F(EventSystemTest, AListTakesTheFingerFromItsRow) {
    list->Add<DragEar>();
    Press(0, 0);
    Read();
    Move(10, 0);
    EXPECT_EQ(Read(), "");
    PointerInput::Move(0, At(15, 0));
    Move(12, 0);
    EXPECT_EQ(Read(), "list.begin row.up* list.drag12 ");
    PointerInput::Move(0, At(30, 0));
    Move(20, 0);
    EXPECT_EQ(Read(), "list.drag8 ") << "once a frame, with all that it moved";
    Frame();
    EXPECT_EQ(Read(), "");
    Release(20, 0);
    EXPECT_EQ(Read(), "list.end* ");
}

TEST_F(EventSystemTest, WhatIsDraggedItselfIsReleasedAtTheEnd) {
    row->Add<DragEar>();
    Press(0, 0);
    Move(20, 0);
    Read();
    Release(25, 0);
    EXPECT_EQ(Read(), "row.drag5 row.up* row.end* ");
    EXPECT_TRUE(ear->kept->dragging) << "a record that was kept stays as the press ended";
    EXPECT_EQ(ear->kept->pressHit->Name(), "label");
}

TEST_F(EventSystemTest, WhoGoesDuringAPressHearsNoMoreOfIt) {
    row->Add<DragEar>();
    struct Case {
        const char* name;
        void (*go)(SceneObject& row);
    };
    for (auto& [name, go] : {
             Case{"switched off", [](SceneObject& o) { o.SetActive(false); }},
             {"disabled",
              [](SceneObject& o) {
                  o.Get<Ear>()->SetEnabled(false);
                  o.Get<DragEar>()->SetEnabled(false);
              }},
             {"destroyed with the frame", [](SceneObject& o) { Destroy(&o); }},
             {"destroyed at once", [](SceneObject& o) { DestroyNow(&o); }},
         })
        for (bool atDown : {false, true}) {
            Weak<SceneObject> copy = Instantiate(*row, list.Get());
            auto go1 = [copy, go = go] { go(*copy); };
            if (atDown) copy->Get<Ear>()->atDown = go1;
            Frame();
            Press(0, 0);
            if (!atDown) go1();
            Read();
            Move(100, 0);
            Release(100, 0);
            EXPECT_EQ(Read().find("row(Clone)"), std::string::npos) << name;
            if (copy) DestroyNow(copy.Get());
        }
    Read();
    Tap(0, 0);
    EXPECT_EQ(Read(), "row.down row.select row.up row.click ");
}

TEST_F(EventSystemTest, EachFingerHasAPressOfItsOwn) {
    Press(0, 0, 0);
    Press(0, 150, 1);
    Read();
    Release(0, 0, 0);
    EXPECT_EQ(Read(), "row.up row.click ");
    Release(0, 150, 1);
    EXPECT_EQ(Read(), "page.up page.click ");
    PointerInput::Leave(1);
    Frame();
    EXPECT_EQ(Read(), "page.exit ");
}

// The second tap of a double tap must not hit an object that the first one has brought up.
TEST_F(EventSystemTest, WhatTakesThePlaceOfSomethingTappedAnswersALittleLater) {
    auto next = Instantiate(*row, list.Get());
    next->SetName("next");
    struct Case {
        const char* name;
        double wait;
        float x;
        int finger;
        bool isHeard;
        void (*meanwhile)() = [] {};
    };
    for (auto& [name, wait, x, finger, isHeard, meanwhile] : {
             Case{"at once", 0, 0, 0, false},
             {"with a trembling hand", 0.1, 8, 0, false},
             {"after a look", 0.3, 0, 0, true},
             {"beside it", 0, 60, 0, true},
             {"with another finger", 0, 0, 1, true},
             {"where it goes on", 0, 0, 0, true, EventSystem::Continue},
         }) {
        row->SetActive(true);
        next->SetActive(false);
        Frame(1);
        Tap(0, 0);
        EXPECT_FALSE(EventSystem::IsTooSoon(At(0, 0))) << "the same one may be tapped again";
        row->SetActive(false);
        next->SetActive(true);
        meanwhile();
        Frame(wait);
        Read();
        EXPECT_EQ(EventSystem::IsTooSoon(At(x, 0), finger), !isHeard) << name;
        Press(x, 0, finger);
        Release(x, 0, finger);
        EXPECT_EQ(Read().find("next.click") != std::string::npos, isHeard) << name;
    }
    Frame(1);
    Tap(0, 0);
    EventSystem::Renew(*list);
    Read();
    Tap(0, 0);
    EXPECT_EQ(Read(), "") << "it serves something else by now";
}

// While players tap through pages, even a slower second tap may be one too many.
TEST_F(EventSystemTest, ATapTooManyBehindTheLastPageIsForNobody) {
    auto behind = Instantiate(*row, list.Get());
    behind->SetName("behind");
    struct {
        double look, wait;
        bool isHeard;
    } cases[] = {{0.8, 0.8, false}, {0.8, 1.6, true}, {5, 0.8, true}};
    for (auto& c : cases) {
        row->SetActive(true);
        behind->SetActive(false);
        EventSystem::Continue();
        Frame(c.look);
        Tap(0, 0);
        row->SetActive(false);
        behind->SetActive(true);
        Frame(c.wait);
        Read();
        Tap(0, 0);
        EXPECT_EQ(Read().find("behind.click") != std::string::npos, c.isHeard) << c.look << ", " << c.wait;
    }
}

TEST_F(EventSystemTest, EscapeTapsTheFrontMostThatAFingerCouldReach) {
    auto press = [] {
        PointerInput::Key(SDLK_ESCAPE, 0);
        Frame();
        Frame();
        Frame(0.5);
        return Read();
    };
    row->Add<EscapeKey>();
    Read();
    EXPECT_EQ(press(), "row.enter page.enter row.down row.select row.up row.click row.exit page.exit ");
    auto cross = Place("cross", {300, 200, 50, 50}, page.Get()).Add<Image>()->Owner();
    cross->Add<Ear>();
    cross->Add<EscapeKey>();
    Frame();
    EXPECT_EQ(press(),
              "cross.enter page.enter cross.down row.deselect cross.select cross.up cross.click cross.exit "
              "page.exit ");
    Place("veil", {0, 0, 1136, 640}).Add<Image>();
    Frame();
    EXPECT_EQ(press(), "");
}

TEST_F(EventSystemTest, APressWhoseReleaseWasNotHeardIsNoClick) {
    Press(0, 0);
    Read();
    Press(0, 0);
    EXPECT_EQ(Read(), "row.up* row.down row.select ");
    FrameLoop::Pause(true);
    FrameLoop::Pause(false);
    Frame();
    EXPECT_EQ(Read(), "row.up* ");
    Release(0, 0);
    EXPECT_EQ(Read(), "");
}

TEST_F(EventSystemTest, AHandlerThatFailsCostsALine) {
    ear->atDown = [] { throw std::runtime_error("out of ink"); };
    ExpectErrorLine("row: out of ink");
    Tap(0, 0);
    EXPECT_TRUE(Read().ends_with("row.down row.select row.up row.click "));
}

}  // namespace
