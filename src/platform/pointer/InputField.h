#pragma once
#include "platform/pointer/Controls.h"

namespace Platform {

// A line, or several, that the player writes.
class InputField final : public Selectable,
                         public SelectHandler,
                         public DeselectHandler,
                         public DragHandler,
                         public TextInputHandler {
public:
    Callback<void(const std::string&)> onChanged;  // at each edit, and when code sets another text
    Callback<void(const std::string&)> onEndEdit;
    int characterLimit = 0;  // 0: none
    bool multiLine = false;

    const std::string& GetText() const { return m_text; }
    void SetText(std::string text);
    Weak<Text> GetLabel() const { return m_label; }
    void SetLabel(Weak<Text> label) { m_label = label; }  // in which the text is shown
    Weak<SceneObject> Placeholder() const { return m_placeholder; }

    void OnPointerDown(const PointerRecord& event) override;
    void OnPointerClick(const PointerRecord&) override {}
    void OnDrag(const PointerRecord& event) override;  // selects
    void OnSelect() override;
    void OnDeselect() override;
    void OnTextInput(const std::string& text) override;
    void OnKey(int key, int modifiers) override;
    void VisitFields(FieldVisitor& fields) override;

protected:
    void OnDisable() override;
    void Update() override;

private:
    void Show();
    void ShowCaret();
    void Replace(std::string with);  // what is selected
    size_t ByteUnder(const PointerEvent& event) const;
    size_t LineAbove(int lines) const;  // the caret's place, moved up or, below 0, down
    size_t Step(size_t from, int letters) const;

    Weak<Text> m_label;
    Weak<SceneObject> m_placeholder;
    std::string m_text;
    size_t m_caret = 0, m_anchor = 0;  // bytes; the selection lies between them
    size_t m_firstShown = 0;           // byte; a long line moves to the left under the caret
    bool m_editing = false;
    Weak<Camera> m_camera;  // through which the player pointed at it
    Weak<class CaretGraphic> m_marks;
};

}  // namespace Platform
