#include "ui/toolkit/Helpers.h"

#include <algorithm>

#include "platform/canvas/Canvas.h"
#include "platform/canvas/Text.h"
#include "platform/pointer/InputField.h"

namespace KXGUI {

using namespace Platform;

void TextMutilLanguage::Awake() {
    auto label = Get<Text>();
    auto key = label ? label->GetText() : "";
    if (key.empty()) return;  // The window sets the text itself.
    std::erase(key, '\r');    // from Windows line breaks in prefabs
    label->SetText(TextOfKey ? TextOfKey(key) : key);
}
REGISTER_COMPONENT(TextMutilLanguage)

void UIFitScaler::Awake() {
    auto scaler = Get<CanvasScaler>();
    if (!scaler) return;
    Vec2 screen = Camera::screenSize, reference = scaler->referenceResolution;
    constexpr float matchWidth = 0, matchHeight = 1;
    // Match the side that limits the scale, so that the whole reference resolution fits on the screen.
    bool isWider = screen.x / screen.y > reference.x / reference.y;
    scaler->SetMatch(isWider ? matchHeight : matchWidth);
}
REGISTER_COMPONENT(UIFitScaler)

void InputFieldPlace::ShowPlaceholder(bool show) {
    auto field = Get<InputField>();
    // The placeholder of a field that contains text is hidden already.
    if (field && field->GetText().empty() && field->Placeholder()) field->Placeholder()->SetActive(show);
}
REGISTER_COMPONENT(InputFieldPlace)

// A Shade darkens everything behind a dialog. A dialog is an object that has a Shade among its siblings.
Weak<SceneObject> Shade::FindDialogOf(Weak<SceneObject> object) {
    for (; object && object->Parent(); object = object->Parent()) {
        auto& siblings = object->Parent()->Children();
        bool isDialog = !object->Get<Shade>() &&
                        std::any_of(siblings.begin(), siblings.end(),
                                    [](auto& sibling) { return sibling->template Get<Shade>() != nullptr; });
        if (isDialog) return object;
    }
    return {};
}
REGISTER_COMPONENT(Shade)

constexpr size_t MAX_PROP_COUNT = 4;    // number of values in the chart, one for each corner
constexpr float MAX_PROP_VALUE = 1000;  // A corner with this value is at the edge of the image.

void RadarImage::SetPropList(const std::vector<float>& values) {
    if (values.size() < MAX_PROP_COUNT) return;
    m_values = values;
    MarkVerticesDirty();
}
void RadarImage::Fill(MeshBuilder& mesh) {
    if (m_values.empty()) return;
    auto rect = PixelAdjustedRect();  // relative to the pivot, which must be the centre of the image
    const Vec2 corners[] = {
        {rect.x, rect.y}, {rect.Right(), rect.y}, {rect.Right(), rect.Top()}, {rect.x, rect.Top()}};
    const Vec2 uvs[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    for (size_t i = 0; i < MAX_PROP_COUNT; ++i)
        mesh.AddVertex({Vec3(corners[i] * m_values[i] / MAX_PROP_VALUE, 0), DrawnColour().Bytes(), uvs[i]});
    mesh.AddTriangle(0, 1, 2);
    mesh.AddTriangle(0, 2, 3);
}
REGISTER_COMPONENT(RadarImage)

// Tweens in prefabs call these methods by name.
Callback<void()> GameBaseFunction::Method(std::string_view name) {
    if (name == "SetActiveTrue") return Bind<&GameBaseFunction::SetActiveTrue>(this);
    if (name == "SetActiveFalse") return Bind<&GameBaseFunction::SetActiveFalse>(this);
    if (name == "SetImageTrue") return Bind<&GameBaseFunction::SetImageTrue>(this);
    if (name == "SetImageFalse") return Bind<&GameBaseFunction::SetImageFalse>(this);
    return {};
}
void GameBaseFunction::SetImageState(bool catchesPointer) {
    if (auto image = Get<Image>()) image->SetRayTarget(catchesPointer);
}
REGISTER_COMPONENT(GameBaseFunction)

}  // namespace KXGUI
