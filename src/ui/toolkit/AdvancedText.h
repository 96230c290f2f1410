#pragma once
#include "events/SafeAction.h"
#include "platform/canvas/Text.h"
#include "platform/pointer/PointerEvent.h"
#include "ui/toolkit/BetterList.h"
#include "ui/toolkit/SymbolWords.h"

namespace KXGUI {

using Platform::Ref;
using Platform::Weak;

// A little picture, and the word for which it stands in texts, such as ":)".
struct SymbolData {
    Ref<Platform::Sprite> sprite;
    std::string value;
    void VisitFields(Platform::FieldVisitor& fields);
};

// All pictures that a rich text knows.
class ImageFont final : public Platform::Component {
public:
    // A text in which each word has become an empty box of its picture's shape. Places count UTF-16 units.
    struct ReplacementInfo {
        struct SymbolSpriteInfo {
            Ref<Platform::Sprite> sprite;
            size_t from, to;  // of the word
            size_t Index;     // of its box in the new text
            size_t end;       // ... and of what follows
        };
        std::vector<SymbolSpriteInfo> Symbols;
        std::u16string ReplacedText;

        size_t PlaceOf(size_t place) const;  // in the new text
    };

    void SetSymbolData(std::vector<SymbolData> symbols);
    // An image size of 0 makes them as large as the letters.
    ReplacementInfo ReplaceText(const std::u16string& text, float imageSize) const;
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    void RebuildMapping();

    std::vector<SymbolData> data;
    DirtyWordNode rootNode;
    std::map<std::u16string, Ref<Platform::Sprite>> mapping;
};

// A part of a text that one can tap: "<url info=shop>the shop</url>".
struct HrefInfo {
    std::string name;
    size_t startIndex, endIndex;            // its letters, in UTF-16 units; the end is the first after them
    BetterList<Platform::Rectangle> boxes;  // one for each line, in the text's own space
};
// The links of a text, in their order.
struct HrefText {
    static constexpr size_t m_charNum = 4;  // corners of a letter

    std::vector<HrefInfo> m_hrefInfoList;
    // The text with its links in yellow. What is no link stays as it is.
    std::u16string resolveText(const std::u16string& text);
};

// The little pictures of a text.
struct AdvancedTextImage {
    std::vector<ImageFont::ReplacementInfo::SymbolSpriteInfo> symbols;
    // In their boxes; the corners are those of all letters.
    void Fill(Platform::MeshBuilder& mesh, const std::vector<Platform::Vertex>& corners, float drop,
              float alpha) const;
};

// A label with little pictures between its letters, and with links.
class AdvancedText final : public Platform::Text, public Platform::PointerClickHandler {
public:
    SafeAction<const std::string& /*name*/> HrefClickEvent;

    const std::string& GetText() const override { return originalText; }  // as it was set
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
    void GenerateText();
    void PlaceLinks(const std::vector<Platform::Vertex>& corners);

    std::string originalText;  // with what stands before and after each text
    std::string m_prefixFlag, m_postfixFlag;
    Weak<ImageFont> m_ImageFont;
    float imageSize = 0;
    HrefText m_hrefText;
    AdvancedTextImage m_image;
};

}  // namespace KXGUI
