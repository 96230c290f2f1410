#include "platform/pointer/EscapeKey.h"

#include "platform/canvas/Canvas.h"
#include "platform/canvas/Graphic.h"
#include "platform/pointer/PointerEvent.h"
#include "platform/pointer/ScrollRect.h"

namespace Platform {

REGISTER_COMPONENT(EscapeKey)

// Whether an object is part of a list's rows. All rows have the same buttons, so the key would be ambiguous.
static bool Scrolls(const SceneObject& object) {
    auto list = object.GetAbove<ScrollRect>();
    auto content = list ? list->Content() : Weak<RectTransform>();
    return content && object.IsPartOf(content->Owner().Get());
}

void EscapeKey::Press() {
    constexpr int finger = -1;  // not a real finger
    auto shown = Canvas::ShownGraphics([](Graphic& graphic, Camera&) {
        auto key = graphic.Owner()->Get<EscapeKey>();
        return key && key->IsActive() && !Scrolls(*key->Owner());
    });
    for (size_t i = shown.size(); i--;) {
        auto object = shown[i].graphic->Owner();
        Vec3 centre = object->GetTransform()->ToWorld(Vec3(object->GetRect()->Rect().Centre(), 0));
        Vec2 at(shown[i].camera->WorldToScreen(centre));
        auto hits = EventSystem::HitsAt(at);
        if (hits.empty() || !hits[0].object->IsPartOf(object.Get())) continue;
        PointerInput::Down(finger, at);
        PointerInput::Up(finger, at);
        return PointerInput::Leave(finger);
    }
}

}  // namespace Platform
