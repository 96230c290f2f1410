#include "platform/canvas/Typesetting.h"

#include <unicode/ubrk.h>

#include <algorithm>
#include <charconv>
#include <climits>
#include <optional>
#include <ranges>
#include <span>
#include <tuple>
#include <unordered_map>

#include "platform/system/Format.h"

namespace Platform {

// TextLayout::Of() reads the letters of a text, breaks paragraphs that are too wide, and places the letters.
// Each paragraph gets as few lines as possible. Among those solutions, the one that reads best wins: each
// break has a penalty, and the lowest total counts. Ordinary breaks are between words. All others, such as
// those inside a word, are a last resort, for words that are wider than a line.

namespace {

std::vector<std::u32string> unbreakableWords;  // in addition to those of ICU's dictionary
constexpr float tolerance = 0.01f;             // for line widths, against rounding errors

std::optional<Colour> ReadColour(std::string_view text) {
    static const std::unordered_map<std::string_view, std::string_view> names{
        {"aqua", "#00ffff"},   {"black", "#000000"},     {"blue", "#0000ff"},    {"brown", "#a52a2a"},
        {"cyan", "#00ffff"},   {"darkblue", "#0000a0"},  {"fuchsia", "#ff00ff"}, {"green", "#008000"},
        {"grey", "#808080"},   {"lightblue", "#add8e6"}, {"lime", "#00ff00"},    {"magenta", "#ff00ff"},
        {"maroon", "#800000"}, {"navy", "#000080"},      {"olive", "#808000"},   {"orange", "#ffa500"},
        {"purple", "#800080"}, {"red", "#ff0000"},       {"silver", "#c0c0c0"},  {"teal", "#008080"},
        {"white", "#ffffff"},  {"yellow", "#ffff00"}};
    auto named = names.find(text);
    return ParseColour(named == names.end() ? text : named->second);
}

// Reads the number in a tag. Empty unless it is between 0 and 1000.
std::optional<float> ReadNumber(std::string_view text) {
    float value = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size() || !(value > 0 && value < 1000)) return {};
    return value;
}

// Whether a character is Chinese, Japanese or Korean. Their punctuation and full-width letters count, too.
bool IsIdeograph(char32_t c) {
    return (c >= 0x2e80 && c <= 0x9fff) || (c >= 0xac00 && c <= 0xd7af) || (c >= 0xf900 && c <= 0xfaff) ||
           (c >= 0xfe30 && c <= 0xfe4f) || (c >= 0xff00 && c <= 0xffef) || (c >= 0x20000 && c <= 0x3ffff);
}

// Finds Chinese words in ICU's dictionary. Returns for each character whether it continues a word.
std::vector<bool> FindContinuations(const std::u32string& text) {
    std::vector<bool> continuesWord(text.size());
    if (std::none_of(text.begin(), text.end(), IsIdeograph)) return continuesWord;
    static UBreakIterator* const words = [] {
        auto error = U_ZERO_ERROR;
        return ubrk_open(UBRK_WORD, "zh", nullptr, 0, &error);
    }();
    auto utf16 = ToUtf16(ToUtf8(text));
    auto error = U_ZERO_ERROR;
    ubrk_setText(words, utf16.data(), static_cast<int32_t>(utf16.size()), &error);
    int32_t utf16Index = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        continuesWord[i] = IsIdeograph(text[i]) && U_SUCCESS(error) && !ubrk_isBoundary(words, utf16Index);
        utf16Index += text[i] > 0xffff ? 2 : 1;
    }
    // Keep a number together with the character after it, such as its unit.
    constexpr std::u32string_view numbers = U"0123456789〇零一二两三四五六七八九十百千万几半";
    for (size_t i = 1; i < text.size(); ++i)
        if (IsIdeograph(text[i]) && numbers.find(text[i - 1]) != numbers.npos) continuesWord[i] = true;
    for (auto& word : unbreakableWords)
        for (size_t at = 0; (at = text.find(word, at)) != text.npos; at += word.size())
            std::fill_n(continuesWord.begin() + static_cast<ptrdiff_t>(at) + 1, word.size() - 1, true);
    return continuesWord;
}

// Splits a text into letters. Each tag and each '\n' counts as a letter, too: see Letter::Kind. Keeps track
// of the size and colour that the markup sets.
class Reader {
public:
    Reader(std::string_view text, const TextLayoutOptions& options)
        : m_text(ToCodePoints(text)), m_options(options) {
        m_sizes.push_back(options.size);
        m_colours.emplace_back();
    }

    // Returns false at the end of the text.
    bool Next(Letter& letter) {
        if (m_at == m_text.size()) return false;
        letter = {};
        if (m_options.markup && m_text[m_at] == '<' && ReadTag(letter)) return true;
        letter.kind = Letter::Kind::Glyph;
        letter.code = m_text[m_at++];
        letter.utf16Units = letter.code > 0xffff ? 2 : 1;
        letter.utf8Bytes = letter.code < 0x80 ? 1 : letter.code < 0x800 ? 2 : letter.code < 0x10000 ? 3 : 4;
        letter.size = m_sizes.back();
        letter.colour = m_colours.back();
        if (letter.code == '\n') letter.kind = Letter::Kind::Newline;
        return true;
    }

private:
    // Returns false if there is no valid tag here. Its characters are then shown as text.
    bool ReadTag(Letter& letter) {
        size_t end = m_text.find(U'>', m_at);
        if (end == m_text.npos) return false;
        std::string tag = ToUtf8(std::u32string_view(m_text).substr(m_at + 1, end - m_at - 1));
        auto valueAfter = [&](std::string_view start) -> std::optional<std::string_view> {
            if (!tag.starts_with(start)) return {};
            auto value = std::string_view(tag).substr(start.size());
            if (value.size() > 1 && value.front() == '"' && value.back() == '"')
                value = value.substr(1, value.size() - 2);
            return value;
        };
        letter.kind = Letter::Kind::Tag;
        if (tag == "/color" && m_colours.size() > 1) {
            m_colours.pop_back();
        } else if (tag == "/size" && m_sizes.size() > 1) {
            m_sizes.pop_back();
        } else if (auto name = valueAfter("color=")) {
            auto colour = ReadColour(*name);
            if (!colour) return false;
            m_colours.push_back(*colour);
        } else if (auto number = valueAfter("size=")) {
            auto size = ReadNumber(*number);
            if (!size) return false;
            m_sizes.push_back(*size);
        } else if (auto width = valueAfter("quad width=")) {
            auto relativeWidth = ReadNumber(*width);  // as a multiple of the font size
            if (!relativeWidth) return false;
            letter.kind = Letter::Kind::ImagePlaceholder;
            letter.size = m_sizes.back();
            letter.width = letter.size * *relativeWidth;
        } else if (tag != "/quad") {
            return false;
        }
        letter.utf16Units = letter.utf8Bytes = static_cast<int>(end + 1 - m_at);  // a valid tag is ASCII
        m_at = end + 1;
        return true;
    }

    const std::u32string m_text;
    size_t m_at = 0;
    const TextLayoutOptions& m_options;
    // Stacks: the last element belongs to the innermost open tag, the first to text outside all tags.
    std::vector<float> m_sizes;
    std::vector<Colour> m_colours;
};

bool CannotStartLine(char32_t c) {
    return std::u32string_view(U"!),.:;?]}%’”…—、。〉》」』】〕〗〞︰！），．：；？］｝～％·々ー").find(c) !=
           std::u32string_view::npos;
}
bool CannotEndLine(char32_t c) {
    return std::u32string_view(U"([{‘“〈《「『【〔〖〝（［｛￥＄$").find(c) != std::u32string_view::npos;
}
// Whether two adjacent punctuation marks can move closer together. Full-width commas, full stops and
// closing brackets fill only the left half of their square, and opening brackets the right half.
bool CanMoveCloser(const Letter& first, const Letter& second) {
    auto closes = [](char32_t c) {
        return std::u32string_view(U"，。、．：；！？”’）】」』》〉〕〗］｝").find(c) !=
               std::u32string_view::npos;
    };
    auto opens = [](char32_t c) {
        return std::u32string_view(U"“‘（【「『《〈〔〖［｛").find(c) != std::u32string_view::npos;
    };
    // Some fonts have narrow quotes.
    auto isWide = [](auto& letter) { return letter.width > 0.9f * letter.size; };
    char32_t a = first.code, b = second.code;
    return isWide(first) && isWide(second) && (closes(a) ? closes(b) || opens(b) : opens(a) && opens(b));
}
bool MayBreakBetween(const Letter& before, const Letter& after) {
    if (after.continuesWord) return false;
    if (after.code == ' ') return false;  // spaces stay at the end of the line before
    if (before.code == ' ') return true;
    if (CannotStartLine(after.code) || CannotEndLine(before.code)) return false;
    auto standsAlone = [](auto& l) {
        return l.kind == Letter::Kind::ImagePlaceholder || IsIdeograph(l.code);
    };
    return standsAlone(before) || standsAlone(after) || before.code == '-';
}

std::vector<Letter> Read(std::string_view text, const TextLayoutOptions& options) {
    std::vector<Letter> letters;
    letters.reserve(text.size());  // never reallocates: `previous` points to an element
    Reader reader(text, options);
    Letter letter, *previous = nullptr;
    while (reader.Next(letter)) {
        if (letter.kind == Letter::Kind::Glyph)
            letter.width = options.font->Advance(letter.code) * letter.size;
        letters.push_back(letter);
        if (letter.kind == Letter::Kind::Tag) continue;
        // Leave out an empty half between the marks.
        if (previous && CanMoveCloser(*previous, letter)) previous->width -= letter.size / 2;
        previous = &letters.back();
    }
    return letters;
}

// Penalty for a line break between two letters, with or without spaces between them: 0 after a sentence, 2 to
// 4 after other marks or an English word, 10 between two Chinese words, 30 if they belong together.
float BreakPenalty(const Letter& before, const Letter& after, bool afterIsOneLetterWord) {
    auto isOneOf = [](std::u32string_view all, const Letter& l) { return all.find(l.code) != all.npos; };
    // Particles and similar words, which belong to the word before them.
    if (afterIsOneLetterWord && isOneOf(U"的地得了着过们吗呢吧啊呀啦嘛么里上下中时", after)) return 30;
    if (isOneOf(U"。！？….!?", before)) return 0;
    if (isOneOf(U"，；：—”’）》」』,;:", before)) return 2;
    if (!IsIdeograph(before.code) && !IsIdeograph(after.code)) return 3;  // such as English words
    if (before.code == U'、') return 4;  // separates the items of an enumeration
    // Prepositions, adverbs and similar words, which belong to the word after them.
    constexpr std::u32string_view prefixes =
        U"把被将让给在从向往对和跟与比为很太最更不没别也都就又再只才还是有这那哪未每第";
    return !before.continuesWord && isOneOf(prefixes, before) ? 30 : 10;
}

// A possible line break. All x positions are those in one long line without breaks.
struct BreakPosition {
    size_t letter;  // index of the first letter after the break
    float x = 0;
    float endOfInk = 0;         // x without the spaces before the break
    float wordsWidth = 0;       // width of the text so far, without spaces and marks that can't start a line
    bool isLastResort = false;  // not an ordinary break: see AllowedBreaks()
    float penalty = 0;          // see BreakPenalty()
    // The best way to break the text from here to the end:
    int lines = 0;           // number of lines
    float totalPenalty = 0;  // of these breaks, with extra ones for short lines
    size_t next = 0;         // index of the next break
};

// All positions in a paragraph, both ends included. `first` is the index of its first letter in the whole
// text. Finding the words is slow, so call this only if the text must wrap.
std::vector<BreakPosition> BreakPositions(std::span<Letter> letters, size_t first) {
    std::vector<size_t> shown;  // indices of all letters except for tags
    std::u32string text;
    for (size_t i = 0; i < letters.size(); ++i) {
        if (letters[i].kind == Letter::Kind::Tag) continue;
        shown.push_back(i);
        constexpr char32_t objectPlaceholder = 0xfffc;
        text += letters[i].kind == Letter::Kind::ImagePlaceholder ? objectPlaceholder : letters[i].code;
    }
    auto continuesWord = FindContinuations(text);
    std::vector<BreakPosition> breaks;
    BreakPosition position{first};
    const Letter *previous = nullptr, *previousInk = nullptr;  // previousInk: the last one that isn't a space
    for (size_t i = 0; i < shown.size(); ++i) {
        auto& letter = letters[shown[i]];
        letter.continuesWord = continuesWord[i];
        if (previous) {
            position.letter = first + shown[i - 1] + 1;  // tags between the letters go to the new line
            // A break after leading spaces would leave an empty line.
            position.isLastResort = !previousInk || !MayBreakBetween(*previous, letter);
            bool isOneLetterWord = !continuesWord[i] && (i + 1 == shown.size() || !continuesWord[i + 1]);
            // A last resort costs as much as a break between two words.
            position.penalty =
                position.isLastResort ? 10 : BreakPenalty(*previousInk, letter, isOneLetterWord);
        }
        breaks.push_back(position);
        previous = &letter;
        position.x += letter.width;
        if (letter.code == ' ') continue;
        previousInk = &letter;
        position.endOfInk = position.x;
        if (!CannotStartLine(letter.code)) position.wordsWidth += letter.width;
    }
    breaks.push_back({first + letters.size(), position.x, position.endOfInk, position.wordsWidth});
    return breaks;
}

bool IsTooWide(const BreakPosition& from, const BreakPosition& to, const TextLayoutOptions& options) {
    return to.endOfInk - from.x > options.width + tolerance;
}

// Drops the last resorts between two ordinary breaks, unless the text there is wider than the line. Raises
// neededWidth to the width of the widest such text.
std::vector<BreakPosition> AllowedBreaks(const std::vector<BreakPosition>& all,
                                         const TextLayoutOptions& options, float& neededWidth) {
    std::vector<BreakPosition> breaks;
    for (auto ordinary = all.begin(); ordinary + 1 != all.end();) {
        auto nextOrdinary =
            std::find_if(ordinary + 1, all.end(), [](auto& position) { return !position.isLastResort; });
        bool needsLastResorts = IsTooWide(*ordinary, *nextOrdinary, options);
        if (needsLastResorts) neededWidth = std::max(neededWidth, nextOrdinary->endOfInk - ordinary->x);
        breaks.insert(breaks.end(), ordinary, needsLastResorts ? nextOrdinary : ordinary + 1);
        ordinary = nextOrdinary;
    }
    breaks.push_back(all.back());
    return breaks;
}

// Breaks a paragraph: appends the starts of its second and later lines. If a word is wider than a line, and
// therefore split, the layout's size has room for the whole word.
void AddLineStarts(std::span<Letter> letters, size_t first, const TextLayoutOptions& options,
                   TextLayout& layout) {
    auto breaks = AllowedBreaks(BreakPositions(letters, first), options, layout.size.x);
    // From the end to the start: for each position, the best breaks after it are then known.
    for (size_t i = breaks.size() - 1; i--;) {
        auto& from = breaks[i];
        from.lines = INT_MAX;
        for (size_t j = i + 1; j < breaks.size(); ++j) {
            auto& to = breaks[j];
            // A line must contain at least the text up to the next position, even if that is too wide.
            if (j > i + 1 && IsTooWide(from, to, options)) break;
            bool isLast = j + 1 == breaks.size();
            float total = to.totalPenalty + to.penalty;
            float emptyShare = 1 - (to.endOfInk - from.x) / options.width;
            // Avoid short lines. In centred text this includes the last one.
            if (!isLast || options.alignment == 0.5f) total += 6 * emptyShare * emptyShare;
            // Avoid a last line that consists of one short word, unless it is the only line.
            constexpr float shortWord = 2.6f;  // in font sizes: at most two Chinese characters
            float wordsWidth = to.wordsWidth - from.wordsWidth;
            if (isLast && i > 0 && wordsWidth <= std::min(shortWord * options.size, options.width / 3))
                total += 30;
            // A greedy layout ignores penalties: the last position that fits into the line wins.
            if (!options.greedy && std::tuple(to.lines + 1, total) > std::tie(from.lines, from.totalPenalty))
                continue;
            from.lines = to.lines + 1;
            from.totalPenalty = total;
            from.next = j;
        }
    }
    for (size_t i = breaks[0].next; i + 1 < breaks.size(); i = breaks[i].next)
        layout.lineStarts.push_back(breaks[i].letter);
}

}  // namespace

void TextLayout::SetUnbreakableWords(std::string_view words) {
    unbreakableWords.clear();
    for (auto word : std::views::split(ToCodePoints(words), U' '))
        if (!word.empty()) unbreakableWords.emplace_back(word.begin(), word.end());
}

// Sets the positions of all letters, and the size of the whole text.
static void PlaceLines(TextLayout& layout, const TextLayoutOptions& options) {
    auto& font = *options.font;
    float top = 0;  // of the line; y points up, so lower lines are negative
    for (size_t line = 0; line < layout.lineStarts.size(); ++line) {
        size_t begin = layout.lineStarts[line], end = line + 1 < layout.lineStarts.size()
                                                          ? layout.lineStarts[line + 1]
                                                          : layout.letters.size();
        auto letters = std::span(layout.letters).subspan(begin, end - begin);
        float size = 0;  // the largest font size in the line
        float x = 0, endOfInk = 0;
        for (auto& letter : letters) {
            if (letter.kind != Letter::Kind::Tag) size = std::max(size, letter.size);
            letter.pen.x = x;
            x += letter.width;
            if (letter.width > 0 && letter.code != ' ') endOfInk = x;
        }
        if (size == 0) size = options.size;
        // Line spacing applies only between lines: a single line is as high as its letters.
        if (line > 0) top -= size * font.LineHeight() * (options.lineSpacing - 1);
        for (auto& letter : letters)
            letter.pen += Vec2((options.width - endOfInk) * options.alignment, top - size * font.Ascent());
        top -= size * font.LineHeight();
        layout.size.x = std::max(layout.size.x, endOfInk);
    }
    layout.size.y = -top;
}

TextLayout TextLayout::Of(std::string_view text, const TextLayoutOptions& options) {
    TextLayout layout{options.font, Read(text, options)};
    layout.fontSize = options.size;
    layout.availableWidth = options.width;
    std::span letters(layout.letters);
    // For each paragraph. After a '\n' at the end, there is an empty one.
    for (size_t begin = 0, end; begin <= letters.size(); begin = end + 1) {
        float width = 0;
        for (end = begin; end < letters.size() && letters[end].kind != Letter::Kind::Newline; ++end)
            width += letters[end].width;
        layout.lineStarts.push_back(begin);
        if (options.wrap && width > options.width + tolerance)
            AddLineStarts(letters.subspan(begin, end - begin), begin, options, layout);
    }
    PlaceLines(layout, options);
    return layout;
}

}  // namespace Platform
