#pragma once
#include <memory>
#include <string>
#include <vector>

#include "platform/Asset.h"
#include "platform/render/Texture.h"

namespace Platform {

// A font. Glyphs are drawn into texture atlases ("pages") when they are first needed. Letters that its file
// lacks come from the emoji font. The default fonts also have a fallback font.
class Font final : public Asset {
public:
    struct File {
        std::string path;
        int faceIndex = 0;  // in files that hold several faces
    };
    // The installed font that fits a fontconfig pattern best, such as "sans-serif:bold:lang=zh-cn". Its path
    // is empty if no scalable font is installed.
    static File Find(const std::string& pattern);

    // Loads a font, on any thread. Logs an error and returns null if the file isn't a font.
    static Ref<Font> Read(std::string name, const File& file);
    // The default font of labels. Null if no usable font is installed.
    static Ref<Font> Default(bool bold = false);

    // Horizontal distance to the next letter. This and the heights below are fractions of the font size, not
    // rounded to pixels, so that lines break alike on every screen.
    float Advance(char32_t letter);
    float Ascent() const { return m_ascent; }    // height of a line above the base line
    float Descent() const { return m_descent; }  // height of a line below the base line
    float LineHeight() const { return m_ascent + m_descent; }

    struct Glyph {
        int page = 0;
        Rectangle uv;
        Vec2 offset{0};           // from the pen on the base line to the lower left corner, in pixels
        Vec2 size{0};             // in pixels
        bool hasColours = false;  // an emoji, which isn't tinted with the text's colour
    };
    // The glyph drawn for exactly this font size in pixels, shifted to the right by 0 to 3 quarter pixels.
    const Glyph& Get(char32_t letter, float pixelSize, int shiftInQuarterPixels = 0);
    const Ref<Texture>& Page(int page);  // creates the page if no glyph has needed it yet

    Font();
    ~Font() override;

private:
    struct Faces;
    struct Shelf {  // a row of glyphs on a page
        int page, y, height;
        int x;  // where the next glyph goes
    };
    bool MainFaceHas(char32_t letter) const;  // whether the font's own file has it, not only the fallback
    Glyph Draw(char32_t letter, float pixelSize, int shiftInQuarterPixels);
    Glyph PutOnPage(const Pixels& picture);

    std::unique_ptr<Faces> m_faces;
    float m_ascent = 0.98f, m_descent = 0.22f;
    std::vector<Ref<Texture>> m_pages;
    std::vector<Shelf> m_shelves;
};

}  // namespace Platform
