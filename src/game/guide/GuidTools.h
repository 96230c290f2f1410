#pragma once
#include <optional>
#include <string>
#include <vector>

#include "platform/Transform.h"
#include "platform/canvas/Canvas.h"
#include "platform/render/Camera.h"

namespace QuarinGame {

// Four world corners: bottom left, top left, top right, bottom right.
using Corners = std::vector<Platform::Vec2>;

namespace GuidTools {

// Of a rectangle, each moved inwards by so many units. A negative number makes the hole larger than what it
// shows.
Corners getCornPos(const Platform::RectTransform& rect, float inset);
Platform::Vec2 ScreenToWorldPos(const Platform::Camera& camera, const Platform::Vec2& screen);

bool IsBelowGuide(const Platform::Canvas& canvas);
// What takes touches at a screen point, were there no guide.
std::optional<Platform::Canvas::Shown> FrontBelowGuide(const Platform::Vec2& screen);

// Whether a tap on it would do something if there were no guide.
bool IsInReach(const Platform::SceneObject& part);

// It lies on the main screen itself, and waits to be taken. None while it isn't shown.
Platform::Weak<Platform::SceneObject> PayBeforeHim();

// Whether nothing lies over the main screen and its tabs, or over a search that the guide leads through:
// there it may speak.
bool IsPlaceFree();
bool IsInTown();  // the player has the main screen before him, whatever lies over that
bool IsAtHome();  // ... with nothing over it but its tabs

}  // namespace GuidTools

namespace GuidNewTools {

using Platform::Vec2;
using Platform::Vec3;

Vec2 WordToLocalPos(const Platform::Transform& parent, const Vec2& world);

struct Place {
    Vec2 centre{0}, size{0};
};
// Where the corners lie below an object; none unless there are four.
std::optional<Place> GetEmptyPos(const Corners& corners, const Platform::Transform& parent);

// Centre and radius, around the longer side.
Vec3 GetWorldCirclePos(const Corners& corners);
bool isInnerRect(const Corners& corners, const Vec2& world);
bool isInnerCircle(const Vec3& circle, const Vec2& world);

// Hands a touch to the objects of a name that lie under a screen point, through all that covers them. A click
// is for the front-most alone.
enum class Touch { Click, LongPressBegin, LongPressEnd };
void PassEvent(const std::string& name, const Vec2& screen, Touch touch);
// The same for the touch that the mask waits for. Whoever waits with it hears of it after the button has done
// its work; steps that begin only with that work wait for the next one.
void PassOn(const std::string& name, const Vec2& screen, Touch touch);

}  // namespace GuidNewTools
}  // namespace QuarinGame
