#include "platform/pointer/InputField.h"

#include <SDL2/SDL.h>

#include <algorithm>

#include "platform/Clock.h"
#include "platform/SceneObject.h"
#include "platform/Window.h"
#include "platform/canvas/ScreenPoints.h"
#include "platform/system/Device.h"
#include "platform/system/Format.h"

namespace Platform {

// Draws the caret and the selection over a label.
class CaretGraphic final : public Graphic {
public:
    void SetRectangles(std::vector<Rectangle> rectangles) {
        if (std::exchange(m_rectangles, rectangles) != rectangles) MarkVerticesDirty();
    }

protected:
    void Fill(MeshBuilder& mesh) override {
        for (auto& rectangle : m_rectangles) mesh.AddQuad(rectangle, {0, 0, 1, 1}, DrawnColour());
    }

private:
    std::vector<Rectangle> m_rectangles;
};

void InputField::VisitFields(FieldVisitor& fields) {
    Control::VisitFields(fields);
    fields("text", m_label);
    fields("placeholder", m_placeholder);
    fields("characterLimit", characterLimit);
    fields("multiLine", multiLine);
}
REGISTER_COMPONENT(InputField)

static void Truncate(std::string& text, int maxLetters) {
    auto all = ToCodePoints(text);
    if (static_cast<int>(all.size()) > maxLetters)
        text = ToUtf8(std::u32string_view(all).substr(0, std::max(maxLetters, 0)));
}

void InputField::SetText(std::string text) {
    if (characterLimit > 0) Truncate(text, characterLimit);
    if (text == m_text) return;
    m_text = std::move(text);
    m_caret = std::min(m_caret, m_text.size());
    m_anchor = std::min(m_anchor, m_text.size());  // the other end of the selection
    UpdateLabel();
    onChanged(m_text);  // last, since a listener may call SetText()
}

void InputField::UpdateLabel() {
    if (m_placeholder) m_placeholder->SetActive(m_text.empty() && !m_editing);
    if (!m_label) return;
    m_label->SetMarkup(false);     // shows tags as they were typed
    m_label->SetGreedyWrap(true);  // typing doesn't move earlier line breaks
    m_label->SetWrap(multiLine);
    std::string_view shown = m_text;
    if (!multiLine) {
        // Show as much as fits. Scroll only if the caret would be outside, or to fill free space at the end.
        float room = m_label->GetRect()->Size().x;
        auto width = [&](size_t from, size_t to) { return m_label->WidthOf(shown.substr(from, to - from)); };
        if (!m_editing) m_firstShownByte = 0;  // back to the start, as far as the caret stays visible
        m_firstShownByte = std::min(m_firstShownByte, m_caret);
        while (m_firstShownByte < m_caret && width(m_firstShownByte, m_caret) > room)
            m_firstShownByte = NextLetter(m_firstShownByte);
        while (m_firstShownByte > 0 && width(PreviousLetter(m_firstShownByte), shown.size()) <= room)
            m_firstShownByte = PreviousLetter(m_firstShownByte);
        size_t end = shown.size();
        while (end > m_firstShownByte && width(m_firstShownByte, end) > room) end = PreviousLetter(end);
        shown = shown.substr(m_firstShownByte, end - m_firstShownByte);
    }
    m_label->SetText(std::string(shown));
    UpdateCaret();
}

void InputField::UpdateCaret() {
    if (!m_label || (!m_editing && !m_caretGraphic)) return;
    if (!m_caretGraphic) {
        // Created as a template, so that it joins the scene only when it is complete.
        auto caretObject = SceneObject::CreateTemplate("Caret", /*hasRect=*/true);
        caretObject->GetRect()->SetAnchorMin({0, 0});
        caretObject->GetRect()->SetAnchorMax({1, 1});
        caretObject->GetRect()->SetSizeDelta({0, 0});
        caretObject->GetRect()->SetPivot(m_label->GetRect()->Pivot());
        m_caretGraphic = caretObject->Add<CaretGraphic>();
        m_caretGraphic->SetRayTarget(false);
        caretObject->JoinScene(m_label->Owner().Get());
    }
    std::vector<Rectangle> rectangles;  // the caret, or the highlight of each selected letter
    auto caretAreaAt = [&](size_t byte) {
        size_t shownEndByte = m_firstShownByte + m_label->GetText().size();
        return m_label->CaretAt(std::clamp(byte, m_firstShownByte, shownEndByte) - m_firstShownByte);
    };
    if (m_editing && Window::IsOpen()) {
        auto caretArea = caretAreaAt(m_caret);
        auto toScreen = [&](float y) {
            return WorldToScreen(m_label->GetTransform()->ToWorld({caretArea.x, y, 0}), m_camera.Get());
        };
        Vec2 bottom = toScreen(caretArea.y);
        Window::SetTextInputArea({bottom.x, bottom.y, /*width=*/1, toScreen(caretArea.Top()).y - bottom.y});
    }
    constexpr double blinkTime = 0.5;  // seconds for which the caret is shown, and then hidden
    bool isCaretShown = static_cast<int64_t>(Clock::UnscaledTime() / blinkTime) % 2 == 0;
    bool hasSelection = m_caret != m_anchor;
    if (m_editing && hasSelection) {
        size_t end = std::max(m_caret, m_anchor);
        for (size_t at = std::min(m_caret, m_anchor); at < end; at = NextLetter(at)) {
            auto from = caretAreaAt(at), to = caretAreaAt(NextLetter(at));
            if (to.y == from.y && to.x > from.x)  // false for line breaks and hidden letters
                rectangles.push_back({from.x, from.y, to.x - from.x, from.height});
        }
    } else if (m_editing && isCaretShown) {
        auto caretArea = caretAreaAt(m_caret);
        rectangles.push_back({caretArea.x - 1, caretArea.y, 2, caretArea.height});
    }
    auto colour = m_label->GetColour();
    m_caretGraphic->SetColour(hasSelection ? Colour{colour.r, colour.g, colour.b, 0.3f} : colour);
    m_caretGraphic->SetRectangles(std::move(rectangles));
}

void InputField::Update() {
    if (m_editing) UpdateCaret();
}

size_t InputField::ByteUnder(const PointerState& pointer) const {
    auto point =
        m_label ? ScreenToLocalOnPlane(*m_label->GetRect(), pointer.position, m_camera.Get()) : std::nullopt;
    return point ? std::min(m_firstShownByte + m_label->ByteAt(*point), m_text.size()) : m_text.size();
}

// A PointerRecord is a shared pointer to the finger's PointerState.
void InputField::OnPointerDown(const PointerRecord& event) {
    Control::OnPointerDown(event);
    m_camera = event->pressCamera;
    m_caret = m_anchor = ByteUnder(*event);
    UpdateLabel();
}

void InputField::OnDrag(const PointerRecord& event) {
    if (!m_editing) return;
    m_caret = ByteUnder(*event);
    UpdateLabel();
}

void InputField::OnSelect() {
    if (!IsInteractable()) return;
    // In tests SDL isn't initialised.
    if (!m_editing && SDL_WasInit(SDL_INIT_VIDEO)) SDL_StartTextInput();
    m_editing = true;
    UpdateLabel();
}
void InputField::OnDeselect() {
    if (!m_editing) return;
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_StopTextInput();
    m_editing = false;
    UpdateLabel();
    onEndEdit(m_text);
}
void InputField::OnDisable() {
    Control::OnDisable();
    OnDeselect();
}

void InputField::ReplaceSelection(std::string replacement) {
    std::erase(replacement, '\r');
    if (!multiLine) std::replace(replacement.begin(), replacement.end(), '\n', ' ');
    size_t from = std::min(m_caret, m_anchor), to = std::max(m_caret, m_anchor);
    std::string before = m_text.substr(0, from), after = m_text.substr(to);
    // Beyond the limit, new text is cut off; existing text stays.
    if (characterLimit > 0)
        Truncate(replacement, characterLimit - static_cast<int>(ToCodePoints(before + after).size()));
    size_t newCaret = from + replacement.size();
    // SetText() calls listeners, for which the caret must be inside the new text.
    m_caret = m_anchor = from;
    SetText(before + replacement + after);
    m_caret = m_anchor = std::min(newCaret, m_text.size());
    UpdateLabel();
}

void InputField::OnTextInput(const std::string& text) {
    if (m_editing) ReplaceSelection(text);
}

static bool IsInsideUtf8Sequence(const std::string& text, size_t at) {
    return at < text.size() && (text[at] & 0xC0) == 0x80;
}
size_t InputField::NextLetter(size_t from) const {
    if (from >= m_text.size()) return from;
    do {
        ++from;
    } while (IsInsideUtf8Sequence(m_text, from));
    return from;
}
size_t InputField::PreviousLetter(size_t from) const {
    if (from == 0) return from;
    do {
        --from;
    } while (IsInsideUtf8Sequence(m_text, from));
    return from;
}

size_t InputField::CaretInAdjacentLine(bool above) const {
    if (!m_label || !multiLine) return m_caret;
    auto caretArea = m_label->CaretAt(m_caret);
    return m_label->ByteAt(caretArea.Centre() + Vec2(0, above ? caretArea.height : -caretArea.height));
}

void InputField::OnKey(int key, int modifiers) {
    if (!m_editing) return;
    bool shift = modifiers & KMOD_SHIFT, control = modifiers & KMOD_CTRL, hasSelection = m_caret != m_anchor;
    auto moveCaret = [&](size_t to) {
        m_caret = to;
        if (!shift) m_anchor = to;
        UpdateLabel();
    };
    auto selection = [&] {
        return m_text.substr(std::min(m_caret, m_anchor),
                             m_caret > m_anchor ? m_caret - m_anchor : m_anchor - m_caret);
    };
    if (control) {
        if (key == SDLK_a) m_anchor = 0, m_caret = m_text.size();
        if ((key == SDLK_c || key == SDLK_x) && hasSelection) WriteClipboard(selection());
        if (key == SDLK_x && hasSelection) ReplaceSelection("");
        if (key == SDLK_v) ReplaceSelection(ReadClipboard());
        return;
    }
    switch (key) {
        case SDLK_BACKSPACE:
            if (!hasSelection) m_anchor = PreviousLetter(m_caret);
            ReplaceSelection("");
            break;
        case SDLK_DELETE:
            if (!hasSelection) m_anchor = NextLetter(m_caret);
            ReplaceSelection("");
            break;
        case SDLK_LEFT:
            moveCaret(PreviousLetter(m_caret));
            break;
        case SDLK_RIGHT:
            moveCaret(NextLetter(m_caret));
            break;
        case SDLK_UP:
            moveCaret(CaretInAdjacentLine(/*above=*/true));
            break;
        case SDLK_DOWN:
            moveCaret(CaretInAdjacentLine(/*above=*/false));
            break;
        case SDLK_HOME:
            moveCaret(0);
            break;
        case SDLK_END:
            moveCaret(m_text.size());
            break;
        case SDLK_RETURN:
        case SDLK_KP_ENTER:
            if (multiLine)
                ReplaceSelection("\n");
            else if (auto system = EventSystem::Current())
                system->Select(nullptr);  // ends editing
            break;
    }
}

}  // namespace Platform
