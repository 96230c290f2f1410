#pragma once
#include "platform/pointer/Controls.h"

namespace Platform {

// A text field of one or several lines.
class InputField final : public Control,
                         public SelectHandler,
                         public DeselectHandler,
                         public DragHandler,
                         public TextInputHandler {
public:
    Callback<void(const std::string&)> onChanged;  // after each change, by the player or by SetText()
    Callback<void(const std::string&)> onEndEdit;  // when the field loses the focus
    int characterLimit = 0;                        // 0: unlimited
    bool multiLine = false;

    const std::string& GetText() const { return m_text; }
    void SetText(std::string text);
    Weak<Text> GetLabel() const { return m_label; }  // shows the text, or the visible part of a long line
    void SetLabel(Weak<Text> label) { m_label = label; }
    // Shown while the field is empty and not being edited.
    Weak<SceneObject> Placeholder() const { return m_placeholder; }

    void OnPointerDown(const PointerRecord& event) override;
    void OnPointerClick(const PointerRecord&) override {}  // editing has started at the press
    void OnDrag(const PointerRecord& event) override;      // selects text
    void OnSelect() override;                              // the field gets the focus
    void OnDeselect() override;
    void OnTextInput(const std::string& text) override;
    void OnKey(int key, int modifiers) override;
    void VisitFields(FieldVisitor& fields) override;

protected:
    void OnDisable() override;
    void Update() override;

private:
    void UpdateLabel();
    std::string ScrollLineToCaret();  // returns the visible part of the line
    void UpdateCaret();
    void ReplaceSelection(std::string replacement);

    // These return byte offsets in m_text. A letter is a Unicode code point of one or several bytes.
    size_t ByteUnder(const PointerState& pointer) const;  // the place for the caret nearest to the pointer
    size_t ByteInAdjacentLine(bool above) const;          // the place right above the caret, or below it
    size_t SelectionStart() const;
    size_t SelectionEnd() const;
    size_t NextLetter(size_t from) const;
    size_t PreviousLetter(size_t from) const;

    Weak<Text> m_label;
    Weak<SceneObject> m_placeholder;
    std::string m_text;
    size_t m_caret = 0, m_anchor = 0;  // byte offsets; the selection is between them
    size_t m_firstShownByte = 0;       // byte offset of the first visible letter: a long line scrolls
    bool m_editing = false;
    Weak<Camera> m_camera;  // the camera that showed the field at the last press
    Weak<class CaretGraphic> m_caretGraphic;
};

}  // namespace Platform
