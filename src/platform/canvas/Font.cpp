#include "platform/canvas/Font.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_TRUETYPE_TABLES_H

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "platform/Log.h"

namespace Platform {

// A letter is drawn with the main face (the font's own file), or else the emoji font, or else the fallback
// face. The resulting picture (the glyph) is kept on a page: a texture that many glyphs share.
// Functions of FreeType (FT_...) and FcPatternGet...() return 0 on success. But FT_Get_Char_Index() returns 0
// if the font lacks the letter.

namespace {
constexpr int pageSize = 1024;        // width and height of a page, in pixels
constexpr float emojiAdvance = 1.2f;  // distance from an emoji to the next letter, in font sizes

// Control characters, zero-width characters, variation selectors and skin tones. They aren't drawn.
bool IsInvisible(char32_t c) {
    return c < 0x20 || (c >= 0x7f && c < 0xa0) || (c >= 0x200b && c <= 0x200f) ||
           (c >= 0x2028 && c <= 0x202e) || (c >= 0xfe00 && c <= 0xfe0f) || c == 0xfeff ||
           (c >= 0x1f3fb && c <= 0x1f3ff);
}
}  // namespace

struct Font::Faces {
    FT_Library library = nullptr;
    FT_Face main = nullptr;
    FT_Face fallback = nullptr;                    // may be null
    std::unordered_map<char32_t, float> advances;  // distances to the next letter, in font sizes
    std::unordered_map<uint64_t, Glyph> glyphs;    // by font size, shift and letter: see Get()

    // The face that draws a letter, unless the emoji font does.
    FT_Face Of(char32_t letter) const {
        bool useFallback =
            fallback && !FT_Get_Char_Index(main, letter) && FT_Get_Char_Index(fallback, letter);
        return useFallback ? fallback : main;
    }

    ~Faces() {
        if (fallback) FT_Done_Face(fallback);
        if (main) FT_Done_Face(main);
        if (library) FT_Done_FreeType(library);
    }
};

Font::Font() : m_faces(std::make_unique<Faces>()) {}
Font::~Font() = default;

Font::File Font::Find(const std::string& pattern) {
    std::unique_ptr<FcPattern, void (*)(FcPattern*)> parsed(
        FcNameParse(reinterpret_cast<const FcChar8*>(pattern.c_str())), FcPatternDestroy);
    if (!parsed) return {};
    FcPatternAddBool(parsed.get(), FC_SCALABLE, FcTrue);
    FcConfigSubstitute(nullptr, parsed.get(), FcMatchPattern);
    FcDefaultSubstitute(parsed.get());
    FcResult result;
    std::unique_ptr<FcPattern, void (*)(FcPattern*)> font(FcFontMatch(nullptr, parsed.get(), &result),
                                                          FcPatternDestroy);
    FcBool isScalable = FcFalse;
    FcChar8* path = nullptr;
    File file;
    if (!font || FcPatternGetBool(font.get(), FC_SCALABLE, 0, &isScalable) || !isScalable ||
        FcPatternGetString(font.get(), FC_FILE, 0, &path) ||
        FcPatternGetInteger(font.get(), FC_INDEX, 0, &file.faceIndex))
        return {};
    file.path = reinterpret_cast<const char*>(path);
    return file;
}

Ref<Font> Font::Read(std::string name, const File& file) {
    auto font = Make<Font>();
    auto& loaded = *font->m_faces;
    if (FT_Init_FreeType(&loaded.library) ||
        FT_New_Face(loaded.library, file.path.c_str(), file.faceIndex, &loaded.main)) {
        DebugUtil::LogError("font ", name, ": can't read ", file.path);
        return {};
    }
    font->name = std::move(name);
    // A line is as high as a Chinese character, plus equal margins above and below to centre the text.
    auto* os2 = static_cast<TT_OS2*>(FT_Get_Sfnt_Table(loaded.main, FT_SFNT_OS2));
    float unit = loaded.main->units_per_EM ? loaded.main->units_per_EM : 1;
    font->m_ascent = static_cast<float>(os2 ? os2->sTypoAscender : loaded.main->ascender) / unit + 0.1f;
    font->m_descent = static_cast<float>(os2 ? -os2->sTypoDescender : -loaded.main->descender) / unit + 0.1f;
    return font;
}

Ref<Font> Font::Default(bool bold) {
    static Ref<Font> fonts[2];
    auto& font = fonts[bold];
    if (font) return font;
    std::string weight = bold ? ":bold" : "";
    font = Read(bold ? "bold" : "standard", Find("Noto Sans CJK SC,sans-serif:lang=zh-cn" + weight));
    if (!font) return {};
    auto fallback = Find("Noto Sans,sans-serif:lang=en" + weight);
    FT_New_Face(font->m_faces->library, fallback.path.c_str(), fallback.faceIndex, &font->m_faces->fallback);
    return font;
}

class EmojiFont {
public:
    static bool Has(char32_t letter) { return Face() && FT_Get_Char_Index(Face(), letter); }

    // Draws an emoji of this height in pixels. The font has bitmaps of a single size, which are scaled by
    // averaging pixels. Returns empty pixels on failure.
    static Pixels Draw(char32_t letter, int height) {
        auto* face = Face();
        if (!face || FT_Load_Char(face, letter, FT_LOAD_RENDER | FT_LOAD_COLOR)) return {};
        auto& drawn = face->glyph->bitmap;
        if (drawn.pixel_mode != FT_PIXEL_MODE_BGRA || !drawn.rows) return {};
        int width = std::max(1, static_cast<int>(drawn.width) * height / static_cast<int>(drawn.rows));
        Pixels picture{width, height, {}};
        // FreeType's rows run from the top down, those of Pixels from the bottom up.
        for (int y = height - 1; y >= 0; --y)
            for (int x = 0; x < width; ++x) {
                unsigned sum[4] = {}, count = 0;
                unsigned top = y * drawn.rows / height,
                         bottom = std::max((y + 1) * drawn.rows / height, top + 1);
                unsigned left = x * drawn.width / width,
                         right = std::max((x + 1) * drawn.width / width, left + 1);
                for (unsigned row = top; row < bottom; ++row)
                    for (unsigned column = left; column < right; ++column, ++count)
                        for (int channel = 0; channel < 4; ++channel)
                            sum[channel] += drawn.buffer[static_cast<int>(row) * drawn.pitch +
                                                         static_cast<int>(column) * 4 + channel];
                // From premultiplied blue, green, red, alpha to straight red, green, blue, alpha.
                for (int channel : {2, 1, 0})
                    picture.bytes.push_back(
                        static_cast<uint8_t>(sum[3] ? std::min(255u, sum[channel] * 255 / sum[3]) : 255));
                picture.bytes.push_back(static_cast<uint8_t>(sum[3] / count));
            }
        return picture;
    }

private:
    static FT_Face Face() {
        static FT_Face face = [] {
            FT_Library library = nullptr;
            FT_Face opened = nullptr;
            auto file = Font::Find("Noto Color Emoji,emoji");
            if (FT_Init_FreeType(&library) ||
                FT_New_Face(library, file.path.c_str(), file.faceIndex, &opened) || FT_Select_Size(opened, 0))
                return FT_Face();
            return opened;
        }();
        return face;
    }
};

bool Font::MainFaceHas(char32_t letter) const { return FT_Get_Char_Index(m_faces->main, letter); }

float Font::Advance(char32_t letter) {
    auto [cached, isNew] = m_faces->advances.try_emplace(letter, 0.0f);
    float& advance = cached->second;
    if (!isNew) return advance;
    auto* face = m_faces->Of(letter);
    if (IsInvisible(letter))
        advance = 0;
    else if (!MainFaceHas(letter) && EmojiFont::Has(letter))
        advance = emojiAdvance;
    else if (!FT_Load_Char(face, letter, FT_LOAD_NO_SCALE))
        advance = static_cast<float>(face->glyph->metrics.horiAdvance) / face->units_per_EM;
    return advance;
}

// For even gaps, a letter can start within a pixel: its glyph is then shifted right by 1 to 3 quarter pixels.
const Font::Glyph& Font::Get(char32_t letter, float pixelSize, int shiftInQuarterPixels) {
    auto size = static_cast<uint64_t>(std::lround(pixelSize * 64));  // FreeType rounds it to 64ths of a pixel
    auto [cached, isNew] = m_faces->glyphs.try_emplace(size << 32 | shiftInQuarterPixels << 24 | letter);
    if (isNew) cached->second = Draw(letter, pixelSize, shiftInQuarterPixels);
    return cached->second;
}

Font::Glyph Font::Draw(char32_t letter, float pixelSize, int shiftInQuarterPixels) {
    auto* face = m_faces->Of(letter);
    if (letter == ' ' || IsInvisible(letter)) return {};
    if (!MainFaceHas(letter) && EmojiFont::Has(letter)) {
        // Emoji are a little larger than letters, and reach below the base line.
        auto picture = EmojiFont::Draw(letter, std::max(1, static_cast<int>(pixelSize * 1.1f)));
        if (picture.bytes.empty()) return {};
        Glyph glyph = PutOnPage(picture);
        glyph.offset = {std::round(pixelSize * 0.05f), -std::round(pixelSize * 0.18f)};
        glyph.hasColours = true;
        return glyph;
    }
    constexpr int dpi = 72;  // one point is then one pixel
    FT_Set_Char_Size(face, 0, std::lround(pixelSize * 64), dpi, dpi);
    if (FT_Load_Char(face, letter, FT_LOAD_TARGET_LIGHT)) return {};
    FT_Outline_Translate(&face->glyph->outline, shiftInQuarterPixels * 16, 0);  // in 64ths of a pixel
    if (FT_Render_Glyph(face->glyph, FT_RENDER_MODE_LIGHT)) return {};
    auto& drawn = face->glyph->bitmap;
    if (!drawn.width || !drawn.rows) return {};
    // White pixels, with the glyph as their alpha. The text's colour tints them.
    Pixels picture{static_cast<int>(drawn.width), static_cast<int>(drawn.rows), {}};
    picture.bytes.resize(size_t{drawn.width} * drawn.rows * 4, 255);
    for (unsigned row = 0; row < drawn.rows; ++row)
        for (unsigned column = 0; column < drawn.width; ++column)
            picture.bytes[((drawn.rows - 1 - row) * drawn.width + column) * 4 + 3] =
                drawn.buffer[static_cast<int>(row) * drawn.pitch + static_cast<int>(column)];
    Glyph glyph = PutOnPage(picture);
    glyph.offset = {face->glyph->bitmap_left, face->glyph->bitmap_top - picture.height};
    return glyph;
}

// Copies a glyph into a shelf (row) of glyphs of similar height. Adds a transparent border of one pixel, so
// that texture filtering doesn't pick up its neighbours. Returns an empty glyph if the picture is too large.
Font::Glyph Font::PutOnPage(const Pixels& picture) {
    Pixels framed{picture.width + 2, picture.height + 2, {}};
    if (framed.width > pageSize || framed.height > pageSize) return {};
    framed.bytes.resize(static_cast<size_t>(framed.width * framed.height * 4));
    for (size_t i = 0; i < framed.bytes.size(); ++i) framed.bytes[i] = i % 4 == 3 ? 0 : 255;
    for (int row = 0; row < picture.height; ++row)
        std::copy_n(picture.bytes.begin() + row * picture.width * 4, picture.width * 4,
                    framed.bytes.begin() + ((row + 1) * framed.width + 1) * 4);

    Shelf* shelf = nullptr;
    for (auto& s : m_shelves)
        if (s.height >= framed.height && s.height <= framed.height * 5 / 4 + 2 &&
            s.x + framed.width <= pageSize)
            shelf = &s;
    if (!shelf) {
        int height = (framed.height + 3) / 4 * 4;  // rounded up, so that slightly higher glyphs fit, too
        int y = m_shelves.empty() ? 0 : m_shelves.back().y + m_shelves.back().height;
        if (m_pages.empty() || y + height > pageSize) {
            m_pages.push_back(Make<Texture>(pageSize, pageSize));
            y = 0;
        }
        shelf = &m_shelves.emplace_back(Shelf{.page = static_cast<int>(m_pages.size()) - 1,
                                              .y = y,
                                              .height = std::min(height, pageSize),
                                              .x = 0});
    }
    m_pages[shelf->page]->Write(shelf->x, shelf->y, framed);
    constexpr float texel = 1.0f / pageSize;
    Glyph glyph{shelf->page,
                {static_cast<float>(shelf->x + 1) * texel, static_cast<float>(shelf->y + 1) * texel,
                 static_cast<float>(picture.width) * texel, static_cast<float>(picture.height) * texel},
                {0, 0},  // the caller sets the offset
                {picture.width, picture.height}};
    shelf->x += framed.width;
    return glyph;
}

// Creates missing pages, since labels without text need page 0 even before the first glyph is drawn.
const Ref<Texture>& Font::Page(int page) {
    while (static_cast<int>(m_pages.size()) <= page) m_pages.push_back(Make<Texture>(pageSize, pageSize));
    return m_pages[page];
}

}  // namespace Platform
