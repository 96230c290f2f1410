#include "platform/canvas/ScreenPoints.h"

#include "platform/render/Camera.h"

namespace Platform {

Ray RayThrough(const Vec2& screen, const Camera* camera) {
    return camera ? camera->ScreenToRay(screen) : Ray{{screen, -100}, {0, 0, 1}};
}

// Where a ray hits the rectangle's plane, in the rectangle's local space. Runs for every ray target in a hit
// test, so it avoids inverting the matrix.
static std::optional<Vec2> LocalHit(const RectTransform& rect, const Ray& ray) {
    auto& toWorld = rect.LocalToWorld();
    Vec3 right(toWorld[0]), up(toWorld[1]), normal = glm::cross(right, up);
    Vec3 from = ray.origin - Vec3(toWorld[3]);
    float slope = glm::dot(ray.direction, normal), area = glm::dot(normal, normal);
    if (slope * slope <= 1e-12f * area) return {};  // the plane is seen edge-on, or scaled to 0
    float distance = -glm::dot(from, normal) / slope;
    if (distance < 0) return {};
    Vec3 at = from + ray.direction * distance;
    return Vec2(glm::dot(glm::cross(at, up), normal), glm::dot(glm::cross(right, at), normal)) / area;
}
bool RectIsHit(const RectTransform& rect, const Ray& ray) {
    auto at = LocalHit(rect, ray);
    return at && rect.Rect().Contains(*at);
}

std::optional<Vec3> ScreenToWorldOnRect(const RectTransform& rect, const Vec2& screen, const Camera* camera) {
    auto at = ScreenToLocalOnRect(rect, screen, camera);
    if (!at) return {};
    return rect.ToWorld(Vec3(*at, 0));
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
