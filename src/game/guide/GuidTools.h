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

bool IsMainScreenShown();  // open, maybe behind other windows; false during a search of the tutorial
// True if no window except its own tabs covers the main screen. During a search of the tutorial: true if no
// window covers the search.
bool IsGameUncovered();
bool IsMainScreenFree();  // shown and uncovered, and no window is loading

}  // namespace GuidTools

// Functions for holes in the guide's dark mask, and for touches in them. "New" has no meaning in names.
namespace GuidNewTools {

using Platform::Vec2;
using Platform::Vec3;

Vec2 WordToLocalPos(const Platform::Transform& parent, const Vec2& world);

struct Place {
    Vec2 centre{0}, size{0};
};
// Converts a hole ("Empty") to an object's local space. Null for invalid input without four corners.
std::optional<Place> GetEmptyPos(const Corners& corners, const Platform::Transform& parent);

// The circle around the centre of a rectangle: x, y and the radius, which is half the longer side.
Vec3 GetWorldCirclePos(const Corners& corners);
bool isInnerRect(const Corners& corners, const Vec2& world);
bool isInnerCircle(const Vec3& circle, const Vec2& world);

// Sends a touch to the objects with this name at a screen point, even if other objects cover them. A long
// press goes to all of them, and a click only to the first one from the front.
enum class Touch { Click, LongPressBegin, LongPressEnd };
void PassEvent(const std::string& name, const Vec2& screen, Touch touch);
// Also raises OnMaskClick, which ends the tutorial step that waits for the touch. Steps that are started by
// the touch itself don't get this event.
void PassEventAndRaiseMaskClick(const std::string& name, const Vec2& screen, Touch touch);

}  // namespace GuidNewTools
}  // namespace QuarinGame
