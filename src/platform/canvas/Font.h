#pragma once
#include <memory>
#include <string>
#include <vector>

#include "platform/Asset.h"
#include "platform/render/Texture.h"

namespace Platform {

// The shapes of letters, drawn into pages as they are needed.
class Font final : public Asset {
public:
    // From a font file, on any thread; one file can hold several faces. None, with one error line, for what
    // is no font.
    static Ref<Font> Read(std::string name, const std::string& path, int face = 0);
    // The house's own, for every label without another. On a machine that lacks it every letter is a box.
    static Ref<Font> Standard(bool bold = false);
    static inline std::string standardFolder = "/usr/share/fonts/opentype/noto/";

    // All in shares of the letter size, so that a text breaks alike on every screen.
    float Advance(char32_t letter);
    float Ascent() const { return m_ascent; }    // of a line, above the base line ...
    float Descent() const { return m_descent; }  // ... and below it
    float LineHeight() const { return m_ascent + m_descent; }

    struct Glyph {
        int page = 0;
        Rectangle uv;
        Vec2 offset{0}, size{0};  // pixels, from the pen on the base line to the lower left corner
        bool hasColours = false;  // a little picture, not to be painted over
    };
    // Drawn for just this size in pixels, and this many quarters of a pixel to the right.
    const Glyph& Get(char32_t letter, float pixelSize, int quarters = 0);
    const Ref<Texture>& Page(int page);

    Font();
    ~Font() override;

private:
    struct Face;
    struct Shelf {
        int page, y, height, x;
    };
    bool Has(char32_t letter) const;
    Glyph Draw(char32_t letter, float pixelSize, int quarters);
    Glyph PutOnPage(const Pixels& picture);

    std::unique_ptr<Face> m_face;  // none: boxes
    float m_ascent = 0.98f, m_descent = 0.22f;
    std::vector<Ref<Texture>> m_pages;
    std::vector<Shelf> m_shelves;
};

}  // namespace Platform
