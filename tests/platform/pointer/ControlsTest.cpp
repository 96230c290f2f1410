#include "platform/pointer/Controls.h"

#include <gtest/gtest.h>

#include "platform/pointer/PointerScene.h"

using namespace Platform;

namespace {

class ControlsTest : public testing::Test, protected PointerScene {
protected:
    // Adds a control of 80 x 80, centred at (x, 0).
    template <class T>
    Weak<T> AddControl(const std::string& name, float x) {
        return AddWidget<Image>(name, {x, 0, 80, 80})->Owner()->template Add<T>();
    }
    Weak<Toggle> AddToggle(const std::string& name, float x, Weak<ToggleGroup> group) {
        auto toggle = AddControl<Toggle>(name, x);
        toggle->SetGroup(group);
        toggle->onChanged = Bind([this, name](bool on) { events += name + (on ? "+ " : "- "); });
        return toggle;
    }
    std::string TakeEvents() { return std::exchange(events, ""); }

    std::string events;  // "a+ ": toggle a called back with true; "a- ": with false
};

TEST_F(ControlsTest, OnlyEnabledButtonsAreClicked) {
    auto button = AddControl<Button>("button", 0);
    int clicks = 0;
    button->onClick = Bind([&] { ++clicks; });
    Frame();
    Tap(0, 0);
    EXPECT_EQ(clicks, 1);
    button->SetInteractable(false);
    Tap(0, 0);
    button->SetInteractable(true);
    button->SetEnabled(false);
    Tap(0, 0);
    EXPECT_EQ(clicks, 1);
    button->SetEnabled(true);
    Press(0, 0);
    Release(200, 0);
    EXPECT_EQ(clicks, 1) << "a release outside the button must not click it";
}

TEST_F(ControlsTest, TheTintShowsTheState) {
    // The tint has no getter, but a graphic knows the colour that it is drawn with.
    class TestGraphic final : public Graphic {
    public:
        Colour GetDrawnColour() const { return DrawnColour(); }

    protected:
        void Fill(MeshBuilder&) override {}
    };
    auto picture = AddWidget<TestGraphic>("button", {0, 0, 80, 80});
    auto button = picture->Owner()->Add<Button>();
    const Colour normal{1, 0, 0, 1}, highlighted{0, 1, 0, 1}, pressed{0, 0, 1, 1}, disabled{0, 0, 0, 1},
        white;
    button->SetColours({normal, highlighted, pressed, disabled});
    EXPECT_EQ(picture->GetDrawnColour(), normal);
    Frame();
    Move(0, 0);
    EXPECT_EQ(picture->GetDrawnColour(), highlighted);
    Press(0, 0);
    EXPECT_EQ(picture->GetDrawnColour(), pressed);
    button->SetInteractable(false);
    EXPECT_EQ(picture->GetDrawnColour(), disabled);
    button->SetInteractable(true);
    Release(0, 0);
    EXPECT_EQ(picture->GetDrawnColour(), highlighted);
    Press(0, 0);
    button->SetEnabled(false);
    EXPECT_EQ(picture->GetDrawnColour(), white) << "a disabled component must not tint the graphic";
    button->SetEnabled(true);
    EXPECT_EQ(picture->GetDrawnColour(), normal) << "disabling the button must end the press";
}

TEST_F(ControlsTest, AGroupKeepsOneToggleOn) {
    auto group = root->Add<ToggleGroup>();
    auto a = AddToggle("a", -100, group), b = AddToggle("b", 0, group), c = AddToggle("c", 100, group);
    Frame();
    Tap(-100, 0);
    EXPECT_EQ(TakeEvents(), "a+ ");
    Tap(0, 0);
    EXPECT_EQ(TakeEvents(), "a- b+ ") << "the toggle that is switched off must call back first";
    Tap(0, 0);
    EXPECT_EQ(TakeEvents(), "b+ ") << "a toggle that is on must stay on when tapped, and call back again";
    b->SetOn(true);
    EXPECT_EQ(TakeEvents(), "");

    b->Owner()->SetActive(false);
    a->SetOn(true);
    EXPECT_EQ(TakeEvents(), "b- a+ ");
    b->Owner()->SetActive(true);
    EXPECT_EQ(group->ToggleThatIsOn(), a) << "hidden toggles must be switched off as well";

    a->SetOn(false);  // unlike a tap, this can switch off the last toggle
    EXPECT_FALSE(group->ToggleThatIsOn());
    group->allowSwitchOff = true;
    TakeEvents();
    Tap(100, 0);
    Tap(100, 0);
    EXPECT_EQ(TakeEvents(), "c+ c- ");
}

TEST_F(ControlsTest, ASliderResizesItsFilledPartBeforeCallingBack) {
    struct Case {
        const char* direction;
        Vec2 from, to;  // lower left and upper right corner of the filled part; the bar's centre is 0
    };
    for (auto& [direction, from, to] : {
             Case{"leftToRight", {-50, -5}, {-20, 5}},
             {"rightToLeft", {20, -5}, {50, 5}},
             {"bottomToTop", {-50, -5}, {50, -2}},
             {"topToBottom", {-50, 2}, {50, 5}},
         }) {
        auto slider =
            Build(R"({ "name": "bar", "rect": { "sizeDelta": [100, 10] }, "components": [ { "Slider": {
            "fillRect": "fill", "min": 10, "max": 20, "value": 5, "direction": ")" +
                  std::string(direction) + R"(" } } ], "children": [
            { "name": "fill", "rect": { "anchorMin": [0, 0], "anchorMax": [1, 1], "sizeDelta": [0, 0] } } ] })")
                ->Get<Slider>();
        EXPECT_EQ(slider->GetValue(), 10) << "the value of the prefab must be limited to the minimum";
        int calls = 0;
        slider->onChanged = Bind([&](float value) {
            ++calls;
            EXPECT_EQ(value, 13);
            auto corners = slider->FilledPart()->WorldCorners();
            EXPECT_TRUE(Near(Vec2(corners[0]), from)) << direction;
            EXPECT_TRUE(Near(Vec2(corners[2]), to)) << direction;
        });
        slider->SetValue(13);  // fills 30 %
        slider->SetValue(13);
        EXPECT_EQ(calls, 1) << "setting the same value must not call back";
        slider->onChanged = {};
        slider->SetValue(99);
        EXPECT_EQ(slider->GetValue(), 20) << "the value must be limited to the maximum";
    }
}

}  // namespace
