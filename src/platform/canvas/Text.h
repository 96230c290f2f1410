#pragma once
#include "platform/canvas/Graphic.h"
#include "platform/canvas/Typesetting.h"

namespace Platform {

// A label. Markup: <color=yellow>, <color=#rrggbb>, <color=#rrggbbaa>, <size=N>, and their closing tags.
// <quad width=W> leaves room for an image that is W font sizes wide.
class Text : public Graphic {
public:
    enum class Alignment {
        UpperLeft,
        UpperCentre,
        UpperRight,
        MiddleLeft,
        MiddleCentre,
        MiddleRight,
        LowerLeft,
        LowerCentre,
        LowerRight,
    };

    virtual const std::string& GetText() const { return m_text; }
    virtual void SetText(std::string text);
    const Ref<Font>& GetFont() const { return m_font; }
    void SetFont(Ref<Font> font);  // null: the default font
    int GetFontSize() const { return m_fontSize; }
    void SetFontSize(int size);  // in canvas units
    void SetAlignment(Alignment alignment);
    void SetWrap(bool wrap);
    void SetMarkup(bool markup);  // turn it off for text that players wrote
    // By default, line breaks are chosen for the paragraph as a whole, so typing at its end could move
    // earlier ones. Greedy wrapping just fills each line, for text fields.
    void SetGreedyWrap(bool greedy);
    // The font shrinks down to this size if the text is too large for its rectangle. A text that is still too
    // large is cut off with "…". 0: neither happens.
    void SetMinFontSize(int size);

    // The room that the text needs. Both are up to date right after SetText().
    float PreferredWidth();   // without wrapping
    float PreferredHeight();  // at the label's current width

    // Width that any other text would need, without wrapping, with the settings of this label.
    float WidthOf(std::string_view text) const;

    // Positions are in the label's local space, in canvas units. Bytes are offsets in the UTF-8 text.
    Rectangle CaretAt(size_t byte);       // the caret before this byte, as a rectangle of width 0
    size_t ByteAt(const Vec2& point);     // the byte whose caret is nearest to a point
    std::vector<Rectangle> LineBounds();  // bounds of the visible glyphs, for each line

    // The size in which the text is drawn. It is smaller than GetFontSize() if the text has shrunk to fit.
    float ShownFontSize() { return GetTextLayout().fontSize; }
    // Four corners for each UTF-16 unit of the text, clockwise from the top left, to place images and links
    // in it. They are in local space, but in screen pixels. Invisible units have no width, except for the
    // first one of a <quad> tag. If the text is cut off, the corners end with those of the "…".
    std::vector<Vertex> CornersOfUtf16Units();

    LayoutSizes GetLayoutSizes(int axis) override;  // what the label requests from layout groups
    void VisitFields(FieldVisitor& fields) override;

protected:
    void Fill(MeshBuilder& mesh) override;
    bool IsText() const final { return true; }
    void OnRectChanged() override;

    std::string m_text;

private:
    Ref<Font> FontOrDefault() const { return m_font ? m_font : Font::Default(m_bold); }
    TextLayoutOptions Options(float width) const;
    const TextLayout& GetTextLayout();  // the line breaks and letter positions for the current width; cached
    TextLayout ShrinkToFit(const Vec2& available) const;  // see SetMinFontSize()
    // The textured rectangle that shows a letter.
    struct Quad {
        int page = 0;         // index of the font's texture that has the letter
        Rectangle pixelRect;  // in local space, but in screen pixels instead of canvas units
        Rectangle uv;         // the letter's area in that texture
        Colour colour;
    };
    // The top left corner of the text when it is aligned in this rectangle.
    Vec2 TopLeftOf(const TextLayout& layout, const Rectangle& rect) const;
    Quad QuadOf(const Letter& letter, const Vec2& topLeft, Font& font) const;  // topLeft: from TopLeftOf()
    void MarkTextDirty();  // the text must be laid out again

    Ref<Font> m_font;
    int m_fontSize = 24, m_minFontSize = 0;
    Alignment m_alignment = Alignment::MiddleCentre;
    bool m_wrap = true, m_markup = true, m_bold = false, m_greedyWrap = false;
    bool m_overflow = true;   // false: hides lines below the rectangle
    float m_lineSpacing = 1;  // as a multiple of the font's line height

    std::unique_ptr<TextLayout> m_textLayout;  // null: outdated
    float m_preferredWidth = -1;               // below 0: outdated
};
// The names of the values in prefabs.
constexpr std::array<const char*, 9> NamesOf(Text::Alignment) {
    return {"upperLeft",   "upperCentre", "upperRight",  "middleLeft", "middleCentre",
            "middleRight", "lowerLeft",   "lowerCentre", "lowerRight"};
}

}  // namespace Platform
