#include "platform/system/Format.h"

#include <charconv>
#include <clocale>
#include <cmath>
#include <cstdio>
#include <cwctype>

#include "platform/Log.h"

namespace Platform {

namespace {

// Reads the number that starts at `at`, and moves `at` behind it. False if there is none.
bool ReadDigits(std::string_view text, size_t& at, int& number) {
    auto [end, error] = std::from_chars(text.data() + at, text.data() + text.size(), number);
    if (error != std::errc() || number < 0) return false;
    at = end - text.data();
    return true;
}

double AsDouble(const FormatValue& value) {
    if (auto* integer = std::get_if<int64_t>(&value)) return static_cast<double>(*integer);
    return std::get<double>(value);
}

std::string WithDecimals(double number, int decimals) {
    double scale = std::pow(10.0, decimals);
    char digits[400];  // the largest double has 309 digits before the point
    // std::round rounds halves away from zero; std::to_chars alone would round 0.5 and 2.5 down. printf would
    // write a decimal comma in some locales.
    auto end = std::to_chars(digits, digits + sizeof digits, std::round(number * scale) / scale,
                             std::chars_format::fixed, decimals)
                   .ptr;
    return {digits, end};
}

// Adds commas between thousands.
std::string Grouped(std::string number) {
    size_t first = number.starts_with('-'), end = number.find('.');
    if (end == number.npos) end = number.size();
    for (size_t at = end; at > first + 3;) number.insert(at -= 3, ",");
    return number;
}

// Formats a value in the style that follows the colon of a placeholder: "D3" in "{0:D3}". Returns nothing if
// the style is unknown.
std::optional<std::string> FormatValueAs(const FormatValue& value, std::string_view style) {
    if (auto* text = std::get_if<std::string>(&value)) return *text;
    if (style.empty()) {
        auto* integer = std::get_if<int64_t>(&value);
        return integer ? std::to_string(*integer) : ToText(std::get<double>(value));
    }
    size_t at = 1;  // behind the style's letter
    // "D3": at least three digits.
    if (style[0] == 'D' && std::holds_alternative<int64_t>(value)) {
        int digits = 0;
        if (style.size() > 1 && !ReadDigits(style, at, digits)) return {};
        auto number = std::get<int64_t>(value);
        auto text = std::to_string(number < 0 ? -number : number);
        if (static_cast<int>(text.size()) < digits) text.insert(0, digits - text.size(), '0');
        return number < 0 ? "-" + text : text;
    }
    if (style[0] == 'N') {  // "N1": commas between thousands, and one decimal
        int decimals = 2;
        if (style.size() > 1 && !ReadDigits(style, at, decimals)) return {};
        return Grouped(WithDecimals(AsDouble(value), decimals));
    }
    // "0" and "0.": no decimals; "0.00": two.
    if (style[0] == '0') {
        size_t zerosStart = style.find('.') == style.npos ? 0 : 2;  // behind "0."
        if (style.find_first_not_of('0', zerosStart) != style.npos) return {};
        return WithDecimals(AsDouble(value), style.size() > 2 ? static_cast<int>(style.size()) - 2 : 0);
    }
    return {};
}

}  // namespace

std::string Format(std::string_view text, const std::vector<FormatValue>& values) {
    if (values.empty()) return std::string(text);
    std::string result;
    // Copies the text, but replaces valid placeholders such as "{0:D3}".
    for (size_t i = 0; i < text.size(); ++i) {
        size_t close = text[i] == '{' ? text.find('}', i) : text.npos;
        if (close != text.npos) {
            auto placeholder = text.substr(i + 1, close - i - 1);
            size_t at = 0;
            int index = 0;
            if (ReadDigits(placeholder, at, index) && index < static_cast<int>(values.size()) &&
                (at == placeholder.size() || placeholder[at] == ':')) {
                auto formatted =
                    FormatValueAs(values[index], at == placeholder.size() ? "" : placeholder.substr(at + 1));
                if (formatted) {
                    result += *formatted;
                    i = close;
                    continue;
                }
            }
        }
        result += text[i];
    }
    return result;
}

std::optional<int64_t> ParseInteger(std::string_view text) {
    // from_chars accepts "-", but not "+". "+-5" stays invalid.
    if (text.starts_with('+') && text.size() > 1 && text[1] != '-') text.remove_prefix(1);
    int64_t number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

int64_t ParseIntegerOrZero(std::string_view text) {
    auto first = text.find_first_not_of(" \t\r\n"), last = text.find_last_not_of(" \t\r\n");
    return first == text.npos ? 0 : ParseInteger(text.substr(first, last - first + 1)).value_or(0);
}

// Invalid bytes become U+FFFD.
std::u32string ToCodePoints(std::string_view text) {
    std::u32string points;
    for (size_t i = 0; i < text.size();) {
        auto lead = static_cast<unsigned char>(text[i]);
        // The number of bytes after the first one; -1 if the first one is invalid.
        int following = lead < 0x80                   ? 0
                        : lead >= 0xC2 && lead < 0xE0 ? 1
                        : lead >= 0xE0 && lead < 0xF0 ? 2
                        : lead >= 0xF0 && lead < 0xF5 ? 3
                                                      : -1;
        char32_t point = following == 0 ? lead : following > 0 ? lead & (0x3F >> following) : 0xFFFD;
        size_t length = 1;
        for (; following > 0 && static_cast<int>(length) <= following; ++length) {
            if (i + length >= text.size() || (text[i + length] & 0xC0) != 0x80) break;
            point = point << 6 | (text[i + length] & 0x3F);
        }
        // Longer sequences than necessary, surrogates and points above U+10FFFF are invalid.
        static constexpr char32_t smallest[] = {0, 0x80, 0x800, 0x10000};  // by the number of following bytes
        bool isValid =
            following <= 0 || (static_cast<int>(length) == following + 1 && point >= smallest[following] &&
                               point <= 0x10FFFF && (point < 0xD800 || point > 0xDFFF));
        points += isValid ? point : 0xFFFD;
        i += length;
    }
    return points;
}

std::string ToUtf8(std::u32string_view points) {
    std::string text;
    for (char32_t p : points) {
        if (p < 0x80) {
            text += static_cast<char>(p);
            continue;
        }
        int following = p < 0x800 ? 1 : p < 0x10000 ? 2 : 3;
        // The first byte starts with as many 1 bits as the sequence has bytes.
        text += static_cast<char>((0xFF00 >> (following + 1) & 0xFF) | p >> (6 * following));
        while (following--) text += static_cast<char>(0x80 | (p >> (6 * following) & 0x3F));
    }
    return text;
}

std::u16string ToUtf16(std::string_view text) {
    std::u16string units;
    for (char32_t p : ToCodePoints(text)) {
        if (p >= 0x10000) {  // needs a pair of surrogates
            units += static_cast<char16_t>(0xD800 + ((p - 0x10000) >> 10));
            units += static_cast<char16_t>(0xDC00 + ((p - 0x10000) & 0x3FF));
        } else {
            units += static_cast<char16_t>(p);
        }
    }
    return units;
}

std::string ToUtf8(std::u16string_view units) {
    std::u32string points;
    for (size_t i = 0; i < units.size(); ++i) {
        char32_t unit = units[i];
        bool isHighSurrogate = unit >= 0xD800 && unit < 0xDC00;
        bool isPair =
            isHighSurrogate && i + 1 < units.size() && units[i + 1] >= 0xDC00 && units[i + 1] < 0xE000;
        if (isPair)
            points += 0x10000 + ((unit - 0xD800) << 10) + (units[++i] - 0xDC00);
        else  // a surrogate without its partner is invalid
            points += unit >= 0xD800 && unit < 0xE000 ? U'\uFFFD' : unit;
    }
    return ToUtf8(points);
}

std::string ToUpper(std::string_view text) {
    // The program runs in the "C" locale, which has capitals for ASCII letters only.
    static const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    auto points = ToCodePoints(text);
    for (auto& p : points) p = unicode ? towupper_l(p, unicode) : std::towupper(p);
    return ToUtf8(points);
}

}  // namespace Platform
