#include "platform/canvas/ScreenPoints.h"

#include "platform/render/Camera.h"

namespace Platform {

Ray RayThrough(const Vec2& screen, const Camera* camera) {
    return camera ? camera->ScreenToRay(screen) : Ray{{screen, -100}, {0, 0, 1}};
}

static std::optional<Vec3> Hit(const RectTransform& rect, const Ray& ray) {
    Vec3 normal = rect.Forward();
    float slope = glm::dot(ray.direction, normal);
    if (std::abs(slope) < 1e-6f) return {};
    float distance = glm::dot(rect.Position() - ray.origin, normal) / slope;
    if (distance < 0) return {};
    return ray.At(distance);
}
bool RectIsHit(const RectTransform& rect, const Ray& ray) {
    auto world = Hit(rect, ray);
    return world && rect.Rect().Contains(Vec2(rect.ToLocal(*world)));
}

std::optional<Vec3> ScreenToWorldOnRect(const RectTransform& rect, const Vec2& screen, const Camera* camera) {
    return Hit(rect, RayThrough(screen, camera));
}
std::optional<Vec2> ScreenToLocalOnRect(const RectTransform& rect, const Vec2& screen, const Camera* camera) {
    auto world = ScreenToWorldOnRect(rect, screen, camera);
    if (!world) return {};
    return Vec2(rect.ToLocal(*world));
}
bool RectContainsScreenPoint(const RectTransform& rect, const Vec2& screen, const Camera* camera) {
    return RectIsHit(rect, RayThrough(screen, camera));
}

Vec2 WorldToScreen(const Vec3& world, const Camera* camera) {
    return camera ? Vec2(camera->WorldToScreen(world)) : Vec2(world);
}

}  // namespace Platform
