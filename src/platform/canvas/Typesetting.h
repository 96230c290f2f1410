#pragma once
#include <string_view>
#include <vector>

#include "platform/canvas/Font.h"

namespace Platform {

// One element of a laid-out text: a character, the room for an image (<quad>), another markup tag or a '\n'.
struct Letter {
    enum class Kind { Glyph, ImagePlaceholder, Tag, Newline } kind = Kind::Glyph;
    char32_t code = 0;                  // code point; 0 for tags and image placeholders
    int utf16Units = 1, utf8Bytes = 1;  // length in the text
    float size = 0;                     // font size; 0 for tags
    Colour colour;                      // white unless markup sets another one
    Vec2 pen{0};  // left end on the base line, relative to the text's upper left corner; y points up
    float width = 0;
    bool continuesWord = false;  // no line break is allowed before it
};

struct TextLayoutOptions {
    Ref<Font> font;
    float size = 24;        // font size outside <size> tags
    float lineSpacing = 1;  // distance between lines, as a multiple of the font's line height
    bool markup = true;
    bool wrap = true;     // false: lines end only at '\n', even if they are too wide
    float width = 0;      // available to each line
    float alignment = 0;  // 0 left, 0.5 centre, 1 right
    bool greedy = false;  // for text fields: just fills each line, so that typing moves no earlier breaks
};

// A text that was broken into lines, with the position of each letter.
struct TextLayout {
    Ref<Font> font;
    std::vector<Letter> letters;
    Vec2 size{0};                    // of the whole text
    float fontSize = 0;              // outside <size> tags
    float availableWidth = 0;        // to each line
    std::vector<size_t> lineStarts;  // index of each line's first letter

    static TextLayout Of(std::string_view text, const TextLayoutOptions& options);
    // Sets the foreign names that occur in Chinese texts, separated by spaces. ICU's dictionary doesn't have
    // them, so lines would break inside. Names that are wider than a line still break.
    static void SetUnbreakableWords(std::string_view words);
};

}  // namespace Platform
