#pragma once
#include <optional>
#include <string>
#include <vector>

#include "platform/Transform.h"
#include "platform/canvas/Canvas.h"
#include "platform/render/Camera.h"

namespace QuarinGame {

// The corners of a rectangle in world space: bottom left, top left, top right, bottom right.
using Corners = std::vector<Platform::Vec2>;

// Functions for the tutorial, which consists of guides ("Guid" in names).
namespace GuidTools {

// The corners of an object, moved inwards by the inset in world units, or outwards if it is negative.
Corners getCornPos(const Platform::RectTransform& rect, float inset);
Platform::Vec2 ScreenToWorldPos(const Platform::Camera& camera, const Platform::Vec2& screen);

bool IsBehindGuide(const Platform::Canvas& canvas);  // whether it is drawn behind the guide's own window
// The front-most graphic at a screen point behind the guide's window. Empty if there is none.
std::optional<Platform::Canvas::ShownGraphic> GraphicBehindGuide(const Platform::Vec2& screen);

// True if the object would react to a tap, ignoring the guide's own window.
bool IsTappable(const Platform::SceneObject& object);

// The panel on the main screen that shows a task's reward; null while it is hidden.
Platform::Weak<Platform::SceneObject> FindOpenTaskReward();

// True if no window covers the main screen, apart from its own tabs. During a search that belongs to the
// tutorial: true if no window covers the search.
bool IsGameUncovered();
bool IsMainScreenShown();  // the main screen is shown, maybe behind other windows
bool IsMainScreenFree();   // the main screen is shown, and no other windows than its tabs are open or loading

}  // namespace GuidTools

namespace GuidNewTools {

using Platform::Vec2;
using Platform::Vec3;

Vec2 WordToLocalPos(const Platform::Transform& parent, const Vec2& world);

struct Place {
    Vec2 centre{0}, size{0};
};
// Converts a rectangle to the local space of an object. "Empty" in the name means a hole of the guide's mask.
// The result is null unless there are four corners.
std::optional<Place> GetEmptyPos(const Corners& corners, const Platform::Transform& parent);

// The circle around the centre of a rectangle: x, y and the radius, which is half the longer side.
Vec3 GetWorldCirclePos(const Corners& corners);
bool isInnerRect(const Corners& corners, const Vec2& world);
bool isInnerCircle(const Vec3& circle, const Vec2& world);

// Sends a touch to the objects with this name at a screen point, even if others cover them. A click goes only
// to the front-most of them, and a long press to all.
enum class Touch { Click, LongPressBegin, LongPressEnd };
void PassEvent(const std::string& name, const Vec2& screen, Touch touch);
// Also raises OnMaskClick, which ends the tutorial step that has waited for the touch. A step that only
// starts because of this touch doesn't get the event.
void PassEventAndRaiseMaskClick(const std::string& name, const Vec2& screen, Touch touch);

}  // namespace GuidNewTools
}  // namespace QuarinGame
