#include "platform/canvas/Text.h"

#include <algorithm>
#include <cmath>

#include "platform/FrameLoop.h"
#include "platform/Scene.h"
#include "platform/SceneObject.h"
#include "platform/Window.h"
#include "platform/canvas/Canvas.h"
#include "platform/render/Camera.h"

namespace Platform {

REGISTER_COMPONENT(Text)

// A Text is a label. A TextLayout breaks its text into lines and gives each letter a pen position: its left
// end on the baseline, relative to the upper left corner of the whole text, in canvas units. QuadOf() turns
// that into a quad in glyph pixels, since glyphs are drawn for the screen's resolution. In all functions,
// `scale` is the number of these pixels per canvas unit.

// How many glyph pixels a pixel of the game's screen has. More than one if the window shows this screen
// enlarged, for example in full screen: the text would be blurred otherwise. It is a multiple of one half, so
// that the fonts don't draw their glyphs again for each size while the player resizes the window.
static float glyphDetail = 1;

static void UpdateGlyphDetail() {
    float enlargement = Window::IsOpen() ? Window::GameArea().width / Camera::screenSize.x : 1;
    constexpr float tolerance = 0.1f;
    float detail = std::max(1.0f, std::ceil((enlargement - tolerance) * 2) / 2);
    if (std::exchange(glyphDetail, detail) == detail) return;
    for (auto& scaler : Scenes::FindAll<CanvasScaler>())  // hidden labels, too: they may be shown later
        for (auto& label : scaler->Owner()->GetAllBelow<Text>()) label->MarkVerticesDirty();
}
static const FrameStep updateGlyphDetail(FramePhase::Tweens, UpdateGlyphDetail);  // calls it in each frame

static float GlyphScale() { return Canvas::ScaleFactor() * glyphDetail; }

// Part of the free space that goes to the left of the text: 0, 0.5 or 1. Text::Alignment lists its nine
// values row by row.
static float HorizontalShare(Text::Alignment alignment) {
    return static_cast<float>(static_cast<int>(alignment) % 3) * 0.5f;
}
// Part of the free space that goes above the text.
static float VerticalShare(Text::Alignment alignment) {
    return static_cast<float>(static_cast<int>(alignment) / 3) * 0.5f;
}

void Text::MarkTextDirty() {
    m_textLayout = nullptr;
    m_preferredWidth = -1;
    MarkVerticesDirty();
    MarkLayoutDirty();
}

void Text::SetText(std::string text) {
    if (m_text == text) return;
    m_text = std::move(text);
    MarkTextDirty();
}
void Text::SetFont(Ref<Font> font) {
    if (m_font == font) return;
    m_font = std::move(font);
    MarkTextDirty();
}
void Text::SetFontSize(int size) {
    if (std::exchange(m_fontSize, size) != size) MarkTextDirty();
}
void Text::SetAlignment(Alignment alignment) {
    if (std::exchange(m_alignment, alignment) != alignment) MarkTextDirty();
}
void Text::SetWrap(bool wrap) {
    if (std::exchange(m_wrap, wrap) != wrap) MarkTextDirty();
}
void Text::SetMarkup(bool markup) {
    if (std::exchange(m_markup, markup) != markup) MarkTextDirty();
}
// Greedy: just fills each line, instead of choosing the breaks for the paragraph as a whole.
void Text::SetGreedyWrap(bool greedy) {
    if (std::exchange(m_greedyWrap, greedy) != greedy) MarkTextDirty();
}
void Text::SetMinFontSize(int size) {
    if (std::exchange(m_minFontSize, size) != size) MarkTextDirty();
}

void Text::OnRectChanged() {
    float width = GetRect()->Size().x;
    // The height matters only if the font shrinks to fit.
    if (m_textLayout && (m_minFontSize || m_textLayout->availableWidth != width)) {
        m_textLayout = nullptr;
        if (m_wrap) MarkLayoutDirty();  // line breaks may change
    }
    MarkVerticesDirty();
}

TextLayoutOptions Text::Options(float width) const {
    return {FontOrDefault(), static_cast<float>(m_fontSize), m_lineSpacing, m_markup, m_wrap,
            width,           HorizontalShare(m_alignment),   m_greedyWrap};
}

const TextLayout& Text::GetTextLayout() {
    Vec2 available = GetRect()->Size();
    if (!m_textLayout)
        m_textLayout = std::make_unique<TextLayout>(
            m_minFontSize ? ShrinkToFit(available) : TextLayout::Of(m_text, Options(available.x)));
    return *m_textLayout;
}

TextLayout Text::ShrinkToFit(const Vec2& available) const {
    auto options = Options(available.x);
    constexpr float tolerance = 0.5f;  // the text may stick out by this much
    auto fitsHeight = [&](const TextLayout& layout) { return layout.size.y <= available.y + tolerance; };
    auto fitsWidth = [&](const TextLayout& layout) { return layout.size.x <= available.x + tolerance; };
    auto layout = TextLayout::Of(m_text, options);
    while (!(fitsWidth(layout) && fitsHeight(layout)) && options.size > static_cast<float>(m_minFontSize)) {
        --options.size;
        layout = TextLayout::Of(m_text, options);
    }
    // If lines may wrap, a word that is still too wide is split. Don't cut off the text for that.
    auto fits = [&](const TextLayout& layout) { return (m_wrap || fitsWidth(layout)) && fitsHeight(layout); };
    if (fits(layout)) return layout;

    // Cut off the text after as many letters as possible.
    std::vector<size_t> ends{0};  // byte offsets after each letter; tags and '\n' count as letters
    for (auto& letter : layout.letters) ends.push_back(ends.back() + static_cast<size_t>(letter.utf8Bytes));
    auto cutOffAt = [&](size_t end) { return TextLayout::Of(m_text.substr(0, end) + "…", options); };
    auto tooLong =
        std::partition_point(ends.begin() + 1, ends.end(), [&](size_t end) { return fits(cutOffAt(end)); });
    return cutOffAt(*(tooLong - 1));  // only "…" if not even one letter fits
}

float Text::WidthOf(std::string_view text) const {
    auto options = Options(0);
    options.wrap = false;
    return TextLayout::Of(text, options).size.x;
}

float Text::PreferredWidth() {
    if (m_preferredWidth < 0) m_preferredWidth = WidthOf(m_text);
    return m_preferredWidth;
}
float Text::PreferredHeight() { return GetTextLayout().size.y; }
LayoutSizes Text::GetLayoutSizes(int axis) {
    return {.min = 0, .preferred = axis ? PreferredHeight() : PreferredWidth()};
}

// The upper left corner of the whole text. Its x is always the left edge of the rectangle, since the letters'
// pens include the horizontal alignment.
Vec2 Text::TopLeftOf(const TextLayout& layout, const Rectangle& rect) const {
    float freeHeight = rect.height - layout.size.y;
    // Without overflow, Fill() hides the lines below the rectangle, so the text mustn't start above it.
    if (!m_overflow) freeHeight = std::max(freeHeight, 0.0f);
    return {rect.x, rect.Top() - freeHeight * VerticalShare(m_alignment)};
}

// The quad of a letter, in glyph pixels. `topLeft` is the corner from TopLeftOf(), in canvas units.
Text::Quad Text::QuadOf(const Letter& letter, const Vec2& topLeft, Font& font) const {
    float scale = GlyphScale();
    Vec2 pen = (topLeft + letter.pen) * scale;
    // Narrow letters are placed at quarters of a pixel: at whole pixels, the gaps between them look uneven.
    constexpr char32_t firstWideLetter = 0x2e80;  // Chinese and other wide letters start here
    float x = letter.code < firstWideLetter ? std::floor(pen.x * 4 + 0.5f) / 4 : std::round(pen.x);
    // The quad itself starts at a whole pixel: the font draws the glyph shifted by the remaining quarters.
    pen = {std::floor(x), std::round(pen.y)};
    int shiftInQuarterPixels = static_cast<int>((x - pen.x) * 4);
    Quad quad{/*page=*/0, {pen.x, pen.y, 0, 0}, {}, m_colour};
    if (letter.kind == Letter::Kind::ImagePlaceholder) {
        quad.pixelRect.width = letter.width * scale;
        quad.pixelRect.height = letter.size * scale;
    }
    if (letter.kind != Letter::Kind::Glyph) return quad;
    auto& glyph = font.Get(letter.code, letter.size * scale, shiftInQuarterPixels);
    quad.page = glyph.page;
    quad.pixelRect = {pen.x + glyph.offset.x, pen.y + glyph.offset.y, glyph.size.x, glyph.size.y};
    quad.uv = glyph.uv;
    // Emoji and letters that markup has coloured use only the alpha of the label's colour.
    if (glyph.hasColours)
        quad.colour = {1, 1, 1, m_colour.a};
    else if (letter.colour != Colour())  // not white: set by markup
        quad.colour = letter.colour * Colour{1, 1, 1, m_colour.a};
    quad.colour = quad.colour * m_tint;  // shows the state of a button
    return quad;
}

void Text::Fill(MeshBuilder& mesh) {
    auto& layout = GetTextLayout();
    auto rect = GetRect()->Rect();
    float scale = GlyphScale();
    Vec2 topLeft = TopLeftOf(layout, rect);
    std::vector<Quad> quads;
    for (auto& letter : layout.letters) {
        if (letter.kind != Letter::Kind::Glyph) continue;
        if (!m_overflow && topLeft.y + letter.pen.y < rect.y) break;  // below the rectangle
        auto quad = QuadOf(letter, topLeft, *layout.font);
        if (quad.pixelRect.width > 0) quads.push_back(quad);
    }
    // Sort by texture, since each change of the texture takes another draw call.
    std::stable_sort(quads.begin(), quads.end(), [](auto& a, auto& b) { return a.page < b.page; });
    // An empty label keeps the texture, so that the draw calls stay the same when it gets a text.
    if (quads.empty()) mesh.UseTexture(layout.font->Page(0));
    for (auto& quad : quads) {
        auto& page = layout.font->Page(quad.page);
        mesh.UseTexture(page);
        // Include the transparent pixel around the glyph. Without it, rotated text has hard, uneven edges.
        auto &area = quad.pixelRect, &uv = quad.uv;
        Vec2 texel = page->TexelSize();
        mesh.AddQuad(
            {(area.x - 1) / scale, (area.y - 1) / scale, (area.width + 2) / scale, (area.height + 2) / scale},
            {uv.x - texel.x, uv.y - texel.y, uv.width + texel.x * 2, uv.height + texel.y * 2}, quad.colour);
    }
}

// The caret before this byte of the UTF-8 text, as a rectangle of width 0.
Rectangle Text::CaretAt(size_t byte) {
    auto& layout = GetTextLayout();
    auto rect = GetRect()->Rect();
    Vec2 topLeft = TopLeftOf(layout, rect);
    auto size = static_cast<float>(m_fontSize);
    // The position in an empty line: in an empty text, or after a '\n' at the end.
    float emptyLineX = rect.width * HorizontalShare(m_alignment);
    Vec2 pen(emptyLineX, -layout.font->Ascent() * size);
    size_t letterStart = 0;  // in bytes
    for (auto& letter : layout.letters) {
        pen = letter.pen;
        if (letter.size > 0) size = letter.size;  // tags have no size
        if (letterStart >= byte) break;
        letterStart += static_cast<size_t>(letter.utf8Bytes);
        pen.x += letter.width;
        if (letter.kind == Letter::Kind::Newline)
            pen = {emptyLineX, pen.y - layout.font->LineHeight() * size * m_lineSpacing};
    }
    return {topLeft.x + pen.x, topLeft.y + pen.y - layout.font->Descent() * size, 0,
            layout.font->LineHeight() * size};
}

size_t Text::ByteAt(const Vec2& point) {
    size_t nearest = 0;
    Vec2 nearestDistance(INFINITY);
    for (size_t byte = 0; byte <= m_text.size(); ++byte) {
        if (byte < m_text.size() && (m_text[byte] & 0xc0) == 0x80) continue;  // inside a UTF-8 sequence
        auto caret = CaretAt(byte);
        Vec2 distance(std::abs(point.x - caret.x), std::abs(point.y - caret.Centre().y));
        // The nearest line wins, then the nearest position in it. Vertical distances that differ by less than
        // 1 count as the same line.
        bool isFartherLine = distance.y > nearestDistance.y + 1,
             isNearerLine = distance.y <= nearestDistance.y - 1;
        if (isFartherLine || (!isNearerLine && distance.x >= nearestDistance.x)) continue;
        nearestDistance = distance;
        nearest = byte;
    }
    return nearest;
}

std::vector<Rectangle> Text::LineBounds() {
    auto& layout = GetTextLayout();
    float scale = GlyphScale();
    Vec2 topLeft = TopLeftOf(layout, GetRect()->Rect());
    std::vector<Rectangle> lines;
    for (size_t line = 0; line < layout.lineStarts.size(); ++line) {
        size_t end =
            line + 1 < layout.lineStarts.size() ? layout.lineStarts[line + 1] : layout.letters.size();
        Vec2 low(INFINITY), high(-INFINITY);
        for (size_t i = layout.lineStarts[line]; i < end; ++i) {
            auto quad = QuadOf(layout.letters[i], topLeft, *layout.font).pixelRect;
            // Fill() doesn't draw letters below the rectangle.
            if (!m_overflow && topLeft.y + layout.letters[i].pen.y < GetRect()->Rect().y) continue;
            if (quad.width <= 0 || quad.height <= 0) continue;
            low = glm::min(low, Vec2(quad.x, quad.y));
            high = glm::max(high, Vec2(quad.Right(), quad.Top()));
        }
        if (low.x < high.x)
            lines.push_back(
                {low.x / scale, low.y / scale, (high.x - low.x) / scale, (high.y - low.y) / scale});
    }
    return lines;
}

// The corners of each UTF-16 unit of the text, four per unit, in screen pixels. Subclasses place images and
// links there. They count positions in the text in these units.
std::vector<Vertex> Text::CornersOfUtf16Units() {
    auto& layout = GetTextLayout();
    Vec2 topLeft = TopLeftOf(layout, GetRect()->Rect());
    std::vector<Vertex> corners;
    for (auto& letter : layout.letters) {
        auto quad = QuadOf(letter, topLeft, *layout.font);
        for (int unit = 0; unit < letter.utf16Units; ++unit) {
            auto& area = quad.pixelRect;
            auto bytes = quad.colour.Bytes();
            corners.push_back({{area.x, area.Top(), 0}, bytes, {quad.uv.x, quad.uv.Top()}});
            corners.push_back({{area.Right(), area.Top(), 0}, bytes, {quad.uv.Right(), quad.uv.Top()}});
            corners.push_back({{area.Right(), area.y, 0}, bytes, {quad.uv.Right(), quad.uv.y}});
            corners.push_back({{area.x, area.y, 0}, bytes, {quad.uv.x, quad.uv.y}});
            area.x = area.Right();  // further units of a tag or a surrogate pair have no width
            area.width = 0;
        }
    }
    for (auto& corner : corners) corner.position /= glyphDetail;
    return corners;
}

void Text::VisitFields(FieldVisitor& fields) {
    Graphic::VisitFields(fields);
    fields("text", m_text);
    fields("font", m_font);
    fields("bold", m_bold);
    fields("fontSize", m_fontSize);
    fields("alignment", m_alignment);
    fields("wrap", m_wrap);
    fields("overflow", m_overflow);
    fields("lineSpacing", m_lineSpacing);
    fields("markup", m_markup);
    fields("shrinksTo", m_minFontSize);
    MarkTextDirty();  // the visitor may have changed the fields
}

}  // namespace Platform
