#pragma once
#include "events/SafeAction.h"
#include "platform/canvas/Image.h"
#include "platform/pointer/PointerEvent.h"

// Small components that prefabs of windows use.
namespace KXGUI {

// Returns the localized text of a key. The game registers this function when it starts.
inline constinit SafeFunc<const std::string& /*key*/, std::string> TextOfKey;

// On a label whose text is a key: replaces it by the localized text.
class TextMutilLanguage final : public Platform::Component {
protected:
    void Awake() override;
};

// On a CanvasScaler: scales the canvas so that the whole reference resolution fits on screens of any
// aspect ratio.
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

// Marks the object that darkens everything behind a dialog. The other children of its parent count as
// dialogs.
class Shade final : public Platform::Component {
public:
    // Returns the object itself if it is a dialog, otherwise its nearest ancestor that is one, or null.
    static Platform::Weak<Platform::SceneObject> FindDialogOf(Platform::Weak<Platform::SceneObject> object);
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

// Methods that tweens in prefabs can call by name at their end: SetActive... for the whole object,
// SetImage... to make its image catch pointer events or let them pass.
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
