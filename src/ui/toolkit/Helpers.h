#pragma once
#include "events/SafeAction.h"
#include "platform/canvas/Image.h"
#include "platform/pointer/PointerEvent.h"

namespace KXGUI {

// Returns the localized text of a key. Registered by the game.
inline constinit SafeFunc<const std::string& /*key*/, std::string> TextOfKey;

// On a label whose text is a key: replaces it by the localized text.
class TextMutilLanguage final : public Platform::Component {
protected:
    void Awake() override;
};

// On a CanvasScaler: makes it match the height of screens that are wider than the reference
// resolution, and the width of others.
class UIFitScaler final : public Platform::Component {
protected:
    void Awake() override;
};

// On an input field: hides the placeholder while the field is selected.
class InputFieldPlace final : public Platform::Component,
                              public Platform::SelectHandler,
                              public Platform::DeselectHandler {
public:
    void OnSelect() override { ShowPlaceholder(false); }
    void OnDeselect() override { ShowPlaceholder(true); }

private:
    void ShowPlaceholder(bool show);
};

// Darkens everything behind a dialog. Its siblings form the dialog.
class Shade final : public Platform::Component {
public:
    // The dialog that contains the object, or null.
    static Platform::Weak<Platform::SceneObject> FindDialogOf(Platform::Weak<Platform::SceneObject> part);
};

// A chart of four values. Each corner of the image is drawn at a distance from the centre that is
// proportional to its value.
class RadarImage final : public Platform::RawImage {
public:
    void SetPropList(const std::vector<float>& values);  // four values from 0 to 1000

protected:
    void Fill(Platform::MeshBuilder& mesh) override;

private:
    std::vector<float> m_values;
};

// Methods that tweens in prefabs can call by name at their end.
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
