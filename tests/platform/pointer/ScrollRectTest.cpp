#include "platform/pointer/ScrollRect.h"

#include <gtest/gtest.h>

#include "platform/pointer/PointerScene.h"

using namespace Platform;

namespace {

// A list 200 units high with 1000 units of content, scrolled to the top. It is in the middle of the screen,
// at (0, 0): y is 100 at its top and -100 at its bottom.
class ScrollRectTest : public testing::Test, protected PointerScene {
protected:
    ScrollRectTest() {
        list = Build(R"({ "name": "list", "rect": { "sizeDelta": [100, 200] }, "components": [
                { "Image": {} },
                { "ScrollRect": { "content": "content", "horizontal": false, "verticalBar": "bar" } } ],
              "children": [
            { "name": "content", "rect": { "anchorMin": [0.5, 1], "anchorMax": [0.5, 1], "pivot": [0.5, 1],
                                           "sizeDelta": [100, 1000] } },
            { "name": "bar", "rect": { "sizeDelta": [10, 200] }, "components": [
                { "Scrollbar": { "handle": "handle", "isVertical": true } } ], "children": [
              { "name": "handle", "rect": { "sizeDelta": [0, 0] } } ] } ] })")
                   ->Get<ScrollRect>();
        content = list->Content();
        Frame();
    }
    float Scrolled() const { return content->AnchoredPosition().y; }  // distance from the top
    static void Wait(double seconds) {
        for (int i = 0; i < seconds * 50; ++i) Frame();  // each frame takes 0.02 s
    }

    Weak<ScrollRect> list;
    Weak<RectTransform> content;
};

TEST_F(ScrollRectTest, FollowsTheFingerThenScrollsOn) {
    Press(0, -50);
    Move(0, -30);  // exceeds the drag threshold: dragging starts here
    for (float y = -20; y <= 50; y += 10) Move(0, y);
    EXPECT_NEAR(Scrolled(), 80, 0.01f);
    EXPECT_GT(list->Velocity().y, 100);
    Release(0, 50);
    Wait(0.2);
    float scrolled = Scrolled();
    EXPECT_GT(scrolled, 120) << "the list must scroll on after the release";

    Press(0, 0);
    Wait(0.2);
    EXPECT_NEAR(Scrolled(), scrolled, 15) << "a press must stop the movement";
    Release(0, 0);
    scrolled = Scrolled();
    Wait(1);
    EXPECT_EQ(Scrolled(), scrolled) << "the movement must not continue after the release";
}

TEST_F(ScrollRectTest, HasElasticOrHardEdges) {
    Press(0, 50);
    Move(0, 39);   // starts the drag
    Move(0, -61);  // 100 units beyond the edge
    EXPECT_LT(Scrolled(), -20);
    EXPECT_GT(Scrolled(), -60) << "beyond the edge, the content must follow only a part of the way";
    Wait(1);
    EXPECT_LT(Scrolled(), -20) << "the content must not return while the finger holds it";
    Release(0, -61);
    Wait(0.1);
    EXPECT_NEAR(Scrolled(), 0, 5);
    Wait(1);
    EXPECT_NEAR(Scrolled(), 0, 0.02f);

    Press(0, 50);
    Move(0, 39);
    Move(0, -61);
    Release(0, -61);
    Wait(1);
    EXPECT_NEAR(Scrolled(), 0, 0.02f) << "must also return after a fast release";
    EXPECT_EQ(list->Velocity().y, 0);

    list->movement = ScrollRect::Movement::Clamped;
    Press(0, 50);
    Move(0, 39);
    Move(0, -61);
    EXPECT_NEAR(Scrolled(), 0, 0.02f);
}

TEST_F(ScrollRectTest, IgnoresASecondFinger) {
    Press(0, -50, 0);
    Move(0, -30, 0);  // starts the drag
    Press(0, 50, 1);
    Move(0, 70, 1);
    Move(0, 0, 0);
    EXPECT_NEAR(Scrolled(), 30, 0.01f);
    Release(0, 70, 1);
    Move(0, 10, 0);
    EXPECT_NEAR(Scrolled(), 40, 0.01f);
}

TEST_F(ScrollRectTest, TheScrollbarShowsTheVisiblePart) {
    auto handle = list->Owner()->Find("bar/handle")->GetRect();
    EXPECT_TRUE(Near(Vec2(handle->AnchorMin().y, handle->AnchorMax().y), Vec2(0.8f, 1)))
        << "the handle must cover the top fifth of the bar";
    content->SetSizeDelta({100, 150});
    Frame();
    EXPECT_FALSE(list->Owner()->Find("bar")->IsActive()) << "must be hidden if there is nothing to scroll";
    content->SetSizeDelta({100, 1000});
    Frame();
    EXPECT_TRUE(list->Owner()->Find("bar")->IsActive());
}

TEST_F(ScrollRectTest, NormalizedPositionsStartAtTheBottom) {
    EXPECT_EQ(list->NormalizedPosition().y, 1);
    list->SetNormalizedPosition({0, 0});
    EXPECT_NEAR(Scrolled(), 800, 0.01f);  // 1000 units of content, of which 200 are visible
    Vec2 reported{-1};
    list->onChanged = Bind([&](const Vec2& at) { reported = at; });
    Wheel(0, 0, {0, 1});  // 40 units
    EXPECT_NEAR(Scrolled(), 760, 0.01f);
    EXPECT_NEAR(reported.y, 0.05f, 0.001f);  // 40 of 800 units from the bottom
    Wheel(0, 0, {0, -9});
    EXPECT_NEAR(Scrolled(), 800, 0.01f) << "the wheel must stop at the end";
}

TEST_F(ScrollRectTest, ShortContentStaysAtTheTop) {
    content->SetSizeDelta({100, 50});
    for (float to : {1.f, 0.f}) {
        list->SetNormalizedPosition({0, to});
        EXPECT_NEAR(Scrolled(), 0, 0.01f) << to;
    }
}

TEST_F(ScrollRectTest, AVerticalWheelScrollsHorizontalLists) {
    list->vertical = false;
    list->horizontal = true;
    content->SetSizeDelta({1000, 200});
    list->SetNormalizedPosition({0, 0});
    Wheel(0, 0, {0, -1});
    EXPECT_NEAR(list->NormalizedPosition().x, 40 / 900.0f, 0.001f);  // 40 of 1000 - 100 units
}

}  // namespace
