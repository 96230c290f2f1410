#pragma once
#include <optional>

#include "platform/Transform.h"

namespace Platform {

class Camera;

// Conversions between screen points, in pixels from the bottom left, and rectangles. If the camera is null,
// screen and world coordinates are the same.
Ray RayThrough(const Vec2& screen, const Camera* camera);
bool RectIsHit(const RectTransform& rect, const Ray& ray);
std::optional<Vec3> ScreenToWorldOnPlane(const RectTransform& rect, const Vec2& point, const Camera* camera);
std::optional<Vec2> ScreenToLocalOnPlane(const RectTransform& rect, const Vec2& point, const Camera* camera);
bool RectContainsScreenPoint(const RectTransform& rect, const Vec2& point, const Camera* camera);
Vec2 WorldToScreen(const Vec3& world, const Camera* camera);

}  // namespace Platform
