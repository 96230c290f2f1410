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
    Vec3 from = ray.origin - origin;  // from here on, relative to the rectangle's origin
    float alongNormal = glm::dot(ray.direction, normal), normalSquared = glm::dot(normal, normal);
    if (alongNormal * alongNormal <= 1e-12f * normalSquared)
        return {};  // the plane is seen edge-on, or scaled to 0
    float distance = -glm::dot(from, normal) / alongNormal;
    if (distance < 0) return {};  // the plane is behind the ray's origin
    Vec3 hit = from + ray.direction * distance;
    // hit is x * right + y * up. So cross(hit, up) is x * normal, and cross(right, hit) is y * normal.
    return Vec2(glm::dot(glm::cross(hit, up), normal), glm::dot(glm::cross(right, hit), normal)) /
           normalSquared;
}
bool RectIsHit(const RectTransform& rect, const Ray& ray) {
    auto hit = LocalHit(rect, ray);
    return hit && rect.Rect().Contains(*hit);
}

std::optional<Vec3> ScreenToWorldOnPlane(const RectTransform& rect, const Vec2& point, const Camera* camera) {
    auto local = ScreenToLocalOnPlane(rect, point, camera);
    if (!local) return {};
    return rect.ToWorld(Vec3(*local, 0));
}
std::optional<Vec2> ScreenToLocalOnPlane(const RectTransform& rect, const Vec2& point, const Camera* camera) {
    return LocalHit(rect, RayThrough(point, camera));
}
bool RectContainsScreenPoint(const RectTransform& rect, const Vec2& point, const Camera* camera) {
    return RectIsHit(rect, RayThrough(point, camera));
}

Vec2 WorldToScreen(const Vec3& world, const Camera* camera) {
    return camera ? Vec2(camera->WorldToScreen(world)) : Vec2(world);
}

}  // namespace Platform
