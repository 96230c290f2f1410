#include "ui/toolkit/AdvancedText.h"

#include <algorithm>
#include <cmath>

#include "platform/canvas/Canvas.h"
#include "platform/canvas/ScreenPoints.h"
#include "platform/system/Format.h"

namespace KXGUI {

using namespace Platform;

void SymbolData::VisitFields(FieldVisitor& fields) {
    fields("sprite", sprite);
    fields("value", value);
}

size_t ImageFont::ReplacementInfo::PositionInReplacedText(size_t originalPosition) const {
    size_t originalEnd = 0, newEnd = 0;  // end of the last replacement before the position, in both texts
    for (auto& symbol : Symbols) {
        if (originalPosition < symbol.wordStart) break;
        if (originalPosition < symbol.wordEnd) return symbol.Index;  // of the <quad> tag in the new text
        originalEnd = symbol.wordEnd;
        newEnd = symbol.replacementEnd;
    }
    return newEnd + originalPosition - originalEnd;
}

void ImageFont::SetSymbolData(std::vector<SymbolData> symbols) {
    data = std::move(symbols);
    RebuildMapping();
}
// DirtWordService is a filter for forbidden words, but finds the words of any list.
void ImageFont::RebuildMapping() {
    rootNode = {};
    mapping.clear();
    for (auto& symbol : data) {
        auto word = ToUtf16(symbol.value);
        if (word.empty() || !symbol.sprite) continue;
        mapping[word] = symbol.sprite;
        DirtWordService::AddDirtWord(word, rootNode);
    }
}
void ImageFont::VisitFields(FieldVisitor& fields) {
    fields("data", data);
    RebuildMapping();
}
REGISTER_COMPONENT(ImageFont)

ImageFont::ReplacementInfo ImageFont::ReplaceText(const std::u16string& text, float imageSize) const {
    ReplacementInfo info;
    auto& replaced = info.ReplacedText;
    size_t copiedEnd = 0;  // end of the part of `text` that has been copied or replaced so far
    std::vector<WordMatch> matches;
    DirtWordService::ReplaceDirtWord(text, rootNode, matches);  // Only the matches are needed.
    for (auto& match : matches) {
        replaced.append(text, copiedEnd, match.Index - copiedEnd);
        copiedEnd = match.Index + match.Word.size();
        auto& sprite = mapping.at(match.Word);
        // An image size of 0 means that images are as large as the letters.
        if (imageSize != 0) replaced += ToUtf16(Format("<size={0}>", {imageSize}));
        info.Symbols.push_back({.sprite = sprite,
                                .wordStart = match.Index,
                                .wordEnd = copiedEnd,
                                .Index = replaced.size(),  // of the <quad> tag
                                .replacementEnd = 0});     // set below
        // This tag leaves a gap in the text, in which the image is drawn. The value is the ratio of the
        // gap's width to its height.
        replaced += ToUtf16(Format("<quad width={0:0.00}>", {sprite->rect.width / sprite->rect.height}));
        if (imageSize != 0) replaced += u"</size>";
        info.Symbols.back().replacementEnd = replaced.size();
    }
    replaced.append(text, copiedEnd);
    return info;
}

// Replaces each link, "<url info=NAME>LABEL</url>", by "<color=yellow>LABEL</color>".
std::u16string HrefText::resolveText(const std::u16string& text) {
    constexpr std::u16string_view opening = u"<url info=", closing = u"</url>";
    m_hrefInfoList.clear();
    std::u16string resolved;
    size_t copiedEnd = 0;  // end of the part of `text` that has been copied or replaced so far
    for (size_t at = 0; (at = text.find(opening, at)) != text.npos;) {
        size_t nameStart = at + opening.size(), nameEnd = text.find_first_of(u"> \t\r\n\v\f", nameStart);
        bool hasName = nameEnd != text.npos && nameEnd > nameStart && text[nameEnd] == u'>';
        size_t labelEnd = hasName ? text.find(closing, nameEnd) : text.npos;
        if (labelEnd == text.npos) {  // no complete link: keep it as plain text
            ++at;
            continue;
        }
        auto name = text.substr(nameStart, nameEnd - nameStart);
        auto label = text.substr(nameEnd + 1, labelEnd - nameEnd - 1);
        resolved.append(text, copiedEnd, at - copiedEnd).append(u"<color=yellow>");
        m_hrefInfoList.push_back({.name = ToUtf8(name),
                                  .startIndex = resolved.size(),
                                  .endIndex = resolved.size() + label.size(),
                                  .boxes = {}});  // set when the text is drawn
        resolved.append(label).append(u"</color>");
        copiedEnd = at = labelEnd + closing.size();
    }
    return resolved.append(text, copiedEnd);
}

void AdvancedText::SetText(std::string text) {
    // GetText() returns the text with its prefix and postfix. Setting that again must not add them twice. But
    // the text of a prefab doesn't have them yet.
    bool isComplete = originalText.starts_with(m_prefixFlag) && originalText.ends_with(m_postfixFlag);
    if (text == originalText && isComplete) return;
    originalText = text.empty() ? "" : m_prefixFlag + text + m_postfixFlag;
    GenerateText();
}
void AdvancedText::SetImageFont(Weak<ImageFont> font) {
    m_ImageFont = font;
    GenerateText();
}
void AdvancedText::SetImageSize(float size) {
    imageSize = size;
    GenerateText();
}

void AdvancedText::GenerateText() {
    auto text = m_hrefText.resolveText(ToUtf16(originalText));
    m_images.symbols.clear();
    if (m_ImageFont) {
        auto info = m_ImageFont->ReplaceText(text, imageSize);
        for (auto& link : m_hrefText.m_hrefInfoList) {
            link.startIndex = info.PositionInReplacedText(link.startIndex);
            link.endIndex = info.PositionInReplacedText(link.endIndex);
        }
        m_images.symbols = std::move(info.Symbols);
        text = std::move(info.ReplacedText);
    }
    Text::SetText(ToUtf8(text));
    MarkVerticesDirty();
}

void AdvancedTextImage::Fill(MeshBuilder& mesh, const std::vector<Vertex>& corners, float lowerBy,
                             float alpha) const {
    for (auto& symbol : symbols) {
        // Each UTF-16 unit of the text has m_charNum = 4 corners, clockwise from the upper left. Those of the
        // first unit of a <quad> tag are the corners of the gap for the image.
        size_t first = symbol.Index * HrefText::m_charNum;
        // If the text is cut off there, the only unit that follows is the "…".
        if (first + 2 * HrefText::m_charNum > corners.size()) break;
        auto &topLeft = corners[first].position, &bottomRight = corners[first + 2].position;
        mesh.UseTexture(symbol.sprite->texture);
        mesh.AddQuad(
            {topLeft.x, bottomRight.y - lowerBy, bottomRight.x - topLeft.x, topLeft.y - bottomRight.y},
            symbol.sprite->UV(), {1, 1, 1, alpha});
    }
}

// Draws the images first, so that they are behind the letters.
void AdvancedText::Fill(MeshBuilder& mesh) {
    if (m_images.symbols.empty() && m_hrefText.m_hrefInfoList.empty()) return Text::Fill(mesh);
    float scale = Canvas::ScaleFactor();
    auto corners = CornersOfUtf16Units();
    for (auto& corner : corners) corner.position /= scale;  // from pixels to canvas units
    UpdateLinkBoxes(corners);
    // Without this, the images would stand on the baseline. They must reach as low as letters such as "g".
    m_images.Fill(mesh, corners, /*lowerBy=*/0.25f * ShownFontSize(), DrawnColour().a);
    Text::Fill(mesh);
}

// Finds the areas of the links that react to taps. Each link has one box per line.
void AdvancedText::UpdateLinkBoxes(const std::vector<Vertex>& corners) {
    for (auto& link : m_hrefText.m_hrefInfoList) {
        link.boxes.Clear();
        float previousLeft = INFINITY;  // left edge of the previous character in the link
        size_t end = std::min(link.endIndex * HrefText::m_charNum, corners.size());
        for (size_t at = link.startIndex * HrefText::m_charNum; at < end; at += HrefText::m_charNum) {
            Vec2 topLeft(corners[at].position), bottomRight(corners[at + 2].position);
            if (topLeft.x >= bottomRight.x) continue;  // a character without a visible shape
            // The first character starts a box. So does one that isn't to the right of the previous one,
            // since it is in the next line.
            if (topLeft.x <= previousLeft) link.boxes.Add({topLeft.x, bottomRight.y, 0, 0});
            previousLeft = topLeft.x;
            auto& box = link.boxes[link.boxes.size - 1];
            float top = std::max(box.Top(), topLeft.y);
            box.y = std::min(box.y, bottomRight.y);
            box.height = top - box.y;
            box.width = std::max(box.width, bottomRight.x - box.x);
        }
    }
}

void AdvancedText::OnPointerClick(const PointerRecord& event) {
    auto point = ScreenToLocalOnPlane(*GetRect(), event->position, event->pressCamera.Get());
    if (!point) return;
    for (auto& link : m_hrefText.m_hrefInfoList)
        for (auto& box : link.boxes)
            if (box.Contains(*point)) return HrefClickEvent(std::string(link.name));
}

void AdvancedText::VisitFields(FieldVisitor& fields) {
    // Text::VisitFields() visits m_text, in which links and images are replaced by tags. Prefabs and copies
    // must contain the original text instead, so exchange both texts during the call.
    auto processed = std::exchange(m_text, originalText);
    Text::VisitFields(fields);
    originalText = std::exchange(m_text, processed);
    fields("m_ImageFont", m_ImageFont);
    fields("imageSize", imageSize);
    fields("raycastTarget", m_rayTarget);
    fields("m_prefixFlag", m_prefixFlag);
    fields("m_postfixFlag", m_postfixFlag);
}
// The image font may have been created after this label, so replace the words by images again.
void AdvancedText::OnEnable() {
    Text::OnEnable();
    GenerateText();
}
REGISTER_COMPONENT(AdvancedText)

}  // namespace KXGUI
