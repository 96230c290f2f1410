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

size_t ImageFont::ReplacementInfo::PlaceOf(size_t place) const {
    size_t from = 0, to = 0;  // end of the last replacement, in both texts
    for (auto& symbol : Symbols) {
        if (place < symbol.from) break;
        if (place < symbol.to) return symbol.Index;
        from = symbol.to;
        to = symbol.end;
    }
    return to + place - from;
}

void ImageFont::SetSymbolData(std::vector<SymbolData> symbols) {
    data = std::move(symbols);
    RebuildMapping();
}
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
    size_t start = 0;
    std::vector<WordMatch> matches;
    DirtWordService::ReplaceDirtWord(text, rootNode, matches);
    for (auto& match : matches) {
        replaced.append(text, start, match.Index - start);
        start = match.Index + match.Word.size();
        auto& sprite = mapping.at(match.Word);
        if (imageSize != 0) replaced += ToUtf16(Format("<size={0}>", {imageSize}));
        info.Symbols.push_back({sprite, match.Index, start, replaced.size(), 0});
        replaced += ToUtf16(Format("<quad width={0:0.00}>", {sprite->rect.width / sprite->rect.height}));
        if (imageSize != 0) replaced += u"</size>";
        info.Symbols.back().end = replaced.size();
    }
    replaced.append(text, start);
    return info;
}

std::u16string HrefText::resolveText(const std::u16string& text) {
    constexpr std::u16string_view opening = u"<url info=", closing = u"</url>";
    m_hrefInfoList.clear();
    std::u16string resolved;
    size_t start = 0;
    for (size_t at = 0; (at = text.find(opening, at)) != text.npos;) {
        size_t name = at + opening.size(), nameEnd = text.find_first_of(u"> \t\r\n\v\f", name);
        bool hasName = nameEnd != text.npos && nameEnd > name && text[nameEnd] == u'>';
        size_t end = hasName ? text.find(closing, nameEnd) : text.npos;
        if (end == text.npos) {
            ++at;
            continue;
        }
        auto label = text.substr(nameEnd + 1, end - nameEnd - 1);
        resolved.append(text, start, at - start).append(u"<color=yellow>");
        m_hrefInfoList.push_back(
            {ToUtf8(text.substr(name, nameEnd - name)), resolved.size(), resolved.size() + label.size(), {}});
        resolved.append(label).append(u"</color>");
        start = at = end + closing.size();
    }
    return resolved.append(text, start);
}

void AdvancedText::SetText(std::string text) {
    if (text == originalText) return;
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
    m_image.symbols.clear();
    if (m_ImageFont) {
        auto info = m_ImageFont->ReplaceText(text, imageSize);
        for (auto& link : m_hrefText.m_hrefInfoList) {
            link.startIndex = info.PlaceOf(link.startIndex);
            link.endIndex = info.PlaceOf(link.endIndex);
        }
        m_image.symbols = std::move(info.Symbols);
        text = std::move(info.ReplacedText);
    }
    Text::SetText(ToUtf8(text));
    MarkVertices();
}

void AdvancedTextImage::Fill(MeshBuilder& mesh, const std::vector<Vertex>& corners, float drop,
                             float alpha) const {
    for (auto& symbol : symbols) {
        size_t first = symbol.Index * HrefText::m_charNum;
        if (first + 3 >= corners.size()) break;
        auto &topLeft = corners[first].position, &lowRight = corners[first + 2].position;
        mesh.UseTexture(symbol.sprite->texture);
        mesh.AddQuad({topLeft.x, lowRight.y - drop, lowRight.x - topLeft.x, topLeft.y - lowRight.y},
                     symbol.sprite->UV(), {1, 1, 1, alpha});
    }
}

// Draws the images first, below the letters.
void AdvancedText::Fill(MeshBuilder& mesh) {
    if (m_image.symbols.empty() && m_hrefText.m_hrefInfoList.empty()) return Text::Fill(mesh);
    float scale = Canvas::ScaleFactor();
    auto corners = Corners(m_text, GetRect()->Size());
    for (auto& corner : corners) corner.position /= scale;
    PlaceLinks(corners);
    // Aligns images with letters that reach below the baseline.
    float drop = 0.25f * static_cast<float>(GetFontSize());
    m_image.Fill(mesh, corners, drop, DrawnColour().a);
    Text::Fill(mesh);
}

void AdvancedText::PlaceLinks(const std::vector<Vertex>& corners) {
    for (auto& link : m_hrefText.m_hrefInfoList) {
        link.boxes.Clear();
        float before = INFINITY;  // left edge of the previous character
        size_t end = std::min(link.endIndex * HrefText::m_charNum, corners.size());
        for (size_t at = link.startIndex * HrefText::m_charNum; at < end; at += HrefText::m_charNum) {
            Vec2 topLeft(corners[at].position), lowRight(corners[at + 2].position);
            if (topLeft.x >= lowRight.x) continue;  // a character without a visible shape
            // A character that isn't to the right of the previous one starts a new line.
            if (topLeft.x <= before) link.boxes.Add({topLeft.x, lowRight.y, 0, 0});
            before = topLeft.x;
            auto& box = link.boxes[link.boxes.size - 1];
            float top = std::max(box.Top(), topLeft.y);
            box.y = std::min(box.y, lowRight.y);
            box.height = top - box.y;
            box.width = std::max(box.width, lowRight.x - box.x);
        }
    }
}

void AdvancedText::OnPointerClick(const PointerRecord& event) {
    auto point = ScreenToLocalOnRect(*GetRect(), event->position, event->pressCamera.Get());
    if (!point) return;
    for (auto& link : m_hrefText.m_hrefInfoList)
        for (auto& box : link.boxes)
            if (box.Contains(*point)) return HrefClickEvent(std::string(link.name));
}

void AdvancedText::VisitFields(FieldVisitor& fields) {
    // The text field is the original text, not the processed one, which must stay while this label is copied.
    auto shown = std::exchange(m_text, originalText);
    Text::VisitFields(fields);
    originalText = std::exchange(m_text, shown);
    fields("m_ImageFont", m_ImageFont);
    fields("imageSize", imageSize);
    fields("raycastTarget", m_rayTarget);
    fields("m_prefixFlag", m_prefixFlag);
    fields("m_postfixFlag", m_postfixFlag);
}
// The image font may have been created after this label.
void AdvancedText::OnEnable() {
    Text::OnEnable();
    GenerateText();
}
REGISTER_COMPONENT(AdvancedText)

}  // namespace KXGUI
