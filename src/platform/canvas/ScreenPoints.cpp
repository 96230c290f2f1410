#include "platform/canvas/ScreenPoints.h"

#include "platform/render/Camera.h"

namespace Platform {

// Without a camera, screen pixels are world coordinates, and the canvas is at z = 0. The ray then starts in
// front of it and runs along the z axis.
Ray RayThrough(const Vec2& screen, const Camera* camera) {
    return camera ? camera->ScreenToRay(screen) : Ray{{screen, -100}, {0, 0, 1}};
}

// Where a ray hits the rectangle's plane, in the rectangle's local space. Empty if it misses the plane. A hit
// test calls this for many rectangles, so it avoids inverting the matrix.
static std::optional<Vec2> LocalHit(const RectTransform& rect, const Ray& ray) {
    auto& toWorld = rect.LocalToWorld();
    // The local axes and origin in world space. The axes aren't normalised, and neither is the normal.
    Vec3 right(toWorld[0]), up(toWorld[1]), origin(toWorld[3]), normal = glm::cross(right, up);
    Vec3 from = ray.origin - origin;  // relative to the rectangle's origin, as is `hit`
    float alongNormal = glm::dot(ray.direction, normal), normalSquared = glm::dot(normal, normal);
    if (alongNormal * alongNormal <= 1e-12f * normalSquared)
        return {};  // the plane is seen edge-on, or scaled to 0
    float distance = -glm::dot(from, normal) / alongNormal;
    if (distance < 0) return {};  // the plane is behind the ray's origin
    // Find x and y so that hit = x * right + y * up.
    Vec3 hit = from + ray.direction * distance;
    return Vec2(glm::dot(glm::cross(hit, up), normal), glm::dot(glm::cross(right, hit), normal)) /
           normalSquared;
}
bool RectIsHit(const RectTransform& rect, const Ray& ray) {
    auto hit = LocalHit(rect, ray);
    return hit && rect.Rect().Contains(*hit);
}

std::optional<Vec3> ScreenToWorldOnRect(const RectTransform& rect, const Vec2& screen, const Camera* camera) {
    auto local = ScreenToLocalOnRect(rect, screen, camera);
    if (!local) return {};
    return rect.ToWorld(Vec3(*local, 0));
}
std::optional<Vec2> ScreenToLocalOnRect(const RectTransform& rect, const Vec2& screen, const Camera* camera) {
    return LocalHit(rect, RayThrough(screen, camera));
}
bool RectContainsScreenPoint(const RectTransform& rect, const Vec2& screen, const Camera* camera) {
    return RectIsHit(rect, RayThrough(screen, camera));
}

Vec2 WorldToScreen(const Vec3& world, const Camera* camera) {
    return camera ? Vec2(camera->WorldToScreen(world)) : Vec2(world);
}

}  // namespace Platform
