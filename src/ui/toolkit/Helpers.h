#pragma once
#include "events/SafeAction.h"
#include "platform/canvas/Image.h"
#include "platform/pointer/PointerEvent.h"

namespace KXGUI {

// What texts are there for the keys of the language table. The game serves it.
inline constinit SafeFunc<const std::string& /*key*/, std::string> TextOfKey;

// Beside a label whose text is a key: shows the text of the player's language instead, once.
class TextMutilLanguage final : public Platform::Component {
protected:
    void Awake() override;
};

// Beside the canvas's scaler: a screen that is wider than the reference keeps its height, another one its
// width.
class UIFitScaler final : public Platform::Component {
protected:
    void Awake() override;
};

// Beside an input field: its placeholder goes as soon as the player wants to write.
class InputFieldPlace final : public Platform::Component,
                              public Platform::SelectHandler,
                              public Platform::DeselectHandler {
public:
    void OnSelect() override { ShowPlaceholder(false); }
    void OnDeselect() override { ShowPlaceholder(true); }

private:
    void ShowPlaceholder(bool show);
};

// Darkens what lies behind a dialog. What stands beside it waits for the player's answer.
class Shade final : public Platform::Component {
public:
    // The dialog to which a part belongs, if any.
    static Platform::Weak<Platform::SceneObject> DialogWith(Platform::Weak<Platform::SceneObject> part);
};

// A chart of four values, one towards each corner.
class RadarImage final : public Platform::RawImage {
public:
    void SetPropList(const std::vector<float>& values);  // 0 to 1000

protected:
    void Fill(Platform::MeshBuilder& mesh) override;

private:
    std::vector<float> m_values;
};

// What tweens and buttons can call by name.
class GameBaseFunction final : public Platform::Component {
public:
    Platform::Callback<void()> Method(std::string_view name) override;

private:
    void SetActiveTrue() { Owner()->SetActive(true); }
    void SetActiveFalse() { Owner()->SetActive(false); }
    void SetImageTrue() { SetImageState(true); }
    void SetImageFalse() { SetImageState(false); }
    void SetImageState(bool catchesPointer);
};

}  // namespace KXGUI
