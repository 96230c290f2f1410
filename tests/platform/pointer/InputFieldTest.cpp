#include "platform/pointer/InputField.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

#include "platform/pointer/PointerScene.h"
#include "platform/system/Device.h"

using namespace Platform;

namespace {

class InputFieldTest : public testing::Test, protected PointerScene {
protected:
    InputFieldTest() {
        auto& box = AddObject("box", {0, 0, 220, 40});  // x and y of the centre, width, height
        box.Add<Image>();
        auto text = AddWidget<Text>("text", {0, 0, 200, 40}, &box);  // starts at x = -100
        text->SetAlignment(Text::Alignment::MiddleLeft);
        field = box.Add<InputField>();
        field->SetLabel(text);
        field->onChanged = Bind([this](const std::string& newText) { changes += newText + ";"; });
        Frame();
    }
    void Type(const std::string& text) {
        PointerInput::Type(text);
        Frame();
    }
    void Key(int key, int modifiers = 0) {
        PointerInput::Key(key, modifiers);
        Frame();
    }

    Weak<InputField> field;
    std::string changes;  // the text after each change, followed by ";"
};

TEST_F(InputFieldTest, TypesWhereThePlayerClicks) {
    Type("not selected yet");
    EXPECT_EQ(changes, "");
    Tap(0, 0);
    Type("侦探");
    Tap(-100, 0);  // in front of the first letter
    Type("a");
    Key(SDLK_RIGHT);
    Type("b");
    EXPECT_EQ(field->GetText(), "a侦b探");
    Key(SDLK_LEFT);
    Key(SDLK_LEFT, KMOD_SHIFT);  // selects 侦
    Key(SDLK_BACKSPACE);
    EXPECT_EQ(field->GetText(), "ab探");
    EXPECT_EQ(changes, "侦探;a侦探;a侦b探;ab探;");
    Key(SDLK_a, KMOD_CTRL);
    Type("new");
    EXPECT_EQ(field->GetText(), "new");
    Key(SDLK_RETURN);  // ends editing
    Type("ignored");
    EXPECT_EQ(field->GetText(), "new");
}

TEST_F(InputFieldTest, ALongLineScrollsWithTheCaret) {
    Tap(0, 0);
    std::string line;
    for (int i = 0; i < 40; ++i) Type(std::to_string(i % 10)), line += std::to_string(i % 10);
    auto label = field->GetLabel();
    EXPECT_EQ(field->GetText(), line);
    EXPECT_LE(label->PreferredWidth(), 200) << "the visible part must fit into the label";
    EXPECT_TRUE(label->GetText().ends_with("6789"));
    Key(SDLK_HOME);
    EXPECT_TRUE(label->GetText().starts_with("0123"));
    EXPECT_LE(label->PreferredWidth(), 200);
}

// Takes minutes if the field lays out the hidden part of the text again and again.
TEST_F(InputFieldTest, AcceptsAVeryLongLine) {
    Tap(0, 0);
    std::string line(100'000, 'a');
    WriteClipboard(line);
    Key(SDLK_v, KMOD_CTRL);
    EXPECT_EQ(field->GetText(), line);
    EXPECT_LE(field->GetLabel()->PreferredWidth(), 200);
}

TEST_F(InputFieldTest, HasACharacterLimit) {
    field->characterLimit = 5;
    Tap(0, 0);
    Type("侦探abcd");
    EXPECT_EQ(field->GetText(), "侦探abc");
    Key(SDLK_HOME);
    Type("x");
    EXPECT_EQ(field->GetText(), "侦探abc") << "existing text must be kept";
    field->SetText("1234567");
    EXPECT_EQ(field->GetText(), "12345");
}

TEST_F(InputFieldTest, DraggingSelectsText) {
    Tap(0, 0);
    Type("one two");
    Press(-100, 0);  // the left edge of the label
    Move(100, 0);    // the right edge
    Release(100, 0);
    Key(SDLK_x, KMOD_CTRL);
    EXPECT_EQ(field->GetText(), "");
    EXPECT_EQ(ReadClipboard(), "one two");
}

TEST_F(InputFieldTest, PastedLineBreaksBecomeSpaces) {
    Tap(0, 0);
    WriteClipboard("two\r\nlines");
    Key(SDLK_v, KMOD_CTRL);
    EXPECT_EQ(field->GetText(), "two lines");
}

TEST_F(InputFieldTest, PastedControlCharactersAreRemoved) {
    Tap(0, 0);
    WriteClipboard("two\tcells\x01\x1B\x7F, 侦探");
    Key(SDLK_v, KMOD_CTRL);
    EXPECT_EQ(field->GetText(), "two cells, 侦探");
}

TEST_F(InputFieldTest, PastingNoTextKeepsTheSelectedText) {
    Tap(0, 0);
    Type("text");
    WriteClipboard("");
    Key(SDLK_a, KMOD_CTRL);
    Key(SDLK_v, KMOD_CTRL);
    EXPECT_EQ(field->GetText(), "text");
}

TEST_F(InputFieldTest, ArrowKeysMoveBetweenLines) {
    field->multiLine = true;
    field->GetLabel()->GetRect()->SetSizeDelta({200, 120});
    Tap(0, 0);
    Type("abc");
    Key(SDLK_RETURN);
    Type("def");
    Key(SDLK_UP);
    Type("1");
    Key(SDLK_LEFT);
    Key(SDLK_DOWN);
    Type("2");
    EXPECT_EQ(field->GetText(), "abc1\ndef2");
}

TEST_F(InputFieldTest, ManyLinesScrollWithTheCaret) {
    field->multiLine = true;
    auto label = field->GetLabel();
    label->SetAlignment(Text::Alignment::UpperLeft);
    label->GetRect()->SetSizeDelta({200, 100});
    // The caret before this byte, relative to the centre of the field.
    auto caretAt = [&](size_t byte) {
        auto area = label->CaretAt(byte);
        area.y += label->GetRect()->AnchoredPosition().y;
        return area;
    };
    Tap(0, 0);
    for (int i = 0; i < 10; ++i) Key(SDLK_RETURN);
    EXPECT_GE(caretAt(10).y, -50.01f);
    EXPECT_GT(caretAt(0).y, 50) << "the first line must have scrolled out";
    for (int i = 0; i < 10; ++i) Key(SDLK_UP);
    EXPECT_LE(caretAt(0).Top(), 50.01f);
    Key(SDLK_END);
    field->SetText("");
    EXPECT_EQ(label->GetRect()->AnchoredPosition().y, 0);
}

TEST_F(InputFieldTest, TypingDoesNotMoveEarlierWords) {
    field->multiLine = true;
    auto label = field->GetLabel();
    label->SetAlignment(Text::Alignment::UpperLeft);
    label->GetRect()->SetSizeDelta({200, 400});
    Tap(0, 0);
    // The y position of each word when it was typed, by the byte offset of its first letter.
    std::map<size_t, float> wordPositions;
    for (auto* word : {"Yesterday ", "one ", "of ", "them ", "borrowed ", "my ", "sandwich ", "without ",
                       "asking, ", "which ", "nobody ", "at ", "headquarters ", "calls ", "a ", "case. "}) {
        size_t first = field->GetText().size();
        Type(word);
        wordPositions[first] = label->CaretAt(first).y;
        for (auto& [offset, y] : wordPositions) EXPECT_EQ(label->CaretAt(offset).y, y) << field->GetText();
    }
}

TEST_F(InputFieldTest, DeactivationEndsEditing) {
    int endEditCalls = 0;
    field->onEndEdit = Bind([&] { ++endEditCalls; });
    Tap(0, 0);
    field->Owner()->SetActive(false);
    field->Owner()->SetActive(true);
    Type("ignored");
    EXPECT_EQ(field->GetText(), "");
    EXPECT_EQ(endEditCalls, 1);
}

TEST_F(InputFieldTest, AListenerMayChangeTheText) {
    field->onChanged = Bind([this](const std::string& newText) {
        changes += newText + ";";
        field->SetText(newText.substr(0, 2));
    });
    Tap(0, 0);
    Type("abcd");
    EXPECT_EQ(field->GetText(), "ab");
    EXPECT_EQ(changes, "abcd;ab;");
    Type("c");
    EXPECT_EQ(field->GetText(), "ab");
}

}  // namespace
