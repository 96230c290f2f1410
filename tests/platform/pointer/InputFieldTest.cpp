#include "platform/pointer/InputField.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

#include "platform/canvas/CanvasScene.h"
#include "platform/system/Format.h"

using namespace Platform;

namespace {

class InputFieldTest : public testing::Test {
protected:
    InputFieldTest() {
        scene.root->Add<EventSystem>();
        auto& box = scene.Place("box", {0, 0, 220, 40});
        box.Add<Image>();
        auto text = scene.Put<Text>("text", {0, 0, 200, 40}, &box);
        text->SetAlignment(Text::Alignment::MiddleLeft);
        field = box.Add<InputField>();
        field->SetLabel(text);
        field->onChanged = Bind(nullptr, [this](const std::string& now) { told += now + ";"; });
        FrameLoop::RunFrame();
    }
    void Tap(float x) {
        Vec2 at(568 + x, 320);
        PointerInput::Down(0, at);
        PointerInput::Up(0, at);
        FrameLoop::RunFrame();
    }
    void Type(const std::string& text) {
        PointerInput::Type(text);
        FrameLoop::RunFrame();
    }
    void Key(int key, int modifiers = 0) {
        PointerInput::Key(key, modifiers);
        FrameLoop::RunFrame();
    }

    CanvasScene scene;
    Weak<InputField> field;
    std::string told;
};

TEST_F(InputFieldTest, WritesWhereThePlayerPoints) {
    Type("nobody listens yet");
    EXPECT_EQ(told, "");
    Tap(0);
    Type("侦探");
    Tap(-100);  // before the first letter
    Type("a");
    Key(SDLK_RIGHT);
    Type("b");
    EXPECT_EQ(field->GetText(), "a侦b探");
    Key(SDLK_LEFT);
    Key(SDLK_LEFT, KMOD_SHIFT);
    Key(SDLK_BACKSPACE);
    EXPECT_EQ(field->GetText(), "ab探");
    EXPECT_EQ(told, "侦探;a侦探;a侦b探;ab探;");
    Key(SDLK_a, KMOD_CTRL);
    Type("new");
    EXPECT_EQ(field->GetText(), "new");
    Key(SDLK_RETURN);
    Type("closed");
    EXPECT_EQ(field->GetText(), "new");
}

TEST_F(InputFieldTest, ALongLineMovesUnderTheCaret) {
    Tap(0);
    std::string line;
    for (int i = 0; i < 40; ++i) Type(std::to_string(i % 10)), line += std::to_string(i % 10);
    auto label = field->GetLabel();
    EXPECT_EQ(field->GetText(), line);
    EXPECT_LE(label->PreferredWidth(), 200);
    EXPECT_TRUE(label->GetText().ends_with("6789"));
    Key(SDLK_HOME);
    EXPECT_TRUE(label->GetText().starts_with("0123"));
    EXPECT_LE(label->PreferredWidth(), 200);
}

}  // namespace
