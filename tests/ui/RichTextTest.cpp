#include <gmock/gmock.h>

#include "engine/kernel/GameObjectUtil.h"
#include "platform/assets/Bundle.h"
#include "platform/assets/Prefab.h"
#include "platform/render/Device.h"
#include "platform/system/Format.h"
#include "support/Stage.h"
#include "ui/toolkit/AdvancedText.h"
#include "ui/toolkit/GradientSegment.h"
#include "ui/toolkit/SymbolWords.h"

using namespace Platform;
using namespace KXGUI;
using testing::ElementsAre;

// DirtWordService is a filter for forbidden ("dirty") words: it replaces their letters by stars. Labels only
// use it to find the words that images replace, such as ":)".
TEST(SymbolWords, ReplacesWordsByStars) {
    struct Case {
        std::vector<std::u16string> words;
        std::u16string text, masked;
    };
    const Case cases[] = {
        {{u":)", u":("}, u"a:)b:(", u"a**b**"},
        // After a failed match, here the first "ab", the search goes on behind it, and finds "abc".
        {{u"abc"}, u"ababc", u"ab***"},
        // "bc" isn't found: "ab" has matched the beginning of "abd", so the search goes on at "c".
        {{u"abd", u"bc"}, u"abc", u"abc"},
        // The text ends within the word.
        {{u"abc"}, u"xab", u"xab"},
        // A word that is also the beginning of a longer one is found only if it was added first.
        {{u"ab", u"abx"}, u"ab!", u"**!"},
        {{u"ab", u"abx"}, u"xab", u"x**"},  // The text ends where "abx" would go on.
        {{u"abc", u"ab"}, u"ab!abc", u"ab!***"},
        {{u"ab"}, u"", u""},
    };
    for (auto& [words, text, masked] : cases) {
        DirtyWordNode root;
        for (auto& word : words) DirtWordService::AddDirtWord(word, root);
        std::vector<WordMatch> matches;
        EXPECT_EQ(ToUtf8(DirtWordService::ReplaceDirtWord(text, root, matches)), ToUtf8(masked))
            << ToUtf8(text);
    }
}

TEST(HrefText, FindsLinksAndKeepsIncompleteOnesAsText) {
    HrefText parser;
    auto& links = parser.m_hrefInfoList;
    EXPECT_EQ(parser.resolveText(u"To <url info=shop>here</url>!"), u"To <color=yellow>here</color>!");
    ASSERT_EQ(links.size(), 1u);
    EXPECT_EQ(links[0].name, "shop");
    EXPECT_EQ(links[0].startIndex, 17u) << "must be the start of \"here\" in the new text";
    EXPECT_EQ(links[0].endIndex, 21u);
    // Without a name, with a space in the name, and without an end.
    for (auto* text : {u"<url info=>x</url>", u"<url info=a b>x</url>", u"<url info=a>x"}) {
        EXPECT_EQ(parser.resolveText(text), text);
        EXPECT_TRUE(links.empty());
    }
}

// AdvancedText is a label with links and images. Its ImageFont tells which words are replaced by images.
TEST(AdvancedText, DrawsImagesAndLocatesLinks) {
    Stage stage;
    auto window = stage.CreateWindowPrefab("rich", /*order=*/1);
    auto font = AddObject<ImageFont>(*window, "font")->Get<ImageFont>();
    auto smile = Make<Texture>(Pixels{8, 8, std::vector<uint8_t>(256, 255), {}});
    font->SetSymbolData({{Sprite::Whole(smile), ":)"}});
    auto text = AddObject<AdvancedText>(*window, "text", {0, 0, 400, 60})->Get<AdvancedText>();
    text->SetImageFont(font);
    text->SetText(":) to <url info=shop>the shop</url>");
    EngineCore::GameObjectUtil::SetLayer(window, LayerDefine::UIShowLayer);  // the layer of visible windows
    window->JoinScene();
    const Text& label = *text;
    EXPECT_EQ(label.GetText(), ":) to <url info=shop>the shop</url>")
        << "must return the text as it was set, also through the base class";
    stage.Frame();
    EXPECT_EQ(Device::Get().drawn.at(0).texture, smile.Get()) << "the image must be drawn before the letters";

    // Boxes are the areas of a link that react to taps, relative to the centre of the label. The text is
    // centred, so its right edge is at half its width.
    ASSERT_EQ(text->Links().size(), 1u);
    ASSERT_EQ(text->Links()[0].boxes.size, 1);
    auto box = text->Links()[0].boxes[0];
    EXPECT_NEAR(box.Right(), text->PreferredWidth() / 2, 3) << "the link must be at the end of the text";
    constexpr float minImageWidth = 24, minWordWidth = 20;  // of ":)" and "to"
    EXPECT_GT(box.x, minImageWidth + minWordWidth - text->PreferredWidth() / 2)
        << "the link must come after an image and a word";
    EXPECT_GT(box.width, 20);

    // Copying a label takes the images out of its text for a moment. It must put them back.
    float width = text->PreferredWidth();
    Instantiate(*window);
    text->SetFontSize(12);  // Each change makes the label measure its text again.
    text->SetFontSize(24);  // the original size
    EXPECT_EQ(text->PreferredWidth(), width);
}

TEST(AdvancedText, CanPrecedeOrFollowItsImageFontInThePrefab) {
    Stage stage;
    const std::string text = R"json({ "name": "text", "components": [
        { "AdvancedText": { "text": "a:)b", "m_ImageFont": "../font" } } ] })json",
                      font = R"json({ "name": "font", "components": [
        { "ImageFont": { "data": [ { "sprite": "EmptySprite", "value": ":)" } ] } } ] })json";
    for (auto& children : {text + "," + font, font + "," + text}) {
        auto prefab =
            ParseSourceJson("rich", R"json({ "name": "rich", "children": [)json" + children + "] }");
        // BuiltIn() returns the game's built-in assets by their names, here "EmptySprite".
        auto copy = Instantiate(*BuildPrefab(*prefab, /*find=*/BuiltIn));
        auto width = [](const SceneObject& rich) {
            return rich.Find("text")->Get<AdvancedText>()->PreferredWidth();
        };
        float widthWithImage = width(*copy);
        copy->Find("text")->Get<AdvancedText>()->SetImageFont({});
        EXPECT_NE(width(*copy), widthWithImage) << "the text must have contained an image";
    }
}

TEST(AdvancedText, LinksHaveABoxForEachLine) {
    Stage stage;
    auto window = stage.CreateWindowPrefab("rich", /*order=*/1);
    auto text = AddObject<AdvancedText>(*window, "text", {0, 0, 120, 120})->Get<AdvancedText>();
    window->JoinScene();
    text->SetText("<url info=a>all of this is one long link</url>");
    for (auto alignment : {Text::Alignment::UpperLeft, Text::Alignment::MiddleCentre}) {
        text->SetAlignment(alignment);
        stage.Frame();
        auto& boxes = text->Links()[0].boxes;
        ASSERT_EQ(boxes.size, 3);
        for (int i = 1; i < boxes.size; ++i)  // y is the lower edge of a box
            EXPECT_LE(boxes[i].Top(), boxes[i - 1].y) << "each box must be below the previous one";
    }
}

TEST(AdvancedText, AddsItsPrefixOnceToEachText) {
    Stage stage;
    auto prefab = ParseSourceJson("item", R"({ "name": "item", "components": [
        { "AdvancedText": { "text": "0", "m_prefixFlag": "No. " } } ] })");
    auto item = Instantiate(*BuildPrefab(*prefab, /*find=*/{}));
    auto label = item->Get<AdvancedText>();
    label->SetText("0");  // the same as in the prefab
    EXPECT_EQ(label->GetText(), "No. 0");
    label->SetText(label->GetText());
    EXPECT_EQ(label->GetText(), "No. 0");
}

TEST(AdvancedText, ImagesAndLinksShrinkWithTheText) {
    Stage stage;
    auto window = stage.CreateWindowPrefab("rich", /*order=*/1);
    auto text = AddObject<AdvancedText>(*window, "text", {0, 0, 120, 30})->Get<AdvancedText>();
    window->JoinScene();
    text->SetWrap(false);
    text->SetMinFontSize(8);
    text->SetText("Come to <url info=shop>the little shop</url>");
    stage.Frame();
    ASSERT_GT(text->PreferredWidth(), 200) << "the text must be too wide in its full size";
    // Links and images use the same positions. x is 0 in the middle of the label.
    EXPECT_NEAR(text->Links().at(0).boxes[0].Right(), 60, 4) << "the link must end where the text ends";
}

TEST(GradientSegment, ChangesColourOnlyFromTheFirstToTheLastSegment) {
    Stage stage;
    auto window = stage.CreateWindowPrefab("gradient", /*order=*/1);
    // GradientSegment leaves out 2.5 units at each end, so each of the four segments is 25 high. Segment 1 is
    // at the top. The colour changes from white to black from the start of segment 2 to the end of segment 3.
    auto gradient =
        AddObject<Image, GradientSegment>(*window, "bar", {0, 0, 50, 105})->Get<GradientSegment>();
    gradient->segmentCount = 4;
    gradient->fromStartsegment = 2;
    gradient->toEndsegment = 3;
    gradient->GetRect()->SetSize({0, 0});  // as in a layout, while a label is empty
    MeshBuilder empty;
    gradient->ModifyMesh(empty);
    gradient->GetRect()->SetSize({50, 105});
    MeshBuilder mesh;
    // Two vertices are in segment 1, one is between segments 2 and 3, and one is in segment 4.
    for (float y : {50.0f, 26.0f, 0.0f, -26.0f}) mesh.AddVertex({{0, y, 0}});
    gradient->ModifyMesh(mesh);
    std::vector<int> reds;
    for (auto& vertex : mesh.vertices) reds.push_back(vertex.colour[0]);
    EXPECT_THAT(reds, ElementsAre(255, 255, 127, 0));
}
