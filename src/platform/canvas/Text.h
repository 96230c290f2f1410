#pragma once
#include "platform/canvas/Graphic.h"
#include "platform/canvas/Typesetting.h"

namespace Platform {

// A label. Markup: <color=yellow>, <color=#rrggbb>, <color=#rrggbbaa>, <size=N>, <quad width=W>, and their
// ends.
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
    virtual void SetText(std::string text);  // an equal text changes nothing
    const Ref<Font>& GetFont() const { return m_font; }
    void SetFont(Ref<Font> font);  // none: the standard one
    int GetFontSize() const { return m_fontSize; }
    void SetFontSize(int size);
    void SetAlignment(Alignment alignment);
    void SetWrap(bool wrap);
    void SetMarkup(bool markup);  // off on labels that show what players wrote
    void SetGrows(bool grows);    // on while they write: what stands there stays in its line
    // Writes smaller, down to this size, until the text fits its rectangle; what is still too long then ends
    // in "…". 0: never.
    void SetShrinksTo(int size);

    // Right in the same call after the text was set.
    float PreferredWidth();
    float PreferredHeight();  // for its present width

    float WidthOf(std::string_view text) const;  // of another text in one line

    // Where one writes before a byte of the text: the line's height, and no width. In the own rectangle.
    Rectangle CaretAt(size_t byte);
    size_t ByteAt(const Vec2& point);  // before which one writes nearest to a point
    std::vector<Rectangle> Inked();    // what each line really covers, in the own rectangle

    // Of another text, set like this one in a rectangle of a size: four corners for each UTF-16 unit, in
    // pixels, from the top left clockwise. What isn't seen has no width. For rich text.
    std::vector<Vertex> Corners(std::string_view text, const Vec2& size) const;

    LayoutSizes Wishes(int axis) override;
    void VisitFields(FieldVisitor& fields) override;

protected:
    void Fill(MeshBuilder& mesh) override;
    bool IsWriting() const final { return true; }
    void OnRectChanged() override;

    std::string m_text;

private:
    Ref<Font> UsedFont() const { return m_font ? m_font : Font::Standard(m_bold); }
    TypeSetting Setting(float width) const;
    const TypeSet& Set();  // for its present width
    TypeSet Fitted(const Vec2& room) const;
    struct Quad {
        int page = 0;
        Rectangle place, uv;  // in pixels
        Colour colour;
    };
    Quad QuadOf(const Letter& letter, const Vec2& start, Font& font) const;
    Vec2 StartOf(const TypeSet& set, const Rectangle& rect) const;  // the upper left corner of its letters
    void Forget();                                                  // something changed that it was set with

    Ref<Font> m_font;
    int m_fontSize = 24, m_shrinksTo = 0;
    Alignment m_alignment = Alignment::MiddleCentre;
    bool m_wrap = true, m_overflow = true, m_markup = true, m_bold = false, m_grows = false;
    float m_lineSpacing = 1;

    std::unique_ptr<TypeSet> m_set;
    float m_preferredWidth = -1;
};
constexpr std::array<const char*, 9> NamesOf(Text::Alignment) {
    return {"upperLeft",   "upperCentre", "upperRight",  "middleLeft", "middleCentre",
            "middleRight", "lowerLeft",   "lowerCentre", "lowerRight"};
}

}  // namespace Platform
