#include "game/guide/GuidParams.h"

#include <charconv>
#include <stdexcept>

#include "platform/Log.h"
#include "platform/system/Format.h"

namespace QuarinGame {

using namespace Platform;

[[noreturn]] static void ThrowInvalid(size_t at, const std::string& text) {
    throw std::invalid_argument(Join("parameter ", at, " is \"", text, "\""));
}

const std::string& GuidParams::Text(size_t at) const {
    if (at >= m_texts.size()) throw std::invalid_argument(Join("parameter ", at, " is missing"));
    return m_texts[at];
}
bool GuidParams::Flag(size_t at) const {
    auto text = ToUpper(Text(at));
    if (text != "TRUE" && text != "FALSE") ThrowInvalid(at, Text(at));
    return text == "TRUE";
}
float GuidParams::Number(size_t at) const {
    auto& text = Text(at);
    float number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size()) ThrowInvalid(at, text);
    return number;
}
int64_t GuidParams::Integer(size_t at) const {
    auto number = ParseInteger(Text(at));
    if (!number) ThrowInvalid(at, Text(at));
    return *number;
}

}  // namespace QuarinGame
