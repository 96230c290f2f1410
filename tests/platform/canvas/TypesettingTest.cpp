#include "platform/canvas/Typesetting.h"

#include <gtest/gtest.h>

#include "platform/canvas/CanvasScene.h"
#include "platform/system/Format.h"
#include "support/ErrorLines.h"

using namespace Platform;

namespace {

// The lines of a text in font size 10, without tags and trailing spaces.
std::vector<std::string> Lines(const char* text, float width, bool markup = true) {
    TypesetOptions setting{Font::Default(), 10};
    setting.width = width;
    setting.markup = markup;
    std::vector<std::u32string> lines;
    float y = 1;
    for (auto& letter : TypeSet::Of(text, setting).letters) {
        if (letter.kind != Letter::Kind::Glyph) continue;
        if (letter.pen.y != std::exchange(y, letter.pen.y)) lines.emplace_back();
        lines.back() += letter.code;
    }
    std::vector<std::string> texts;
    for (auto& line : lines) {
        while (line.ends_with(U' ')) line.pop_back();
        texts.push_back(ToUtf8(line));
    }
    return texts;
}

TEST(Typesetting, BreaksLinesWhereReadersExpectIt) {
    struct Case {
        const char* text;
        float width;
        std::vector<std::string> lines;
    };
    TypeSet::KeepWhole("奥迪尔 克伦威尔");
    for (auto& c : std::vector<Case>{
             {"侦探社今天开门了", 45, {"侦探社", "今天", "开门了"}},
             {"今天开门，请进", 45, {"今天", "开门，", "请进"}},          // no comma at the start of a line
             {"他说过：“请进来吧”", 45, {"他说过：", "“请进来", "吧”"}},  // nor an opening quote at the end
             {"今天开门请进", 52, {"今天开门", "请进"}},          // no single character in the last line
             {"今天开门请进来。", 72, {"今天开门", "请进来。"}},  // nor one with punctuation
             {"今天开门请进来。\n今天开门请进", 72, {"今天开门", "请进来。", "今天开门请进"}},
             {"今天开门\n请", 52, {"今天开门", "请"}},  // unless the text has a line break there
             {"奥迪尔·克伦威尔", 72, {"奥迪尔·", "克伦威尔"}},
             {"昨天克伦威尔先生来过", 52, {"昨天", "克伦威尔", "先生来过"}},
             {"克伦威尔", 30, {"克伦", "威尔"}},  // a name is only split if it is too wide
             {"碎屑与船锚咖啡馆", 62, {"碎屑与船锚", "咖啡馆"}},
             {"面包屑与船锚咖啡馆", 62, {"面包屑与船锚", "咖啡馆"}},
             {"掉毛的扫帚", 32, {"掉毛的", "扫帚"}},
             // At punctuation and between phrases, if that needs no more lines.
             {"这是你的警署，办公桌在里头。点一下放大镜。",
              182,
              {"这是你的警署，办公桌在里头。", "点一下放大镜。"}},
             {"他转身走了三十八级台阶", 62, {"他转身走了", "三十八级台阶"}},
             {"昨天早上面包师的牛角包被海鸥吃掉了", 122, {"昨天早上面包师的牛角包", "被海鸥吃掉了"}},
             {"今天早上的茶是热的", 72, {"今天早上的茶", "是热的"}},
             {"Sit down. I have asked everybody", 130, {"Sit down.", "I have asked everybody"}},
             {"he did not see it", 70, {"he did", "not see it"}},
             {"one two three", 40, {"one two", "three"}},
             {"incomprehensible", 40, {"incomp", "rehensi", "ble"}},
             {"a\nb", 1000, {"a", "b"}},
             {"找到 key 了", 35, {"找到", "key 了"}},
         }) {
        SCOPED_TRACE(c.text);
        EXPECT_EQ(Lines(c.text, c.width), c.lines);
    }
    TypeSet::KeepWhole("");
}

TEST(Fonts, CoverEuropeanLanguages) {
    for (bool bold : {false, true}) {
        auto font = Font::Default(bold);
        auto missingGlyph = font->Get(0x0378, 60).size;  // an unassigned code point
        for (char32_t letter : std::u32string_view(U"ŁźęąśżőűřčžşğışțĂά"))
            EXPECT_NE(font->Get(letter, 60).size, missingGlyph) << ToUtf8(std::u32string(1, letter));
    }
}

TEST(Typesetting, ReadsMarkup) {
    TypesetOptions setting{Font::Default(), 10};
    setting.wrap = false;
    auto set = TypeSet::Of("a<color=#ff000080>b<size=30>c</size></color>d<quad width=2>", setting);
    std::vector<Letter> shown;
    int units = 0;
    for (auto& letter : set.letters) {
        units += letter.units;
        if (letter.kind != Letter::Kind::Tag) shown.push_back(letter);
    }
    ASSERT_EQ(shown.size(), 5u);
    EXPECT_EQ(units, 59);
    EXPECT_EQ(shown[0].colour, Colour());
    EXPECT_EQ(shown[1].colour, (Colour{1, 0, 0, 128 / 255.0f}));
    EXPECT_EQ(shown[2].size, 30);
    EXPECT_EQ(shown[2].colour, shown[1].colour);
    EXPECT_EQ(shown[3].size, 10);
    EXPECT_EQ(shown[3].colour, Colour());
    EXPECT_EQ(shown[4].width, 20);

    for (auto* plain : {"<b>", "<color=nocolour>x", "</color>", "a < b", "<size=x>"})
        EXPECT_EQ(Lines(plain, 1000), std::vector<std::string>{plain});
    EXPECT_EQ(Lines("<color=red>x", 1000, false), std::vector<std::string>{"<color=red>x"});
}

TEST(Typesetting, ReturnsCornersOfEachUtf16Unit) {
    CanvasScene scene;
    auto label = scene.Put<Text>("label", {0, 0, 400, 50});
    const std::string text = "a<quad width=1.50>😀\nb";
    auto corners = label->Corners(text, {400, 50});
    ASSERT_EQ(corners.size(), ToUtf16(text).size() * 4);
    auto size = [&](size_t unit) {
        return Vec2(corners[unit * 4 + 1].position - corners[unit * 4 + 3].position);
    };
    EXPECT_GT(size(0).x, 5);
    EXPECT_EQ(size(1), Vec2(36, 24));  // the whole box belongs to the first unit of its tag
    for (size_t unit = 2; unit < 18; ++unit) EXPECT_EQ(size(unit).x, 0);
    EXPECT_GT(size(18).x, 20);
    EXPECT_EQ(size(19).x, 0);  // second half of the surrogate pair
    EXPECT_EQ(size(20).x, 0);  // the line break
    EXPECT_LT(corners[21 * 4].position.y, corners[0].position.y);
}

TEST(Typesetting, LongTextShrinksAndIsThenCutOff) {
    CanvasScene scene;
    auto label = scene.Put<Text>("label", {0, 0, 200, 34});
    label->SetAlignment(Text::Alignment::MiddleLeft);
    label->SetShrinksTo(16);
    auto lineOf = [&](int size) {
        auto other = scene.Put<Text>("other", {0, 0, 200, 50});
        other->SetFontSize(size);
        other->SetText("x");
        return other->PreferredHeight();
    };
    struct Case {
        const char* text;
        bool wrap;
        int size;
    };
    for (auto& c : std::vector<Case>{{"short", false, 24},
                                     {"wider than the label", false, 21},
                                     {"wwwwwwwwwwwwwwwwwwww", false, 16},
                                     {"侦探社今天开门了，请大家快快进来坐一坐", false, 16},
                                     {"it would need four lines, for which there is no room", true, 16}}) {
        SCOPED_TRACE(c.text);
        label->SetWrap(c.wrap);
        label->SetText(c.text);
        EXPECT_FLOAT_EQ(label->PreferredHeight(), lineOf(c.size));
        auto end = label->CaretAt(label->GetText().size());
        EXPECT_LE(end.x, 100.5f);
        EXPECT_GT(end.x, c.size < 24 ? 75 : -100) << "cuts off more than necessary";
    }
    label->GetRect()->SetSizeDelta({900, 34});
    EXPECT_FLOAT_EQ(label->PreferredHeight(), lineOf(24));
}

}  // namespace
