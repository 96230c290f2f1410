#include "platform/canvas/Text.h"

#include <algorithm>
#include <cmath>

#include "platform/SceneObject.h"
#include "platform/canvas/Canvas.h"

namespace Platform {

REGISTER_COMPONENT(Text)

void Text::Forget() {
    m_set = nullptr;
    m_preferredWidth = -1;
    MarkVertices();
    MarkLayout();
}

void Text::SetText(std::string text) {
    if (m_text == text) return;
    m_text = std::move(text);
    Forget();
}
void Text::SetFont(Ref<Font> font) {
    if (m_font == font) return;
    m_font = std::move(font);
    Forget();
}
void Text::SetBold(bool bold) {
    if (std::exchange(m_bold, bold) != bold) Forget();
}
void Text::SetFontSize(int size) {
    if (std::exchange(m_fontSize, size) != size) Forget();
}
void Text::SetAlignment(Alignment alignment) {
    if (std::exchange(m_alignment, alignment) != alignment) Forget();
}
void Text::SetWrap(bool wrap) {
    if (std::exchange(m_wrap, wrap) != wrap) Forget();
}
void Text::SetMarkup(bool markup) {
    if (std::exchange(m_markup, markup) != markup) Forget();
}

void Text::OnRectChanged() {
    float width = GetRect()->Size().x;
    if (m_set && m_set->width != width) {
        m_set = nullptr;
        if (m_wrap) MarkLayout();  // its lines may break elsewhere
    }
    MarkVertices();
}

TypeSetting Text::Setting(float width) const {
    return {UsedFont(),
            static_cast<float>(m_fontSize),
            m_lineSpacing,
            m_markup,
            m_wrap,
            width,
            static_cast<float>(static_cast<int>(m_alignment) % 3) * 0.5f};
}

const TypeSet& Text::Set() {
    if (!m_set) m_set = std::make_unique<TypeSet>(TypeSet::Of(m_text, Setting(GetRect()->Size().x)));
    return *m_set;
}

float Text::PreferredWidth() {
    if (m_preferredWidth < 0) {
        auto setting = Setting(0);
        setting.wrap = false;
        m_preferredWidth = TypeSet::Of(m_text, setting).size.x;
    }
    return m_preferredWidth;
}
float Text::PreferredHeight() { return Set().size.y; }
LayoutSizes Text::Wishes(int axis) { return {0, axis ? PreferredHeight() : PreferredWidth(), -1}; }

void Text::Fill(MeshBuilder& mesh) {
    auto& set = Set();
    auto rect = GetRect()->Rect();
    float scale = Canvas::ScaleFactor();
    float share = static_cast<float>(static_cast<int>(m_alignment) / 3) * 0.5f;
    Vec2 start(rect.x, rect.Top() - (rect.height - set.size.y) * share);
    auto& font = *set.font;

    struct Drawn {
        int page;
        Rectangle place, uv;
        Colour colour;
    };
    std::vector<Drawn> drawn;
    for (auto& letter : set.letters) {
        if (letter.kind != Letter::Kind::Glyph || letter.code == ' ') continue;
        Vec2 pen = start + letter.pen;
        if (!m_overflow && pen.y < rect.y) break;
        auto& glyph = font.Get(letter.code, letter.size * scale);
        if (glyph.size.x == 0) continue;
        // Each pixel of the letter falls on one of the screen.
        Vec2 corner = (glm::round(pen * scale) + glyph.offset) / scale;
        drawn.push_back({glyph.page,
                         {corner.x, corner.y, glyph.size.x / scale, glyph.size.y / scale},
                         glyph.uv,
                         letter.colour == Colour() ? m_colour * m_tint
                                                   : letter.colour * Colour{1, 1, 1, m_colour.a} * m_tint});
    }
    std::stable_sort(drawn.begin(), drawn.end(), [](auto& a, auto& b) { return a.page < b.page; });
    if (drawn.empty()) mesh.UseTexture(font.Page(0));
    for (auto& letter : drawn) {
        mesh.UseTexture(font.Page(letter.page));
        mesh.AddQuad(letter.place, letter.uv, letter.colour);
    }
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
    Forget();
}

}  // namespace Platform
