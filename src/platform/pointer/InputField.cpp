#include "platform/pointer/InputField.h"

#include <SDL2/SDL.h>

#include <algorithm>

#include "platform/Clock.h"
#include "platform/system/Device.h"
#include "platform/system/Format.h"

namespace Platform {

void InputField::VisitFields(FieldVisitor& fields) {
    Selectable::VisitFields(fields);
    fields("text", m_label);
    fields("placeholder", m_placeholder);
    fields("characterLimit", characterLimit);
    fields("multiLine", multiLine);
}
REGISTER_COMPONENT(InputField)

void InputField::SetText(std::string text) {
    if (characterLimit > 0) {
        auto letters = ToCodePoints(text);
        if (static_cast<int>(letters.size()) > characterLimit)
            text = ToUtf8(std::u32string_view(letters).substr(0, characterLimit));
    }
    if (text == m_text) return;
    m_text = std::move(text);
    m_caret = std::min(m_caret, m_text.size());
    m_anchor = std::min(m_anchor, m_text.size());
    Show();
    onChanged(m_text);  // a listener may set another text
}

void InputField::Show() {
    if (m_placeholder) m_placeholder->SetActive(m_text.empty() && !m_editing);
    if (!m_label) return;
    m_label->SetMarkup(false);
    std::string shown = m_text;
    constexpr double blink = 0.5;  // seconds
    m_caretShown = m_editing && static_cast<int64_t>(Clock::UnscaledTime() / blink) % 2 == 0;
    if (m_caretShown) shown.insert(m_caret, "|");
    m_label->SetText(shown);
}

void InputField::Update() {
    constexpr double blink = 0.5;
    bool caret = m_editing && static_cast<int64_t>(Clock::UnscaledTime() / blink) % 2 == 0;
    if (caret != m_caretShown) Show();
}

void InputField::OnPointerDown(const PointerRecord& event) {
    Selectable::OnPointerDown(event);
    m_caret = m_anchor = m_text.size();
    Show();
}

void InputField::OnSelect() {
    if (!IsInteractable()) return;
    if (!m_editing && SDL_WasInit(SDL_INIT_VIDEO)) SDL_StartTextInput();
    m_editing = true;
    Show();
}
void InputField::OnDeselect() {
    if (!m_editing) return;
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_StopTextInput();
    m_editing = false;
    Show();
    onEndEdit(m_text);
}

void InputField::Replace(const std::string& with) {
    size_t from = std::min(m_caret, m_anchor), to = std::max(m_caret, m_anchor);
    std::string text = m_text.substr(0, from) + with + m_text.substr(to);
    m_caret = m_anchor = from + with.size();
    size_t caret = m_caret;
    // The caret must lie within the new text before anybody hears of it.
    m_caret = m_anchor = from;
    SetText(text);
    m_caret = m_anchor = std::min(caret, m_text.size());
    Show();
}

void InputField::OnTextInput(const std::string& text) {
    if (m_editing) Replace(text);
}

size_t InputField::Step(size_t from, int letters) const {
    auto inside = [&](size_t at) { return at < m_text.size() && (m_text[at] & 0xC0) == 0x80; };
    if (letters < 0 && from > 0) do
            --from;
        while (inside(from));
    else if (letters > 0 && from < m_text.size())
        do ++from;
        while (inside(from));
    return from;
}

void InputField::OnKey(int key, int modifiers) {
    if (!m_editing) return;
    bool shift = modifiers & KMOD_SHIFT, control = modifiers & KMOD_CTRL, selected = m_caret != m_anchor;
    auto go = [&](size_t to) {
        m_caret = to;
        if (!shift) m_anchor = to;
        Show();
    };
    auto selection = [&] {
        return m_text.substr(std::min(m_caret, m_anchor),
                             m_caret > m_anchor ? m_caret - m_anchor : m_anchor - m_caret);
    };
    if (control) {
        if (key == SDLK_a) m_anchor = 0, m_caret = m_text.size();
        if ((key == SDLK_c || key == SDLK_x) && selected) WriteClipboard(selection());
        if (key == SDLK_x && selected) Replace("");
        if (key == SDLK_v) Replace(ReadClipboard());
        return;
    }
    switch (key) {
        case SDLK_BACKSPACE:
            if (!selected) m_anchor = Step(m_caret, -1);
            Replace("");
            break;
        case SDLK_DELETE:
            if (!selected) m_anchor = Step(m_caret, 1);
            Replace("");
            break;
        case SDLK_LEFT:
            go(Step(m_caret, -1));
            break;
        case SDLK_RIGHT:
            go(Step(m_caret, 1));
            break;
        case SDLK_HOME:
            go(0);
            break;
        case SDLK_END:
            go(m_text.size());
            break;
        case SDLK_RETURN:
        case SDLK_KP_ENTER:
            if (multiLine)
                Replace("\n");
            else if (auto system = EventSystem::Current())
                system->Select(nullptr);
            break;
    }
}

}  // namespace Platform
