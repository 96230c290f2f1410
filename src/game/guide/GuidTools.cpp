#include "game/guide/GuidTools.h"

#include <algorithm>

#include "platform/pointer/Controls.h"
#include "ui/toolkit/EventTriggerListener.h"

namespace QuarinGame {

using namespace Platform;

Corners GuidTools::getCornPos(const RectTransform& rect, float inset) {
    auto corners = rect.WorldCorners();
    const Vec2 inwards[] = {{1, 1}, {1, -1}, {-1, -1}, {-1, 1}};
    Corners moved;
    for (size_t i = 0; i < corners.size(); ++i) moved.push_back(Vec2(corners[i]) + inwards[i] * inset);
    return moved;
}

Vec2 GuidTools::ScreenToWorldPos(const Camera& camera, const Vec2& screen) {
    return Vec2(camera.ScreenToWorld({screen, 0}));
}

namespace GuidNewTools {

Vec2 WordToLocalPos(const Transform& parent, const Vec2& world) { return Vec2(parent.ToLocal({world, 0})); }

static Place PlaceOf(const Corners& c) {
    return {{(c[0].x + c[3].x) / 2, (c[0].y + c[1].y) / 2}, {c[3].x - c[0].x, c[1].y - c[0].y}};
}

std::optional<Place> GetEmptyPos(const Corners& corners, const Transform& parent) {
    if (corners.size() != 4) return {};
    Corners local;
    for (auto& corner : corners) local.push_back(WordToLocalPos(parent, corner));
    return PlaceOf(local);
}

Vec3 GetWorldCirclePos(const Corners& corners) {
    auto place = PlaceOf(corners);
    return {place.centre, std::max(place.size.x, place.size.y) / 2};
}

bool isInnerRect(const Corners& corners, const Vec2& world) {
    return corners[0].x <= world.x && world.x <= corners[2].x && corners[0].y <= world.y &&
           world.y <= corners[2].y;
}
bool isInnerCircle(const Vec3& circle, const Vec2& world) {
    return glm::distance(Vec2(circle), world) <= circle.z;
}

void PassEvent(const std::string& name, const Vec2& screen, Touch touch) {
    auto event = std::make_shared<PointerEvent>();
    event->position = event->pressPosition = screen;
    for (auto& hit : EventSystem::HitsAt(screen)) {
        if (!hit.object || hit.object->Name() != name) continue;
        auto listener = hit.object->GetAbove<KXGUI::EventTriggerListener>();
        auto control = hit.object->Get<Selectable>();
        switch (touch) {
            case Touch::Click:
                if (listener) listener->OnClick();
                if (auto toggle = hit.object->Get<Toggle>()) toggle->OnPointerClick(event);
                return;
            case Touch::LongPressBegin:
                if (control) control->OnPointerDown(event);
                if (listener) listener->OnPointerDown(event);
                if (listener) listener->OnLongPressBegin();
                break;
            case Touch::LongPressEnd:
                if (listener) listener->OnMyLongPressEnd();
                if (listener) listener->OnPointerUp(event);
                if (control) control->OnPointerUp(event);
                break;
        }
    }
}

}  // namespace GuidNewTools
}  // namespace QuarinGame
