#include "platform/canvas/Typesetting.h"

#include <gtest/gtest.h>

#include <optional>

#include "platform/assets/Prefab.h"
#include "platform/canvas/CanvasScene.h"
#include "platform/system/Format.h"

using namespace Platform;

namespace {

constexpr float unlimited = 1000;

// The lines of a text in font size 10, without tags and trailing spaces.
std::vector<std::string> Lines(const char* text, float width, bool markup = true) {
    TextLayoutOptions options{Font::Default(), 10};
    options.width = width;
    options.markup = markup;
    std::vector<std::u32string> lines;
    std::optional<float> lineY;
    for (auto& letter : TextLayout::Of(text, options).letters) {
        if (letter.kind != Letter::Kind::Glyph) continue;
        if (std::exchange(lineY, letter.pen.y) != letter.pen.y) lines.emplace_back();
        lines.back() += letter.code;
    }
    std::vector<std::string> texts;
    for (auto& line : lines) {
        while (line.ends_with(U' ')) line.pop_back();
        texts.push_back(ToUtf8(line));
    }
    return texts;
}

// A Chinese character is 10 wide here, and most punctuation as well.
TEST(Typesetting, BreaksLinesWhereReadersExpectIt) {
    struct Case {
        const char *rule, *text;
        float width;
        std::vector<std::string> lines;
    };
    TextLayout::SetUnbreakableWords("奥迪尔 克伦威尔");
    for (auto& c : std::vector<Case>{
             {"words stay whole", "侦探社今天开门了", 45, {"侦探社", "今天", "开门了"}},
             {"no comma at the start of a line", "今天开门，请进", 45, {"今天", "开门，", "请进"}},
             {"no opening quote at the end of a line",
              "他说过：“请进来吧”",
              45,
              {"他说过：", "“请进来", "吧”"}},
             {"no single character in the last line", "今天开门请进", 52, {"今天开门", "请进"}},
             {"no single character with a full stop in the last line",
              "今天开门请进来。",
              72,
              {"今天开门", "请进来。"}},
             {"each paragraph is wrapped by itself",
              "今天开门请进来。\n今天开门请进",
              72,
              {"今天开门", "请进来。", "今天开门请进"}},
             {"a paragraph may be a single character", "今天开门\n请", 52, {"今天开门", "请"}},
             {"foreign names break at their dot", "奥迪尔·克伦威尔", 72, {"奥迪尔·", "克伦威尔"}},
             {"unbreakable words stay whole", "昨天克伦威尔先生来过", 52, {"昨天", "克伦威尔", "先生来过"}},
             {"unbreakable words break if they are wider than the line", "克伦威尔", 30, {"克伦", "威尔"}},
             {"words of three characters stay whole", "碎屑与船锚咖啡馆", 62, {"碎屑与船锚", "咖啡馆"}},
             {"a line may be full", "面包屑与船锚咖啡馆", 62, {"面包屑与船锚", "咖啡馆"}},
             {"particles stay with the word before them", "掉毛的扫帚", 32, {"掉毛的", "扫帚"}},
             {"a break between sentences is preferred",
              "这是你的警署，办公桌在里头。点一下放大镜。",
              182,
              {"这是你的警署，办公桌在里头。", "点一下放大镜。"}},
             {"numbers stay with their unit", "他转身走了三十八级台阶", 62, {"他转身走了", "三十八级台阶"}},
             {"prepositions stay with the word after them",
              "昨天早上面包师的牛角包被海鸥吃掉了",
              122,
              {"昨天早上面包师的牛角包", "被海鸥吃掉了"}},
             {"是 stays with the word after it", "今天早上的茶是热的", 72, {"今天早上的茶", "是热的"}},
             {"a break between English sentences is preferred",
              "Sit down. I have asked everybody",
              130,
              {"Sit down.", "I have asked everybody"}},
             {"no single short word in the last line", "he did not see it", 70, {"he did", "not see it"}},
             {"English words stay whole", "one two three", 40, {"one two", "three"}},
             {"an English word breaks if it is wider than the line",
              "incomprehensible",
              40,
              {"incomp", "rehensi", "ble"}},
             {"a line break in the text", "a\nb", unlimited, {"a", "b"}},
             {"a space between two languages allows a break", "找到 key 了", 35, {"找到", "key 了"}},
         }) {
        SCOPED_TRACE(c.rule);
        EXPECT_EQ(Lines(c.text, c.width), c.lines);
    }
    TextLayout::SetUnbreakableWords("");
}

TEST(Fonts, CoverEuropeanLanguages) {
    constexpr float pixelSize = 60;
    for (bool bold : {false, true}) {
        auto font = Font::Default(bold);
        // The font has no glyph for this unassigned code point, and draws a box.
        auto sizeOfMissingGlyph = font->Get(0x0378, pixelSize).size;
        for (char32_t letter : std::u32string_view(U"ŁźęąśżőűřčžşğışțĂά"))
            EXPECT_NE(font->Get(letter, pixelSize).size, sizeOfMissingGlyph)
                << ToUtf8(std::u32string(1, letter));
    }
}

TEST(Typesetting, ReadsMarkup) {
    TextLayoutOptions options{Font::Default(), 10};
    options.wrap = false;
    // <quad> leaves room for an image, here twice as wide as the font size.
    const std::string text = "a<color=#ff000080>b<size=30>c</size></color>d<quad width=2>";
    std::vector<Letter> shown;
    int utf16Units = 0;
    for (auto& letter : TextLayout::Of(text, options).letters) {
        utf16Units += letter.utf16Units;
        if (letter.kind != Letter::Kind::Tag) shown.push_back(letter);
    }
    EXPECT_EQ(utf16Units, text.size()) << "tags must count, too";
    ASSERT_EQ(shown.size(), 5u);
    auto &a = shown[0], &b = shown[1], &c = shown[2], &d = shown[3], &imageRoom = shown[4];
    EXPECT_EQ(a.colour, Colour());
    EXPECT_EQ(b.colour, (Colour{1, 0, 0, 128 / 255.0f}));
    EXPECT_EQ(c.size, 30);
    EXPECT_EQ(c.colour, b.colour);
    EXPECT_EQ(d.size, 10);
    EXPECT_EQ(d.colour, Colour());
    EXPECT_EQ(imageRoom.width, 20);
}

TEST(Typesetting, ShowsInvalidTagsAsText) {
    for (auto* text : {"<b>", "<color=nocolour>x", "</color>", "a < b", "<size=x>"})
        EXPECT_EQ(Lines(text, unlimited), std::vector<std::string>{text});
    EXPECT_EQ(Lines("<color=red>x", unlimited, /*markup=*/false), std::vector<std::string>{"<color=red>x"});
}

TEST(Typesetting, ReturnsCornersOfEachUtf16Unit) {
    CanvasScene scene;
    auto label = scene.AddWidget<Text>("label", {0, 0, 400, 50});
    label->SetFontSize(24);
    const std::string text = "a<quad width=1.50>😀\nb";
    constexpr size_t a = 0, tag = 1, emoji = 18, lineBreak = 20, b = 21;  // positions in UTF-16 units
    label->SetText(text);
    auto corners = label->CornersOfUtf16Units();
    ASSERT_EQ(corners.size(), ToUtf16(text).size() * 4);
    // The four corners of a unit go clockwise from the upper left.
    auto size = [&](size_t unit) {
        return Vec2(corners[unit * 4 + 1].position - corners[unit * 4 + 3].position);
    };
    EXPECT_GT(size(a).x, 5);
    EXPECT_EQ(size(tag), Vec2(1.5f * 24, 24))
        << "the first unit of the tag must have the whole room for the image";
    for (size_t unit = tag + 1; unit < emoji; ++unit) EXPECT_EQ(size(unit).x, 0);
    EXPECT_GT(size(emoji).x, 20);
    EXPECT_EQ(size(emoji + 1).x, 0) << "the second half of a surrogate pair must have no width";
    EXPECT_EQ(size(lineBreak).x, 0);
    EXPECT_LT(corners[b * 4].position.y, corners[a * 4].position.y) << "b must be in the next line";
}

TEST(Typesetting, TextShrinksRatherThanSplittingAWord) {
    CanvasScene scene;
    auto label = scene.AddWidget<Text>("label", {0, 0, 200, 80});  // has room for two lines
    label->SetMinFontSize(16);
    label->SetText("Unübertrefflichkeit");
    EXPECT_EQ(label->LineBounds().size(), 1u);
    label->SetText(
        "A word that is always too wide, such as /home/ada/.local/share/quarin, is split, not cut off");
    EXPECT_GT(label->LineBounds().size(), 3u);
    label->SetText(std::string(200, 'm'));
    EXPECT_GT(label->LineBounds().size(), 3u) << "must be cut off in the last line, not in the first";
}

TEST(Typesetting, TextWithoutOverflowStaysInItsRectangle) {
    CanvasScene scene;
    for (std::string alignment : {"upperLeft", "middleCentre", "lowerRight"}) {
        SCOPED_TRACE(alignment);
        auto prefab =
            ParseSourceJson("label.prefab", R"({ "name": "label", "rect": { "sizeDelta": [160, 80] },
            "components": [ { "Text": { "text": "one\ntwo\nthree\nfour\nfive\nsix", "overflow": false,
            "alignment": ")" + alignment + R"(" } } ] })");
        auto label = Instantiate(*BuildPrefab(*prefab, /*find=*/{}), scene.root.Get())->Get<Text>();
        auto lines = label->LineBounds();
        ASSERT_EQ(lines.size(), 2u);
        EXPECT_LE(lines.front().Top(), 40);
        EXPECT_GE(lines.back().y, -40);
    }
}

TEST(Typesetting, LongTextShrinksAndIsThenCutOff) {
    CanvasScene scene;
    auto label = scene.AddWidget<Text>("label", {0, 0, 200, 34});
    label->SetAlignment(Text::Alignment::MiddleLeft);
    label->SetFontSize(24);
    label->SetMinFontSize(16);
    // Height of a line of text in the given font size, to compare with that of the label after shrinking.
    auto lineHeight = [&](int fontSize) {
        auto other = scene.AddWidget<Text>("other", {0, 0, 200, 50});
        other->SetFontSize(fontSize);
        other->SetText("x");
        return other->PreferredHeight();
    };
    struct Case {
        const char* text;
        bool wrap;
        int fontSize;  // after shrinking; at 16, the text is cut off as well
    };
    for (auto& c : std::vector<Case>{{"short", false, 24},
                                     {"wider than the label", false, 21},
                                     {"wwwwwwwwwwwwwwwwwwww", false, 16},
                                     {"侦探社今天开门了，请大家快快进来坐一坐", false, 16},
                                     {"it would need four lines, for which there is no room", true, 16}}) {
        SCOPED_TRACE(c.text);
        label->SetWrap(c.wrap);
        label->SetText(c.text);
        EXPECT_FLOAT_EQ(label->PreferredHeight(), lineHeight(c.fontSize));
        float end = label->CaretAt(label->GetText().size()).x, rightEdge = 100;  // x = 0 is the centre
        EXPECT_LE(end, rightEdge + 0.5f);
        if (c.fontSize < 24) {
            EXPECT_GT(end, rightEdge - 25) << "the text must still fill the line";
        }
    }
    label->GetRect()->SetSizeDelta({900, 34});
    EXPECT_FLOAT_EQ(label->PreferredHeight(), lineHeight(24))
        << "a wider label must show the full font size again";
}

}  // namespace
