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

// Functions for the tutorial ("guide", or "Guid" in names). The guide's window lies in front of the game's
// other windows and shows a dark mask and hints.
namespace GuidTools {

// The corners of an object, moved inwards by the inset in world units, or outwards if it is negative.
Corners getCornPos(const Platform::RectTransform& rect, float inset);
Platform::Vec2 ScreenToWorldPos(const Platform::Camera& camera, const Platform::Vec2& screen);

bool IsBehindGuide(const Platform::Canvas& canvas);  // whether it is drawn behind the guide's window
// The front-most graphic at a screen point behind the guide's window. Empty if there is none.
std::optional<Platform::Canvas::ShownGraphic> GraphicBehindGuide(const Platform::Vec2& screen);

// True if the object would react to a tap, ignoring the guide's own window.
bool IsTappable(const Platform::SceneObject& object);

// The panel on the main screen that shows a task's reward; null while it is hidden.
Platform::Weak<Platform::SceneObject> FindOpenTaskReward();

// The guided screen is the one that the tutorial explains: the main screen or, while the player searches a
// scene as a part of the tutorial, the window of that search.
bool IsGuidedScreenUncovered();  // True if no other window covers it. The main screen's tabs don't count.
bool IsMainScreenShown();        // True if it is the guided screen and open, even if it is covered.
bool IsMainScreenFree();         // True if it is shown and uncovered, and no window is loading.

}  // namespace GuidTools

// Functions for holes in the guide's dark mask, and for touches in them. "New" has no meaning in names.
namespace GuidNewTools {

using Platform::Vec2;
using Platform::Vec3;

Vec2 WordToLocalPos(const Platform::Transform& parent, const Vec2& world);

struct Place {
    Vec2 centre{0}, size{0};
};
// Converts a rectangle, such as a hole ("Empty"), to an object's local space. Null without four corners.
std::optional<Place> GetEmptyPos(const Corners& corners, const Platform::Transform& parent);

// The circle around the centre of a rectangle: x, y and the radius, which is half the longer side.
Vec3 GetWorldCirclePos(const Corners& corners);
bool isInnerRect(const Corners& corners, const Vec2& world);
bool isInnerCircle(const Vec3& circle, const Vec2& world);

// Sends a touch to the objects with this name at a screen point, even if other objects cover them. A long
// press goes to all that have the name, and a click only to the front-most of them.
enum class Touch { Click, LongPressBegin, LongPressEnd };
void PassEvent(const std::string& objectName, const Vec2& screen, Touch touch);
// Also raises OnMaskClick, for which steps of the tutorial wait. Steps that this touch starts don't get the
// event, as they wait for the next touch.
void PassEventAndRaiseMaskClick(const std::string& objectName, const Vec2& screen, Touch touch);

}  // namespace GuidNewTools
}  // namespace QuarinGame
