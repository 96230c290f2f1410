#pragma once
#include <string_view>
#include <vector>

#include "platform/canvas/Font.h"

namespace Platform {

// One letter of a text, one tag of its markup, or one line break, where it stands.
struct Letter {
    enum class Kind { Glyph, Box, Tag, Break } kind = Kind::Glyph;
    char32_t code = 0;
    int units = 1, bytes = 1;  // of UTF-16, and of the text itself
    float size = 0;
    Colour colour;  // white without markup
    Vec2 pen{0};    // on the base line, from the upper left corner of the text, y up
    float width = 0;
    bool tied = false;  // to the one before: no line ends between them
};

struct TypeSetting {
    Ref<Font> font;
    float size = 24, lineSpacing = 1;
    bool markup = true;
    bool wrap = true;     // else lines end only where the text says so
    float width = 0;      // in which the lines stand
    float alignment = 0;  // of the lines: 0 left, 0.5 centre, 1 right
    bool grows = false;   // somebody writes on: each line takes what it can, and what stands there stays
};

// A text, set in lines.
struct TypeSet {
    Ref<Font> font;
    std::vector<Letter> letters;
    Vec2 size{0};
    float width = 0;  // for which it was set
    std::vector<size_t> lineStarts;

    static TypeSet Of(std::string_view text, const TypeSetting& setting);
    // In these words, with blanks between them, no line ends: foreign names in Chinese, which has no blanks.
    static void KeepWhole(std::string_view words);
};

}  // namespace Platform
