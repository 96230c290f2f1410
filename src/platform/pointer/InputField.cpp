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

// How an InputField works: the player edits m_text, and the label shows it, or the part of a single line that
// fits. The caret is at the byte offset m_caret in m_text; the text between it and m_anchor is selected.
// Editing starts when a press gives the field the focus (OnSelect), and ends when it loses it (OnDeselect).

// Draws the caret and the selection over a label.
class CaretGraphic final : public Graphic {
public:
    float labelScrolledBy = 0;  // see ScrollLinesToCaret()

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

size_t InputField::SelectionStart() const { return std::min(m_caret, m_anchor); }
size_t InputField::SelectionEnd() const { return std::max(m_caret, m_anchor); }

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
    m_anchor = std::min(m_anchor, m_text.size());
    UpdateLabel();
    onChanged(m_text);  // last, since a listener may call SetText()
}

void InputField::UpdateLabel() {
    if (m_placeholder) m_placeholder->SetActive(m_text.empty() && !m_editing);
    if (!m_label) return;
    m_label->SetMarkup(false);     // shows tags as they were typed
    m_label->SetGreedyWrap(true);  // typing doesn't move earlier line breaks
    m_label->SetWrap(multiLine);
    m_label->SetText(multiLine ? m_text : ScrollLineToCaret());
    UpdateCaret();
}

// Scrolls a single line until the caret is visible. Returns the part of the text that fits into the label.
std::string InputField::ScrollLineToCaret() {
    float room = m_label->GetRect()->Size().x;
    auto fits = [&](size_t from, size_t to) {
        return m_label->WidthOf(std::string_view(m_text).substr(from, to - from)) <= room;
    };
    // All loops end when the label is full, so that a very long text doesn't take longer.
    size_t earliest = m_caret;  // If the visible part begins before this letter, the caret doesn't fit.
    while (earliest > 0 && fits(PreviousLetter(earliest), m_caret)) earliest = PreviousLetter(earliest);
    size_t& first = m_firstShownByte;
    first = std::clamp(m_editing ? first : 0, earliest, m_caret);
    // Scroll back if that fills free space after the end of the text.
    while (first > 0 && fits(PreviousLetter(first), m_text.size())) first = PreviousLetter(first);
    size_t end = first;
    while (end < m_text.size() && fits(first, NextLetter(end))) end = NextLetter(end);
    return m_text.substr(first, end - first);
}

// Moves the label of a multi-line field until the line with the caret is visible. A Mask on the field hides
// the lines outside. Both areas are those of a caret; scrolledBy is how far the label has moved up.
static void ScrollLinesToCaret(Text& label, const Rectangle& caret, const Rectangle& endOfText,
                               float& scrolledBy) {
    auto rect = label.GetRect();
    auto room = rect->Rect();
    float y = std::max(scrolledBy, room.y - caret.y);
    y = std::min({y, room.Top() - caret.Top(), room.y - endOfText.y});  // no free space after the last line
    y = std::max(y, 0.0f);
    if (y == scrolledBy) return;
    rect->SetAnchoredPosition(rect->AnchoredPosition() + Vec2(0, y - scrolledBy));
    scrolledBy = y;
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
    if (multiLine)
        ScrollLinesToCaret(*m_label, m_label->CaretAt(m_caret), m_label->CaretAt(m_text.size()),
                           m_caretGraphic->labelScrolledBy);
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
    constexpr double blinkTime = 0.5;  // in seconds: the caret is shown for this time, then hidden as long
    bool isCaretShown = static_cast<int64_t>(Clock::UnscaledTime() / blinkTime) % 2 == 0;
    bool hasSelection = m_caret != m_anchor;
    std::vector<Rectangle> rectangles;  // the caret, or the highlight of each selected letter
    if (m_editing && hasSelection) {
        for (size_t at = SelectionStart(); at < SelectionEnd(); at = NextLetter(at)) {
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
    std::replace(replacement.begin(), replacement.end(), '\t', ' ');
    if (!multiLine) std::replace(replacement.begin(), replacement.end(), '\n', ' ');
    // Other control characters would be invisible.
    std::erase_if(replacement, [](char c) { return (c >= 0 && c < ' ' && c != '\n') || c == '\x7F'; });
    std::string before = m_text.substr(0, SelectionStart()), after = m_text.substr(SelectionEnd());
    // Beyond the limit, new text is cut off; existing text stays.
    if (characterLimit > 0)
        Truncate(replacement, characterLimit - static_cast<int>(ToCodePoints(before + after).size()));
    size_t newCaret = before.size() + replacement.size();
    // SetText() calls listeners, for which the caret must be inside the new text.
    m_caret = m_anchor = before.size();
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

size_t InputField::ByteInAdjacentLine(bool above) const {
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
    auto selectedText = [&] { return m_text.substr(SelectionStart(), SelectionEnd() - SelectionStart()); };
    if (control) {
        if (key == SDLK_a) m_anchor = 0, m_caret = m_text.size();
        if ((key == SDLK_c || key == SDLK_x) && hasSelection) WriteClipboard(selectedText());
        if (key == SDLK_x && hasSelection) ReplaceSelection("");
        if (key == SDLK_v) {
            // Without text in the clipboard, for example after copying a picture, the selection stays.
            auto pasted = ReadClipboard();
            if (!pasted.empty()) ReplaceSelection(pasted);
        }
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
            moveCaret(ByteInAdjacentLine(/*above=*/true));
            break;
        case SDLK_DOWN:
            moveCaret(ByteInAdjacentLine(/*above=*/false));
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
