#pragma once
#include "events/SafeAction.h"
#include "platform/canvas/Text.h"
#include "platform/pointer/PointerEvent.h"
#include "ui/toolkit/BetterList.h"
#include "ui/toolkit/SymbolWords.h"

namespace KXGUI {

using Platform::Ref;
using Platform::Weak;

// AdvancedText, below, is a label with links and images. In its text, HrefText first replaces the tags of
// links by colour tags. Then ImageFont replaces words by <quad> tags, which leave gaps for their images.

// An image that replaces a word, such as ":)".
struct SymbolData {
    Ref<Platform::Sprite> sprite;
    std::string value;  // the word
    void VisitFields(Platform::FieldVisitor& fields);
};

// The images that an AdvancedText can show.
class ImageFont final : public Platform::Component {
public:
    // The result of ReplaceText(). All positions count UTF-16 units.
    struct ReplacementInfo {
        struct SymbolSpriteInfo {
            Ref<Platform::Sprite> sprite;
            size_t wordStart, wordEnd;  // range of the word in the text given to ReplaceText()
            size_t Index;               // start of the word's <quad> tag in ReplacedText
            size_t replacementEnd;      // end of all tags that replace the word in ReplacedText
        };
        std::vector<SymbolSpriteInfo> Symbols;
        std::u16string ReplacedText;

        // Converts a position in the text given to ReplaceText(). For a position within a replaced word,
        // returns the start of its <quad> tag.
        size_t PositionInReplacedText(size_t originalPosition) const;
    };

    void SetSymbolData(std::vector<SymbolData> symbols);
    // Replaces the words by <quad> tags. imageSize is the height of the images; 0: the text's font size.
    ReplacementInfo ReplaceText(const std::u16string& text, float imageSize) const;
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    void RebuildMapping();

    std::vector<SymbolData> data;  // as set; RebuildMapping() derives the other members from it
    DirtyWordNode rootNode;        // search tree of the words
    std::map<std::u16string, Ref<Platform::Sprite>> mapping;  // the image of each word
};

// A link in a text, such as "<url info=shop>the shop</url>". Its name is "shop".
struct HrefInfo {
    std::string name;
    size_t startIndex, endIndex;            // range of "the shop" in the text that is drawn, in UTF-16 units
    BetterList<Platform::Rectangle> boxes;  // the area to tap: one box per line, in local coordinates
};
// The links of a text, in order.
struct HrefText {
    static constexpr size_t m_charNum = 4;  // vertices per character

    std::vector<HrefInfo> m_hrefInfoList;
    // Finds all links. Returns the text with colour tags in place of the link tags.
    std::u16string resolveText(const std::u16string& text);
};

// The images in a text.
struct AdvancedTextImage {
    std::vector<ImageFont::ReplacementInfo::SymbolSpriteInfo> symbols;
    // Draws the images in the gaps that their <quad> tags leave, moved down by `lowerBy`. `corners` has four
    // vertices for each character of the text.
    void Fill(Platform::MeshBuilder& mesh, const std::vector<Platform::Vertex>& corners, float lowerBy,
              float alpha) const;
};

// A label whose text can contain links and images.
class AdvancedText final : public Platform::Text, public Platform::PointerClickHandler {
public:
    SafeAction<const std::string& /*link name*/> HrefClickEvent;

    const std::string& GetText() const override { return originalText; }
    void SetText(std::string text) override;
    void SetImageFont(Weak<ImageFont> font);
    bool HasImageFont() const { return bool(m_ImageFont); }
    void SetImageSize(float size);
    const std::vector<HrefInfo>& Links() const { return m_hrefText.m_hrefInfoList; }

    void OnPointerClick(const Platform::PointerRecord& event) override;
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void OnEnable() override;
    void Fill(Platform::MeshBuilder& mesh) override;

private:
    void GenerateText();  // converts originalText to the text that is drawn
    void UpdateLinkBoxes(const std::vector<Platform::Vertex>& corners);

    std::string originalText;                 // from SetText(), with prefix and postfix
    std::string m_prefixFlag, m_postfixFlag;  // added before and after each text
    Weak<ImageFont> m_ImageFont;
    float imageSize = 0;  // see ImageFont::ReplaceText()
    HrefText m_hrefText;
    AdvancedTextImage m_images;
};

}  // namespace KXGUI
